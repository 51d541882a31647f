// The device's keyboard. It appears while a text is being edited, and posts notifications about the part of the window
// that it covers.
#pragma once
#include "platform/UIKit/Text/TypedText.h"
#include "platform/UIKit/Views/UIWindow.h"

// The keyboard's notifications have no sender. The "Did" notifications are posted when the animation ends, and left out
// if another movement of the keyboard has started by then.
inline constexpr char UIKeyboardWillShowNotification[] = "UIKeyboardWillShowNotification";
inline constexpr char UIKeyboardDidShowNotification[] = "UIKeyboardDidShowNotification";
inline constexpr char UIKeyboardWillHideNotification[] = "UIKeyboardWillHideNotification";
inline constexpr char UIKeyboardDidHideNotification[] = "UIKeyboardDidHideNotification";
inline constexpr char UIKeyboardWillChangeFrameNotification[] = "UIKeyboardWillChangeFrameNotification";
inline constexpr char UIKeyboardDidChangeFrameNotification[] = "UIKeyboardDidChangeFrameNotification";

// Keys of the notifications' user info. Frames are in window coordinates. Both have the final size, so they differ only
// in their origin.
inline constexpr char UIKeyboardFrameBeginUserInfoKey[] = "UIKeyboardFrameBeginUserInfoKey";
inline constexpr char UIKeyboardFrameEndUserInfoKey[] = "UIKeyboardFrameEndUserInfoKey";
inline constexpr char UIKeyboardBoundsUserInfoKey[] = "UIKeyboardBoundsUserInfoKey";
inline constexpr char UIKeyboardAnimationDurationUserInfoKey[] = "UIKeyboardAnimationDurationUserInfoKey";
inline constexpr char UIKeyboardAnimationCurveUserInfoKey[] = "UIKeyboardAnimationCurveUserInfoKey";

class Keyboard {
 public:
  static Keyboard& current();

  // False if the user types on a hardware keyboard. In that case, the on-screen keyboard has no height, and only the
  // control's accessory view is shown.
  bool hasKeysOnScreen = true;

  // Runs `begin`, which makes a text control the first responder, and updates the keyboard afterwards. The
  // keyboard stays visible when the focus moves from one text control to another.
  bool changeFocus(FunctionRef<bool()> begin);
  void updateAfterEditing() { updateVisibility(); }
  void updateAfterRotation() { updateVisibility(true); }
  Ref<TypedText> focusedText() const;  // null if no text has the focus, or if the focused one can't be edited now
  CGFloat heightInWindow(const Ref<UIWindow>& window) const;  // height of the part of `window` that the keyboard covers

 private:
  CGFloat heightOfKeys() const;
  void updateVisibility(bool forced = false);
  void showForControl(const Ref<UIView>& control, bool isUp);
  void hide();
  struct UpdateBlocker;
  struct Names {
    const char *will, *did;
  };
  void animateFrameFrom(CGRect from, const Names& names, const std::function<void()>& completion);

  Weak<UIView> servedControl_;
  Ref<UIView> accessory_;  // the control's `inputAccessoryView`, which is shown above the keys
  CGRect frame_;
  uint64_t movements_ = 0;
  int blockerCount_ = 0;
};
