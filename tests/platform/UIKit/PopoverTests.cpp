#include <gtest/gtest.h>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Dialogs/UIActionSheet.h"
#include "platform/UIKit/Dialogs/UIPopoverController.h"
#include "platform/UIKit/Text/UITextField.h"
#include "tests/Finger.h"

namespace {

// Records the calls that popovers and action sheets make to their delegates.
class ChoiceListener : public NSObject, public UIPopoverControllerDelegate, public UIActionSheetDelegate {
  OBJECT(ChoiceListener, NSObject)
  bool popoverControllerShouldDismissPopover(const Ref<UIPopoverController>&) override {
    told += "may it go? ";
    return allows;
  }
  void popoverControllerDidDismissPopover(const Ref<UIPopoverController>&) override { told += "gone "; }
  void willPresentActionSheet(const Ref<UIActionSheet>&) override { told += "comes "; }
  void actionSheetClickedButtonAtIndex(const Ref<UIActionSheet>&, int64_t index) override {
    told += "pressed " + std::to_string(index) + " ";
  }
  void actionSheetDidDismissWithButtonIndex(const Ref<UIActionSheet>& sheet, int64_t index) override {
    told += (sheet->visible() ? "still there " : "gone ") + std::to_string(index) + " ";
  }
  std::string steps() { return std::exchange(told, {}); }
  std::string told;
  bool allows = true;
};
IMPLEMENT(ChoiceListener)

class Appearances : public UIViewController {
  OBJECT(Appearances, UIViewController)
  void viewWillAppear(bool animated) override {
    UIViewController::viewWillAppear(animated), told += "comes ";
    if (whenItComes) whenItComes();
  }
  void viewDidAppear(bool animated) override { UIViewController::viewDidAppear(animated), told += "here "; }
  void viewWillDisappear(bool animated) override { UIViewController::viewWillDisappear(animated), told += "leaves "; }
  void viewDidDisappear(bool animated) override { UIViewController::viewDidDisappear(animated), told += "gone "; }
  std::string told;
  std::function<void()> whenItComes;
};
IMPLEMENT(Appearances)

TEST(PopoverPlaces, FitTheirRoomAndPointToTheMiddle) {
  constexpr CGRect room{{8, 8}, {752, 1008}};
  constexpr uint64_t any = UIPopoverArrowDirectionAny, upOrDown = 3;
  const struct {
    CGRect target;
    CGSize size;
    uint64_t permitted;
    UIPopoverArrowDirection arrow;
    CGRect panel;
    CGPoint tip;
  } cases[] = {
      {{{300, 100}, {100, 40}}, {320, 400}, any, UIPopoverArrowDirectionUp, {{190, 152}, {320, 400}}, {350, 140}},
      {{{300, 900}, {100, 40}}, {320, 400}, any, UIPopoverArrowDirectionDown, {{190, 488}, {320, 400}}, {350, 900}},
      {{{0, 100}, {20, 40}}, {320, 400}, upOrDown, UIPopoverArrowDirectionUp, {{8, 152}, {320, 400}}, {33, 140}},
      {{{10, 200}, {40, 600}}, {320, 400}, any, UIPopoverArrowDirectionLeft, {{62, 300}, {320, 400}}, {50, 500}},
      {{{0, 300}, {768, 200}}, {320, 1100}, any, UIPopoverArrowDirectionUp, {{224, 512}, {320, 504}}, {384, 500}},
      {{{0, 0}, {768, 1024}}, {320, 400}, any, UIPopoverArrowDirectionNone, {{224, 312}, {320, 400}}, {}},
      {{{300, 100}, {100, 40}}, {320, 400}, 0, UIPopoverArrowDirectionNone, {{190, 8}, {320, 400}}, {}},
  };
  for (auto& c : cases) {
    auto place = PopoverPosition::findBest(c.target, c.size, room, c.permitted);
    EXPECT_EQ(place.arrow, c.arrow) << &c - cases;
    EXPECT_EQ(place.panel, c.panel) << &c - cases;
    EXPECT_EQ(place.tip, c.tip) << &c - cases;
  }
}

class Popovers : public testing::Test, protected Screen {
 protected:
  Popovers() {
    DeviceProfile::current().orientation = UIInterfaceOrientationPortrait;
    window->setFrame(UIScreen::mainScreen()->bounds());
    window->addSubview(source);
    content->setContentSizeForViewInPopover({300, 200});
    popover->setDelegate(listener);
  }
  ~Popovers() override { DeviceProfile::current() = DeviceProfile::tablet(); }
  void show() {
    popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(source->bounds(), source,
                                                                          UIPopoverArrowDirectionAny, true);
    clock.step(1);
  }
  CGRect shown() { return content->view()->convertRectToView(content->view()->bounds(), window); }

