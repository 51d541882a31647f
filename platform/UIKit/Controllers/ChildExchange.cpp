#include "platform/UIKit/Controllers/ChildExchange.h"

void ChildExchange::run(ScreenChange& change) const {
  change.finish();
  bool isSeen = container->isShown();
  if (from && isSeen) from->beginAppearanceTransitionAnimated(false, animated);
  if (to && isSeen) to->beginAppearanceTransitionAnimated(true, animated);
  auto former = from && from->isViewLoaded() ? from->view() : nullptr;
  if (isSeen) place();
  if (to && isSeen) to->view()->layoutIfNeeded();

  auto arrive = [container = container, from = from, to = to, former, end = end] {
    if (former && former->isDescendantOfView(container->view())) former->removeFromSuperview();
    if (from) from->endAppearanceTransition();
    if (to && container->isHere()) to->endAppearanceTransition();
    if (end) end();
  };
  if (animated && transition)
    change.carry(transition, arrive);
  else
    change.run(
        animated, movement ? movement : [] {}, arrive);
}
