/*
 * Lets a box stand in for a view that other layouts may use too. Most methods start with `view()`,
 * which finds the view if necessary and moves it into the proxy's container view, so even a getter
 * can change the view tree. Measurements and frames then go to the view's own layout node, which
 * is linked to the proxy that took it last.
 */
#include "framework/Classes/Layout/QWLayoutViewProxy.h"

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"

IMPLEMENT(QWLayoutViewProxy)

// ---- the view

Ref<UIView> QWLayoutViewProxy::view() const {
  auto host = containerLayoutView();
  if (!host) return {};
  // Another superview means that a different layout has taken the view since, so it is fetched
  // back.
  if (!view_ || view_->superview() != host) const_cast<QWLayoutViewProxy*>(this)->moveViewToContainer();
  return view_;
}
void QWLayoutViewProxy::setView(Ref<UIView> view) {
  change("view", [&] { view_ = std::move(view); });
}

// Returns false for a view that contains this proxy.
bool QWLayoutViewProxy::isOutsideView(const Ref<UIView>& view) const {
  // Needs a container view, which `view()` has checked before it gets here.
  return !containerLayoutView()->isDescendantOfView(view) && !isDescendantOf(layoutBox(view));
}
// Searches the container view, then the containers around it.
Ref<UIView> QWLayoutViewProxy::findNamedView() const {
  for (auto host = containerLayoutView(); host;) {
    auto found = viewWithName(host, name());
    if (found && isOutsideView(found)) return found;
    // The climb follows layout containers, not superviews, so it ends at a view that no box
    // contains.
    auto container = layoutBox(host).container();
    host = container ? container->containerLayoutView() : nullptr;
  }
  return {};
}
void QWLayoutViewProxy::moveViewToContainer() {
  if (!view_ || !isOutsideView(view_)) setView(findNamedView());
  if (!view_) return;
  auto& box = layoutBox(view_);
  if (&box.rootLayoutBox() != &rootLayoutBox())
    box.invalidateLayout();  // the proxy's own tree is being measured, so it must not be invalidated
  // Needed in addition, because the call above does nothing if the old tree was already cleared,
  // and it is skipped within the same tree.
  box.clearMeasurements();
  auto container = containerLayoutView();
  // Removed before the subviews are counted. If the view is already one of three here, the count
  // becomes 2, which is the index for the end.
  view_->removeFromSuperview();
  container->insertSubviewAtIndex(view_, int64_t(container->subviews()->count()));
  box.setContainerLayoutBox(this);
}

void QWLayoutViewProxy::setupViewAttributes() {
  if (auto target = view(); target && viewAttributes_) transformToObject(viewAttributes_, target);
}

// ---- measuring and layout

CGSize QWLayoutViewProxy::maximumSize() const {
  auto target = view();
  return target && target->hidden() ? CGSize() : super::maximumSize();
}
CGSize QWLayoutViewProxy::minimumSize() const {
  auto target = view();
  return target && target->hidden() ? CGSize() : super::minimumSize();
}
CGRect QWLayoutViewProxy::frame() const {
  auto target = view();
  return target ? target->frame() : CGRect();
}

CGSize QWLayoutViewProxy::measure(CGSize constraint) {
  auto target = view();
  // A hidden view has zero limits and takes no space, but if no view is found, a minimum size set
  // on the proxy still applies.
  return withinLimits(target && !target->hidden() ? layoutBox(target).preferredSizeConstraintToSize(constraint)
                                                  : CGSize());
}
void QWLayoutViewProxy::performLayoutWithFrame(CGRect frame) {
  setBoxFrameTakingCareOfTransform({frame.origin, preferredSizeConstraintToSize(frame.size)});
  if (auto target = view()) layoutBox(target).performLayoutWithFrame(frame);
}
void QWLayoutViewProxy::setBoxFrameTakingCareOfTransform(CGRect frame) {
  if (auto target = view()) layoutBox(target).setBoxFrameTakingCareOfTransform(frame);
}
void QWLayoutViewProxy::clearMeasurements() {
  // Uses `view_` because `view()` could move the view during clearing. The link is checked so that
  // a view now held by another proxy keeps its measurements.
  if (view_ && layoutBox(view_).container() == this) layoutBox(view_).clearMeasurements();
  super::clearMeasurements();
}

Object QWLayoutViewProxy::layoutWithName(const String& name) const {
  auto target = view();
  return target ? layoutBox(target).layoutWithName(name) : Object();
}
Object QWLayoutViewProxy::layoutWithKeyPath(const String& path) const {
  auto target = view();
  return target ? layoutBox(target).layoutWithKeyPath(path) : Object();
}
