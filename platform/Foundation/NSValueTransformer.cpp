/*
 * Creates a new transformer on each call if the named class descends from this one.
 */
#include "platform/Foundation/NSValueTransformer.h"

IMPLEMENT(NSValueTransformer)

Ref<NSValueTransformer> NSValueTransformer::valueTransformerForName(Key name) {
  auto type = Class::named(name);
  return type && type->isKindOf(theClass()) ? as<NSValueTransformer>(type->create()) : nullptr;
}
