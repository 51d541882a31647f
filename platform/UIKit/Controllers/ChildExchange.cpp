#include "platform/UIKit/Controllers/ChildExchange.h"

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/NSArray.h"

static ChildExchange::Children withoutNull(ChildExchange::Children children) {
  std::erase(children, nullptr);
  return children;
}

void ChildExchange::run(ScreenChange& change) const {
  change.finish();
  bool isContainerShown = container->isShown();
  auto disappearing = withoutNull(from), appearing = withoutNull(to);
  for (auto& child : disappearing)  // a child may still be shown although its container is disappearing
    if (isContainerShown || child->isShown())
      child->beginTransition(false, animated, ScreenAppearance::Notifier::Successor);
  if (isContainerShown && animated) container->ignoreTapsBriefly();
  if (isContainerShown)
    for (auto& child : appearing) child->beginAppearanceTransitionAnimated(true, animated);
  std::vector<std::pair<Ref<UIViewController>, Ref<UIView>>> oldViews;
  for (auto& child : disappearing)
    if (child->isViewLoaded()) oldViews.emplace_back(child, child->view());
  if (isContainerShown) placeViews();
  if (isContainerShown)
    for (auto& child : appearing) child->view()->layoutIfNeeded();
  if (isContainerShown && moveToStart) moveToStart();
  // A new child may have been removed again while it was loaded, or have covered the container with another controller.
  // The container notifies only children whose views it contains, so the others are notified here that they disappear.
  bool isCovered = isContainerShown && !container->isShown() && !container->view()->window();
  for (auto& child : appearing)
    if (isContainerShown && (isCovered || !child->view()->isDescendantOfView(container->view()))) {
      child->beginAppearanceTransitionAnimated(false, false);
      child->endAppearanceTransition();
    }

  // If the next exchange brings a child back, that exchange ends the child's transition.
  auto finish = [container = container, disappearing, appearing, oldViews, completion = completion] {
    for (auto& [child, view] : oldViews) {
      auto parent = child->parentViewController();
      bool hasNewParent = parent && parent != container;  // usually, the child that replaces it has become its parent
      if (!hasNewParent && !child->isShown() && view->isDescendantOfView(container->view()))
        removeDisappearedView(view);
    }
    for (auto& child : disappearing)
      if (!child->isShown()) child->endTransition(ScreenAppearance::Notifier::Successor);
    if (container->hasAppeared())
      for (auto& child : appearing)
        if (child->isShown()) child->endAppearanceTransition();
    if (completion) completion();
  };
  if (animated && runTransition)
    change.runTransition(runTransition, finish);
  else
    change.animate(
        animated, animate ? animate : [] {}, finish);
}

// If the view is still moving, only its layer stays, so the view receives no touches and can be shown elsewhere
// meanwhile. The layer is removed after the duration of a transition. By then, the next screen covers it.
void removeDisappearedView(const Ref<UIView>& view) {
  auto layer = view->layer(), superlayer = layer->superlayer();
  bool isMoving = layer->animationForKey("position") && superlayer;
  auto index = isMoving ? superlayer->sublayers()->indexOfObjectIdenticalTo(layer) : 0;
  view->removeFromSuperview();
  if (!isMoving) return;
  superlayer->insertSublayerAtIndex(layer, index);
  auto stay = make<CAAnimation>();
  stay->setDuration(ScreenChange::duration);
  stay->completion = [view, screen = view->owner()](bool) {  // retains `screen`: it may be the view's data source
    if (!view->superview()) view->layer()->removeFromSuperlayer();
  };
  layer->addAnimationForKey(stay, "stay");
}
