// One child of a container takes another's place. Both are told that it begins and that it is over, the new one lies
// where it belongs and is laid out before anything moves, and the former one's view leaves at the end. Either may be
// missing. The container says where its child lies and how it moves:
//
//   ChildExchange{.container = this, .from = shown, .to = next, .place = [&] { ... }}.run(change_);
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

struct ChildExchange {
  using Step = ScreenChange::Step;
  Ref<UIViewController> container, from, to;
  bool animated = false;
  Step place;          // while the container shows: the new child's view lies in it, where the movement begins
  Step movement = {};  // animated with the views' own means
  std::function<void(const Step& arrived)> transition = {};  // or by any other, which tells when it has arrived
  Step end = {};                                             // also when the next exchange has overtaken this one

  void run(ScreenChange& change) const;
};
