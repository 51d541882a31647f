// Replaces children that a container shows with others, and notifies all of them that they appear or disappear. The new
// views are added and laid out before the animation starts, and the old views are removed after it. `from` and `to` may
// contain null. The container positions the views and animates them:
//
//   ChildExchange{.container = this, .from = {shown}, .to = {next}, .placeViews = [&] { ... }}.run(change_);
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

struct ChildExchange {
  using Step = ScreenChange::Step;
  using Children = std::vector<Ref<UIViewController>>;
  Ref<UIViewController> container;
  Children from, to;
  bool animated = false;
  Step placeViews;  // adds the new children's views at their final position; called only if the container is shown
  Step moveToStart = {};  // after the layout: moves views to where their animation starts
  Step animate = {};      // changes views, inside an animation block if `animated`
  std::function<void(const Step& finish)> runTransition = {};  // replaces `animate`, and calls `finish` at its end
  Step completion = {};                                        // also called if the next exchange interrupts this one

  void run(ScreenChange& change) const;
};

// Removes the view of a screen that has disappeared. If its animation is still running, its layer stays visible until
// the animation of the next screen is over.
void removeDisappearedView(const Ref<UIView>& view);
