// A copy of a list for a property that holds objects of one class, each at one place. Files set such properties by
// name, with whatever they hold: anything else is reported and left out.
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
      assertionFailure(object->isa().name() + " stands twice in a list of " + T::theClass().name());
    else
      fitting.push_back(object);
  return make<NSArray>(std::move(fitting));
}

// The objects of a list that another one doesn't have, too. Either may be missing.
inline Array without(const Array& objects, const Array& others) {
  std::vector<Object> left;
  for (auto& object : objects ? objects : make<NSArray>())
    if (!others || others->indexOfObjectIdenticalTo(object) == NSNotFound) left.push_back(object);
  return make<NSArray>(std::move(left));
}
