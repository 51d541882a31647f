#include "platform/UIKit/Views/UILabel.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/TextAttributes.h"

IMPLEMENT(UILabel)

UILabel::UILabel() {
  font_ = UIFont::systemFontOfSize(UIFont::labelFontSize());
  textColor_ = UIColor::blackColor();
  shadowOffset_ = {0, -1};
  enabled_ = true;
  lineBreakMode_ = NSLineBreakByTruncatingTail;
  numberOfLines_ = 1;
}
void UILabel::init(CGRect frame) {
  UIView::init(frame);
  setOpaque(false);
  setUserInteractionEnabled(false);
}

// While the size of a label is animated, its text isn't stretched, but keeps its size and alignment.
static const char* gravityOf(NSTextAlignment alignment) {
  if (alignment == NSTextAlignmentCenter) return kCAGravityCenter;
  return alignment == NSTextAlignmentRight ? kCAGravityRight : kCAGravityLeft;
}
void UILabel::updateAppearance() {
  drawnText_.reset();
  layer()->setContentsGravity(gravityOf(textAlignment_));
  setNeedsDisplay();
}
void UILabel::layoutSubviews() {
  UIView::layoutSubviews();
  setNeedsDisplay();  // the size may have changed
}

// ---- text

String UILabel::text() const { return attributedText_ ? attributedText_->string() : text_; }
void UILabel::setText(String text) {
  exchangeable<&UILabel::setText>(
      *this,
      [&](String text) {
        attributedText_ = nullptr;
        write<Copy>(text_, std::move(text), "text");
      },
      text);
}
Ref<NSAttributedString> UILabel::attributedText() const {
  return attributedText_ || !text_ ? attributedText_
                                   : make<NSAttributedString>(text_, textAttributes(font_, textColor_));
}
void UILabel::setAttributedText(Ref<NSAttributedString> text) {
  exchangeable<&UILabel::setAttributedText>(
      *this,
      [&](Ref<NSAttributedString> text) {
        change("text", [&] {
          text_ = nullptr;
          write<Copy>(attributedText_, std::move(text), "attributedText");
        });
      },
      text);
}
Ref<UIFont> UILabel::font() const { return font_; }
void UILabel::setFont(Ref<UIFont> font) {
  exchangeable<&UILabel::setFont>(
      *this,
      [&](Ref<UIFont> font) {
        write<0>(font_, font ? font : UIFont::systemFontOfSize(UIFont::labelFontSize()), "font");
      },
      font);
}
bool UILabel::highlighted() const { return highlighted_; }
void UILabel::setHighlighted(bool highlighted) {
  exchangeable<&UILabel::setHighlighted>(
      *this, [&](bool highlighted) { write<0>(highlighted_, highlighted, "highlighted"); }, highlighted);
}

// ---- layout and drawing

static constexpr CGFloat unlimited = HUGE_VAL;

TextLayout UILabel::layOutText(const Ref<UIFont>& font, CGSize size) const {
  TextStyle style{font, lineBreakMode_, textAlignment_, uint64_t(std::max<int64_t>(numberOfLines_, 0))};
  return attributedText_ ? TextLayout(attributedText_, style, size) : TextLayout(text_, style, size);
}
CGSize UILabel::sizeThatFits(CGSize size) const {
  if (!attributedText_ && !(text_ && text_->length())) return {};
  CGFloat width = numberOfLines_ == 1 || size.width <= 0 ? unlimited : size.width;
  auto needed = layOutText(font_, {width, unlimited}).size();
  auto scale = contentScaleFactor();
  // Rounding up must not exceed the requested width, otherwise the text could wrap in a different way.
  return {std::min(std::ceil(needed.width * scale) / scale, width), std::ceil(needed.height * scale) / scale};
}

Ref<UIFont> UILabel::fontForWidth(CGFloat width) const {
  if (!adjustsFontSizeToFitWidth_ || numberOfLines_ != 1 || attributedText_) return font_;
  auto widthIn = [&](const Ref<UIFont>& font) { return layOutText(font, {unlimited, unlimited}).size().width; };
  auto fitting = font_;
  auto size = font_->pointSize(), minimumSize = std::max(1.0, minimumScaleFactor_ * size);
  // Text doesn't shrink in exact proportion to its font size, and some fonts only have whole sizes. So the size is
  // reduced until the text fits.
  for (auto needed = widthIn(font_); needed > width && size > minimumSize; needed = widthIn(fitting)) {
    size = std::max(minimumSize, std::min(size - 0.5, size * width / needed));
    fitting = font_->fontWithSize(size);
  }
  return fitting;
}

void UILabel::drawTextInRect(CGRect rect) {
  if (!text()) return;
  if (!drawnText_ || drawnText_->size != rect.size) {
    auto font = fontForWidth(rect.size.width);
    drawnText_ = {rect.size, font, layOutText(font, rect.size)};
  }
  auto& [size, font, lines] = *drawnText_;
  CGPoint origin{rect.origin.x, rect.origin.y + (size.height - lines.size().height) / 2};
  if (font != font_ && baselineAdjustment_ != UIBaselineAdjustmentAlignCenters) {
    origin.y = rect.origin.y + (size.height - font_->lineHeight()) / 2;  // the position of the text at its full size
    if (baselineAdjustment_ == UIBaselineAdjustmentAlignBaselines) origin.y += font_->ascender() - font->ascender();
  }
  auto context = UIGraphicsGetCurrentContext();
  if (!enabled_) CGContextSetAlpha(context, 0.4);
  if (shadowColor_)
    lines.draw(context, {origin.x + shadowOffset_.width, origin.y + shadowOffset_.height}, shadowColor_->CGColor());
  auto color = highlighted_ && highlightedTextColor_ ? highlightedTextColor_ : textColor_;
  lines.draw(context, origin, (color ? color : UIColor::blackColor())->CGColor());
}
