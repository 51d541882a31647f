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
  void removeButtons();
  void addButton(const UIAlertAction& action, const Object& target, Selector press);  // its tag is its index

  CGSize sizeThatFits(CGSize room) const override;
  void layoutSubviews() override;
  std::function<void()> answerTo(const KeyInput& key) override;

 private:
  struct Button {
    Ref<UIButton> view;
    UIAlertActionStyle style;
    bool cancels() const { return style == UIAlertActionStyleCancel; }
  };
  CGFloat line() const { return 1 / contentScaleFactor(); }
  CGFloat layOutTexts() const;
  bool standSideBySide() const;
  CGFloat heightOfButtons() const;

  Ref<UIScrollView> texts_;  // long ones are scrolled
  Ref<UILabel> title_, message_;
  std::vector<Button> buttons_;
};
