// Where drawing goes: a bitmap, an image in the making, a window. Everything else about it is its graphics state.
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

// Drawing without a context does nothing but leave a log line.

void CGContextSaveGState(const CGContextRef& context);
void CGContextRestoreGState(const CGContextRef& context);

void CGContextScaleCTM(const CGContextRef& context, CGFloat sx, CGFloat sy);
void CGContextTranslateCTM(const CGContextRef& context, CGFloat tx, CGFloat ty);
void CGContextRotateCTM(const CGContextRef& context, CGFloat angle);
CGAffineTransform CGContextGetCTM(const CGContextRef& context);  // to pixels

void CGContextSetFillColorWithColor(const CGContextRef& context, const CGColorRef& color);
void CGContextSetStrokeColorWithColor(const CGContextRef& context, const CGColorRef& color);
void CGContextSetLineWidth(const CGContextRef& context, CGFloat width);
void CGContextSetLineCap(const CGContextRef& context, CGLineCap cap);
void CGContextSetLineJoin(const CGContextRef& context, CGLineJoin join);
void CGContextSetLineDash(const CGContextRef& context, CGFloat phase, std::span<const CGFloat> lengths);
void CGContextSetAlpha(const CGContextRef& context, CGFloat alpha);
void CGContextSetBlendMode(const CGContextRef& context, CGBlendMode mode);
// What is drawn from now on casts a shadow. The offset is not transformed; an empty colour ends it.
void CGContextSetShadowWithColor(const CGContextRef& context, CGSize offset, CGFloat blur, const CGColorRef& color);

// The path keeps the coordinates it was built in. Painting it, or clipping to it, ends it.
void CGContextBeginPath(const CGContextRef& context);
void CGContextMoveToPoint(const CGContextRef& context, CGFloat x, CGFloat y);
void CGContextAddLineToPoint(const CGContextRef& context, CGFloat x, CGFloat y);
void CGContextAddCurveToPoint(const CGContextRef& context, CGFloat x1, CGFloat y1, CGFloat x2, CGFloat y2, CGFloat x,
                              CGFloat y);
// From one angle to the other, by growing angles unless clockwise.
void CGContextAddArc(const CGContextRef& context, CGFloat x, CGFloat y, CGFloat radius, CGFloat from, CGFloat to,
                     bool clockwise);
// Rounds the corner at the first point, on the way to the second.
void CGContextAddArcToPoint(const CGContextRef& context, CGFloat x1, CGFloat y1, CGFloat x2, CGFloat y2,
                            CGFloat radius);
void CGContextAddRect(const CGContextRef& context, CGRect rect);
void CGContextAddEllipseInRect(const CGContextRef& context, CGRect rect);
void CGContextClosePath(const CGContextRef& context);
void CGContextFillPath(const CGContextRef& context);
void CGContextStrokePath(const CGContextRef& context);

void CGContextClip(const CGContextRef& context);
void CGContextClipToRect(const CGContextRef& context, CGRect rect);
// Drawing shows where the mask is opaque; of an image without transparency, where it is white.
void CGContextClipToMask(const CGContextRef& context, CGRect rect, const CGImageRef& mask);
CGRect CGContextGetClipBoundingBox(const CGContextRef& context);

void CGContextFillRect(const CGContextRef& context, CGRect rect);
void CGContextFillEllipseInRect(const CGContextRef& context, CGRect rect);
// The image's top is where y is largest: it is upright where y runs up, as in a plain bitmap context.
void CGContextDrawImage(const CGContextRef& context, CGRect rect, const CGImageRef& image);
