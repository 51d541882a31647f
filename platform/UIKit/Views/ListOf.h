// Returns a copy of `objects` for a property that takes objects of class `T`, each of them only once. Style sheets and
// other files can set such a property to anything, so unsuitable objects are reported and left out.
#pragma once
#include <algorithm>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/NSArray.h"

template <class T>
Array listOf(const Array& objects) {
  std::vector<Object> fitting;
  for (auto& object : objects ? objects : make<NSArray>())
    if (!is<T>(object))
      assertionFailure(object->isa().name() + " in a list of " + T::theClass().name());
    else if (std::find(fitting.begin(), fitting.end(), object) != fitting.end())
      assertionFailure(object->isa().name() + " occurs twice in a list of " + T::theClass().name());
    else
      fitting.push_back(object);
  return make<NSArray>(std::move(fitting));
}

// Returns the objects that `others` doesn't contain. Both arrays can be null.
inline Array without(const Array& objects, const Array& others) {
  std::vector<Object> remaining;
  for (auto& object : objects ? objects : make<NSArray>())
    if (!others || others->indexOfObjectIdenticalTo(object) == NSNotFound) remaining.push_back(object);
  return make<NSArray>(std::move(remaining));
}
