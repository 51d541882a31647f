#include <gtest/gtest.h>

#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Controls/UIPageControl.h"
#include "platform/UIKit/Controls/UIPickerView.h"
#include "platform/UIKit/Controls/UISegmentedControl.h"
#include "platform/UIKit/Controls/UISlider.h"
#include "platform/UIKit/Controls/UISwitch.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

// Records the actions that controls send.
class Target : public NSObject {
  OBJECT(Target, NSObject)
  void plain() { *calls += name; }
  void withSender(const Ref<UIControl>& sender) { *calls += sender->isa().name() + " "; }
  void withEvent(const Ref<UIControl>&, const Ref<UIEvent>& event) { *calls += event ? "event " : "no event "; }
  OPERATION("plain", plain)
  OPERATION("withSender:", withSender)
  OPERATION("withSender:event:", withEvent)
  std::string name = "plain ";
  std::shared_ptr<std::string> calls = std::make_shared<std::string>();
};
IMPLEMENT(Target)

class LoudButton : public UIButton {
  OBJECT(LoudButton, UIButton)
};
IMPLEMENT(LoudButton)

class Controls : public testing::Test, protected Screen {
 protected:
  template <class T>
  Ref<T> add(CGRect frame) {
    auto control = make<T>(frame);
    window->addSubview(control);
    control->addTargetActionForControlEvents(target, "withSender:", UIControlEventValueChanged);
    return control;
  }
  std::string takeCalls() { return std::exchange(*sharedCalls, {}); }
  Ref<Target> target = make<Target>();
  std::shared_ptr<std::string> sharedCalls = target->calls;
};

TEST_F(Controls, CallTheirTargetsInOrderAndOnce) {
  auto control = add<UIControl>(CGRectMake(0, 0, 100, 100));
  control->addTargetActionForControlEvents(target, "plain", UIControlEventTouchUpInside);
  control->addTargetActionForControlEvents(target, "withSender:event:", UIControlEventTouchUpInside);
  for (auto event : {UIControlEventTouchUpInside, UIControlEventValueChanged})
    control->addTargetActionForControlEvents(target, "plain", event);
  finger.tap({10, 10});
  EXPECT_EQ(takeCalls(), "plain event ");

  control->removeTargetActionForControlEvents(target, "plain", UIControlEventAllEvents);
  control->sendActionsForControlEvents(UIControlEventTouchUpInside);
  EXPECT_EQ(takeCalls(), "no event ");
  {
    Log log;
    control->addTargetActionForControlEvents(target, "forgotten", UIControlEventTouchDown);
    finger.tap({10, 10});
    EXPECT_TRUE(log.has("Target does not answer forgotten"));
  }
  target = nullptr;
  finger.tap({10, 10});
  EXPECT_EQ(control->allTargets()->count(), 0u) << "targets are not owned";
}

TEST_F(Controls, ReportEachPhaseOfATouch) {
  auto control = add<UIControl>(CGRectMake(0, 0, 100, 100));
  std::vector<Ref<Target>> targets;
  const char* names[] = {"down ", "again ",     "inside ",     "outside ", "enter ",
                         "exit ", "up inside ", "up outside ", "cancel "};
  for (size_t i = 0; i < std::size(names); ++i) {
    targets.push_back(make<Target>());
    targets[i]->name = names[i];
    targets[i]->calls = sharedCalls;
    control->addTargetActionForControlEvents(targets[i], "plain", UIControlEvents(1 << i));
  }
  finger.down({50, 50});
  EXPECT_TRUE(control->highlighted());
  finger.move({60, 60});
  finger.move({250, 60});
  EXPECT_FALSE(control->highlighted());
  finger.move({260, 60});
  finger.move({90, 60});
  finger.up();
  EXPECT_FALSE(control->highlighted());
  EXPECT_EQ(takeCalls(), "down inside outside exit outside inside enter up inside ");

  clock.step(1);
  finger.down({50, 50});
  finger.move({250, 50});
  control->setEnabled(false);  // a disabled control is still notified of the end of the touch
  finger.up();
  finger.tap({50, 50});
  EXPECT_EQ(takeCalls(), "down outside exit up outside ");

  clock.step(1);
  control->setEnabled(true);
  finger.down({50, 50});
  control->removeFromSuperview();
  finger.up();
  EXPECT_EQ(takeCalls(), "down up outside ") << "a removed control must not report a touch up inside";
}

