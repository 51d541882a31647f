/*
 * Turns style properties into Core Graphics calls and keeps the view's frame large enough for its
 * shadow. The setters written out here store a value and go through `updateDisplay()`, which
 * applies `originalFrame_` again and requests a redraw. `setFrame()` derives `drawFrame_`, the
 * rectangle that `drawRect()` hands to the drawing methods. `drawRect()` first decides whether the
 * lines need `edgeLayer_`. If they do, it paints only the background, and the layer calls back
 * through `drawLayerInContext()` for the lines. Rounded outlines, borders and separators share one
 * path method, so their corners match.
 */
#include "framework/Classes/Styles/QWStyleView.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/CGGradient.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIImageView.h"

IMPLEMENT(QWStyleView)

// `UIColor::clearColor()` means that there is no color. Other transparent colors are still painted.
static bool isVisible(const Ref<UIColor>& color) { return color && color != UIColor::clearColor(); }

void QWStyleView::init(CGRect frame) {
  super::init(frame);
  postInit();
  // Must follow `postInit()`, because `shadowInsets()` reads the defaults set there.
  setFrame(frame);
}
void QWStyleView::postInit() {
  // `isVisible()` treats this color as none, so a new view paints nothing until a style sets a
  // color. The radius below likewise has no effect while `corners_` is none.
  fillColor_ = borderColor_ = separatorColor_ = UIColor::clearColor();
  roundedCornerSize_ = 10;
  separatorWidth_ = 1;
  borderShadowRadius_ = 2;
  setClipsToBounds(false);
  // Touches pass through to the views that the user can operate.
  setUserInteractionEnabled(false);
  setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
}

// ---- properties that redraw

template <class T>
void QWStyleView::setAndRedraw(T& member, const T& value, const char* key) {
  if (member == value) return;
  // The value has to be stored before `updateDisplay()`, because a new border location changes the
  // insets that `setFrame()` calculates.
  write<Retain>(member, value, key);
  updateDisplay();
}
void QWStyleView::updateDisplay() {
  // Starts from the frame without the shadow space. Passing `frame()` instead would add that space
  // again at each call. `setFrame()` requests a redraw only if the geometry changes, so a mere
  // change of color needs the explicit request below.
  setFrame(originalFrame_);
  setNeedsDisplay();
}

// A gradient replaces the fill in `drawFill()`, so the stored fill color isn't reported while
// there is one.
Ref<UIColor> QWStyleView::backgroundColor() const { return gradientColors_ ? UIColor::clearColor() : fillColor_; }
void QWStyleView::setBackgroundColor(Ref<UIColor> color) {
  setFillColor(color);
  // The inherited background would fill the whole bounds, including the space for the shadow and
  // the area outside rounded corners. It stays clear, and `drawFill()` paints the color inside the
  // outline.
  super::setBackgroundColor(UIColor::clearColor());
  updateDisplay();
}

uint64_t QWStyleView::corners() const { return corners_; }
void QWStyleView::setCorners(uint64_t corners) {
  if (corners == corners_) return;
  // Rounded corners leave pixels outside the outline unpainted, so the fill counts as opaque only
  // without corners and with an alpha of 1.
  bool fills = !corners && fillColor_ && CGColorGetAlpha(fillColor_->CGColor()) >= 1;
  if (!fills) super::setBackgroundColor(UIColor::clearColor());
  setOpaque(fills);
  setAndRedraw(corners_, corners, "corners");
}
Ref<UIImage> QWStyleView::image() const { return image_; }
void QWStyleView::setImage(Ref<UIImage> image) {
  if (image == image_) return;
  setOpaque(true);
  setAndRedraw(image_, image, "image");
}
CGFloat QWStyleView::borderWidth() const { return borderWidth_; }
void QWStyleView::setBorderWidth(CGFloat width) { setAndRedraw(borderWidth_, width, "borderWidth"); }
QWStyleViewBorderLocation QWStyleView::borderLocation() const { return borderLocation_; }
void QWStyleView::setBorderLocation(QWStyleViewBorderLocation sides) {
  setAndRedraw(borderLocation_, sides, "borderLocation");
}
UIEdgeInsets QWStyleView::separatorInsets() const { return separatorInsets_; }
void QWStyleView::setSeparatorInsets(UIEdgeInsets insets) { setAndRedraw(separatorInsets_, insets, "separatorInsets"); }
QWStyleViewSeparatorLocation QWStyleView::separatorLocation() const { return separatorLocation_; }
void QWStyleView::setSeparatorLocation(QWStyleViewSeparatorLocation sides) {
  setAndRedraw(separatorLocation_, sides, "separatorLocation");
}

