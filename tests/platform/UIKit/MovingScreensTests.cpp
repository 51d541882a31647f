// Checks what viewers see, and what their taps reach, while one screen replaces another.
#include <gtest/gtest.h>

#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Dialogs/UIAlertController.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "tests/Finger.h"

namespace {

std::string pressed;

// A screen that is filled with a scrolling view of one colour. Its button records the screen's name.
class Sheet : public UIViewController {
  OBJECT(Sheet, UIViewController)
  void init(const char* name, const Ref<UIColor>& color) {
    UIViewController::init();
    setTitle(name);
    color_ = color;
  }
  void loadView() override {
    list = make<UIScrollView>(CGRectMake(0, 0, 320, 480));
    list->setContentSize({320, 2000});
    list->setBackgroundColor(color_);
    list->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    auto button = make<UIButton>(CGRectMake(20, 200, 60, 40));
    button->addTargetActionForControlEvents(this, "press", UIControlEventTouchUpInside);
    list->addSubview(button);
    setView(list);
  }
  void press() { pressed += title()->utf8() + " "; }
  OPERATION("press", press)
  Ref<UIScrollView> list;

 protected:
  void dealloc() override {
    if (list) list->setBackgroundColor(nullptr);  // changes a view while the screen is being destroyed
    UIViewController::dealloc();
  }

