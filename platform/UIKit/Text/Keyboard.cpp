#include "platform/UIKit/Text/Keyboard.h"

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Text/TextControl.h"

Keyboard& Keyboard::current() {
  static auto& keyboard = *new Keyboard;
  return keyboard;
}

// ---- focus

// While an instance exists, the keyboard ignores changes of the focus. The code that has created it calls
// `updateVisibility` afterwards.
struct Keyboard::UpdateBlocker {
  explicit UpdateBlocker(Keyboard& keyboard) : keyboard(keyboard) { ++keyboard.blockerCount_; }
  ~UpdateBlocker() { --keyboard.blockerCount_; }
  Keyboard& keyboard;
};

bool Keyboard::changeFocus(FunctionRef<bool()> begin) {
  bool begins = false;
  {
    UpdateBlocker blocker(*this);
    begins = begin();
  }
  updateVisibility();
  return begins;
}

Ref<TypedText> Keyboard::focusedText() const {
  auto window = UIApplication::sharedApplication()->keyWindow();
  auto first = window ? window->firstResponder() : nullptr;
  auto text = as<TypedText>(first);
  return text && text->acceptsText() && first->canBecomeFirstResponder() ? text : nullptr;
}
void Keyboard::updateVisibility(bool forced) {
  if (blockerCount_) return;
  auto previous = servedControl_.get(), now = as<UIView>(Object(focusedText()));
  if (now == previous && !forced) return;
  servedControl_ = now;
  if (now)
    showForControl(now, bool(previous));
  else if (previous)
    hide();
}

// ---- frame

CGFloat Keyboard::heightOfKeys() const {
  if (!hasKeysOnScreen) return 0;
  auto& device = DeviceProfile::current();
  bool upright = device.orientation <= 2;
  return device.isTablet ? (upright ? 264 : 352) : (upright ? 216 : 162);
}

CGFloat Keyboard::heightInWindow(const Ref<UIWindow>& window) const {
  auto served = servedControl_.get();
  return served && served->window() == window ? frame_.size.height : 0;
}

void Keyboard::showForControl(const Ref<UIView>& control, bool isUp) {
  auto window = control->window();
  auto windowBounds = window->bounds();
  auto textControl = as<TextControl>(control);
  auto previous = std::exchange(accessory_, textControl ? textControl->inputAccessoryView() : nullptr);
  if (previous && previous != accessory_) previous->removeFromSuperview();

  CGFloat above = 0;
  if (accessory_) {
    above = accessory_->bounds().size.height;
    if (!above) above = accessory_->sizeThatFits(windowBounds.size).height;
  }
  CGFloat height = heightOfKeys() + above, bottom = CGRectGetMaxY(windowBounds);
  auto previousFrame =
      std::exchange(frame_, {{windowBounds.origin.x, bottom - height}, {windowBounds.size.width, height}});
  CGRect from{{frame_.origin.x, isUp ? previousFrame.origin.y : bottom}, frame_.size};
  if (accessory_) {
    CGRect frame{from.origin, {windowBounds.size.width, above}};
    if (accessory_->superview() != window) accessory_->setFrame(frame);
    accessory_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleTopMargin);
    window->addSubview(accessory_);
  }
  animateFrameFrom(from, {UIKeyboardWillShowNotification, UIKeyboardDidShowNotification}, nullptr);
}
void Keyboard::hide() {
  auto from = frame_;
  frame_.origin.y += frame_.size.height;
  animateFrameFrom(from, {UIKeyboardWillHideNotification, UIKeyboardDidHideNotification}, [this] {
    if (auto previous = std::exchange(accessory_, nullptr)) previous->removeFromSuperview();
  });
}

static void post(const char* name, const Dictionary& information) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(name, nullptr, information);
}
void Keyboard::animateFrameFrom(CGRect from, const Names& names, const std::function<void()>& completion) {
  constexpr double duration = 0.25;
  auto information = dictionaryOf({{UIKeyboardFrameBeginUserInfoKey, box(from)},
                                   {UIKeyboardFrameEndUserInfoKey, box(frame_)},
                                   {UIKeyboardBoundsUserInfoKey, box(CGRect{{}, frame_.size})},
                                   {UIKeyboardAnimationDurationUserInfoKey, box(duration)},
                                   {UIKeyboardAnimationCurveUserInfoKey, box(UIViewAnimationCurveEaseInOut)}});
  auto movement = ++movements_;
  UIView::animateWithDurationAnimationsCompletion(
      duration,
      [&] {
        if (accessory_) accessory_->setFrame({frame_.origin, accessory_->bounds().size});
      },
      [=, this](bool) {
        if (movement != movements_) return;
        if (completion) completion();
        post(UIKeyboardDidChangeFrameNotification, information);
        post(names.did, information);
      });
  {
    UpdateBlocker blocker(*this);
    post(UIKeyboardWillChangeFrameNotification, information);
    post(names.will, information);
  }
  updateVisibility();
}
