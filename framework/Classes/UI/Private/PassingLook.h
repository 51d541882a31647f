// A look that a view has for a while: what it looked like before is kept, and comes back afterwards.
#pragma once
#include <optional>

#include "platform/UIKit/Views/UIView.h"

template <class T>
using SavedValue = Attached<std::optional<Ref<T>>>;

// No look ends the one that there is.
template <class T, class View>
void setTemporaryValue(View& view, const Ref<T>& look, const SavedValue<T>& former, Ref<T> (View::*get)() const,
                       void (View::*set)(Ref<T>)) {
  auto before = former(view);
  if (look) {
    if (!before) former.set(view, (view.*get)());
    (view.*set)(look);
  } else if (before) {
    (view.*set)(*before);
    former.set(view, std::nullopt);
  }
}