 private:
  Ref<UIColor> color_;
};
IMPLEMENT(Sheet)

class MovingScreens : public testing::Test, protected Screen {
 protected:
  MovingScreens() {
    pressed.clear();
    DeviceProfile::current().orientation = UIInterfaceOrientationPortrait;
    window->setFrame(UIScreen::mainScreen()->bounds());
    navigation->setNavigationBarHidden(true);
    window->setRootViewController(navigation);
    clock.step(1);
  }
  ~MovingScreens() override {
    clock.step(1);  // a screen stays alive until its transition has ended
    window->setRootViewController(nullptr);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  void push(const Ref<UIViewController>& next) { navigation->pushViewControllerAnimated(next, true); }
  void pop() { navigation->popViewControllerAnimated(true); }
  void present(UIModalPresentationStyle style) {
    blue->setModalPresentationStyle(style);
    navigation->presentViewControllerAnimatedCompletion(blue, true, nullptr);
  }

  void changeDuringTouch(const std::function<void()>& change) {
    finger.down({300, 20});
    change();
    finger.up();
  }

  static void rotateDevice() {
    auto application = UIApplication::sharedApplication();
    bool isPortrait = application->statusBarOrientation() == UIInterfaceOrientationPortrait;
    application->rotateToInterfaceOrientation(isPortrait ? UIInterfaceOrientationLandscapeLeft
                                                         : UIInterfaceOrientationPortrait);
  }

  // Returns the colours from left to right or from top to bottom. `edge` is set to the position where the second one
  // starts. Any other colour counts as uncovered background, except for a single pixel, which may mix two colours.
  std::string visibleColors(bool across, int* edge = nullptr) {
    ScreenPicture picture(UIScreen::mainScreen()->stage(), 1);
    picture.update();
    auto& pixels = picture.pixels();
    std::string all;
    char previous = 0;
    for (int i = 0; i < (across ? pixels.width() : pixels.height()); ++i) {
      auto c = across ? pixels.pixelColor(i, pixels.height() / 2) : pixels.pixelColor(pixels.width() / 2, i);
      int highest = std::max({c.red(), c.green(), c.blue()}), sum = c.red() + c.green() + c.blue();
      char name = sum > highest * 5 / 4 || !highest ? '-' : highest == c.red() ? 'r' : highest == c.green() ? 'g' : 'b';
      if (std::exchange(previous, name) != name || (!all.empty() && all.back() == name)) continue;
      if (all.size() == 1 && edge) *edge = i;
      all += name;
    }
    return all;
  }
  Ref<Sheet> red = make<Sheet>("red", UIColor::redColor()), blue = make<Sheet>("blue", UIColor::blueColor()),
             green = make<Sheet>("green", UIColor::greenColor());
  Ref<UINavigationController> navigation = make<UINavigationController>(Ref<UIViewController>(red));
};

TEST_F(MovingScreens, MoveInFromTheirSideWithoutAGap) {
  constexpr bool across = true, down = false;
  const struct {
    const char* name;
    std::function<void()> start;
    bool direction;
    const char *before, *halfWay;
    int edge;
    const char* after;
  } cases[] = {{"a push", [&] { push(blue); }, across, "r", "rb", 384, "b"},
               {"a pop", [&] { pop(); }, across, "b", "rb", 384, "r"},
               {"a screen over all", [&] { present(UIModalPresentationFullScreen); }, down, "r", "rb", 512, "b"},
               {"its end", [&] { navigation->dismissViewControllerAnimatedCompletion(true, nullptr); }, down, "b", "rb",
                512, "r"},
               {"a sheet", [&] { present(UIModalPresentationFormSheet); }, down, "r", "rb", 613, "rbr"},
               {"its end", [&] { navigation->dismissViewControllerAnimatedCompletion(true, nullptr); }, down, "rbr",
                "rb", 613, "r"}};
  for (auto& each : cases) {
    each.start();
    clock.step();
    EXPECT_EQ(visibleColors(each.direction), each.before) << each.name;
    clock.step(ScreenChange::duration / 2);
    int edge = 0;
    EXPECT_EQ(visibleColors(each.direction, &edge), each.halfWay) << each.name;
    EXPECT_NEAR(edge, each.edge, 2) << each.name;
    clock.step(1);
    EXPECT_EQ(visibleColors(each.direction), each.after) << each.name;
  }
}

// A transition that continued would use the screen's previous size.
TEST_F(MovingScreens, EndTheirTransitionWhenTheDeviceRotates) {
  const struct {
    const char* name;
    std::function<void()> start;
    const char* after;
  } cases[] = {{"a push", [&] { push(blue); }, "b"},
               {"a pop", [&] { pop(); }, "r"},
               {"a screen over all", [&] { present(UIModalPresentationFullScreen); }, "b"},
               {"its end", [&] { navigation->dismissViewControllerAnimatedCompletion(true, nullptr); }, "r"}};
  navigation->setNavigationBarHidden(false);
  clock.step(1);
  for (auto& each : cases) {
    each.start();
    clock.step(0.15);
    rotateDevice();
    clock.step();
    EXPECT_EQ(visibleColors(true), each.after) << each.name;
    EXPECT_EQ(navigation->navigationBar()->subviews()->count(), 1u) << "the previous title must be removed";
    clock.step(1);
    EXPECT_EQ(visibleColors(true), each.after) << each.name;
  }
  auto alert = make<UIAlertController>();
  navigation->presentViewControllerAnimatedCompletion(alert, true, nullptr);
  clock.step(1);
  alert->dismissViewControllerAnimatedCompletion(true, nullptr);
  clock.step(0.15);
  rotateDevice();
  EXPECT_FALSE(alert->view()->window()) << "the alert would fade off centre";
}

// Interrupts a transition by the next one, by turning the device, or by a new size of the surrounding view.
TEST_F(MovingScreens, LeaveNoGapWhenTheirTransitionIsInterrupted) {
  auto pushGreen = [&] { push(green); };
  auto back = [&] { pop(); };
  auto grow = [&] {
    auto size = window->bounds().size;
    UIView::animateWithDurationAnimations(0.2, [&] {
      navigation->view()->setFrame({{}, {size.width, size.height + 200}});
    });
  };
  using Step = std::function<void()>;
  const struct {
    const char* name;
    Array stack;
    Step first, second;
  } cases[] = {
      {"two pushes", arrayOf(red), [&] { push(blue); }, pushGreen},
      {"two ways back", arrayOf(red, blue, green), back, back},
      {"back and a push", arrayOf(red, blue), back, pushGreen},
      {"a push and back", arrayOf(red), pushGreen, back},
      {"two pushes and back", arrayOf(red), [&] { push(blue), clock.step(0.2), pushGreen(); }, back},
      {"a turn during a push", arrayOf(red), pushGreen, rotateDevice},
      {"a turn during a pop", arrayOf(red, blue), back, rotateDevice},
      {"a turn during a presentation", arrayOf(red), [&] { present(UIModalPresentationFullScreen); }, rotateDevice},
      {"another size during a push", arrayOf(red), pushGreen, grow},
      {"another size during a pop", arrayOf(red, blue), back, grow}};
  for (auto& each : cases)
    for (int steps : {1, 3, 5}) {
      navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
      navigation->setViewControllers(each.stack);
      navigation->view()->setFrame(window->bounds());
      clock.step(1);
      each.first();
      std::string all;
      for (int i = 1; i < 12; ++i) {
        clock.step(0.05);
        if (i == steps) each.second();
        all += visibleColors(true) + " " + visibleColors(false) + " ";
      }
      EXPECT_EQ(all.find('-'), std::string::npos) << each.name << " after " << steps << " steps: " << all;
    }
}

TEST_F(MovingScreens, KeepTheirContentUntilTheyAreHidden) {
  navigation->setViewControllers(arrayOf(red, green));
  push(make<Sheet>("last", UIColor::blueColor()));
  clock.step(1);
  pop();
  clock.step(0.1);
  EXPECT_EQ(visibleColors(true), "gb");
  pop();
  clock.step(0.15);
  EXPECT_EQ(visibleColors(true), "rgb");
}

TEST_F(MovingScreens, AreTouchedWhereTheyAreVisible) {
  changeDuringTouch([&] { push(blue); });
  clock.step(0.2);
  finger.tap({50, 220});
  EXPECT_EQ(pressed, "") << "neither the old screen nor the one that will be there gets the tap";
  auto left = blue->view()->layer()->presentationLayer()->frame().origin.x;
  ASSERT_GT(left, 60);
  finger.down({left + 50, 220});
  clock.step(0.2);
  finger.up();
  EXPECT_EQ(pressed, "blue ") << "even if the button moves away from the finger";

  pop();
  clock.step(0.2);
  finger.drag({50, 600}, {50, 300});
  EXPECT_GT(red->list->contentOffset().y, 200) << "a screen must scroll as soon as it is visible";

  navigation->setViewControllers(arrayOf(red, green));
  clock.step(1);
  finger.down({5, 600});
  finger.glide({100, 600}, 0.2);
  finger.glide({20, 600}, 0.2);
  finger.up();
  clock.step(0.4);
  pressed.clear();
  finger.tap({50, 220});
  EXPECT_EQ(pressed, "green ") << "a screen that stayed visible must accept taps at once";
}

// The second tap of a double tap must not reach the new screen, which the viewer hadn't seen at the first tap.
TEST_F(MovingScreens, IgnoreTheSecondTapOfADoubleTap) {
  struct Change {
    const char* name;
    std::function<void()> start;
  } changes[] = {{"a push", [&] { push(blue); }}, {"a presentation", [&] { present(UIModalPresentationFullScreen); }}};
  for (auto& change : changes) {
    navigation->setViewControllers(arrayOf(red));
    clock.step(1);
    finger.tap({50, 220});
    EXPECT_EQ(std::exchange(pressed, {}), "red ");
    change.start();
    clock.step(0.3);
    finger.tapAgain();
    EXPECT_EQ(pressed, "") << change.name;
    clock.step(1);
    finger.tapAgain();
    EXPECT_EQ(std::exchange(pressed, {}), "blue ") << change.name;
  }
}

// The next back button appears exactly where the previous one was, so a double tap could go back twice.
TEST_F(MovingScreens, GoBackOnlyOnceOnADoubleTap) {
  navigation->setNavigationBarHidden(false);
  CGPoint backButton{20, 22};
  for (bool isTapped : {false, true}) {
    navigation->setViewControllers(arrayOf(red, green, blue));
    clock.step(1);
    isTapped ? finger.tap(backButton) : pop();
    clock.step(0.3);
    finger.tap(backButton);
    EXPECT_EQ(navigation->topViewController(), green) << isTapped;
  }
}

// A finger may be about to tap something that has just disappeared, for example the button that closes a film when the
// film ends by itself.
TEST_F(MovingScreens, IgnoreTapsBeforeTheViewerHasSeenThem) {
  auto close = [&] { navigation->dismissViewControllerAnimatedCompletion(true, nullptr); };
  const struct {
    const char* name;
    std::function<void()> before, change;
    const char* shown;
  } cases[] = {{"a film ends", [&] { present(UIModalPresentationFullScreen); }, close, "red "},
               {"a sheet closes", [&] { present(UIModalPresentationFormSheet); }, close, "red "},
               {"a screen is popped", [&] { push(blue); }, [&] { pop(); }, "red "},
               {"one comes", [] {}, [&] { present(UIModalPresentationFullScreen); }, "blue "}};
  for (auto& each : cases)
    for (bool isCausedByTouch : {false, true}) {
      navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
      navigation->setViewControllers(arrayOf(red));
      each.before();
      clock.step(1);
      isCausedByTouch ? changeDuringTouch(each.change) : each.change();
      clock.step(0.4);
      finger.tap({50, 220});
      EXPECT_EQ(std::exchange(pressed, {}), isCausedByTouch ? each.shown : "") << each.name;
      clock.step(0.3);
      finger.tap({50, 220});
      EXPECT_EQ(std::exchange(pressed, {}), each.shown) << each.name;
    }
}

// Code that calls a screen's appearance methods itself may omit the last one.
TEST_F(MovingScreens, AcceptEveryTapAfterTheirTransition) {
  for (auto appearanceMethod : {&UIViewController::viewWillAppear, &UIViewController::viewWillDisappear}) {
    (*red.*appearanceMethod)(true);
    clock.step(1);
    finger.tap({50, 220});
    finger.tapAgain();
    EXPECT_EQ(std::exchange(pressed, {}), "red red ");
  }
}

}  // namespace
