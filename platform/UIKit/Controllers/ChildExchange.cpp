#include "platform/UIKit/Controllers/ChildExchange.h"

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/NSArray.h"

static ChildExchange::Children present(ChildExchange::Children children) {
  std::erase(children, nullptr);
  return children;
}

void ChildExchange::run(ScreenChange& change) const {
  change.finish();
  bool isSeen = container->isShown();
  auto leaving = present(from), coming = present(to);
  for (auto& child : leaving)  // who is shown hears of it, though the container may have been told that it leaves
    if (isSeen || child->isShown()) child->begin(false, animated, ScreenStay::Teller::Successor);
  if (isSeen && animated) container->showsSomethingNew();
  if (isSeen)
    for (auto& child : coming) child->beginAppearanceTransitionAnimated(true, animated);
  std::vector<std::pair<Ref<UIViewController>, Ref<UIView>>> former;
  for (auto& child : leaving)
    if (child->isViewLoaded()) former.emplace_back(child, child->view());
  if (isSeen) place();
  if (isSeen)
    for (auto& child : coming) child->view()->layoutIfNeeded();
  if (isSeen && start) start();
  // One that comes may have left again, or covered the container, which has told only those that lay in it.
  bool isCovered = isSeen && !container->isShown() && !container->view()->window();
  for (auto& child : coming)
    if (isSeen && (isCovered || !child->view()->isDescendantOfView(container->view()))) {
      child->beginAppearanceTransitionAnimated(false, false);
      child->endAppearanceTransition();
    }

  // Whoever has turned back on the way arrives with the exchange that follows.
  auto arrive = [container = container, leaving, coming, former, end = end] {
    for (auto& [child, view] : former) {
      auto parent = child->parentViewController();
      bool isTaken = parent && parent != container;  // by one that has come in its place, as a rule
      if (!isTaken && !child->isShown() && view->isDescendantOfView(container->view())) takeAway(view);
    }
    for (auto& child : leaving)
      if (!child->isShown()) child->end(ScreenStay::Teller::Successor);
    if (container->isHere())
      for (auto& child : coming)
        if (child->isShown()) child->endAppearanceTransition();
    if (end) end();
  };
  if (animated && transition)
    change.carry(transition, arrive);
  else
    change.run(
        animated, movement ? movement : [] {}, arrive);
}

// Only its layer stays: nobody can touch it there, and the view may be shown elsewhere meanwhile. It goes when the one
// that has overtaken it covers its place.
void takeAway(const Ref<UIView>& view) {
  auto layer = view->layer(), around = layer->superlayer();
  bool isOnItsWay = layer->animationForKey("position") && around;
  auto place = isOnItsWay ? around->sublayers()->indexOfObjectIdenticalTo(layer) : 0;
  view->removeFromSuperview();
  if (!isOnItsWay) return;
  around->insertSublayerAtIndex(layer, place);
  auto stay = make<CAAnimation>();
  stay->setDuration(ScreenChange::duration);
  stay->whenStopped = [view, screen = view->owner()](bool) {  // which may have filled it
    if (!view->superview()) view->layer()->removeFromSuperlayer();
  };
  layer->addAnimationForKey(stay, "stay");
}