// ---- the frame, with space for the shadow

static CGRect outsetRect(CGRect r, UIEdgeInsets by) {
  // Negative insets enlarge a rectangle: 4 points at each side turn {0, 0, 100, 50} into {-4, -4,
  // 108, 58}.
  return UIEdgeInsetsInsetRect(r, {-by.top, -by.left, -by.bottom, -by.right});
}

bool QWStyleView::hasShadow() const { return isVisible(borderShadowColor_) && borderShadowRadius_ > 0; }
// Reserves space only at sides with a border: twice the radius, plus the offset if it points
// towards that side. With borders all round, a radius of 2 and an offset of {0, 3}, the bottom
// gets 4 + 3 = 7 points and each other side gets 4. An offset away from a side doesn't reduce its
// space.
UIEdgeInsets QWStyleView::shadowInsets() const {
  if (!hasShadow()) return {};
  auto insetAt = [&](int64_t side, CGFloat offset) {
    return borderLocation_ & side ? 2 * borderShadowRadius_ + std::max(offset, 0.) : 0;
  };
  auto offset = borderShadowOffset_;
  return {insetAt(QWStyleViewBorderLocationTop, -offset.height), insetAt(QWStyleViewBorderLocationLeft, -offset.width),
          insetAt(QWStyleViewBorderLocationBottom, offset.height),
          insetAt(QWStyleViewBorderLocationRight, offset.width)};
}

// Takes the frame without the shadow. With insets of 4, 4, 7 and 4 (top, left, bottom, right), the
// frame {10, 20, 100, 50} becomes {6, 16, 108, 61} in the parent, and `drawFrame_` becomes {4, 4,
// 100, 50}. The background therefore stays where the caller placed it.
void QWStyleView::setFrame(CGRect frame) {
  setOriginalFrame(frame);
  auto insets = shadowInsets();
  auto previousSize = bounds().size;
  if (auto frameWithShadow = outsetRect(frame, insets); frameWithShadow != super::frame())
    super::setFrame(frameWithShadow);
  CGRect newDrawFrame{{insets.left, insets.top}, frame.size};
  // Both values must be compared. If only the bottom inset grows, `drawFrame_` stays the same
  // although the bounds get higher. `previousSize` is therefore read before the inherited setter
  // runs.
  if (newDrawFrame == drawFrame_ && bounds().size == previousSize) return;
  setDrawFrame(newDrawFrame);
  setNeedsDisplay();
}

// ---- drawing

void QWStyleView::drawRect(CGRect) {
  // Has to run first, because it creates or removes the layer that the choice below depends on.
  // Drawing the lines in both places would paint them twice.
  updateEdgeLayer();
  auto context = UIGraphicsGetCurrentContext();
  edgeLayer_ ? drawBackground(drawFrame_, context) : drawInRectInContext(drawFrame_, context);
}

