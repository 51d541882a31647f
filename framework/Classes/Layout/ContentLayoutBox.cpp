#include "framework/Classes/Layout/ContentLayoutBox.h"

#include <algorithm>
#include <cmath>

#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Controls/UIPickerView.h"

// ---- the common measurement

CGSize ContentLayoutBox::measure(CGSize constraint) {
  auto inner = withoutPadding(constraint);
  auto content = contentSize(inner);
  auto size =
      withinLimits({flexibleWidth() ? inner.width : content.width, flexibleHeight() ? inner.height : content.height});
  // If the available size is unlimited, flexible views can't fill it, so they get the size of their content.
  if (size.width >= FLT_MAX) size.width = content.width;
  if (size.height >= FLT_MAX) size.height = content.height;
  return withPadding({std::min(inner.width, size.width), std::min(inner.height, size.height)});
}

// ---- labels

// In a vertical stack, a label takes the full width, unless `flexibleWidth` was set to false.
CGSize LabelLayoutBox::contentSize(CGSize inner) {
  auto size = textSize(limitedWidth(inner.width));
  textWidth_ = size.width;
  bool takesFullWidth = !flexibleWidth_ && inner.width < FLT_MAX && container() && container()->stacksVertically();
  return {takesFullWidth ? inner.width : size.width, size.height};
}

// Returns a smaller size for a label that takes the full width: if other views need the space, the width of its text is
// enough.
CGSize LabelLayoutBox::smallestSize() const {
  auto size = lastPreferedSize();
  size.width = std::min(size.width, withPadding(withinLimits({textWidth_, 0})).width);
  return size;
}

CGSize LabelLayoutBox::textSize(CGFloat width) {
  auto text = label().text();
  if (width <= 0 || !text || !text->length()) return {};
  auto attributed = usesAttributedString() ? label().attributedText() : nullptr;
  if (!matchesMeasuredText(text, attributed)) {
    measuredText_ = {text->utf8(), attributed, label().font(), label().lineBreakMode(), label().numberOfLines()};
    textLayout_.reset();
    cachedSizes_[0] = cachedSizes_[1] = {};
  }
  for (auto& cached : cachedSizes_)
    if (cached.size.width <= width && width <= cached.widest) return cached.size;
  return measureText(text, width);
}
bool LabelLayoutBox::matchesMeasuredText(const String& text, const Ref<NSAttributedString>& attributed) const {
  return measuredText_ && measuredText_->attributed == attributed && measuredText_->font == label().font() &&
         measuredText_->mode == label().lineBreakMode() && measuredText_->numberOfLines == label().numberOfLines() &&
         measuredText_->text == text->utf8();
}
CGSize LabelLayoutBox::measureText(const String& text, CGFloat width) {
  CGSize limit{width, FLT_MAX};
  auto& [_, attributed, font, mode, numberOfLines] = *measuredText_;
  TextStyle style{font, mode, NSTextAlignmentLeft, uint64_t(std::max<int64_t>(numberOfLines, 0))};
  if (textLayout_)
    textLayout_->setLimit(limit);
  else
    textLayout_ = attributed ? TextLayout(attributed, style, limit) : TextLayout(text, style, limit);
  CGSize size{std::ceil(textLayout_->size().width), std::ceil(textLayout_->size().height)};
  if (textLayout_->isTruncated() && width < FLT_MAX)
    size.width = width;  // truncated text takes all the available width
  cachedSizes_[nextCacheIndex_] = {width, size};
  nextCacheIndex_ = 1 - nextCacheIndex_;
  return size;
}

// ---- images and buttons

CGSize QWSizeThatFitsRatio(CGFloat width, CGFloat height, CGFloat ratio) {
  if (!(ratio > 0)) return {};
  auto heightOfWidth = std::trunc(width / ratio), widthOfHeight = std::trunc(height * ratio);
  if (heightOfWidth <= height) return {std::trunc(width), heightOfWidth};
  return {widthOfHeight, std::trunc(height)};
}

namespace {
class ImageLayoutBox : public ContentLayoutBox {
  using ContentLayoutBox::ContentLayoutBox;
  CGSize contentSize(CGSize inner) override {
    auto image = static_cast<UIImageView&>(view()).image();
    auto size = image ? image->size() : CGSize();
    if (size.width <= inner.width && size.height <= inner.height) return size;
    auto ratio = size.height ? size.width / size.height : 1;
    return QWSizeThatFitsRatio(std::min(size.width, inner.width), std::min(size.height, inner.height), ratio);
  }
};

class ButtonLayoutBox : public ContentLayoutBox {
  using ContentLayoutBox::ContentLayoutBox;
  CGSize contentSize(CGSize inner) override {
    auto& button = static_cast<UIButton&>(view());
    auto size = button.sizeThatFits(inner);
    auto insets = button.titleEdgeInsets();
    return {size.width + insets.left + insets.right, size.height};
  }
};

class PickerLayoutBox : public ContentLayoutBox {
  using ContentLayoutBox::ContentLayoutBox;
  CGSize contentSize(CGSize inner) override {
    auto size = view().sizeThatFits(inner);
    return {size.width, std::max(size.height, 162.0)};
  }
};
}  // namespace

// ---- properties for style sheets, and changes of images

#define FLEXIBLE(name, setName) boxProperty<&ViewLayoutBox::name, &ViewLayoutBox::setName>(#name)
template <class T, class Box>
static bool describeFlexible() {
  return T::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<Box>>(),
                               FLEXIBLE(flexibleWidth, setFlexibleWidth), FLEXIBLE(flexibleHeight, setFlexibleHeight),
                               FLEXIBLE(flexibleSize, setFlexibleSize)});
}

[[maybe_unused]] static const bool extended =
    describeFlexible<UILabel, LabelLayoutBox>() && describeFlexible<UIImageView, ImageLayoutBox>() &&
    describeFlexible<UIButton, ButtonLayoutBox>() &&
    UIPickerView::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<PickerLayoutBox>>()});
[[maybe_unused]] static const bool hooked =
    exchange<UIImageView, &UIImageView::setImage>([](UIImageView& view, auto& original, Ref<UIImage> image) {
      if (equal(image, view.image())) return;
      original(image);
      invalidateLayout(view);
    });
