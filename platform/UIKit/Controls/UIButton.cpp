#include "platform/UIKit/Controls/UIButton.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIGraphics.h"

IMPLEMENT(UIButton)

namespace {
// The label of a button's title. The button must lay it out again when its font or its number of lines changes.
class ButtonTitle : public UILabel {
  OBJECT(ButtonTitle, UILabel)
  void setFont(Ref<UIFont> font) override {
    bool differs = !equal(font, this->font());
    UILabel::setFont(font);
    if (differs) relayoutButton();
  }
  void setNumberOfLines(int64_t lines) override {
    bool differs = lines != numberOfLines();
    UILabel::setNumberOfLines(lines);
    if (differs) relayoutButton();
  }

 private:
  void relayoutButton() {
    if (auto button = superview()) button->setNeedsLayout();
  }
};
IMPLEMENT(ButtonTitle)
}  // namespace

void UIButton::init(CGRect frame) {
  UIControl::init(frame);
  setOpaque(false);
  imageView_ = make<UIImageView>();
  titleLabel_ = make<ButtonTitle>();
  titleLabel_->setFont(UIFont::systemFontOfSize(UIFont::buttonFontSize()));
  titleLabel_->setLineBreakMode(NSLineBreakByTruncatingMiddle);
  titleLabel_->setShadowOffset({});
  addSubview(imageView_);
  addSubview(titleLabel_);
  updateAppearance();
}
Ref<UIButton> UIButton::buttonWithType(Class& receiver, UIButtonType type) {
  auto button = as<UIButton>(receiver.create());
  button->type_ = type;
  button->updateAppearance();
  return button;
}
UIButtonType UIButton::buttonType() const { return type_; }
Ref<UIImageView> UIButton::imageView() const { return imageView_; }
Ref<UILabel> UIButton::titleLabel() const { return titleLabel_; }

// ---- appearance

template <class T>
T UIButton::styleAttributeFor(T StateStyle::*part, UIControlState state) const {
  for (uint64_t s : {uint64_t(state), uint64_t(UIControlStateNormal)})
    if (auto style = styles_.find(s); style != styles_.end() && style->second.*part) return style->second.*part;
  return {};
}
template <class T>
void UIButton::setStyleAttribute(T StateStyle::*part, const T& value, UIControlState state) {
  styles_[state].*part = value;
  updateAppearance();
}

String UIButton::titleForState(UIControlState state) const { return styleAttributeFor(&StateStyle::title, state); }
void UIButton::setTitleForState(const String& title, UIControlState state) {
  setStyleAttribute(&StateStyle::title, title, state);
}
Ref<UIColor> UIButton::titleColorForState(UIControlState state) const {
  if (auto color = styleAttributeFor(&StateStyle::titleColor, state)) return color;
  return type_ == UIButtonTypeSystem ? tintColor() : UIColor::whiteColor();
}
void UIButton::setTitleColorForState(const Ref<UIColor>& color, UIControlState state) {
  setStyleAttribute(&StateStyle::titleColor, color, state);
}
Ref<UIColor> UIButton::titleShadowColorForState(UIControlState state) const {
  return styleAttributeFor(&StateStyle::titleShadowColor, state);
}
void UIButton::setTitleShadowColorForState(const Ref<UIColor>& color, UIControlState state) {
  setStyleAttribute(&StateStyle::titleShadowColor, color, state);
}
Ref<UIImage> UIButton::imageForState(UIControlState state) const {
  return styleAttributeFor(&StateStyle::image, state);
}
void UIButton::setImageForState(const Ref<UIImage>& image, UIControlState state) {
  setStyleAttribute(&StateStyle::image, image, state);
}
Ref<UIImage> UIButton::backgroundImageForState(UIControlState state) const {
  return styleAttributeFor(&StateStyle::backgroundImage, state);
}
void UIButton::setBackgroundImageForState(const Ref<UIImage>& image, UIControlState state) {
  setStyleAttribute(&StateStyle::backgroundImage, image, state);
}

void UIButton::setContentMode(UIViewContentMode mode) {
  UIControl::setContentMode(mode);
  if (backgroundView_) backgroundView_->setContentMode(contentMode());
}

