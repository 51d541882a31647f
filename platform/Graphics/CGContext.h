// A drawing destination, such as a bitmap, with its graphics state: colours, transform, clip and so on.
#pragma once
#include "platform/Graphics/UIColor.h"

enum CGLineCap : int32_t { kCGLineCapButt, kCGLineCapRound, kCGLineCapSquare };
enum CGLineJoin : int32_t { kCGLineJoinMiter, kCGLineJoinRound, kCGLineJoinBevel };
enum CGBlendMode : int32_t {
  kCGBlendModeNormal,
  kCGBlendModeMultiply,
  kCGBlendModeScreen,
  kCGBlendModeOverlay,
  kCGBlendModeDarken,
  kCGBlendModeLighten,
  kCGBlendModeClear = 16,
  kCGBlendModeCopy,
  kCGBlendModeSourceIn,
  kCGBlendModeSourceOut,
  kCGBlendModeSourceAtop,
  kCGBlendModeDestinationOver,
  kCGBlendModeDestinationIn,
  kCGBlendModeDestinationOut
};
class CGContext : public NSObject {
  OBJECT(CGContext, NSObject)
  CGContext();
  struct Canvas;
  Canvas& canvas() const { return *canvas_; }
  void init(std::unique_ptr<Canvas> inside);

 protected:
  ~CGContext() override;

 private:
  std::unique_ptr<Canvas> canvas_;
};
using CGContextRef = Ref<CGContext>;

// All functions accept a null context: they write a log line and draw nothing.

void CGContextSaveGState(const CGContextRef& context);
void CGContextRestoreGState(const CGContextRef& context);

void CGContextScaleCTM(const CGContextRef& context, CGFloat sx, CGFloat sy);
void CGContextTranslateCTM(const CGContextRef& context, CGFloat tx, CGFloat ty);
void CGContextRotateCTM(const CGContextRef& context, CGFloat angle);
CGAffineTransform CGContextGetCTM(const CGContextRef& context);  // from the context's coordinates to pixels

void CGContextSetFillColorWithColor(const CGContextRef& context, const CGColorRef& color);
void CGContextSetStrokeColorWithColor(const CGContextRef& context, const CGColorRef& color);
void CGContextSetLineWidth(const CGContextRef& context, CGFloat width);
void CGContextSetLineCap(const CGContextRef& context, CGLineCap cap);
void CGContextSetLineJoin(const CGContextRef& context, CGLineJoin join);
void CGContextSetLineDash(const CGContextRef& context, CGFloat phase, std::span<const CGFloat> lengths);
void CGContextSetAlpha(const CGContextRef& context, CGFloat alpha);
void CGContextSetBlendMode(const CGContextRef& context, CGBlendMode mode);
// Adds a shadow to everything that is drawn from now on. The current transform doesn't affect `offset`. A null colour
// turns the shadow off.
void CGContextSetShadowWithColor(const CGContextRef& context, CGSize offset, CGFloat blur, const CGColorRef& color);

// Points of the path stay where they are if the transform changes afterwards. Filling or stroking the path, or clipping
// to it, also ends it.
void CGContextBeginPath(const CGContextRef& context);
void CGContextMoveToPoint(const CGContextRef& context, CGFloat x, CGFloat y);
void CGContextAddLineToPoint(const CGContextRef& context, CGFloat x, CGFloat y);
void CGContextAddCurveToPoint(const CGContextRef& context, CGFloat x1, CGFloat y1, CGFloat x2, CGFloat y2, CGFloat x,
                              CGFloat y);
// Adds an arc between two angles. The angle grows from `from` to `to`, or decreases if `clockwise` is true.
void CGContextAddArc(const CGContextRef& context, CGFloat x, CGFloat y, CGFloat radius, CGFloat from, CGFloat to,
                     bool clockwise);
// Adds a line towards (x1, y1), and rounds the corner there in the direction of (x2, y2).
void CGContextAddArcToPoint(const CGContextRef& context, CGFloat x1, CGFloat y1, CGFloat x2, CGFloat y2,
                            CGFloat radius);
void CGContextAddRect(const CGContextRef& context, CGRect rect);
void CGContextAddEllipseInRect(const CGContextRef& context, CGRect rect);
void CGContextClosePath(const CGContextRef& context);
void CGContextFillPath(const CGContextRef& context);
void CGContextStrokePath(const CGContextRef& context);

void CGContextClip(const CGContextRef& context);
void CGContextClipToRect(const CGContextRef& context, CGRect rect);
// Restricts drawing to the opaque parts of the mask, or to its white parts if it has no alpha channel.
void CGContextClipToMask(const CGContextRef& context, CGRect rect, const CGImageRef& mask);
CGRect CGContextGetClipBoundingBox(const CGContextRef& context);

void CGContextFillRect(const CGContextRef& context, CGRect rect);
void CGContextFillEllipseInRect(const CGContextRef& context, CGRect rect);
// Draws the image with its top at the largest y. So it is upright if y grows upwards, as in a plain bitmap context, and
// upside down otherwise.
void CGContextDrawImage(const CGContextRef& context, CGRect rect, const CGImageRef& image);
