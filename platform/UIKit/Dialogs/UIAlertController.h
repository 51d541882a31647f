// A question or a message in front of the screen. Everything below waits until one of its buttons is pressed.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Dialogs/UIAlertAction.h"

class UIControl;

enum UIAlertControllerStyle : int64_t { UIAlertControllerStyleAlert = 1 };

class UIAlertController : public UIViewController {
  OBJECT(UIAlertController, UIViewController)
  static Ref<UIAlertController> alertControllerWithTitleMessagePreferredStyle(const String& title,
                                                                              const String& message,
                                                                              UIAlertControllerStyle style);
  PROPERTY(String, message, setMessage, Copy)
  READONLY(Array, actions)
  void addAction(const Ref<UIAlertAction>& action);                  // before it is shown
  PROPERTY(Ref<UIAlertAction>, preferredAction, setPreferredAction)  // in bold, in place of the one that cancels

  // A button was pressed: the alert closes, then the action runs.
  virtual void chooseAction(const Ref<UIAlertAction>& action);

  void loadView() override;
  void viewWillAppear(bool animated) override;
  void press(const Ref<UIControl>& button);
  OPERATION("press:", press)

 protected:
  bool isPresentedAsSheet() const override { return true; }
  CGRect presentedFrameIn(CGRect bounds) const override;
  void placePresentedView(CGRect bounds, bool isDismissed) override;

 private:
  std::vector<Ref<UIAlertAction>> actions_;
};
