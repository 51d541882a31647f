#include "framework/Classes/Layout/QWLayoutViewProxy.h"

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"

IMPLEMENT(QWLayoutViewProxy)

// ---- the view

Ref<UIView> QWLayoutViewProxy::view() const {
  auto host = containerLayoutView();
  if (!host) return {};
  if (!view_ || view_->superview() != host) const_cast<QWLayoutViewProxy*>(this)->moveViewToContainer();
  return view_;
}
void QWLayoutViewProxy::setView(Ref<UIView> view) {
  change("view", [&] { view_ = std::move(view); });
}

// Not one that this stand-in lies in itself.
bool QWLayoutViewProxy::canRepresent(const Ref<UIView>& view) const {
  return !containerLayoutView()->isDescendantOfView(view) && !liesIn(layoutBox(view));
}
// In the container view, then in the container views around it.
Ref<UIView> QWLayoutViewProxy::findNamedView() const {
  for (auto around = containerLayoutView(); around;) {
    auto found = viewWithName(around, name());
    if (found && canRepresent(found)) return found;
    auto container = layoutBox(around).container();
    around = container ? container->containerLayoutView() : nullptr;
  }
  return {};
}
void QWLayoutViewProxy::moveViewToContainer() {
  if (!view_ || !canRepresent(view_)) setView(findNamedView());
  if (!view_) return;
  auto& box = layoutBox(view_);
  if (&box.rootLayoutBox() != &rootLayoutBox()) box.invalidateLayout();  // this tree is being measured just now
  box.clearMeasurements();
  auto host = containerLayoutView();
  view_->removeFromSuperview();
  host->insertSubviewAtIndex(view_, int64_t(host->subviews()->count()));
  box.setContainerLayoutBox(this);
}

void QWLayoutViewProxy::setupViewAttributes() {
  if (auto shown = view(); shown && viewAttributes_) transformToObject(viewAttributes_, shown);
}

// ---- as a child of its stack

CGSize QWLayoutViewProxy::maximumSize() const {
  auto shown = view();
  return shown && shown->hidden() ? CGSize() : super::maximumSize();
}
CGSize QWLayoutViewProxy::minimumSize() const {
  auto shown = view();
  return shown && shown->hidden() ? CGSize() : super::minimumSize();
}
CGRect QWLayoutViewProxy::frame() const {
  auto shown = view();
  return shown ? shown->frame() : CGRect();
}

CGSize QWLayoutViewProxy::measure(CGSize constraint) {
  auto shown = view();
  return withinLimits(shown && !shown->hidden() ? layoutBox(shown).preferredSizeConstraintToSize(constraint)
                                                : CGSize());
}
void QWLayoutViewProxy::performLayoutWithFrame(CGRect frame) {
  setBoxFrameTakingCareOfTransform({frame.origin, preferredSizeConstraintToSize(frame.size)});
  if (auto shown = view()) layoutBox(shown).performLayoutWithFrame(frame);
}
void QWLayoutViewProxy::setBoxFrameTakingCareOfTransform(CGRect frame) {
  if (auto shown = view()) layoutBox(shown).setBoxFrameTakingCareOfTransform(frame);
}
void QWLayoutViewProxy::clearMeasurements() {
  if (view_ && layoutBox(view_).container() == this) layoutBox(view_).clearMeasurements();
  super::clearMeasurements();
}

Object QWLayoutViewProxy::layoutWithName(const String& name) const {
  auto shown = view();
  return shown ? layoutBox(shown).layoutWithName(name) : Object();
}
Object QWLayoutViewProxy::layoutWithKeyPath(const String& path) const {
  auto shown = view();
  return shown ? layoutBox(shown).layoutWithKeyPath(path) : Object();
}
