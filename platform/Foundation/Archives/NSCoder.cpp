/*
 * Provides keyed methods that only raise an exception with the coder's class name, so coders with
 * keys must override them.
 */
#include "platform/Foundation/Archives/NSCoder.h"

IMPLEMENT(NSCoder)

static NSException notKeyed(const NSCoder& coder) {
  return {NSInvalidArgumentException, coder.isa().name() + " has no keys"};
}
void NSCoder::encodeObjectForKey(const Object&, Key) { throw notKeyed(*this); }
Object NSCoder::decodeObjectForKey(Key) { throw notKeyed(*this); }
bool NSCoder::containsValueForKey(Key) const { throw notKeyed(*this); }
