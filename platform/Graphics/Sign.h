// Small line drawings written as text: the signs on bars, icons.
//
// M and L go to a point, C goes there by two others. A goes along an arc, given by its middle, its radius and the
// angles where it begins and ends; it starts a shape of its own where none is open. Z closes. "M 4 4 L 18 18" is a
// line, "A 11 11 8 0 360 Z" a circle.
//
// Lines are as wide as whole pixels and have round ends. Points on whole numbers make sharp edges at every scale.
#pragma once
#include "platform/Graphics/CGContext.h"

void strokeSign(const CGContextRef& context, const char* sign, CGFloat lineWidth);
void fillSign(const CGContextRef& context, const char* sign);
