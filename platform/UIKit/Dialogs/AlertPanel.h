// What an alert looks like: a title and a message, and the buttons below them. For the sources of dialogs only.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Dialogs/UIAlertAction.h"
#include "platform/UIKit/Gestures/DialogKeys.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class AlertPanel : public UIView, public DialogKeys {
  OBJECT(AlertPanel, UIView)
  void init(CGRect frame) override;
  void setTexts(const String& title, const String& message);
  // Their tags are their indexes. One of them stands in bold: the preferred one, or else the one that cancels.
  void setButtons(const std::vector<Ref<UIAlertAction>>& actions, const Ref<UIAlertAction>& preferred,
                  const Object& target, Selector press);
  double lastTyped = -HUGE_VAL;  // by somebody who may go on without having looked up

  CGSize sizeThatFits(CGSize room) const override;
  void layoutSubviews() override;
  std::function<void()> actionForKey(const KeyInput& key) override;

 private:
  CGFloat lineWidth() const { return 1 / contentScaleFactor(); }
  CGFloat layOutTexts() const;
  bool buttonsFitSideBySide() const;
  CGFloat buttonsHeight() const;

  Ref<UIScrollView> textArea_;  // long ones are scrolled
  Ref<UILabel> title_, message_;
  std::vector<Ref<UIButton>> buttons_;
  Ref<UIButton> boldButton_, cancelButton_;
};
