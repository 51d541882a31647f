#include "platform/UIKit/Dialogs/PopoverBubble.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Dialogs/DialogStyle.h"

IMPLEMENT(PopoverBubble)

static constexpr CGFloat arrowLength = 12, arrowHalf = 13, edge = 1;

// ---- position

static CGRect areaBeside(CGRect target, CGRect area, UIPopoverArrowDirection arrow) {
  CGFloat left = CGRectGetMinX(area), top = CGRectGetMinY(area), right = CGRectGetMaxX(area),
          bottom = CGRectGetMaxY(area);
  switch (arrow) {
    case UIPopoverArrowDirectionUp: top = std::max(top, CGRectGetMaxY(target) + arrowLength); break;
    case UIPopoverArrowDirectionDown: bottom = std::min(bottom, CGRectGetMinY(target) - arrowLength); break;
    case UIPopoverArrowDirectionLeft: left = std::max(left, CGRectGetMaxX(target) + arrowLength); break;
    case UIPopoverArrowDirectionRight: right = std::min(right, CGRectGetMinX(target) - arrowLength); break;
    default: break;
  }
  return {{left, top}, {std::max(0.0, right - left), std::max(0.0, bottom - top)}};
}
static CGSize fitInto(CGRect area, CGSize size) {
  return {std::min(size.width, area.size.width), std::min(size.height, area.size.height)};
}
// Returns a frame inside `area` that is centred on the target as closely as possible. If the target lies outside of
// `area`, the frame touches the side next to it.
static CGRect frameIn(CGRect area, CGSize size, CGRect target) {
  auto along = [](CGFloat middle, CGFloat length, CGFloat from, CGFloat to) {
    return std::round(std::clamp(middle - length / 2, from, std::max(from, to - length)));
  };
  return {{along(CGRectGetMidX(target), size.width, CGRectGetMinX(area), CGRectGetMaxX(area)),
           along(CGRectGetMidY(target), size.height, CGRectGetMinY(area), CGRectGetMaxY(area))},
          size};
}

PopoverPosition PopoverPosition::findBest(CGRect target, CGSize size, CGRect area, uint64_t permitted) {
  constexpr CGFloat smallestSide = 88;
  PopoverPosition best{{}, UIPopoverArrowDirectionNone, {}};
  CGFloat largest = 0;
  for (auto arrow : {UIPopoverArrowDirectionUp, UIPopoverArrowDirectionDown, UIPopoverArrowDirectionLeft,
                     UIPopoverArrowDirectionRight}) {
    if (!(permitted & arrow)) continue;
    auto beside = areaBeside(target, area, arrow);
    auto fits = fitInto(beside, size);
    if (fits.width < std::min(smallestSide, size.width) || fits.height < std::min(smallestSide, size.height)) continue;
    if (fits.width * fits.height <= largest) continue;
    largest = fits.width * fits.height;
    best = {frameIn(beside, fits, target), arrow, {}};
  }
  if (!best.arrow) return {frameIn(area, fitInto(area, size), target), UIPopoverArrowDirectionNone, {}};

  constexpr CGFloat corner = DialogStyle::radius + arrowHalf;
  auto& p = best.panel;
  auto between = [](CGFloat at, CGFloat from, CGFloat to) {
    return std::max(from + corner, std::min(at, to - corner));
  };
  CGFloat x = between(CGRectGetMidX(target), CGRectGetMinX(p), CGRectGetMaxX(p));
  CGFloat y = between(CGRectGetMidY(target), CGRectGetMinY(p), CGRectGetMaxY(p));
  switch (best.arrow) {
    case UIPopoverArrowDirectionUp: best.tip = {x, CGRectGetMinY(p) - arrowLength}; break;
    case UIPopoverArrowDirectionDown: best.tip = {x, CGRectGetMaxY(p) + arrowLength}; break;
    case UIPopoverArrowDirectionLeft: best.tip = {CGRectGetMinX(p) - arrowLength, y}; break;
    default: best.tip = {CGRectGetMaxX(p) + arrowLength, y};
  }
  return best;
}

// ---- appearance

