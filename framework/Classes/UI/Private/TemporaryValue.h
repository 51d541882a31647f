// Changes a property of a view temporarily, and restores its previous value afterwards.
#pragma once
#include <optional>

#include "platform/UIKit/Views/UIView.h"

template <class T>
using SavedValue = Attached<std::optional<Ref<T>>>;

// Sets `value`, and first saves the previous value in `savedValue` unless one is saved already. If `value` is null,
// restores the saved value, so the next call saves again.
template <class T, class View>
void setTemporaryValue(View& view, const Ref<T>& value, const SavedValue<T>& savedValue, Ref<T> (View::*get)() const,
                       void (View::*set)(Ref<T>)) {
  auto saved = savedValue(view);
  if (value) {
    if (!saved) savedValue.set(view, (view.*get)());
    (view.*set)(value);
  } else if (saved) {
    (view.*set)(*saved);
    savedValue.set(view, std::nullopt);
  }
}