TEST_F(Controls, KeepTapsFromSurroundingViews) {
  auto button = add<UIButton>(CGRectMake(0, 0, 100, 100));
  auto surroundingTap = make<UITapGestureRecognizer>(Object(target), "plain");
  window->addGestureRecognizer(surroundingTap);
  button->addTargetActionForControlEvents(target, "withSender:", UIControlEventTouchUpInside);
  finger.tap({50, 50});
  EXPECT_EQ(takeCalls(), "UIButton ");
  finger.tap({150, 150});
  EXPECT_EQ(takeCalls(), "plain ");
}

TEST_F(Controls, AreHighlightedInScrollViewsOnceTheFingerRests) {
  auto scrollView = make<UIScrollView>(CGRectMake(0, 0, 300, 300));
  window->addSubview(scrollView);
  auto button = make<UIButton>(CGRectMake(0, 0, 100, 100));
  scrollView->addSubview(button);
  button->addTargetActionForControlEvents(target, "plain", UIControlEventTouchDown | UIControlEventTouchUpInside);
  finger.down({50, 50});
  EXPECT_TRUE(button->highlighted()) << "the highlight needs no delay if nothing can scroll";
  finger.up();
  EXPECT_EQ(takeCalls(), "plain plain ");

  scrollView->setContentSize({300, 1000});
  finger.down({50, 50});
  EXPECT_FALSE(button->highlighted());
  clock.step(0.2);
  EXPECT_TRUE(button->highlighted());
  finger.up();
  EXPECT_EQ(takeCalls(), "plain plain ");
  finger.tap({50, 50});
  EXPECT_EQ(takeCalls(), "plain plain ") << "even a short tap must count";
  finger.drag({50, 90}, {50, 50}, 0.1);
  EXPECT_EQ(takeCalls(), "");
  EXPECT_GT(scrollView->contentOffset().y, 0);
}

TEST_F(Controls, ShowTheTitlesAndColoursOfTheirState) {
  auto button = add<UIButton>(CGRectMake(0, 0, 100, 40));
  button->setTitleForState("Play", UIControlStateNormal);
  button->setTitleForState("Pause", UIControlStateSelected);
  button->setTitleColorForState(UIColor::redColor(), UIControlStateHighlighted);
  EXPECT_EQ(button->titleLabel()->text()->utf8(), "Play");
  EXPECT_EQ(button->titleForState(UIControlStateDisabled)->utf8(), "Play");
  button->setSelected(true);
  EXPECT_EQ(button->titleLabel()->text()->utf8(), "Pause");
  button->setSelected(false);
  button->setHighlighted(true);
  EXPECT_EQ(button->titleLabel()->textColor(), UIColor::redColor());

  button->sizeToFit();
  auto narrow = button->bounds().size;
  button->setContentEdgeInsets({1, 10, 2, 20});
  button->sizeToFit();
  EXPECT_EQ(button->bounds().size, CGSizeMake(narrow.width + 30, narrow.height + 3));

  button->setTitleForState("Play it once more", UIControlStateDisabled);
  button->sizeToFit();
  auto wide = button->bounds().size;
  button->setEnabled(false);
  EXPECT_EQ(button->sizeThatFits({}), wide) << "the size must fit the titles of all states";
  EXPECT_GT(wide.width, narrow.width + 30);
}

TEST_F(Controls, GiveTheirTitlesEnoughSpace) {
  auto button = add<UIButton>(CGRectMake(0, 0, 120, 80));
  button->setTitleForState("Watch it again", UIControlStateNormal);
  auto title = button->titleLabel();
  auto titleFits = [&] {
    button->layoutIfNeeded();
    auto available = title->frame().size, needed = title->sizeThatFits(available);
    return available.width >= needed.width && available.height >= needed.height;
  };
  EXPECT_TRUE(titleFits());
  title->setFont(UIFont::boldSystemFontOfSize(17));
  EXPECT_TRUE(titleFits());
  auto line = title->frame().size.height;
  title->setFont(UIFont::boldSystemFontOfSize(30));
  title->setLineBreakMode(NSLineBreakByWordWrapping);
  title->setNumberOfLines(0);
  EXPECT_TRUE(titleFits());
  EXPECT_GT(title->frame().size.height, 2 * line);
}

