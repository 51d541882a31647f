#include "platform/UIKit/Dialogs/UIAlertAction.h"

IMPLEMENT(UIAlertAction)

Ref<UIAlertAction> UIAlertAction::actionWithTitleStyleHandler(const String& title, UIAlertActionStyle style,
                                                              const Handler& handler) {
  auto action = make<UIAlertAction>();
  action->title_ = title;
  action->style_ = style;
  action->handler_ = handler;
  return action;
}
String UIAlertAction::title() const { return title_; }
UIAlertActionStyle UIAlertAction::style() const { return style_; }
void UIAlertAction::runHandler() {
  if (handler_) handler_(this);
}
