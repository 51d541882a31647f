#include "platform/UIKit/Controllers/ChildExchange.h"

static ChildExchange::Children present(ChildExchange::Children children) {
  std::erase(children, nullptr);
  return children;
}

void ChildExchange::run(ScreenChange& change) const {
  change.finish();
  bool isSeen = container->isShown();
  auto leaving = present(from), coming = present(to);
  if (isSeen) {
    for (auto& child : leaving) child->beginAppearanceTransitionAnimated(false, animated);
    for (auto& child : coming) child->beginAppearanceTransitionAnimated(true, animated);
  }
  std::vector<std::pair<Ref<UIViewController>, Ref<UIView>>> former;
  for (auto& child : leaving)
    if (child->isViewLoaded()) former.emplace_back(child, child->view());
  if (isSeen) place();
  if (isSeen)
    for (auto& child : coming) child->view()->layoutIfNeeded();

  auto arrive = [container = container, leaving, coming, former, end = end] {
    for (auto& [child, view] : former) {
      auto parent = child->parentViewController();
      bool isTaken = parent && parent != container;  // by one that has come in its place, as a rule
      if (!isTaken && view->isDescendantOfView(container->view())) view->removeFromSuperview();
    }
    for (auto& child : leaving) child->endAppearanceTransition();
    if (container->isHere())
      for (auto& child : coming) child->endAppearanceTransition();
    if (end) end();
  };
  if (animated && transition)
    change.carry(transition, arrive);
  else
    change.run(
        animated, movement ? movement : [] {}, arrive);
}