// The separate layer is needed only if this view lies behind its parent's contents, the parent has
// such contents or is an image view, and there are lines to draw. Otherwise the layer is removed,
// and `drawRect()` paints the lines itself.
void QWStyleView::updateEdgeLayer() {
  auto parent = layer()->showsBehindContents() ? superview() : nullptr;
  bool isCovered = parent && (parent->layer()->contents() || is<UIImageView>(parent));
  bool hasEdges = hasBorder() || hasSeparator() || isVisible(embossTopColor_) || isVisible(embossBottomColor_);
  if (!isCovered || !hasEdges) {
    if (edgeLayer_) edgeLayer_->removeFromSuperlayer();
    edgeLayer_ = nullptr;
    return;
  }
  if (!edgeLayer_) {
    edgeLayer_ = make<CALayer>();
    // As the delegate, this view receives `drawLayerInContext()` for the new layer as well as for
    // its own.
    edgeLayer_->setDelegate(this);
    layer()->addSublayer(edgeLayer_);
  }
  // A new layer has a scale of 1, which would blur the lines on high-resolution screens. The frame
  // equals the bounds, so `drawFrame_` is valid in both layers.
  edgeLayer_->setContentsScale(layer()->contentsScale());
  edgeLayer_->setFrame(bounds());
  edgeLayer_->setNeedsDisplay();
}
void QWStyleView::drawLayerInContext(const Ref<CALayer>& layer, const CGContextRef& context) {
  if (layer != edgeLayer_) return super::drawLayerInContext(layer, context);
  // The clipping that `drawImage()` leaves behind belongs to the context of the view's own layer,
  // so it has to be set again for this one.
  if (image_) clipToOutline(context, drawFrame_);
  drawEdgeLines(drawFrame_, context);
}

// Restores the drawing state after `draw`, so colors, shadows and clipping don't affect what is drawn next.
static void withSavedState(const CGContextRef& context, FunctionRef<void()> draw) {
  CGContextSaveGState(context);
  draw();
  CGContextRestoreGState(context);
}

// With an image, the clipping to the outline is still in effect on return. A caller that goes on
// drawing in the same context has to save and restore the state itself.
void QWStyleView::drawInRectInContext(CGRect rect, const CGContextRef& context) {
  drawBackground(rect, context);
  drawEdgeLines(rect, context);
}
void QWStyleView::drawBackground(CGRect rect, const CGContextRef& context) {
  if (CGRectIsEmpty(rect)) return;
  // The shadow comes first because its shape is filled with the border color, which the fill,
  // image or gradient is then painted over.
  drawShadow(rect, context);
  drawFill(rect, context);
  if (image_) drawImage(rect, context);
  if (gradientColors_) drawGradient(rect, context);
}
void QWStyleView::drawEdgeLines(CGRect rect, const CGContextRef& context) {
  if (CGRectIsEmpty(rect)) return;
  // The order decides what wins where lines overlap: the border covers the separator, and both
  // cover the emboss lines.
  drawEmboss(rect, context);
  drawSeparator(rect, context);
  drawBorder(rect, context);
}

bool QWStyleView::hasBorder() const { return isVisible(borderColor_) && borderWidth_ > 0 && borderLocation_; }
bool QWStyleView::hasSeparator() const {
  return isVisible(separatorColor_) && separatorWidth_ > 0 && separatorLocation_;
}

// Replaces the current path. A border of width 0 along all sides isn't moved inwards, so it gives
// exactly the rounded outline.
void QWStyleView::addOutlinePath(const CGContextRef& path, CGRect rect) {
  CGContextBeginPath(path);
  if (corners_)
    generateBorderPathWithStyleWidthInRect(path, QWStyleViewBorderLocationAll, 0, rect);
  else
    CGContextAddRect(path, rect);
}
void QWStyleView::clipToOutline(const CGContextRef& context, CGRect rect) {
  addOutlinePath(context, rect);
  // Clipping can only shrink the drawing area. To undo it, a caller has to wrap this call in
  // `withSavedState()`.
  CGContextClip(context);
}

// The shadow is cast by a filled shape. At sides without a border, the shape extends beyond the view, so no shadow
// appears there.
void QWStyleView::drawShadow(CGRect rect, const CGContextRef& context) {
  if (!hasBorder() || !hasShadow()) return;
  // An offset that moves the shadow inwards is added to the overhang, so the shadow's edge stays
  // outside. With only a bottom border, a radius of 2 and an offset of {0, 3}, the shape for {0,
  // 0, 100, 50} extends 5 points at the top and 2 at the left and right: {-2, -5, 104, 55}.
  auto overhang = [&](int64_t side, CGFloat offset) {
    return borderLocation_ & side ? 0 : borderShadowRadius_ + std::max(offset, 0.);
  };
  auto offset = borderShadowOffset_;
  auto shape = outsetRect(rect, {overhang(QWStyleViewBorderLocationTop, offset.height),
                                 overhang(QWStyleViewBorderLocationLeft, offset.width),
                                 overhang(QWStyleViewBorderLocationBottom, -offset.height),
                                 overhang(QWStyleViewBorderLocationRight, -offset.width)});
  withSavedState(context, [&] {
    CGContextSetShadowWithColor(context, offset, borderShadowRadius_, borderShadowColor_->CGColor());
    CGContextSetFillColorWithColor(context, borderColor_->CGColor());
    addOutlinePath(context, shape);
    CGContextFillPath(context);
  });
}

