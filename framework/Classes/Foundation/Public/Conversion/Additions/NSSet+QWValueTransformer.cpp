#include "framework/Classes/Foundation/Public/Conversion/Additions/NSArray+QWValueTransformer.h"

// Creates a set of the requested class, which may be NSSet, NSMutableSet or a subclass of it.
static Ref<NSSet> createSet(Class& receiver, const Array& objects) {
  if (!receiver.isKindOf(NSMutableSet::theClass())) return make<NSSet>(objects);
  auto set = as<NSMutableSet>(receiver.create());
  set->addObjectsFromArray(objects);
  return set;
}
static Ref<NSSet> setWithContent(Class& receiver, const Array& list, const String& contentClassName) {
  return createSet(receiver, convertFromNSArrayWithContentClassName(list, contentClassName));
}
static Ref<NSSet> setFromList(Class& receiver, const Array& list) {
  return createSet(receiver, convertFromNSArray(list));
}

[[maybe_unused]] static const bool extended = NSSet::theClass().extend({
    operation<setWithContent>("convertFromNSArray:withContentClassName:"),
    operation<setFromList>("convertFromNSArray:"),
});
