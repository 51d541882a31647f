// Starts a new path in the context: a rectangle with rounded corners.
#pragma once
#include "platform/Graphics/CGContext.h"

void addRoundRect(const CGContextRef& context, CGRect rect, CGFloat radius);