namespace {
// Draws the outline, the arrow and the shadow. It is a separate view behind the panel, so that animations in the panel
// don't redraw the shadow.
class PopoverShape : public UIView {
  OBJECT(PopoverShape, UIView)
  void init() override {
    UIView::init();
    setOpaque(false);
    setContentMode(UIViewContentModeRedraw);
    layer()->setShadowColor(UIColor::blackColor()->CGColor());
    layer()->setShadowOpacity(0.5);
    layer()->setShadowRadius(12);
    layer()->setShadowOffset({0, 4});
  }
  void setPosition(const PopoverPosition& position) {
    position_ = position;
    setNeedsDisplay();
  }
  void drawRect(CGRect rect) override;

 private:
  PopoverPosition position_{};  // in this view's coordinates
};
IMPLEMENT(PopoverShape)
}  // namespace

void PopoverBubble::init(const Ref<UIView>& content) {
  UIView::init();
  addSubview(shape_ = make<PopoverShape>());
  panel_ = make<UIView>();
  panel_->setClipsToBounds(true);
  panel_->layer()->setCornerRadius(DialogStyle::radius);
  panel_->addSubview(content);
  content->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  addSubview(panel_);
}
void PopoverBubble::moveTo(const PopoverPosition& position) {
  auto outerFrame = CGRectInset(position.panel, -arrowLength - edge, -arrowLength - edge);
  setFrame(outerFrame);
  auto panel = CGRectOffset(position.panel, -outerFrame.origin.x, -outerFrame.origin.y);
  shape_->setFrame(bounds());
  as<PopoverShape>(shape_)->setPosition(
      {panel, position.arrow, {position.tip.x - outerFrame.origin.x, position.tip.y - outerFrame.origin.y}});
  panel_->setFrame(panel);
  auto content = as<UIView>(panel_->subviews()->firstObject());
  if (content) content->setFrame(panel_->bounds());
}

// Draws the outline clockwise from the upper left corner, and inserts the arrow into its side.
void PopoverShape::drawRect(CGRect) {
  auto r = CGRectInset(position_.panel, -edge / 2, -edge / 2);
  CGFloat left = CGRectGetMinX(r), top = CGRectGetMinY(r), right = CGRectGetMaxX(r), bottom = CGRectGetMaxY(r);
  const struct {
    CGPoint corner, direction;
    UIPopoverArrowDirection arrow;
  } sides[] = {{{left, top}, {1, 0}, UIPopoverArrowDirectionUp},
               {{right, top}, {0, 1}, UIPopoverArrowDirectionRight},
               {{right, bottom}, {-1, 0}, UIPopoverArrowDirectionDown},
               {{left, bottom}, {0, -1}, UIPopoverArrowDirectionLeft}};
  auto context = UIGraphicsGetCurrentContext();
  auto buildPath = [&] {
    CGContextBeginPath(context);
    CGContextMoveToPoint(context, left + DialogStyle::radius, top);
    for (int i = 0; i < 4; ++i) {
      auto& [corner, direction, arrow] = sides[i];
      if (arrow == position_.arrow) {
        auto tip = position_.tip;
        CGPoint foot = direction.x ? CGPoint{tip.x, corner.y} : CGPoint{corner.x, tip.y};
        CGContextAddLineToPoint(context, foot.x - direction.x * arrowHalf, foot.y - direction.y * arrowHalf);
        CGContextAddLineToPoint(context, tip.x, tip.y);
        CGContextAddLineToPoint(context, foot.x + direction.x * arrowHalf, foot.y + direction.y * arrowHalf);
      }
      auto &next = sides[(i + 1) % 4].corner, &after = sides[(i + 2) % 4].corner;
      CGContextAddArcToPoint(context, next.x, next.y, after.x, after.y, DialogStyle::radius);
    }
    CGContextClosePath(context);
  };
  DialogStyle::backgroundColor()->setFill();
  DialogStyle::separatorColor()->setStroke();
  CGContextSetLineWidth(context, edge);
  CGContextSetLineJoin(context, kCGLineJoinRound);
  buildPath();
  CGContextFillPath(context);
  buildPath();
  CGContextStrokePath(context);
}
