// The older API for alerts. An alert view has its own window in front of all others, and reports the pressed button to
// its delegate.
#pragma once
#include "platform/UIKit/Views/UIWindow.h"

class UIAlertController;
class UIAlertView;

class UIAlertViewDelegate {
 public:
  virtual void alertViewClickedButtonAtIndex(const Ref<UIAlertView>&, int64_t) {}  // called before the alert closes
  // Also called if the program closed the alert.
  virtual void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>&, int64_t) {}

 protected:
  ~UIAlertViewDelegate() = default;
};

class UIAlertView : public UIView {
  OBJECT(UIAlertView, UIView)
  UIAlertView() { cancelButtonIndex_ = preferredButtonIndex_ = -1; }
  // If `cancelButtonTitle` isn't null, the first button is the cancel button.
  void init(const String& title, const String& message, const Ref<UIAlertViewDelegate>& delegate,
            const String& cancelButtonTitle, const Array& otherButtonTitles = nullptr);

  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, message, setMessage, Copy)
  PROPERTY(Weak<UIAlertViewDelegate>, delegate, setDelegate)
  int64_t addButtonWithTitle(const String& title);  // returns the button's index
  PROPERTY(int64_t, cancelButtonIndex, setCancelButtonIndex)
  PROPERTY(int64_t, preferredButtonIndex, setPreferredButtonIndex)  // its button is bold, instead of the cancel button

  void show();  // the alert retains itself while it is shown
  bool isVisible() const { return bool(window_); }
  void dismissWithClickedButtonIndexAnimated(int64_t index, bool animated);

 private:
  void pressButton(int64_t index);

  std::vector<String> buttons_;
  Ref<UIWindow> window_;
  Weak<UIWindow> previousKeyWindow_;
  Ref<UIAlertController> controller_;
  Ref<UIAlertView> selfWhileShown_;  // the alert itself while it is shown, so that it isn't destroyed
};
