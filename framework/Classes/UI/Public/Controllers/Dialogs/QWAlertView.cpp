#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "platform/Runtime/Values/NSArray.h"

IMPLEMENT(QWAlertViewAction)
IMPLEMENT(QWAlertView)

void QWAlertView::postInit() {
  setAlertView(make<UIAlertView>());
  alertView()->setDelegate(this);
  setActions(make<NSMutableArray>());
}
void QWAlertView::init(const String& title, const String& message) {
  postInit();
  setTitle(title);
  setMessage(message);
}
void QWAlertView::dealloc() {
  if (auto block = deallocBlock()) block();
  clearBindingsContext(this);
  super::dealloc();
}

void QWAlertView::addButtonWithTitleAction(const String& title, const QWDialogBlock& action) {
  actions()->addObject(make<QWAlertViewAction>(title, action));
}

void QWAlertView::show() {
  setupAlertView();
  alertView()->show();
  selfWhileVisible_ = this;
}
void QWAlertView::setupAlertView() {
  alertView()->setTitle(title());
  alertView()->setMessage(message());
  for (auto& action : actions()) alertView()->addButtonWithTitle(as<QWAlertViewAction>(action)->title());
}
void QWAlertView::alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>&, int64_t index) {
  auto self = std::exchange(selfWhileVisible_, nullptr);
  auto action = uint64_t(index) < actions()->count() ? as<QWAlertViewAction>(actions()->objectAtIndex(index)) : nullptr;
  if (auto block = action ? action->actionBlock() : nullptr) block();
}