  Ref<UIView> source = make<UIView>(CGRectMake(300, 100, 100, 40));
  Ref<Appearances> content = make<Appearances>();
  Ref<UIPopoverController> popover = make<UIPopoverController>(content);
  Ref<ChoiceListener> listener = make<ChoiceListener>();
};

TEST_F(Popovers, CloseWhenSomethingAroundThemIsTouched) {
  show();
  EXPECT_EQ(content->told, "comes here ");
  finger.tap({350, 200});
  EXPECT_EQ(listener->steps(), "") << "a touch inside";
  listener->allows = false;
  finger.tap({20, 900});
  clock.step(1);
  EXPECT_EQ(listener->steps(), "may it go? ");
  EXPECT_TRUE(popover->popoverVisible());

  listener->allows = true;
  finger.tap({20, 900});
  finger.tapAgain();
  clock.step(1);
  EXPECT_EQ(listener->steps(), "may it go? gone ");
  EXPECT_EQ(content->told, "comes here leaves gone ");

  show();
  popover->dismissPopoverAnimated(true);
  show();  // while it is still disappearing
  EXPECT_TRUE(popover->popoverVisible());
  EXPECT_EQ(shown().size, CGSizeMake(300, 200));
  popover->dismissPopoverAnimated(false);
  EXPECT_EQ(listener->steps(), "") << "the program did it itself";
  EXPECT_FALSE(content->view()->window());
}

TEST_F(Popovers, LeaveTheScreenToOthersAsSoonAsTheyClose) {
  auto button = make<UIButton>(CGRectMake(10, 800, 100, 30));
  window->addSubview(button);
  show();
  finger.tap({20, 810});
  clock.step(0.1);
  finger.down({20, 810});
  EXPECT_FALSE(button->isTracking()) << "the second half of a double tap";
  finger.up();
  finger.down({100, 810});
  EXPECT_TRUE(button->isTracking());
  finger.up();
  clock.step(1);
}

// The content may close its popover while it appears, for example because there is nothing to choose from.
TEST_F(Popovers, MayBeClosedByAContentThatComes) {
  content->whenItComes = [&] { popover->dismissPopoverAnimated(true); };
  show();
  EXPECT_FALSE(popover->popoverVisible());
  EXPECT_FALSE(content->view()->window());
  EXPECT_TRUE(content->told.ends_with("leaves gone ")) << content->told;
  content->whenItComes = nullptr;
  show();
  EXPECT_TRUE(popover->popoverVisible() && content->view()->window());
  popover->dismissPopoverAnimated(false);
}

TEST_F(Popovers, LetOtherViewsBeTouchedWhenAsked) {
  auto field = make<UITextField>(CGRectMake(10, 800, 100, 30));
  window->addSubview(field);
  popover->setPassthroughViews(arrayOf(field));
  show();
  finger.tap({20, 810});
  EXPECT_TRUE(field->isEditing());
  EXPECT_TRUE(popover->popoverVisible());
  popover->dismissPopoverAnimated(false);
}

TEST_F(Popovers, FollowWhatTheyDependOn) {
  show();
  EXPECT_EQ(shown(), CGRectMake(200, 152, 300, 200));
  content->setContentSizeForViewInPopover({400, 300});
  clock.step(1);
  EXPECT_EQ(shown(), CGRectMake(150, 152, 400, 300));
  source->setFrame(CGRectMake(300, 900, 200, 40));
  clock.step(1);
  EXPECT_EQ(CGRectGetMaxY(shown()), 900 - 12);
  EXPECT_EQ(CGRectGetMidX(shown()), 400);

  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  content->view()->addSubview(field);
  field->becomeFirstResponder();
  clock.step(1);
  EXPECT_LE(CGRectGetMaxY(shown()), 1024 - 264) << "above the keyboard";

  Weak<UIPopoverController> last = std::exchange(popover, nullptr);
  clock.step(1);
  ASSERT_TRUE(last) << "it needs no owner while it shows";
  source->removeFromSuperview();
  window->setFrame(CGRectMake(0, 0, 1024, 768));  // this also updates the popover's position
  clock.step(1);
  EXPECT_FALSE(last) << "there is nothing left to point to";
  EXPECT_FALSE(field->window());
}

TEST_F(Popovers, PointToABarItemWhateverTheBarMakesOfIt) {
  auto page = make<UIViewController>();
  auto item = make<UIBarButtonItem>("More", UIBarButtonItemStylePlain, Object(), Selector());
  page->navigationItem()->setRightBarButtonItem(item);
  window->setRootViewController(make<UINavigationController>(page));
  clock.step(1);
  popover->presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(item, UIPopoverArrowDirectionAny, true);
  item->setTitle("Everything");  // the bar creates a new view for the item
  clock.step(1);
  EXPECT_TRUE(popover->popoverVisible());
  EXPECT_EQ(popover->popoverArrowDirection(), UIPopoverArrowDirectionUp);
  page->navigationItem()->setRightBarButtonItem(nullptr);
  clock.step(1);
  EXPECT_FALSE(popover->popoverVisible());
  window->setRootViewController(nullptr);
}

class Choices : public Popovers, public testing::WithParamInterface<bool> {
 protected:
  Choices() {
    if (!GetParam()) DeviceProfile::current() = DeviceProfile::phone();
    window->setFrame(UIScreen::mainScreen()->bounds());
    sheet->setDelegate(listener);
    for (auto title : {"Play", "Delete", "Cancel"}) sheet->addButtonWithTitle(title);
    sheet->setDestructiveButtonIndex(1);
    sheet->setCancelButtonIndex(2);
  }
  void choose() {
    sheet->showFromRectInViewAnimated(source->bounds(), source, true);
    clock.step(1);
  }
  Ref<UIActionSheet> sheet = make<UIActionSheet>();
};
INSTANTIATE_TEST_SUITE_P(Devices, Choices, testing::Bool(),
                         [](auto& device) { return device.param ? "Tablet" : "Phone"; });

TEST_P(Choices, TellWhichButtonWasPressed) {
  choose();
  tapButton("Delete");
  finger.tapAgain();
  clock.step(1);
  EXPECT_EQ(listener->steps(), "comes pressed 1 gone 1 ");

  choose();
  finger.tap({5, 5});
  finger.tapAgain();
  clock.step(1);
  EXPECT_EQ(listener->steps(), "comes pressed 2 gone 2 ") << "beside it is as good as the button that cancels";

  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  window->addSubview(field);
  field->becomeFirstResponder();
  choose();
  type("x");
  press(KeyInput::Key::Escape);
  clock.step(1);
  EXPECT_EQ(listener->steps(), "comes pressed 2 gone 2 ") << "and so is Escape";
  EXPECT_EQ(field->text()->utf8(), "") << "it lies behind";

  choose();
  press(KeyInput::Key::Return);
  clock.step(1);
  EXPECT_EQ(listener->steps(), GetParam() ? "comes " : "comes pressed 2 gone 2 ") << "where it stands in bold";
  press(KeyInput::Key::Escape);
  clock.step(1);
  listener->steps();

  choose();
  sheet->dismissWithClickedButtonIndexAnimated(0, false);
  EXPECT_EQ(listener->steps(), "comes gone 0 ");

  choose();
  Weak<UIActionSheet> last = std::exchange(sheet, nullptr);
  ASSERT_TRUE(last) << "it needs no owner while it shows";
  tapButton("Play");
  clock.step(1);
  EXPECT_FALSE(last);
}

TEST_P(Choices, AreSeenToComeAndStayAfterADoubleTap) {
  window->addSubview(source);
  finger.tap({5, 5});
  sheet->showFromRectInViewAnimated(source->bounds(), source, true);
  clock.step(0.15);
  auto button = sheet->buttonAtIndex(0);
  auto shown = [&] {
    for (Ref<UIView> v = button; v; v = v->superview())
      if (auto look = v->layer()->presentationLayer(); look->opacity() < 1 || look->position() != v->center())
        return false;
    return true;
  };
  EXPECT_FALSE(shown());
  finger.tapAgain();
  clock.step(1);
  EXPECT_TRUE(shown());
  EXPECT_EQ(listener->steps(), "comes ");
  sheet->dismissWithClickedButtonIndexAnimated(0, false);
}

TEST_P(Choices, AreAllInReach) {
  for (int i = 0; i < 40; ++i) sheet->addButtonWithTitle("Another");
  sheet->addButtonWithTitle("Last");
  choose();
  auto list = sheet->buttonAtIndex(0)->superview();
  auto middle = list->superview()->convertPointToView(list->center(), window);
  for (int i = 0; i < 12; ++i) {
    finger.drag(middle, {middle.x, middle.y - 200}, 0.1);
    clock.step(3);
  }
  tapButton("Last");
  clock.step(1);
  EXPECT_EQ(listener->steps(), "comes pressed 43 gone 43 ");
}

}  // namespace
