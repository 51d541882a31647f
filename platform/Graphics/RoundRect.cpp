#include "platform/Graphics/RoundRect.h"

void addRoundRect(const CGContextRef& context, CGRect r, CGFloat radius) {
  CGContextBeginPath(context);
  CGContextMoveToPoint(context, CGRectGetMidX(r), CGRectGetMinY(r));
  CGContextAddArcToPoint(context, CGRectGetMaxX(r), CGRectGetMinY(r), CGRectGetMaxX(r), CGRectGetMaxY(r), radius);
  CGContextAddArcToPoint(context, CGRectGetMaxX(r), CGRectGetMaxY(r), CGRectGetMinX(r), CGRectGetMaxY(r), radius);
  CGContextAddArcToPoint(context, CGRectGetMinX(r), CGRectGetMaxY(r), CGRectGetMinX(r), CGRectGetMinY(r), radius);
  CGContextAddArcToPoint(context, CGRectGetMinX(r), CGRectGetMinY(r), CGRectGetMaxX(r), CGRectGetMinY(r), radius);
  CGContextClosePath(context);
}