TEST_F(Controls, MoveTitlesByTheirInsetsWithoutShorteningThem) {
  auto button = add<UIButton>(CGRectMake(0, 0, 200, 40));
  button->setTitleForState("Play", UIControlStateNormal);
  button->layoutIfNeeded();
  auto before = button->titleLabel()->frame();
  button->setTitleEdgeInsets({0, 20, 0, 0});
  button->layoutIfNeeded();
  EXPECT_EQ(button->titleLabel()->frame(), CGRectOffset(before, 10, 0));  // centred in the remaining space
}

TEST_F(Controls, ChangeTheirValueWhenTouched) {
  auto toggle = add<UISwitch>(CGRectMake(0, 0, 100, 100));
  EXPECT_EQ(toggle->frame().size, toggle->sizeThatFits({}));
  finger.tap({10, 10});
  EXPECT_TRUE(toggle->on());
  EXPECT_EQ(takeCalls(), "UISwitch ");
  finger.drag({40, 10}, {5, 10});
  EXPECT_FALSE(toggle->on());
  finger.drag({10, 10}, {10, 12});
  EXPECT_TRUE(toggle->on());
  takeCalls();
  toggle->setOn(false);
  EXPECT_EQ(takeCalls(), "") << "changes by code must not be reported";

  auto slider = add<UISlider>(CGRectMake(0, 50, 122, 31));  // its thumb can move by 100 points
  finger.drag({11, 65}, {61, 65}, 0.02);
  EXPECT_EQ(slider->value(), 0.5f);
  EXPECT_EQ(takeCalls(), "UISlider ");
  slider->setContinuous(false);
  finger.drag({61, 65}, {400, 65}, 0.2);
  EXPECT_EQ(slider->value(), 1);
  EXPECT_EQ(takeCalls(), "UISlider ");
  slider->setMaximumValue(0.25);
  EXPECT_EQ(slider->value(), 0.25f);

  auto segments = make<UISegmentedControl>(arrayOf("All", "New", "Old"));
  segments->setFrame(CGRectMake(0, 100, 300, 29));
  segments->addTargetActionForControlEvents(target, "withSender:", UIControlEventValueChanged);
  window->addSubview(segments);
  EXPECT_EQ(segments->selectedSegmentIndex(), UISegmentedControlNoSegment);
  finger.tap({150, 110});
  finger.tap({160, 110});
  EXPECT_EQ(segments->selectedSegmentIndex(), 1);
  EXPECT_EQ(takeCalls(), "UISegmentedControl ");
  segments->insertSegmentWithTitleAtIndexAnimated("First", 0, false);
  EXPECT_EQ(segments->selectedSegmentIndex(), 2);

  auto pages = add<UIPageControl>(CGRectMake(0, 150, 100, 36));
  pages->setNumberOfPages(3);
  pages->addTargetActionForControlEvents(target, "plain", UIControlEventTouchUpInside);
  finger.tap({90, 160});
  EXPECT_EQ(pages->currentPage(), 1);
  EXPECT_EQ(takeCalls(), "UIPageControl plain ");
  finger.tap({10, 160});
  finger.tap({10, 160});
  EXPECT_EQ(pages->currentPage(), 0);
}

TEST_F(Controls, DrawOnlyVisibleDots) {
  auto pages = add<UIPageControl>(CGRectMake(0, 0, 60, 20));
  pages->setBackgroundColor(UIColor::blackColor());
  pages->setNumberOfPages(INT64_MAX);
  ScreenPicture picture(pages->layer(), 1);
  picture.update();
  int drawn = 0;
  for (int x = 0; x < 60; ++x) drawn += picture.pixels().pixelColor(x, 10) != Qt::black;
  EXPECT_GT(drawn, 12);
}