static Ref<UIImage> darkenedImage(const Ref<UIImage>& image) {
  auto dark = tintedImage(image, UIColor::colorWithWhiteAlpha(0, 0.25), kCGBlendModeSourceAtop);
  return dark ? dark->stretchableImageWithLeftCapWidthTopCapHeight(image->leftCapWidth(), image->topCapHeight()) : dark;
}
void UIButton::updateAppearance() {
  if (!titleLabel_) return;
  auto now = state();
  titleLabel_->setText(titleForState(now));
  titleLabel_->setTextColor(titleColorForState(now));
  titleLabel_->setShadowColor(titleShadowColorForState(now));
  imageView_->setImage(imageForState(now));
  // If the disabled or highlighted state has no style of its own, the content becomes paler, or slightly paler if there
  // is a background, so that it remains readable. A highlighted button with a background image gets a darker image
  // instead.
  bool hasStyle = styles_.count(now), isPressed = now & UIControlStateHighlighted;
  auto background = backgroundImageForState(now);
  if (background || backgroundView_) {
    if (!backgroundView_) {
      insertSubviewAtIndex(backgroundView_ = make<UIImageView>(), 0);
      backgroundView_->setContentMode(contentMode());
    }
    backgroundView_->setImage(isPressed && !hasStyle ? darkenedImage(background) : background);
  }
  bool pale = !hasStyle && ((now & UIControlStateDisabled) || (isPressed && !background));
  bool isFilled = background || (backgroundColor() && CGColorGetAlpha(backgroundColor()->CGColor()) > 0);
  CGFloat alpha = !pale ? 1 : isFilled ? 0.6 : 0.4;
  titleLabel_->setAlpha(alpha);
  imageView_->setAlpha(alpha);
  setNeedsLayout();
}

// ---- layout

static CGSize sum(CGSize size, UIEdgeInsets insets) {
  return {size.width + insets.left + insets.right, size.height + insets.top + insets.bottom};
}
// Returns the size of the title. A title of several lines wraps within the width that the image leaves.
static CGSize titleSizeInState(const UIButton& button, UIControlState state, CGFloat width) {
  auto title = button.titleLabel();
  if (auto text = button.titleForState(state); !equal(text, button.titleForState(button.state()))) {
    title = make<UILabel>();
    title->setFont(button.titleLabel()->font());
    title->setNumberOfLines(button.titleLabel()->numberOfLines());
    title->setText(text);
  }
  auto image = button.imageForState(state);
  return title->sizeThatFits({std::max(0.0, width - (image ? image->size().width : 0)), 0});
}
CGSize UIButton::titleSizeForWidth(CGFloat width) const { return titleSizeInState(*this, state(), width); }

// The size suits the content of every state, so the button needn't grow when it is pressed.
CGSize UIButton::sizeThatFits(CGSize size) const {
  CGFloat width = size.width - contentEdgeInsets_.left - contentEdgeInsets_.right;
  auto sizeOf = [](const Ref<UIImage>& image) { return image ? image->size() : CGSize(); };
  CGSize content;
  auto includeState = [&](UIControlState state) {
    auto image = sizeOf(imageForState(state)), background = sizeOf(backgroundImageForState(state));
    auto title = titleSizeInState(*this, state, width);
    content = {std::max({content.width, image.width + title.width, background.width}),
               std::max({content.height, image.height, title.height, background.height})};
  };
  includeState(state());
  for (auto& [state, style] : styles_)
    if (style.title || style.image || style.backgroundImage) includeState(UIControlState(state));
  return sum(content, contentEdgeInsets_);
}

// Aligns a part of the button along one axis. `from` and `available` are the start and the length of the available
// space; `start` and `length` receive the result.
template <class Alignment>
static void align(CGFloat& start, CGFloat& length, CGFloat from, CGFloat available, Alignment alignment) {
  constexpr Alignment first = Alignment(1), last = Alignment(2), fill = Alignment(3);
  if (alignment == fill || length > available) length = available;
  start = from + (alignment == first  ? 0
                  : alignment == last ? available - length
                                      : std::round((available - length) / 2));
}

void UIButton::layoutSubviews() {
  UIControl::layoutSubviews();
  if (backgroundView_) backgroundView_->setFrame(bounds());
  auto available = UIEdgeInsetsInsetRect(bounds(), contentEdgeInsets_);
  auto image = imageView_->sizeThatFits({});
  auto title = titleSizeForWidth(UIEdgeInsetsInsetRect(available, titleEdgeInsets_).size.width);

  // The image and the title are side by side and are aligned as a unit. This is done once with the insets of the image,
  // to get its frame, and once with those of the title.
  auto frameOf = [&](UIEdgeInsets insets, bool isTitle) {
    auto area = UIEdgeInsetsInsetRect(available, insets);
    CGFloat x, width = image.width + title.width;
    align(x, width, area.origin.x, area.size.width, contentHorizontalAlignment_);
    bool fills = contentHorizontalAlignment_ == UIControlContentHorizontalAlignmentFill;
    CGFloat imageWidth = fills && !title.width ? width : std::min(image.width, width);
    CGRect frame{{x, 0}, {imageWidth, image.height}};
    if (isTitle) frame = {{x + imageWidth, 0}, {width - imageWidth, title.height}};
    align(frame.origin.y, frame.size.height, area.origin.y, area.size.height, contentVerticalAlignment_);
    return frame;
  };
  imageView_->setFrame(frameOf(imageEdgeInsets_, false));
  titleLabel_->setFrame(frameOf(titleEdgeInsets_, true));
}
