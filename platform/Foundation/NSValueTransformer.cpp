#include "platform/Foundation/NSValueTransformer.h"

IMPLEMENT(NSValueTransformer)
