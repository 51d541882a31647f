#include "framework/Classes/UI/Public/Controllers/Containers/QWSplitView.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/Runtime/Computed.h"

IMPLEMENT(QWSplitViewConstraints)
IMPLEMENT(QWSplitView)

void QWSplitViewConstraints::postInit() {
  super::postInit();
  setSize(-1);
}

static constexpr Attached<Ref<QWSplitViewConstraints>> attachedConstraints{"splitViewConstraints"};

Ref<QWSplitViewConstraints> splitViewConstraints(UIViewController& controller) {
  if (!attachedConstraints(controller)) setSplitViewConstraints(controller, QWSplitViewConstraints::constraints());
  return attachedConstraints(controller);
}
void setSplitViewConstraints(UIViewController& controller, const Ref<QWSplitViewConstraints>& constraints) {
  attachedConstraints.set(controller, constraints);
}

// ---- views

String QWSplitView::bindingContext() const { return format("QWSplitView<%p>", this); }
void QWSplitView::dealloc() {
  removeAllBindingsForContext(bindingContext());
  super::dealloc();
}

Array QWSplitView::controllerViews() const { return controllerViews_; }
void QWSplitView::reloadData() {
  std::vector<Object> views;
  {
    QWBindingsContext context(bindingContext());
    auto source = delegate();
    auto requestLayout = [split = Weak<QWSplitView>(this)](auto&) {
      if (auto view = split.get()) view->setNeedsLayout();
    };
    for (int64_t i = 0, count = source ? source->numberOfViewsInSplitView(this) : 0; i < count; ++i) {
      views.push_back(source->splitViewViewAtIndex(this, i));
      auto constraints = source->splitViewConstraintsForViewAtIndex(this, i);
      for (auto key : {"type", "size"}) bindWithBlock(constraints, key, requestLayout);
    }
  }
  change("controllerViews", [&] { controllerViews_ = make<NSArray>(std::move(views)); });
  preformLayoutOnSubViewControllers();
  for (auto& view : Array(controllerViews_)) addSubview(as<UIView>(view));
}

// ---- layout

std::vector<CGRect> QWSplitView::computeFramesForViewsWithConstraints(
    const std::vector<Ref<QWSplitViewConstraints>>& constraints) const {
  bool isVertical = orientation() == QWSplitViewOrientationVertical;
  auto available = bounds().size;
  CGFloat extent = isVertical ? available.height : available.width, fixed = 0, flexible = 0;
  auto sizeOf = [&](const QWSplitViewConstraints& c) {
    return c.type() == QWSplitViewConstraintsTypeFixedSizeRatio ? extent * c.size() : c.size();
  };
  for (auto& c : constraints) c->type() == QWSplitViewConstraintsTypeFlexibleSize ? flexible += 1 : fixed += sizeOf(*c);

  std::vector<CGRect> frames;
  CGFloat position = 0;
  for (auto& c : constraints) {
    CGFloat size = c->type() == QWSplitViewConstraintsTypeFlexibleSize ? (extent - fixed) / flexible : sizeOf(*c);
    frames.push_back(isVertical ? CGRectMake(0, position, available.width, size)
                                : CGRectMake(position, 0, size, available.height));
    position += size;
  }
  return frames;
}
void QWSplitView::layoutSubviews() {
  super::layoutSubviews();
  preformLayoutOnSubViewControllers();
}
void QWSplitView::preformLayoutOnSubViewControllers() {
  auto source = delegate();
  auto views = controllerViews_;
  // The delegate's list may have changed since the last reload.
  if (!source || !views || source->numberOfViewsInSplitView(this) != int64_t(views->count())) return;
  std::vector<Ref<QWSplitViewConstraints>> constraints;
  for (size_t i = 0; i < views->count(); ++i)
    constraints.push_back(source->splitViewConstraintsForViewAtIndex(this, int64_t(i)));
  auto frames = computeFramesForViewsWithConstraints(constraints);
  for (size_t i = 0; i < frames.size(); ++i) as<UIView>(views[i])->setFrame(CGRectIntegral(frames[i]));
}

[[maybe_unused]] static const bool extended = UIViewController::theClass().extend(
    {computed<splitViewConstraints, setSplitViewConstraints>("splitViewConstraints")});
[[maybe_unused]] static const bool described = describe<QWSplitViewConstraints>(
    {{"type", LABELS(QWSplitViewConstraintsType, QWSplitViewConstraintsTypeFlexibleSize,
                     QWSplitViewConstraintsTypeFixedSizeInPixels, QWSplitViewConstraintsTypeFixedSizeRatio)}});
