// The older form of an alert. It lies in front of everything until a button is pressed, and tells its delegate which.
#pragma once
#include "platform/UIKit/Views/UIWindow.h"

class UIAlertController;
class UIAlertView;

class UIAlertViewDelegate {
 public:
  virtual void alertViewClickedButtonAtIndex(const Ref<UIAlertView>&, int64_t) {}       // then it closes
  virtual void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>&, int64_t) {}  // however it was closed

 protected:
  ~UIAlertViewDelegate() = default;
};

class UIAlertView : public UIView {
  OBJECT(UIAlertView, UIView)
  UIAlertView() { cancelButtonIndex_ = preferredButtonIndex_ = -1; }
  // The button that cancels is the first one, if there is a title for it.
  void init(const String& title, const String& message, const Ref<UIAlertViewDelegate>& delegate,
            const String& cancelButtonTitle, const Array& otherButtonTitles = nullptr);

  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, message, setMessage, Copy)
  PROPERTY(Weak<UIAlertViewDelegate>, delegate, setDelegate)
  int64_t addButtonWithTitle(const String& title);  // its index
  PROPERTY(int64_t, cancelButtonIndex, setCancelButtonIndex)
  PROPERTY(int64_t, preferredButtonIndex, setPreferredButtonIndex)  // in bold, in place of the one that cancels

  void show();  // it stays alive while it shows
  bool isVisible() const { return bool(window_); }
  void dismissWithClickedButtonIndexAnimated(int64_t index, bool animated);

 private:
  void pressButton(int64_t index);

  std::vector<String> buttons_;
  Ref<UIWindow> window_;
  Weak<UIWindow> previousKeyWindow_;
  Ref<UIAlertController> controller_;
  Ref<UIAlertView> selfWhileShown_;  // itself, while it shows
};
