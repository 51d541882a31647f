// The device's keyboard. It serves whoever is typed in, and tells everybody what it covers of the window.
#pragma once
#include "platform/UIKit/Text/TypedText.h"
#include "platform/UIKit/Views/UIWindow.h"

// They are posted by nobody. "Did" comes when it has arrived, unless it goes on elsewhere by then.
inline constexpr char UIKeyboardWillShowNotification[] = "UIKeyboardWillShowNotification";
inline constexpr char UIKeyboardDidShowNotification[] = "UIKeyboardDidShowNotification";
inline constexpr char UIKeyboardWillHideNotification[] = "UIKeyboardWillHideNotification";
inline constexpr char UIKeyboardDidHideNotification[] = "UIKeyboardDidHideNotification";
inline constexpr char UIKeyboardWillChangeFrameNotification[] = "UIKeyboardWillChangeFrameNotification";
inline constexpr char UIKeyboardDidChangeFrameNotification[] = "UIKeyboardDidChangeFrameNotification";

// Frames are those in the window. Both have the size that it has at the end: where it comes from says only the place.
inline constexpr char UIKeyboardFrameBeginUserInfoKey[] = "UIKeyboardFrameBeginUserInfoKey";
inline constexpr char UIKeyboardFrameEndUserInfoKey[] = "UIKeyboardFrameEndUserInfoKey";
inline constexpr char UIKeyboardBoundsUserInfoKey[] = "UIKeyboardBoundsUserInfoKey";
inline constexpr char UIKeyboardAnimationDurationUserInfoKey[] = "UIKeyboardAnimationDurationUserInfoKey";
inline constexpr char UIKeyboardAnimationCurveUserInfoKey[] = "UIKeyboardAnimationCurveUserInfoKey";

class Keyboard {
 public:
  static Keyboard& current();

  // Keys on the screen take their usual room of it. Whoever types on keys of his own needs none.
  bool hasKeysOnScreen = true;

  // It shows for each control in which typing begins, and hides when typing ends: not on the way from one to the next.
  bool changeFocus(Passing<bool()> begin);
  void typingEnded() { updateVisibility(false); }
  void screenDidRotate() { updateVisibility(true); }
  Ref<TypedText> focusedText() const;                         // nothing where keys mean something else
  CGFloat heightInWindow(const Ref<UIWindow>& window) const;  // at the foot of the window

 private:
  CGFloat heightOfKeys() const;
  void updateVisibility(bool anew);
  void showFor(const Ref<UIView>& control, bool isUp);
  void hide();
  struct Busy;
  struct Names {
    const char *will, *did;
  };
  void animateFrom(CGRect from, const Names& names, const std::function<void()>& arrived);

  Weak<UIView> servedControl_;
  Ref<UIView> accessory_;  // stands on the keys, and belongs to them
  CGRect frame_;
  uint64_t movements_ = 0;
  int busyCount_ = 0;
};