void QWStyleView::drawFill(CGRect rect, const CGContextRef& context) {
  if (gradientColors_ || image_ || !isVisible(fillColor_)) return;
  CGContextSetFillColorWithColor(context, fillColor_->CGColor());
  addOutlinePath(context, rect);
  CGContextFillPath(context);
}

// Returns the rectangle in which the image is drawn, as its content mode requires.
static CGRect imageRect(CGSize image, UIViewContentMode mode, CGRect in) {
  auto [x, y] = in.origin;
  auto [w, h] = in.size;
  auto [iw, ih] = image;
  // Rounds down to whole points. The result is negative if the image is larger than the space: 200
  // points in 100 give -50, so the same amount sticks out at both ends.
  auto middle = [](CGFloat available, CGFloat length) { return std::floor(available / 2 - length / 2); };
  bool isWide = ih < iw;
  // Makes one dimension equal to the rectangle's and derives the other from the image's
  // proportions. In a square of 100 points, a 200 by 100 image becomes 100 by 50 to fit, 25 points
  // from the top, or 200 by 100 to fill, starting 50 points further left.
  auto centred = [&](bool matchesHeight) {
    CGSize size = matchesHeight ? CGSize{std::floor(iw / ih * h), h} : CGSize{w, std::floor(ih / iw * w)};
    return CGRect{{x + middle(w, size.width), y + middle(h, size.height)}, size};
  };
  CGFloat centreX = x + middle(w, iw), centreY = y + middle(h, ih), right = x + w - iw, bottom = y + std::floor(h - ih);
  switch (mode) {
    case UIViewContentModeScaleAspectFit: return centred(!isWide);
    case UIViewContentModeScaleAspectFill: return centred(isWide);
    case UIViewContentModeCenter: return {{centreX, centreY}, image};
    case UIViewContentModeTop: return {{centreX, y}, image};
    case UIViewContentModeBottom: return {{centreX, bottom}, image};
    case UIViewContentModeLeft: return {{x, centreY}, image};
    case UIViewContentModeRight: return {{right, centreY}, image};
    case UIViewContentModeTopLeft: return {{x, y}, image};
    case UIViewContentModeTopRight: return {{right, y}, image};
    case UIViewContentModeBottomLeft: return {{x, bottom}, image};
    case UIViewContentModeBottomRight: return {{right, y + h - ih}, image};
    // Other modes stretch the image to the whole rectangle.
    default: return in;
  }
}

// Draws the image and leaves the clipping in effect, so borders and separators are clipped to the outline as well.
void QWStyleView::drawImage(CGRect rect, const CGContextRef& context) {
  clipToOutline(context, rect);
  auto size = image_->size();
  // Prevents a division by zero in `imageRect()`. It comes after the clipping, so the lines are
  // clipped even if the image is empty.
  if (CGRectIsEmpty({{}, size})) return;
  withSavedState(context, [&] {
    CGContextClipToRect(context, rect);
    image_->drawInRect(size == rect.size ? rect : imageRect(size, imageContentMode_, rect));
  });
}

// A missing list gives an empty vector, which means a solid line for the separator and evenly
// spread colors for the gradient.
static std::vector<CGFloat> floatsIn(const Array& list) {
  std::vector<CGFloat> numbers;
  if (list)
    for (auto& number : list) numbers.push_back(unboxed<float>(number));
  return numbers;
}

