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
  auto leaving = withoutNull(from), arriving = withoutNull(to);
  for (auto& child : leaving)  // a child may still be shown although its container is disappearing
    if (isContainerShown || child->isShown()) child->beginTransition(false, animated, ScreenStay::Teller::Successor);
  if (isContainerShown && animated) container->ignoreTapsBriefly();
  if (isContainerShown)
    for (auto& child : arriving) child->beginAppearanceTransitionAnimated(true, animated);
  std::vector<std::pair<Ref<UIViewController>, Ref<UIView>>> oldViews;
  for (auto& child : leaving)
    if (child->isViewLoaded()) oldViews.emplace_back(child, child->view());
  if (isContainerShown) placeViews();
  if (isContainerShown)
    for (auto& child : arriving) child->view()->layoutIfNeeded();
  if (isContainerShown && moveToStart) moveToStart();
  // A new child may have been removed again while it was loaded, or have covered the container with another controller.
  // The container notifies only children whose views it contains, so the others are notified here.
  bool isCovered = isContainerShown && !container->isShown() && !container->view()->window();
  for (auto& child : arriving)
    if (isContainerShown && (isCovered || !child->view()->isDescendantOfView(container->view()))) {
      child->beginAppearanceTransitionAnimated(false, false);
      child->endAppearanceTransition();
    }

  // If the next exchange brings a child back, that exchange ends the child's transition.
  auto finish = [container = container, leaving, arriving, oldViews, completion = completion] {
    for (auto& [child, view] : oldViews) {
      auto parent = child->parentViewController();
      bool hasNewParent = parent && parent != container;  // usually by the child that replaces it
      if (!hasNewParent && !child->isShown() && view->isDescendantOfView(container->view()))
        removeDisappearedView(view);
    }
    for (auto& child : leaving)
      if (!child->isShown()) child->endTransition(ScreenStay::Teller::Successor);
    if (container->hasAppeared())
      for (auto& child : arriving)
        if (child->isShown()) child->endAppearanceTransition();
    if (completion) completion();
  };
  if (animated && runTransition)
    change.runTransition(runTransition, finish);
  else
    change.animate(
        animated, animate ? animate : [] {}, finish);
}

// If the view is still moving, only its layer stays, so the view takes no touches and can be shown elsewhere meanwhile.
// The layer is removed after a transition's duration, when the next screen covers it.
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
