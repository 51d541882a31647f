// A rectangle with round corners as the path of a context.
#pragma once
#include "platform/Graphics/CGContext.h"

void addRoundRect(const CGContextRef& context, CGRect rect, CGFloat radius);