void QWStyleView::drawGradient(CGRect rect, const CGContextRef& context) {
  bool isVertical = gradientStyle_ == QWStyleViewGradientStyleVertical;
  if (!isVertical && gradientStyle_ != QWStyleViewGradientStyleHorizontal) return;
  auto colors = make<NSMutableArray>();
  // Colors without an RGB equivalent are left out, so the count that matters below is that of
  // `colors`.
  for (auto& color : gradientColors_)
    if (auto rgb = RGBColor(as<UIColor>(color))) colors->addObject(rgb);
  if (!colors->count()) return;
  auto locations = floatsIn(gradientColorLocations_);
  // An incomplete list is ignored as a whole: three colors with two locations are spread evenly.
  if (locations.size() < colors->count()) locations.clear();

  auto [x, y] = rect.origin;
  CGPoint end = isVertical ? CGPoint{x, y + rect.size.height} : CGPoint{x + rect.size.width, y};
  withSavedState(context, [&] {
    // A linear gradient has no limits across its direction, so only the clipping keeps it inside
    // the outline.
    clipToOutline(context, rect);
    CGContextDrawLinearGradient(context, CGGradientCreateWithColors(colors, locations), rect.origin, end, 0);
  });
}

// Draws a line and its shadow, which is a second line of the same color one point further inside.
void QWStyleView::drawEmboss(CGRect rect, const CGContextRef& context) {
  auto draw = [&](const Ref<UIColor>& color, CGFloat towardsMiddle, FunctionRef<void()> addLine) {
    if (!isVisible(color)) return;
    withSavedState(context, [&] {
      // Without blur, the shadow is a sharp copy of the line.
      CGContextSetShadowWithColor(context, {0, towardsMiddle}, 0, color->CGColor());
      CGContextSetLineWidth(context, 1);
      CGContextSetStrokeColorWithColor(context, color->CGColor());
      CGContextBeginPath(context);
      addLine();
      CGContextStrokePath(context);
    });
  };
  draw(embossTopColor_, 1, [&] { generateTopEmbossPathInRect(context, rect); });
  draw(embossBottomColor_, -1, [&] { generateBottomEmbossPathInRect(context, rect); });
}

void QWStyleView::drawSeparator(CGRect rect, const CGContextRef& context) {
  if (!hasSeparator()) return;
  // The dashes, cap and join must not carry over to the border, which is drawn next and doesn't
  // set them.
  withSavedState(context, [&] {
    CGContextSetStrokeColorWithColor(context, separatorColor_->CGColor());
    CGContextSetLineWidth(context, separatorWidth_);
    CGContextSetLineDash(context, separatorDashPhase_, floatsIn(separatorDashLengths_));
    CGContextSetLineCap(context, separatorLineCap_);
    CGContextSetLineJoin(context, separatorLineJoin_);
    CGContextBeginPath(context);
    // The separator flags have the same values as the border flags, so the method accepts both.
    generateBorderPathWithStyleWidthInRect(context, separatorLocation_, separatorWidth_,
                                           UIEdgeInsetsInsetRect(rect, separatorInsets_));
    CGContextStrokePath(context);
  });
}

void QWStyleView::drawBorder(CGRect rect, const CGContextRef& context) {
  if (!hasBorder()) return;
  withSavedState(context, [&] {
    // Has to be the width that is passed to the path method, which moves the lines inwards by half
    // of it. Otherwise the stroke would leave the rectangle or a gap at its edge.
    CGContextSetLineWidth(context, borderWidth_);
    CGContextSetStrokeColorWithColor(context, borderColor_->CGColor());
    CGContextBeginPath(context);
    generateBorderPathWithStyleWidthInRect(context, borderLocation_, borderWidth_, rect);
    CGContextStrokePath(context);
  });
}

// ---- paths

static bool roundsTop(uint64_t corners) { return corners && corners != QWStyleViewCornerTypeBottom; }
// Each test excludes only none and the opposite half, so `QWStyleViewCornerTypeAll` passes both.
static bool roundsBottom(uint64_t corners) { return corners && corners != QWStyleViewCornerTypeTop; }

