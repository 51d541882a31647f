#include "platform/Graphics/IconPath.h"

#include <algorithm>
#include <cmath>
#include <sstream>

static void addIconPath(const CGContextRef& context, const char* iconPath) {
  CGContextBeginPath(context);
  std::istringstream in(iconPath);
  CGFloat n[6];
  auto read = [&](int count) {
    for (int i = 0; i < count; ++i) in >> n[i];
  };
  bool isOpen = false;
  for (char step; in >> step; isOpen = step != 'Z') switch (step) {
      case 'M':
        read(2);
        CGContextMoveToPoint(context, n[0], n[1]);
        break;
      case 'L':
        read(2);
        CGContextAddLineToPoint(context, n[0], n[1]);
        break;
      case 'C':
        read(6);
        CGContextAddCurveToPoint(context, n[0], n[1], n[2], n[3], n[4], n[5]);
        break;
      case 'A': {
        read(5);
        CGFloat from = n[3] * M_PI / 180, to = n[4] * M_PI / 180;
        if (!isOpen) CGContextMoveToPoint(context, n[0] + n[2] * std::cos(from), n[1] + n[2] * std::sin(from));
        CGContextAddArc(context, n[0], n[1], n[2], from, to, to < from);
        break;
      }
      case 'Z': CGContextClosePath(context); break;
    }
}

void strokeIcon(const CGContextRef& context, const char* iconPath, CGFloat lineWidth) {
  auto toPixels = CGContextGetCTM(context);
  CGFloat pixelsPerPoint = std::hypot(toPixels.a, toPixels.b);
  CGFloat pixels = std::max(1.0, std::round(lineWidth * pixelsPerPoint));
  // The middle of a line with an odd number of pixels has to lie inside a pixel, not between two, otherwise its edges
  // are blurred.
  CGFloat shift = std::fmod(pixels, 2) / 2 / pixelsPerPoint;
  CGContextSaveGState(context);
  CGContextTranslateCTM(context, shift, shift);
  CGContextSetLineWidth(context, pixels / pixelsPerPoint);
  CGContextSetLineCap(context, kCGLineCapRound);
  CGContextSetLineJoin(context, kCGLineJoinRound);
  addIconPath(context, iconPath);
  CGContextStrokePath(context);
  CGContextRestoreGState(context);
}
void fillIcon(const CGContextRef& context, const char* iconPath) {
  addIconPath(context, iconPath);
  CGContextFillPath(context);
}
