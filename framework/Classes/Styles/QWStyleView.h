// Draws the background of a view: fill color, gradient, image, rounded corners, borders, separators and shadow.
//
// A style view is the lowest subview of the view that it decorates. It has the same size, plus the space that the
// shadow needs. The decorated view's own content, such as a label's text, is drawn above the background but below the
// borders and separators.
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Views/UIView.h"

class NSNumber;

enum QWStyleViewCornerType : uint64_t {
  QWStyleViewCornerTypeNone,
  QWStyleViewCornerTypeTop,
  QWStyleViewCornerTypeBottom,
  QWStyleViewCornerTypeAll
};
// Flags that can be combined.
enum QWStyleViewBorderLocation : int64_t {
  QWStyleViewBorderLocationNone = 0,
  QWStyleViewBorderLocationTop = 2,
  QWStyleViewBorderLocationBottom = 4,
  QWStyleViewBorderLocationRight = 8,
  QWStyleViewBorderLocationLeft = 16,
  QWStyleViewBorderLocationAll = 30
};
enum QWStyleViewSeparatorLocation : int64_t {
  QWStyleViewSeparatorLocationNone = 0,
  QWStyleViewSeparatorLocationTop = 2,
  QWStyleViewSeparatorLocationBottom = 4,
  QWStyleViewSeparatorLocationRight = 8,
  QWStyleViewSeparatorLocationLeft = 16,
  QWStyleViewSeparatorLocationAll = 30
};
enum QWStyleViewGradientStyle : int64_t { QWStyleViewGradientStyleVertical, QWStyleViewGradientStyleHorizontal };

class QWStyleView : public UIView {
  OBJECT(QWStyleView, UIView)
  void init(CGRect frame) override;
  virtual void postInit();  // sets the default values

  PROPERTY(Ref<UIColor>, fillColor, setFillColor)
  PROPERTY(CGRect, drawFrame, setDrawFrame)          // the background without its shadow, in the view's coordinates
  PROPERTY(CGRect, originalFrame, setOriginalFrame)  // the frame as it was set, without the space for the shadow

  ACCESSORS(uint64_t, corners, setCorners)  // a QWStyleViewCornerType
  PROPERTY(CGFloat, roundedCornerSize, setRoundedCornerSize)

  // The colors are spread evenly, unless there is a location from 0 to 1 for each of them.
  PROPERTY(QWStyleViewGradientStyle, gradientStyle, setGradientStyle)
  PROPERTY(Array, gradientColors, setGradientColors, Holds<UIColor>)
  PROPERTY(Array, gradientColorLocations, setGradientColorLocations, Holds<NSNumber>)

  ACCESSORS(Ref<UIImage>, image, setImage)
  PROPERTY(UIViewContentMode, imageContentMode, setImageContentMode)

  PROPERTY(Ref<UIColor>, borderColor, setBorderColor)
  ACCESSORS(CGFloat, borderWidth, setBorderWidth)
  ACCESSORS(QWStyleViewBorderLocation, borderLocation, setBorderLocation)

  PROPERTY(Ref<UIColor>, separatorColor, setSeparatorColor)
  PROPERTY(CGFloat, separatorWidth, setSeparatorWidth)
  PROPERTY(Array, separatorDashLengths, setSeparatorDashLengths, Holds<NSNumber>)
  PROPERTY(CGFloat, separatorDashPhase, setSeparatorDashPhase)
  PROPERTY(CGLineCap, separatorLineCap, setSeparatorLineCap)
  PROPERTY(CGLineJoin, separatorLineJoin, setSeparatorLineJoin)
  ACCESSORS(UIEdgeInsets, separatorInsets, setSeparatorInsets)
  ACCESSORS(QWStyleViewSeparatorLocation, separatorLocation, setSeparatorLocation)

  PROPERTY(Ref<UIColor>, embossTopColor, setEmbossTopColor)
  PROPERTY(Ref<UIColor>, embossBottomColor, setEmbossBottomColor)

  // The shadow appears only at the sides that have a border.
  PROPERTY(Ref<UIColor>, borderShadowColor, setBorderShadowColor)
  PROPERTY(CGFloat, borderShadowRadius, setBorderShadowRadius)
  PROPERTY(CGSize, borderShadowOffset, setBorderShadowOffset)

  // Redraws the view and recalculates the space for its shadow. Call it after setting properties that don't redraw by
  // themselves, such as `borderColor` or `borderShadowRadius`.
  void updateDisplay();

  void setFrame(CGRect frame) override;
  Ref<UIColor> backgroundColor() const override;
  void setBackgroundColor(Ref<UIColor> color) override;

  void drawRect(CGRect rect) override;
  virtual void drawInRectInContext(CGRect rect, const CGContextRef& context);
  // Adds lines along the given sides to the context's path. Lines of any width lie completely inside the rectangle.
  void generateBorderPathWithStyleWidthInRect(const CGContextRef& path, int64_t sides, CGFloat width, CGRect rect);
  void generateTopEmbossPathInRect(const CGContextRef& path, CGRect rect);
  void generateBottomEmbossPathInRect(const CGContextRef& path, CGRect rect);

  void drawLayerInContext(const Ref<CALayer>& layer, const Ref<CGContext>& context) override;

 protected:
  CGRect frameForAutoresizing() const override { return originalFrame_; }

 private:
  template <class T>
  void setAndRedraw(T& member, const T& value, const char* key);
  bool hasShadow() const;
  bool hasBorder() const;
  bool hasSeparator() const;
  UIEdgeInsets shadowInsets() const;

  void updateEdgeLayer();
  void drawBackground(CGRect rect, const CGContextRef& context);
  void drawEdgeLines(CGRect rect, const CGContextRef& context);
  void drawShadow(CGRect rect, const CGContextRef& context);
  void drawFill(CGRect rect, const CGContextRef& context);
  void drawImage(CGRect rect, const CGContextRef& context);
  void drawGradient(CGRect rect, const CGContextRef& context);
  void drawEmboss(CGRect rect, const CGContextRef& context);
  void drawSeparator(CGRect rect, const CGContextRef& context);
  void drawBorder(CGRect rect, const CGContextRef& context);
  void addOutlinePath(const CGContextRef& path, CGRect rect);
  void clipToOutline(const CGContextRef& context, CGRect rect);
  CGFloat cornerRadius(CGRect rect, CGFloat inset = 0) const;  // reduced if the rectangle is too small for it
  CGFloat embossInset(int64_t side) const;

  uint64_t corners_ = QWStyleViewCornerTypeNone;
  Ref<UIImage> image_;
  CGFloat borderWidth_ = 1;
  QWStyleViewBorderLocation borderLocation_ = QWStyleViewBorderLocationNone;
  UIEdgeInsets separatorInsets_;
  QWStyleViewSeparatorLocation separatorLocation_ = QWStyleViewSeparatorLocationNone;
  Ref<CALayer> edgeLayer_;  // draws borders, separators and emboss lines above the content of the parent view; null if
                            // not needed
};
