/*
 * Reads single elements without failing on short or null lists, and builds reversed, shuffled or
 * mapped lists as new objects, which leaves the source list unchanged. A null list gives null or
 * false throughout.
 */
#include <cstdlib>

#include "framework/Classes/Foundation/Public/Helpers/Collections/NSArray+QWNSArrayAdditions.h"
#include "platform/Foundation/Text/NSPredicate.h"

static Object elementAt(const Array& array, size_t index) {
  return array && index < array->count() ? array->objectAtIndex(index) : Object();
}
Object first(const Array& array) { return elementAt(array, 0); }
Object second(const Array& array) { return elementAt(array, 1); }
Object last(const Array& array) { return array ? array->lastObject() : Object(); }
Array rest(const Array& array) {
  // For a list with one element the range is {1, 0}, which gives an empty list. The check of the
  // count keeps `count() - 1` from wrapping around for an empty one.
  return array && array->count() ? array->subarrayWithRange({1, array->count() - 1}) : array;
}

Ref<NSMutableArray> reversedArray(const Array& array) {
  if (!array) return {};
  return make<NSMutableArray>(std::vector<Object>(array->objects().rbegin(), array->objects().rend()));
}
Ref<NSMutableArray> shuffledArray(const Array& array) {
  if (!array) return {};
  auto objects = array->objects();
  // A Fisher-Yates shuffle. With three elements, index 2 is swapped with one of 0 to 2, then index
  // 1 with one of 0 to 1. Including the element's own index is what makes all orders equally
  // likely.
  for (size_t left = objects.size(); left > 1; --left)
    std::swap(objects[left - 1], objects[arc4random_uniform(uint32_t(left))]);
  return make<NSMutableArray>(std::move(objects));
}

bool containsString(const Array& array, const String& text) { return array && text && array->containsObject(text); }
bool containsObjectWithPredicate(const Array& array, const Ref<NSPredicate>& predicate) {
  if (!array || !predicate) return false;
  // The loop runs over a copy, because the predicate may run code that edits the list.
  for (auto& object : array->copied())
    if (predicate->evaluateWithObject(object)) return true;
  return false;
}

Ref<NSMutableArray> arrayWithValuesByMakingObjectsPerformSelectorWithObject(const Array& array, Selector selector,
                                                                            const Object& object) {
  if (!array) return {};
  auto values = make<NSMutableArray>();
  for (auto& element : array->copied()) {
    auto value = hasOperation(*element, selector) ? send(*element, selector, {object}) : Object();
    // A list can't hold null. The placeholder also keeps the positions aligned, so that the value
    // at index i belongs to the element at index i.
    values->addObject(value ? value : NSNull::null());
  }
  return values;
}
