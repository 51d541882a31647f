/*
 * Sets up and draws one of six symbols, and the kind chosen in `init` determines everything else:
 * the reserved width, whether the symbol reacts to touches, and the drawing. The symbols are drawn
 * around the center of the bounds, so they stay centered at any size.
 */
#include "platform/UIKit/Lists/CellMark.h"

#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

IMPLEMENT(CellMark)

void CellMark::init(Kind kind) {
  // Must come before the frame is made, because `width` depends on the kind.
  kind_ = kind;
  init(CGRectMake(0, 0, width(), 44));
  setOpaque(false);
  // A new size moves the center, so the symbol has to be drawn again rather than stretched.
  setContentMode(UIViewContentModeRedraw);
  // The arrow and the checkmark are mere decoration, so touches on them go to the views behind.
  setUserInteractionEnabled(kind != Kind::Arrow && kind != Kind::Check);
}
CGFloat CellMark::width() const {
  // In the order of `Kind`; a new kind needs an entry at the same position.
  static constexpr CGFloat widths[] = {30, 30, 43, 32, 32, 44};
  return widths[size_t(kind_)];
}

// Only the grip's own gesture recognizer may react to a touch on the grip, so dragging it neither scrolls the table nor
// swipes the row.
bool CellMark::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (kind_ == Kind::Grip) return recognizer->view().root() == this;
  return UIControl::gestureRecognizerShouldBegin(recognizer);
}

// Draws connected lines. The origin is the center of the symbol.
static void strokeLines(const CGContextRef& context, std::initializer_list<CGPoint> points) {
  CGContextBeginPath(context);
  for (auto p = points.begin(); p != points.end(); ++p)
    p == points.begin() ? CGContextMoveToPoint(context, p->x, p->y) : CGContextAddLineToPoint(context, p->x, p->y);
  CGContextStrokePath(context);
}
void CellMark::drawRect(CGRect) {
  constexpr CGFloat radius = 11;
  const CGRect disc = CGRectMake(-radius, -radius, 2 * radius, 2 * radius);
  auto context = UIGraphicsGetCurrentContext();
  CGContextTranslateCTM(context, bounds().size.width / 2, bounds().size.height / 2);
  CGContextSetLineWidth(context, 2);
  // The arrow and the grip keep this gray, while the other kinds set their own colors.
  UIColor::colorWithWhiteAlpha(0.78, 1)->setStroke();
  switch (kind_) {
    case Kind::Arrow: return strokeLines(context, {{-3, -6}, {3, 0}, {-3, 6}});
    case Kind::Check: tintColor()->setStroke(); return strokeLines(context, {{-7, 1}, {-2, 6}, {7, -6}});
    case Kind::Grip:
      CGContextSetLineWidth(context, 1);
      // In the usual height of 44 the center is at 22, so the first line, one point wide, covers
      // exactly 17 to 18.
      for (CGFloat y : {-4.5, -0.5, 3.5}) strokeLines(context, {{-9, y}, {9, y}});
      return;
    case Kind::Details:
      tintColor()->set();
      CGContextSetLineWidth(context, 1);
      // Inset by half the line width, so the outer edge of the ring has the full radius of 11.
      CGContextAddEllipseInRect(context, CGRectInset(disc, 0.5, 0.5));
      CGContextStrokePath(context);
      CGContextFillEllipseInRect(context, CGRectMake(-1.25, -6.5, 2.5, 2.5));
      CGContextSetLineWidth(context, 1.5);
      return strokeLines(context, {{0, -2}, {0, 6}});
    case Kind::Delete:
    case Kind::Insert:
      (kind_ == Kind::Delete ? UIColor::colorWithRedGreenBlueAlpha(1, 0.23, 0.19, 1)
                             : UIColor::colorWithRedGreenBlueAlpha(0.3, 0.85, 0.39, 1))
          ->setFill();
      CGContextFillEllipseInRect(context, disc);
      UIColor::whiteColor()->setStroke();
      strokeLines(context, {{-5, 0}, {5, 0}});
      if (kind_ == Kind::Insert) strokeLines(context, {{0, -5}, {0, 5}});
  }
}