CGFloat QWStyleView::cornerRadius(CGRect rect, CGFloat inset) const {
  bool roundsBoth = roundsTop(corners_) && roundsBottom(corners_);
  // Two corners share the width, but they share the height only if top and bottom are both
  // rounded. At 100 by 12 points, a radius of 10 is reduced to 6 for all corners but stays 10 for
  // the top ones alone.
  CGFloat maximum = std::min(rect.size.width / 2, rect.size.height / (roundsBoth ? 2 : 1));
  // Subtracting half the line width gives the outer edge of the line the requested radius: 10 with
  // a width of 4 gives a path radius of 8. The upper limit is kept from going below 0, because
  // `std::clamp` requires ordered limits.
  return std::clamp(roundedCornerSize_ - inset, 0., std::max(maximum, 0.));
}

// Adds the sides clockwise, starting with the left one. A corner is rounded only if both of its sides are drawn.
void QWStyleView::generateBorderPathWithStyleWidthInRect(const CGContextRef& path, int64_t sides, CGFloat width,
                                                         CGRect rect) {
  // The index links each side to its starting corner and to the angles of its arc, so this order
  // can't be changed on its own.
  constexpr int64_t order[] = {QWStyleViewBorderLocationLeft, QWStyleViewBorderLocationTop,
                               QWStyleViewBorderLocationRight, QWStyleViewBorderLocationBottom};
  // Sides that aren't drawn don't move. A top line of width 2 in {0, 0, 100, 50} with square
  // corners thus runs from (0, 1) to (100, 1), over the full width.
  auto half = [&](int64_t side) { return sides & side ? width / 2 : 0; };
  rect = UIEdgeInsetsInsetRect(rect, {half(QWStyleViewBorderLocationTop), half(QWStyleViewBorderLocationLeft),
                                      half(QWStyleViewBorderLocationBottom), half(QWStyleViewBorderLocationRight)});
  bool top = roundsTop(corners_), bottom = roundsBottom(corners_);
  CGFloat radius = cornerRadius(rect, width / 2);
  CGFloat left = rect.origin.x, right = CGRectGetMaxX(rect), upper = rect.origin.y, lower = CGRectGetMaxY(rect);

  struct Corner {
    CGFloat x, y;
    int inwardsX, inwardsY;
    CGFloat radius;
    // With a radius of 0, the centre and the points in all directions coincide with the corner, so
    // square corners need no separate case.
    CGPoint centre() const { return {x + inwardsX * radius, y + inwardsY * radius}; }
    // Returns the point of the corner's circle in a direction: 0 right, 1 down, 2 left, 3 up.
    CGPoint at(int quarter) const {
      constexpr int dx[] = {1, 0, -1, 0}, dy[] = {0, 1, 0, -1};
      return {centre().x + dx[quarter % 4] * radius, centre().y + dy[quarter % 4] * radius};
    }
  };
  const Corner corners[] = {
      {left, lower, 1, -1, bottom ? radius : 0},  // each corner is the start of the side with the same index in `order`
      {left, upper, 1, 1, top ? radius : 0},
      {right, upper, -1, 1, top ? radius : 0},
      {right, lower, -1, -1, bottom ? radius : 0}};
  bool isDrawing = false;
  for (int i = 0; i < 4; ++i) {
    // `(i + 3) % 4` is the previous side. For the left side that is the bottom one, although it is
    // drawn last.
    bool isDrawn = sides & order[i], follows = sides & order[(i + 3) % 4];
    if (isDrawn) {
      auto& corner = corners[i];
      bool isRound = follows && corner.radius > 0;
      // For the top side, `i` is 1. A rounded start is the corner's left point (2), where the left
      // side ended; otherwise it is the upper point (3), where the straight part begins. The end
      // is the upper point of the right corner, which leaves that corner to the next side.
      auto start = corner.at(isRound ? i + 1 : i + 2), end = corners[(i + 1) % 4].at(i + 2);
      // A gap between sides starts a new subpath. Adjacent sides continue the current one, so they
      // are joined without a break.
      if (!isDrawing) CGContextMoveToPoint(path, start.x, start.y);
      if (isRound)
        CGContextAddArc(path, corner.centre().x, corner.centre().y, corner.radius, (i + 1) * M_PI_2, (i + 2) * M_PI_2,
                        false);
      CGContextAddLineToPoint(path, end.x, end.y);
    }
    isDrawing = isDrawn;
  }
}

