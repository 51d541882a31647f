// The view of an alert: a title and a message, with the buttons below. Internal to this folder.
#pragma once
#include <cmath>

#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Dialogs/UIAlertAction.h"
#include "platform/UIKit/Gestures/DialogKeys.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class AlertPanel : public UIView, public DialogKeys {
  OBJECT(AlertPanel, UIView)
  void init(CGRect frame) override;
  void setTexts(const String& title, const String& message);
  // Creates a button for each action. A button's tag is the index of its action. The button of the `preferred` action
  // is bold, or the cancel button if `preferred` is null.
  void setButtons(const std::vector<Ref<UIAlertAction>>& actions, const Ref<UIAlertAction>& preferred,
                  const Object& target, Selector press);
  // The time of the last key press that was meant as text. If the user can type when a UIAlertView appears, that moment
  // counts as a key press, too.
  double lastTyped = -HUGE_VAL;

  CGSize sizeThatFits(CGSize available) const override;
  void layoutSubviews() override;
  std::function<void()> actionForKey(const KeyInput& key) override;

 private:
  CGFloat separatorWidth() const { return 1 / contentScaleFactor(); }
  CGFloat layOutTextsAndReturnHeight() const;
  bool buttonsFitSideBySide() const;
  CGFloat buttonsHeight() const;

  Ref<UIScrollView> textArea_;  // scrolls if the texts are too long for the screen
  Ref<UILabel> title_, message_;
  std::vector<Ref<UIButton>> buttons_;
  Ref<UIButton> boldButton_, cancelButton_;
};
