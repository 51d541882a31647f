#include "platform/UIKit/Controls/UIButton.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIGraphics.h"

IMPLEMENT(UIButton)

namespace {
// Whoever sets its font or its lines needs another place for it.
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

// ---- looks

template <class T>
T UIButton::styleFor(T Look::*part, UIControlState state) const {
  for (uint64_t s : {uint64_t(state), uint64_t(UIControlStateNormal)})
    if (auto look = styles_.find(s); look != styles_.end() && look->second.*part) return look->second.*part;
  return {};
}
template <class T>
void UIButton::setStyle(T Look::*part, const T& value, UIControlState state) {
  styles_[state].*part = value;
  updateAppearance();
}

String UIButton::titleForState(UIControlState state) const { return styleFor(&StateStyle::title, state); }
void UIButton::setTitleForState(const String& title, UIControlState state) {
  setStyle(&StateStyle::title, title, state);
}
Ref<UIColor> UIButton::titleColorForState(UIControlState state) const {
  if (auto color = styleFor(&StateStyle::titleColor, state)) return color;
  return type_ == UIButtonTypeSystem ? tintColor() : UIColor::whiteColor();
}
void UIButton::setTitleColorForState(const Ref<UIColor>& color, UIControlState state) {
  setStyle(&StateStyle::titleColor, color, state);
}
Ref<UIColor> UIButton::titleShadowColorForState(UIControlState state) const {
  return styleFor(&StateStyle::titleShadowColor, state);
}
void UIButton::setTitleShadowColorForState(const Ref<UIColor>& color, UIControlState state) {
  setStyle(&StateStyle::titleShadowColor, color, state);
}
Ref<UIImage> UIButton::imageForState(UIControlState state) const { return styleFor(&StateStyle::image, state); }
void UIButton::setImageForState(const Ref<UIImage>& image, UIControlState state) {
  setStyle(&StateStyle::image, image, state);
}
Ref<UIImage> UIButton::backgroundImageForState(UIControlState state) const {
  return styleFor(&StateStyle::backgroundImage, state);
}
void UIButton::setBackgroundImageForState(const Ref<UIImage>& image, UIControlState state) {
  setStyle(&StateStyle::backgroundImage, image, state);
}

void UIButton::setContentMode(UIViewContentMode mode) {
  UIControl::setContentMode(mode);
  if (backgroundView_) backgroundView_->setContentMode(contentMode());
}

static Ref<UIImage> darker(const Ref<UIImage>& image) {
  if (!image) return {};
  CGRect all{{}, image->size()};
  UIGraphicsBeginImageContextWithOptions(all.size, false, image->scale());
  image->drawInRect(all);
  auto context = UIGraphicsGetCurrentContext();
  CGContextSetBlendMode(context, kCGBlendModeSourceAtop);
  UIColor::colorWithWhiteAlpha(0, 0.25)->setFill();
  CGContextFillRect(context, all);
  auto result = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return result->stretchableImageWithLeftCapWidthTopCapHeight(image->leftCapWidth(), image->topCapHeight());
}
void UIButton::updateAppearance() {
  if (!titleLabel_) return;
  auto now = state();
  titleLabel_->setText(titleForState(now));
  titleLabel_->setTextColor(titleColorForState(now));
  titleLabel_->setShadowColor(titleShadowColorForState(now));
  imageView_->setImage(imageForState(now));
  // A state without a look of its own is told by a paler one, as far as it can be read on what is behind it; a pressed
  // background by a darker one.
  bool hasLook = styles_.count(now), isPressed = now & UIControlStateHighlighted;
  auto background = backgroundImageForState(now);
  if (background || backgroundView_) {
    if (!backgroundView_) {
      insertSubviewAtIndex(backgroundView_ = make<UIImageView>(), 0);
      backgroundView_->setContentMode(contentMode());
    }
    backgroundView_->setImage(isPressed && !hasLook ? darker(background) : background);
  }
  bool pale = !hasLook && ((now & UIControlStateDisabled) || (isPressed && !background));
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
// A title of several lines wraps in what the image leaves of the width, if there is one.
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

// There is room for whatever a state shows, so that a button needn't grow when it is pressed.
CGSize UIButton::sizeThatFits(CGSize size) const {
  CGFloat width = size.width - contentEdgeInsets_.left - contentEdgeInsets_.right;
  auto sizeOf = [](const Ref<UIImage>& image) { return image ? image->size() : CGSize(); };
  CGSize content;
  auto makeRoom = [&](UIControlState state) {
    auto image = sizeOf(imageForState(state)), background = sizeOf(backgroundImageForState(state));
    auto title = titleSizeInState(*this, state, width);
    content = {std::max({content.width, image.width + title.width, background.width}),
               std::max({content.height, image.height, title.height, background.height})};
  };
  makeRoom(state());
  for (auto& [state, look] : styles_)
    if (look.title || look.image || look.backgroundImage) makeRoom(UIControlState(state));
  return sum(content, contentEdgeInsets_);
}

// One direction: where something of a length lies in the room that there is.
template <class Alignment>
static void align(CGFloat& start, CGFloat& length, CGFloat from, CGFloat room, Alignment alignment) {
  constexpr Alignment first = Alignment(1), last = Alignment(2), fill = Alignment(3);
  if (alignment == fill || length > room) length = room;
  start = from + (alignment == first ? 0 : alignment == last ? room - length : std::round((room - length) / 2));
}

void UIButton::layoutSubviews() {
  UIControl::layoutSubviews();
  if (backgroundView_) backgroundView_->setFrame(bounds());
  auto room = UIEdgeInsetsInsetRect(bounds(), contentEdgeInsets_);
  auto image = imageView_->sizeThatFits({});
  auto title = titleSizeForWidth(UIEdgeInsetsInsetRect(room, titleEdgeInsets_).size.width);

  // Image and title lie side by side and are aligned as one, each within what its own insets leave.
  auto frameOf = [&](UIEdgeInsets insets, bool isTitle) {
    auto within = UIEdgeInsetsInsetRect(room, insets);
    CGFloat x, width = image.width + title.width;
    align(x, width, within.origin.x, within.size.width, contentHorizontalAlignment_);
    bool fills = contentHorizontalAlignment_ == UIControlContentHorizontalAlignmentFill;
    CGFloat imageWidth = fills && !title.width ? width : std::min(image.width, width);
    CGRect frame{{x, 0}, {imageWidth, image.height}};
    if (isTitle) frame = {{x + imageWidth, 0}, {width - imageWidth, title.height}};
    align(frame.origin.y, frame.size.height, within.origin.y, within.size.height, contentVerticalAlignment_);
    return frame;
  };
  imageView_->setFrame(frameOf(imageEdgeInsets_, false));
  titleLabel_->setFrame(frameOf(titleEdgeInsets_, true));
}
