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

// The shared clear colour stands for none. Any other one is painted, however transparent it is.
static bool isVisible(const Ref<UIColor>& color) { return color && color != UIColor::clearColor(); }

void QWStyleView::init(CGRect frame) {
  super::init(frame);
  postInit();
  setFrame(frame);
}
void QWStyleView::postInit() {
  fillColor_ = borderColor_ = separatorColor_ = UIColor::clearColor();
  roundedCornerSize_ = 10;
  separatorWidth_ = 1;
  borderShadowRadius_ = 2;
  setClipsToBounds(false);
  setUserInteractionEnabled(false);
  setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
}

// ---- properties that redraw

template <class T>
void QWStyleView::setAndRedraw(T& slot, const T& value, const char* key) {
  if (slot == value) return;
  write<Retain>(slot, value, key);
  updateDisplay();
}
void QWStyleView::updateDisplay() {
  setFrame(originalFrame_);
  setNeedsDisplay();
}

Ref<UIColor> QWStyleView::backgroundColor() const { return gradientColors_ ? UIColor::clearColor() : fillColor_; }
void QWStyleView::setBackgroundColor(Ref<UIColor> color) {
  setFillColor(color);
  super::setBackgroundColor(UIColor::clearColor());
  updateDisplay();
}

uint64_t QWStyleView::corners() const { return corners_; }
void QWStyleView::setCorners(uint64_t corners) {
  if (corners == corners_) return;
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

// ---- the frame, and the room for the shadow

static CGRect grown(CGRect r, UIEdgeInsets by) {
  return UIEdgeInsetsInsetRect(r, {-by.top, -by.left, -by.bottom, -by.right});
}

bool QWStyleView::hasShadow() const { return isVisible(borderShadowColor_) && borderShadowRadius_ > 0; }
UIEdgeInsets QWStyleView::shadowInsets() const {
  if (!hasShadow()) return {};
  auto room = [&](int64_t side, CGFloat offset) {
    return borderLocation_ & side ? 2 * borderShadowRadius_ + std::max(offset, 0.) : 0;
  };
  auto offset = borderShadowOffset_;
  return {room(QWStyleViewBorderLocationTop, -offset.height), room(QWStyleViewBorderLocationLeft, -offset.width),
          room(QWStyleViewBorderLocationBottom, offset.height), room(QWStyleViewBorderLocationRight, offset.width)};
}

void QWStyleView::setFrame(CGRect frame) {
  setOriginalFrame(frame);
  auto room = shadowInsets();
  auto before = bounds().size;
  if (auto whole = grown(frame, room); whole != super::frame()) super::setFrame(whole);
  CGRect place{{room.left, room.top}, frame.size};
  if (place == drawFrame_ && bounds().size == before) return;
  setDrawFrame(place);
  setNeedsDisplay();
}

// ---- drawing

void QWStyleView::drawRect(CGRect) {
  updateEdgeLayer();
  auto context = UIGraphicsGetCurrentContext();
  edgeLayer_ ? drawBackground(drawFrame_, context) : drawInRectInContext(drawFrame_, context);
}

void QWStyleView::updateEdgeLayer() {
  auto around = layer()->showsBehindContents() ? superview() : nullptr;
  bool isCovered = around && (around->layer()->contents() || is<UIImageView>(around));
  bool hasEdges = hasBorder() || hasSeparator() || isVisible(embossTopColor_) || isVisible(embossBottomColor_);
  if (!isCovered || !hasEdges) {
    if (edgeLayer_) edgeLayer_->removeFromSuperlayer();
    edgeLayer_ = nullptr;
    return;
  }
  if (!edgeLayer_) {
    edgeLayer_ = make<CALayer>();
    edgeLayer_->setDelegate(this);
    layer()->addSublayer(edgeLayer_);
  }
  edgeLayer_->setContentsScale(layer()->contentsScale());
  edgeLayer_->setFrame(bounds());
  edgeLayer_->setNeedsDisplay();
}
void QWStyleView::drawLayerInContext(const Ref<CALayer>& layer, const CGContextRef& context) {
  if (layer != edgeLayer_) return super::drawLayerInContext(layer, context);
  if (image_) clipToOutline(context, drawFrame_);
  drawEdgeLines(drawFrame_, context);
}

// What is set for one step ends with it.
static void apart(const CGContextRef& context, Passing<void()> draw) {
  CGContextSaveGState(context);
  draw();
  CGContextRestoreGState(context);
}

void QWStyleView::drawInRectInContext(CGRect rect, const CGContextRef& context) {
  drawBackground(rect, context);
  drawEdgeLines(rect, context);
}
void QWStyleView::drawBackground(CGRect rect, const CGContextRef& context) {
  if (CGRectIsEmpty(rect)) return;
  drawShadow(rect, context);
  drawFill(rect, context);
  if (image_) drawImage(rect, context);
  if (gradientColors_) drawGradient(rect, context);
}
void QWStyleView::drawEdgeLines(CGRect rect, const CGContextRef& context) {
  if (CGRectIsEmpty(rect)) return;
  drawEmboss(rect, context);
  drawSeparator(rect, context);
  drawBorder(rect, context);
}

bool QWStyleView::hasBorder() const { return isVisible(borderColor_) && borderWidth_ > 0 && borderLocation_; }
bool QWStyleView::hasSeparator() const {
  return isVisible(separatorColor_) && separatorWidth_ > 0 && separatorLocation_;
}

void QWStyleView::addOutlinePath(const CGContextRef& path, CGRect rect) {
  CGContextBeginPath(path);
  if (corners_)
    generateBorderPathWithStyleWidthInRect(path, QWStyleViewBorderLocationAll, 0, rect);
  else
    CGContextAddRect(path, rect);
}
void QWStyleView::clipToOutline(const CGContextRef& context, CGRect rect) {
  addOutlinePath(context, rect);
  CGContextClip(context);
}

// On sides without a border the shape that casts the shadow goes on beyond the view, so that its edge isn't seen.
void QWStyleView::drawShadow(CGRect rect, const CGContextRef& context) {
  if (!hasBorder() || !hasShadow()) return;
  auto beyond = [&](int64_t side, CGFloat offset) {
    return borderLocation_ & side ? 0 : borderShadowRadius_ + std::max(offset, 0.);
  };
  auto offset = borderShadowOffset_;
  auto shape = grown(
      rect,
      {beyond(QWStyleViewBorderLocationTop, offset.height), beyond(QWStyleViewBorderLocationLeft, offset.width),
       beyond(QWStyleViewBorderLocationBottom, -offset.height), beyond(QWStyleViewBorderLocationRight, -offset.width)});
  apart(context, [&] {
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

// Where an image of another size lies.
static CGRect placeOfImage(CGSize image, UIViewContentMode mode, CGRect in) {
  auto [x, y] = in.origin;
  auto [w, h] = in.size;
  auto [iw, ih] = image;
  auto middle = [](CGFloat room, CGFloat length) { return std::floor(room / 2 - length / 2); };
  bool isWide = ih < iw;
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
    default: return in;
  }
}

// The steps after this one are clipped to the outline as well.
void QWStyleView::drawImage(CGRect rect, const CGContextRef& context) {
  clipToOutline(context, rect);
  auto size = image_->size();
  if (CGRectIsEmpty({{}, size})) return;
  apart(context, [&] {
    CGContextClipToRect(context, rect);
    image_->drawInRect(size == rect.size ? rect : placeOfImage(size, imageContentMode_, rect));
  });
}

static std::vector<CGFloat> numbersIn(const Array& list) {
  std::vector<CGFloat> numbers;
  if (list)
    for (auto& number : list) numbers.push_back(unboxed<float>(number));
  return numbers;
}

void QWStyleView::drawGradient(CGRect rect, const CGContextRef& context) {
  bool isVertical = gradientStyle_ == QWStyleViewGradientStyleVertical;
  if (!isVertical && gradientStyle_ != QWStyleViewGradientStyleHorizontal) return;
  auto colors = make<NSMutableArray>();
  for (auto& color : gradientColors_)
    if (auto rgb = RGBColor(as<UIColor>(color))) colors->addObject(rgb);
  if (!colors->count()) return;
  auto locations = numbersIn(gradientColorLocations_);
  if (locations.size() < colors->count()) locations.clear();

  auto [x, y] = rect.origin;
  CGPoint end = isVertical ? CGPoint{x, y + rect.size.height} : CGPoint{x + rect.size.width, y};
  apart(context, [&] {
    clipToOutline(context, rect);
    CGContextDrawLinearGradient(context, CGGradientCreateWithColors(colors, locations), rect.origin, end, 0);
  });
}

// Each line casts a second one, of the same colour, towards the middle.
void QWStyleView::drawEmboss(CGRect rect, const CGContextRef& context) {
  auto draw = [&](const Ref<UIColor>& color, CGFloat towardsMiddle, Passing<void()> addLine) {
    if (!isVisible(color)) return;
    apart(context, [&] {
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
  apart(context, [&] {
    CGContextSetStrokeColorWithColor(context, separatorColor_->CGColor());
    CGContextSetLineWidth(context, separatorWidth_);
    CGContextSetLineDash(context, separatorDashPhase_, numbersIn(separatorDashLengths_));
    CGContextSetLineCap(context, separatorLineCap_);
    CGContextSetLineJoin(context, separatorLineJoin_);
    CGContextBeginPath(context);
    generateBorderPathWithStyleWidthInRect(context, separatorLocation_, separatorWidth_,
                                           UIEdgeInsetsInsetRect(rect, separatorInsets_));
    CGContextStrokePath(context);
  });
}

void QWStyleView::drawBorder(CGRect rect, const CGContextRef& context) {
  if (!hasBorder()) return;
  apart(context, [&] {
    CGContextSetLineWidth(context, borderWidth_);
    CGContextSetStrokeColorWithColor(context, borderColor_->CGColor());
    CGContextBeginPath(context);
    generateBorderPathWithStyleWidthInRect(context, borderLocation_, borderWidth_, rect);
    CGContextStrokePath(context);
  });
}

// ---- paths

static bool roundsTop(uint64_t corners) { return corners && corners != QWStyleViewCornerTypeBottom; }
static bool roundsBottom(uint64_t corners) { return corners && corners != QWStyleViewCornerTypeTop; }

CGFloat QWStyleView::cornerRadius(CGRect rect, CGFloat inset) const {
  bool sharesSides = roundsTop(corners_) && roundsBottom(corners_);
  CGFloat most = std::min(rect.size.width / 2, rect.size.height / (sharesSides ? 2 : 1));
  return std::clamp(roundedCornerSize_ - inset, 0., std::max(most, 0.));
}

// Clockwise from the left side. Corners are rounded where both of their sides are drawn.
void QWStyleView::generateBorderPathWithStyleWidthInRect(const CGContextRef& path, int64_t sides, CGFloat width,
                                                         CGRect rect) {
  constexpr int64_t order[] = {QWStyleViewBorderLocationLeft, QWStyleViewBorderLocationTop,
                               QWStyleViewBorderLocationRight, QWStyleViewBorderLocationBottom};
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
    CGPoint centre() const { return {x + inwardsX * radius, y + inwardsY * radius}; }
    CGPoint at(int quarter) const {  // the point of the arc in that direction: right, down, left, up
      constexpr int dx[] = {1, 0, -1, 0}, dy[] = {0, 1, 0, -1};
      return {centre().x + dx[quarter % 4] * radius, centre().y + dy[quarter % 4] * radius};
    }
  };
  const Corner corners[] = {{left, lower, 1, -1, bottom ? radius : 0},  // each where the side of that number starts
                            {left, upper, 1, 1, top ? radius : 0},
                            {right, upper, -1, 1, top ? radius : 0},
                            {right, lower, -1, -1, bottom ? radius : 0}};
  bool isDrawing = false;
  for (int i = 0; i < 4; ++i) {
    bool isDrawn = sides & order[i], follows = sides & order[(i + 3) % 4];
    if (isDrawn) {
      auto& corner = corners[i];
      bool isRound = follows && corner.radius > 0;
      auto start = corner.at(isRound ? i + 1 : i + 2), end = corners[(i + 1) % 4].at(i + 2);
      if (!isDrawing) CGContextMoveToPoint(path, start.x, start.y);
      if (isRound)
        CGContextAddArc(path, corner.centre().x, corner.centre().y, corner.radius, (i + 1) * M_PI_2, (i + 2) * M_PI_2,
                        false);
      CGContextAddLineToPoint(path, end.x, end.y);
    }
    isDrawing = isDrawn;
  }
}

// The line lies inside the border and the separator.
CGFloat QWStyleView::embossInset(int64_t side) const {
  CGFloat border = borderLocation_ & side && isVisible(borderColor_) ? borderWidth_ : 0;
  return separatorLocation_ & side && isVisible(separatorColor_) ? std::max(border, separatorWidth_) : border;
}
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
  if (radius > 0) CGContextAddArc(path, left + radius, y - radius, radius, -M_PI, M_PI_2, true);
  CGContextAddLineToPoint(path, right - radius, y);
  if (radius > 0) CGContextAddArc(path, right - radius, y - radius, radius, M_PI_2, 0, true);
}

// ---- labels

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
