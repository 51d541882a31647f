// Everything that the runtime speaks in.
#pragma once
#include "platform/Runtime/Format.h"
#include "platform/Runtime/NSArray.h"
#include "platform/Runtime/NSCharacterSet.h"
#include "platform/Runtime/NSDictionary.h"
#include "platform/Runtime/NSIndexPath.h"
#include "platform/Runtime/NSIndexSet.h"
#include "platform/Runtime/NSNull.h"
#include "platform/Runtime/NSSet.h"
#include "platform/Runtime/NSString.h"
#include "platform/Runtime/NSValue.h"
