#include "app/Classes/Framework/QVDView.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(QVDViewTemplate)
IMPLEMENT(QVDView)

void QVDView::dealloc() {
  unbind();
  super::dealloc();
}

Ref<QVDViewTemplate> QVDView::viewTemplate() const { return template_; }
void QVDView::setViewTemplate(Ref<QVDViewTemplate> viewTemplate) {
  change("viewTemplate", [&] { template_ = std::move(viewTemplate); });
  unbind();
  createInternalView();
}
void QVDView::createInternalView() {
  if (auto previous = subView()) previous->removeFromSuperview();
  setSubView(nullptr);
  auto create = template_ ? template_->viewCreationBlock() : nullptr;
  auto made = create ? create() : nullptr;
  if (!made) return;
  setSubView(made);
  for (UIView* view : {static_cast<UIView*>(this), made.get()})
    view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  addSubview(made);
}
void QVDView::layoutSubviews() {
  super::layoutSubviews();
  if (auto inner = subView()) inner->setFrame(bounds());
}

void QVDView::bind(const Object& record) {
  unbind();
  if (!template_) return;
  setInternal(make<NSMutableArray>());
  if (auto setup = template_->viewSetupBlock()) setup(subView(), record, this);
}
void QVDView::unbind() {
  removeAllBindingsForContext(ownContext());
  clearDownloadBindingsContext();
  setInternal(nullptr);
}
void QVDView::addObject(const Object& object) {
  if (!internal()) return assertionFailure("Try to insert an object outside the setupBlock");
  if (!object) return assertionFailure("try to add a nil object");
  internal()->addObject(object);
}

Object QVDView::ownContext() const { return NSValue::valueWithNonretainedObject(self()); }
String QVDView::contextOfDownloadBindings() const { return format("<%p>_download", this); }
void QVDView::beginDownloadBindingsContext() {
  beginBindingsContextPolicy(contextOfDownloadBindings(), QWBindingsContextPolicyRemovePreviousBindings);
}
void QVDView::clearDownloadBindingsContext() { removeAllBindingsForContext(contextOfDownloadBindings()); }
