// `Finger` sends touches to the screen as the mouse of the desktop does. Each movement takes time on the stepped clock.
#pragma once
#include <algorithm>

#include <gtest/gtest.h>

#include "platform/CoreAnimation/Animator.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Views/UILabel.h"
#include "platform/UIKit/Views/UIWindow.h"
#include "tests/SteppedClock.h"

class Finger {
 public:
  explicit Finger(SteppedClock& clock, int number = 0) : clock_(clock), number_(number) {}

  void down(CGPoint at) { point(PointerInput::Phase::Down, at); }
  void move(CGPoint to, double seconds = 0.02) {
    clock_.step(seconds);
    point(PointerInput::Phase::Move, to);
  }
  void up(double seconds = 0.02) {
    clock_.step(seconds);
    point(PointerInput::Phase::Up, at_);
    clock_.step();
  }
  void tap(CGPoint at) {
    down(at);
    up();
  }
  // Taps the frontmost label with this text that a finger can reach, in any window: that of a button, a row or a tab.
  void tapText(const std::string& text) {
    auto label = labelIn(UIScreen::mainScreen()->stage(), text);
    ASSERT_TRUE(label) << text << " can't be seen";
    tap(middleOf(*label));
  }
  static bool canReach(const std::string& text) { return bool(labelIn(UIScreen::mainScreen()->stage(), text)); }
  void tapAgain() { tap(at_); }  // as people do when nothing seems to happen
  // Moves in a straight line, one step per frame.
  void glide(CGPoint to, double seconds) {
    constexpr double frame = 1 / 60.0;
    auto from = at_;
    int steps = std::max(1, int(seconds / frame));
    for (int i = 1; i <= steps; ++i)
      move({from.x + (to.x - from.x) * i / steps, from.y + (to.y - from.y) * i / steps}, seconds / steps);
  }
  void drag(CGPoint from, CGPoint to, double seconds = 0.2) {
    down(from);
    glide(to, seconds);
    up(0);
  }

  static CGPoint middleOf(UIView& view) {
    auto size = view.bounds().size;
    return view.layer()->convertPointToLayer({size.width / 2, size.height / 2}, UIScreen::mainScreen()->stage());
  }
  static Ref<UIView> frontViewAt(CGPoint at) {
    auto& stage = UIScreen::mainScreen()->stage();
    auto windows = UIApplication::sharedApplication()->windows();
    if (!CGRectContainsPoint(stage->bounds(), at)) return {};
    for (size_t i = windows->count(); i-- > 0;) {
      auto window = as<UIWindow>(windows[i]);
      if (auto hit = window->hitTestWithEvent(stage->convertPointToLayer(at, window->layer()), nullptr)) return hit;
    }
    return {};
  }

 private:
  static Ref<UILabel> labelIn(const Ref<CALayer>& layer, const std::string& text) {
    if (layer->hidden()) return {};
    auto layers = layer->sublayers();
    for (size_t i = layers->count(); i-- > 0;)
      if (auto found = labelIn(as<CALayer>(layers[i]), text)) return found;
    auto label = as<UILabel>(Object(layer->delegate()));
    if (!label || !label->text() || label->text()->utf8() != text) return {};
    auto front = frontViewAt(middleOf(*label));
    return front && label->isDescendantOfView(front) ? label : nullptr;
  }
  void point(PointerInput::Phase phase, CGPoint at) {
    clock_.step();
    Turn turn;
    at_ = at;
    DesktopInput::pointers({{phase, at, CACurrentMediaTime(), number_}});
  }
  SteppedClock& clock_;
  int number_;
  CGPoint at_;
};

// Lays out the stage at the end of each pass of the run loop, as the desktop's window does.
class LaidOut {
  NSRunLoop::PassCallback layout_ =
      NSRunLoop::mainRunLoop()->callAfterEachPass([] { UIScreen::mainScreen()->stage()->layoutIfNeeded(); });
};

// A key window on the screen, with a finger and a keyboard to operate it.
class Screen : LaidOut {
 public:
  Screen() {
    static int tests = 0;
    clock.step(10 * ++tests);  // otherwise a tap could count as a double tap with the previous test's
    window->makeKeyAndVisible();
  }
  ~Screen() {
    Animator::stopAllAnimations();  // a running animation would keep its target alive and stand still in the next tests
    clock.step();                   // delivers the completion calls of the stopped animations
  }
  // Taps the frontmost button with this title that a finger can reach, in any window.
  void tapButton(const std::string& title) {
    auto button = buttonIn(UIScreen::mainScreen()->stage(), title);
    ASSERT_TRUE(button) << "no button " << title << " can be seen";
    finger.tap(Finger::middleOf(*button));
  }
  void type(const std::string& text) {
    for (char c : text) press(KeyInput::Key::Text, std::string(1, c));
  }
  void press(KeyInput::Key key, const std::string& text = "", bool shift = false, bool command = false) {
    {
      Turn turn;
      DesktopInput::key({key, text, shift, command});
    }
    clock.step();
  }

  SteppedClock clock;
  Finger finger{clock};
  Ref<UIWindow> window = make<UIWindow>(CGRectMake(0, 0, 320, 480));

 private:
  static bool isInReach(const Ref<UIButton>& button) {
    auto front = Finger::frontViewAt(Finger::middleOf(*button));
    return front && front->isDescendantOfView(button);
  }
  static Ref<UIButton> buttonIn(const Ref<CALayer>& layer, const std::string& title) {
    auto layers = layer->sublayers();
    for (size_t i = layers->count(); i-- > 0;)
      if (auto found = buttonIn(as<CALayer>(layers[i]), title)) return found;
    auto button = as<UIButton>(Object(layer->delegate()));
    auto shown = button ? button->titleForState(button->state()) : nullptr;
    return shown && shown->utf8() == title && isInReach(button) ? button : nullptr;
  }
};
