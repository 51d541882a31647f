// Children of a container take the place of others: one in one's place as a rule, several where they lie side by side.
// All are told that it begins and that it is over, the new ones lie where they belong and are laid out before anything
// moves, and the views of the former ones leave at the end. Either may be missing. The container says where its
// children lie and how they move:
//
//   ChildExchange{.container = this, .from = {shown}, .to = {next}, .place = [&] { ... }}.run(change_);
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

struct ChildExchange {
  using Step = ScreenChange::Step;
  using Children = std::vector<Ref<UIViewController>>;
  Ref<UIViewController> container;
  Children from, to;
  bool animated = false;
  Step place;          // while the container shows: the new children's views lie in it, as they will at the end
  Step start = {};     // once all is laid out: those that come from elsewhere go there
  Step movement = {};  // animated with the views' own means
  std::function<void(const Step& arrived)> transition = {};  // or by any other, which tells when it has arrived
  Step end = {};                                             // also when the next exchange has overtaken this one

  void run(ScreenChange& change) const;
};

// For the view of a screen that has left. Where that was overtaken on its way, it is still seen to go on.
void takeAway(const Ref<UIView>& view);
