// Shows a message or a question with buttons in front of the screen, which can't be used until a button is pressed.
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
  void addAction(const Ref<UIAlertAction>& action);                  // has no effect on an alert that is already shown
  PROPERTY(Ref<UIAlertAction>, preferredAction, setPreferredAction)  // its button is bold, instead of the cancel button

  // Called when a button was pressed. Closes the alert, and runs the action afterwards.
  virtual void chooseAction(const Ref<UIAlertAction>& action);

  void loadView() override;
  void viewWillAppear(bool animated) override;
  void press(const Ref<UIControl>& button);
  OPERATION("press:", press)

 protected:
  bool isPresentedAsSheet() const override { return true; }
  CGRect presentedFrameIn(CGRect bounds) const override;
  void layOutPresentedView(CGRect bounds, bool isDismissed) override;

 private:
  std::vector<Ref<UIAlertAction>> actions_;
};
