// Draws small icons that are written as text, such as "M 4 4 L 18 18" for a line and "A 11 11 8 0 360 Z" for a circle.
//
// M moves to a point, and L draws a line to one. C draws a Bézier curve: it has two control points and the end point. A
// draws an arc: it has the centre, the radius, and the start and end angles in degrees. An arc continues the open
// shape, if there is one. Z closes the shape.
//
// Line widths are rounded to whole pixels, and lines have round ends. Whole numbers as coordinates give sharp edges if
// the scale is a whole number, too.
#pragma once
#include "platform/Graphics/CGContext.h"

void strokeIcon(const CGContextRef& context, const char* iconPath, CGFloat lineWidth);
void fillIcon(const CGContextRef& context, const char* iconPath);