TEST_F(Controls, HaveSettersThatCanBeExchanged) {
  static const bool isExchanged =
      exchange<LoudButton, &UIControl::setSelected>([](LoudButton& button, auto& original, bool selected) {
        original(selected);
        button.setTag(button.tag() + 1);
      });
  EXPECT_TRUE(isExchanged);
  auto loud = make<LoudButton>();
  auto button = make<UIButton>();
  loud->setSelected(true);
  button->setSelected(true);
  EXPECT_TRUE(loud->selected() && button->selected());
  EXPECT_EQ(loud->tag(), 1);
  EXPECT_EQ(button->tag(), 0);
}

TEST_F(Controls, AnimateTheirHighlightForTheFullDuration) {
  auto button = add<UIButton>(CGRectMake(0, 0, 100, 40));
  button->setTitleColorForState(UIColor::redColor(), UIControlStateHighlighted);
  bool ended = false;
  UIView::animateWithDurationAnimationsCompletion(
      0.25, [&] { button->setHighlighted(true); }, [&](bool) { ended = true; });
  clock.step(0.2);
  EXPECT_FALSE(ended);
  clock.step(0.1);
  EXPECT_TRUE(ended);
}

TEST_F(Controls, AnimateActivityIndicatorsInSteps) {
  auto indicator = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleGray);
  EXPECT_EQ(indicator->bounds().size, CGSizeMake(20, 20));
  window->setBackgroundColor(UIColor::whiteColor());
  window->addSubview(indicator);
  ScreenPicture picture(window->layer(), 1);
  auto snapshot = [&] {
    picture.update();
    return picture.pixels().copy();
  };
  auto empty = snapshot();
  indicator->startAnimating();
  auto first = snapshot();
  EXPECT_NE(first, empty);
  clock.step(0.1);
  EXPECT_NE(snapshot(), first) << "the indicator must move";
  int painted = 0;
  for (int frame = 0; frame < 60; ++frame) {
    clock.step(1 / 60.0);
    painted += !picture.update().isEmpty();
  }
  EXPECT_NEAR(painted, 12, 1) << "once for each step, not for each frame";
  indicator->stopAnimating();
  EXPECT_EQ(snapshot(), empty);
}

// A picker's data source with two wheels of ten numbers each.
class Numbers : public NSObject, public UIPickerViewDataSource, public UIPickerViewDelegate {
  OBJECT(Numbers, NSObject)
  int64_t numberOfComponentsInPickerView(Picker) override { return 2; }
  int64_t pickerViewNumberOfRowsInComponent(Picker, int64_t) override { return rows; }
  String pickerViewTitleForRowForComponent(Picker, int64_t row, int64_t) override { return std::to_string(row); }
  void pickerViewDidSelectRowInComponent(Picker, int64_t row, int64_t component) override {
    calls += std::to_string(component) + ":" + std::to_string(row) + " ";
  }
  std::string calls;
  int64_t rows = 10;
};
IMPLEMENT(Numbers)

TEST_F(Controls, SelectTheRowsOfTurnedWheels) {
  auto picker = make<UIPickerView>(CGRectMake(0, 0, 200, 216));
  window->addSubview(picker);
  auto numbers = make<Numbers>();
  picker->setDataSource(numbers);
  picker->setDelegate(numbers);
  picker->setTextColor(nullptr);  // null leaves the text black
  picker->selectRowInComponentAnimated(4, 1, false);
  clock.step(1);
  EXPECT_EQ(numbers->calls, "") << "only changes by the user are reported";

  finger.down({50, 150});  // turns the left wheel by two rows
  finger.glide({50, 70}, 0.5);
  finger.up(0.2);
  clock.step(1);
  finger.tap({150, 108 + 40});  // taps the row below the middle of the right wheel
  clock.step(1);
  EXPECT_EQ(numbers->calls, "0:2 1:5 ");
  EXPECT_EQ(picker->selectedRowInComponent(0), 2);
  picker->reloadAllComponents();
  EXPECT_EQ(picker->selectedRowInComponent(1), 5);
  for (int64_t rows : {0, 10}) {
    numbers->rows = rows;
    picker->reloadAllComponents();
  }
  EXPECT_EQ(picker->selectedRowInComponent(1), 0) << "the wheel had no rows before";

  Log log;
  picker->selectRowInComponentAnimated(10, 0, false);
  EXPECT_TRUE(log.has("no row 10"));
}

}  // namespace
