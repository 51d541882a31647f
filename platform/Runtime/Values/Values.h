// Includes all basic value classes, such as strings, numbers, lists and dictionaries.
#pragma once
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSCharacterSet.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/Runtime/Values/NSIndexSet.h"
#include "platform/Runtime/Values/NSNull.h"
#include "platform/Runtime/Values/NSSet.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/Runtime/Values/NSValue.h"