// Returns the width of the border or separator at this side, because the emboss line is drawn inside them.
CGFloat QWStyleView::embossInset(int64_t side) const {
  // The wider line counts, because border and separator overlap: a border of 1 and a separator of
  // 3 give 3.
  CGFloat border = borderLocation_ & side && isVisible(borderColor_) ? borderWidth_ : 0;
  return separatorLocation_ & side && isVisible(separatorColor_) ? std::max(border, separatorWidth_) : border;
}
// Runs from left to right, including both corners. With a border of 2 and a radius of 10 in {0, 0,
// 100, 50}, it starts at (1, 12), curves up to y = 2, continues to (89, 2) and ends at (99, 12).
void QWStyleView::generateTopEmbossPathInRect(const CGContextRef& path, CGRect rect) {
  CGFloat inset = embossInset(QWStyleViewBorderLocationTop), radius = roundsTop(corners_) ? cornerRadius(rect) : 0;
  CGFloat left = rect.origin.x + inset / 2, right = CGRectGetMaxX(rect) - inset / 2, y = rect.origin.y + inset;
  CGContextMoveToPoint(path, left, y + radius);
  if (radius > 0) CGContextAddArc(path, left + radius, y + radius, radius, M_PI, 3 * M_PI_2, false);
  CGContextAddLineToPoint(path, right - radius, y);
  if (radius > 0) CGContextAddArc(path, right - radius, y + radius, radius, 3 * M_PI_2, 0, false);
}
void QWStyleView::generateBottomEmbossPathInRect(const CGContextRef& path, CGRect rect) {
  CGFloat inset = embossInset(QWStyleViewBorderLocationBottom),
          radius = roundsBottom(corners_) ? cornerRadius(rect) : 0;
  CGFloat left = rect.origin.x + inset / 2, right = CGRectGetMaxX(rect) - inset / 2, y = CGRectGetMaxY(rect) - inset;
  CGContextMoveToPoint(path, left, y - radius);
  // Mirrors the top line, so the angles decrease: from the left point down to the lowest one, and
  // after the straight part back up to the right point.
  if (radius > 0) CGContextAddArc(path, left + radius, y - radius, radius, -M_PI, M_PI_2, true);
  CGContextAddLineToPoint(path, right - radius, y);
  if (radius > 0) CGContextAddArc(path, right - radius, y - radius, radius, M_PI_2, 0, true);
}

// ---- names of constants in style sheets

[[maybe_unused]] static const bool described = describe<QWStyleView>({
    {"imageContentMode", contentModes},
    {"borderLocation",
     BIT_LABELS(QWStyleViewBorderLocation, QWStyleViewBorderLocationNone, QWStyleViewBorderLocationTop,
                QWStyleViewBorderLocationBottom, QWStyleViewBorderLocationRight, QWStyleViewBorderLocationLeft,
                QWStyleViewBorderLocationAll)},
    {"separatorLocation",
     BIT_LABELS(QWStyleViewSeparatorLocation, QWStyleViewSeparatorLocationNone, QWStyleViewSeparatorLocationTop,
                QWStyleViewSeparatorLocationBottom, QWStyleViewSeparatorLocationRight, QWStyleViewSeparatorLocationLeft,
                QWStyleViewSeparatorLocationAll)},
    {"gradientStyle",
     BIT_LABELS(QWStyleViewGradientStyle, QWStyleViewGradientStyleVertical, QWStyleViewGradientStyleHorizontal)},
    {"separatorLineCap", LABELS(CGLineCap, kCGLineCapButt, kCGLineCapRound, kCGLineCapSquare)},
    {"separatorLineJoin", LABELS(CGLineJoin, kCGLineJoinMiter, kCGLineJoinRound, kCGLineJoinBevel)},
});
