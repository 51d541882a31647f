/*
 * Builds a table cell's labels and image view on demand and arranges them by the cell's style. The
 * getters create a view when it is first requested, whereas `layOutTexts` reads the fields
 * directly, so that laying out a cell doesn't create views nobody asked for. The style determines
 * font, colour and alignment at creation and the arrangement later, so it has to be set before the
 * first label is requested. Selection adds a grey shade behind the content if the cell has no
 * selected background of its own.
 */
#include "platform/UIKit/Lists/UITableViewCell.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/UIKit/Lists/ReplaceSubview.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(UITableViewCellContentView)
IMPLEMENT(UITableViewCell)

UITableViewCell::UITableViewCell() {
  selectionStyle_ = UITableViewCellSelectionStyleBlue;
  indentationWidth_ = 10;
}
void UITableViewCell::init(CGRect frame) {
  ListCell::init(frame);
  setBackgroundColor(UIColor::whiteColor());
}
void UITableViewCell::init(UITableViewCellStyle style, const String& reuseIdentifier) {
  style_ = style;
  setReuseIdentifier(reuseIdentifier);
  init(CGRectMake(0, 0, 320, 44));
}
Ref<UIView> UITableViewCell::makeContentView() {
  auto view = make<UITableViewCellContentView>(bounds());
  // Not opaque, so that the cell's background and the selection shade show through behind the
  // texts.
  view->setOpaque(false);
  return view;
}
void UITableViewCell::prepareForReuse() {
  ListCell::prepareForReuse();
  // The qualified call bypasses a subclass's override. Editing ends without animation, so that the
  // reused cell doesn't appear with the controls of its previous row.
  if (state_ || editing_) UITableViewCell::setEditingAnimated(false, false);
}

// ---- texts and image

static Ref<UILabel> addLabel(const Ref<UIView>& parent, CGFloat size, const Ref<UIColor>& color) {
  auto label = make<UILabel>();
  label->setFont(UIFont::systemFontOfSize(size));
  label->setTextColor(color);
  label->setOpaque(false);
  parent->addSubview(label);
  return label;
}
Ref<UILabel> UITableViewCell::textLabel() const {
  if (!textLabel_) {
    bool isName = style_ == UITableViewCellStyleValue2;
    textLabel_ = addLabel(contentView(), isName ? 12 : 17, isName ? tintColor() : UIColor::blackColor());
    if (isName) textLabel_->setTextAlignment(NSTextAlignmentRight);
  }
  return textLabel_;
}
Ref<UILabel> UITableViewCell::detailTextLabel() const {
  // The default style creates no second label, so the result is null unless one has been set.
  if (!detailTextLabel_ && style_ != UITableViewCellStyleDefault) {
    bool isOnTheRight = style_ == UITableViewCellStyleValue1;
    auto color = isOnTheRight ? UIColor::colorWithRedGreenBlueAlpha(0.56, 0.56, 0.58, 1) : UIColor::blackColor();
    detailTextLabel_ = addLabel(contentView(), isOnTheRight ? 17 : 12, color);
    if (isOnTheRight) detailTextLabel_->setTextAlignment(NSTextAlignmentRight);
  }
  return detailTextLabel_;
}
void UITableViewCell::setDetailTextLabel(Ref<UILabel> label) {
  if (detailTextLabel_ == label) return;
  if (detailTextLabel_) detailTextLabel_->removeFromSuperview();
  change("detailTextLabel", [&] { detailTextLabel_ = label; });
  if (label) contentView()->addSubview(label);
}
Ref<UIImageView> UITableViewCell::imageView() const {
  if (!imageView_) {
    imageView_ = make<UIImageView>();
    imageView_->setContentMode(UIViewContentModeScaleAspectFit);
    contentView()->addSubview(imageView_);
  }
  return imageView_;
}

void UITableViewCell::layOutTexts() {
  constexpr CGFloat margin = 15, gap = 6, nameWidth = 91;
  auto available = contentView()->bounds().size;
  // With a height of 44, a text height of 21 and 2 pixels per point, the top is 11.5, which is a
  // whole pixel; with 1 pixel per point it becomes 12.
  auto centeredTop = [&](CGFloat height) {  // rounded to whole pixels, otherwise the text would be blurred
    auto scale = contentScaleFactor();
    return std::round((available.height - height) / 2 * scale) / scale;
  };
  CGFloat x = margin + CGFloat(indentationLevel_) * indentationWidth_;
  if (imageView_ && imageView_->image()) {
    auto size = imageView_->image()->size();
    // Images are only ever scaled down: one of 100 x 88 becomes 50 x 44 in a cell 44 points high,
    // while a lower one keeps its size.
    CGFloat scale = size.height > available.height && size.height > 0 ? available.height / size.height : 1;
    size = {size.width * scale, size.height * scale};
    imageView_->setFrame({{x, centeredTop(size.height)}, size});
    x += size.width + margin;
  }
  bool hasAccessoryView = editing_ ? bool(editingAccessoryView_) : bool(accessoryView_);
  // An accessory that no custom view replaces takes the place of the right margin. With 320 points
  // available and x = 15, the width is 305 with such an accessory and 290 otherwise. The lower
  // limit of 0 matters for deep indentation or wide images.
  CGFloat width = std::max(0.0, available.width - x - (accessory_ && !hasAccessoryView ? 0 : margin));
  auto text = textLabel_, detail = style_ == UITableViewCellStyleDefault ? nullptr : detailTextLabel_;
  auto sizeOf = [&](const Ref<UILabel>& label) {
    return label ? label->sizeThatFits({width, available.height}) : CGSize();
  };
  if (!detail) {
    if (text) text->setFrame(CGRectMake(x, 0, width, available.height));
  } else if (style_ == UITableViewCellStyleSubtitle) {
    // Both labels are centred as one block: with heights of 21 and 15 in 44 points, the text
    // starts at 4 and the detail at 25.
    CGFloat textHeight = sizeOf(text).height, detailHeight = sizeOf(detail).height,
            y = centeredTop(textHeight + detailHeight);
    if (text) text->setFrame(CGRectMake(x, y, width, textHeight));
    detail->setFrame(CGRectMake(x, y + textHeight, width, detailHeight));
  } else {
    bool hasNameColumn = style_ == UITableViewCellStyleValue2;
    // A name column has a fixed width, so that the details of different rows line up. Otherwise
    // the text takes what it needs and the detail gets the rest: of 290 points, a text of 80
    // leaves 204 after the gap of 6.
    CGFloat textWidth = hasNameColumn ? nameWidth : std::min(sizeOf(text).width, width);
    if (text) text->setFrame(CGRectMake(x, 0, textWidth, available.height));
    detail->setFrame(CGRectMake(x + textWidth + gap, 0, std::max(0.0, width - textWidth - gap), available.height));
  }
}

// ---- selection

void UITableViewCell::setHighlightedAnimated(bool highlighted, bool animated) {
  exchangeable<&UITableViewCell::setHighlightedAnimated>(
      *this, [&](bool highlighted, bool animated) { ListCell::setHighlightedAnimated(highlighted, animated); },
      highlighted, animated);
}
// A selected cell without a `selectedBackgroundView` gets a grey background.
void UITableViewCell::setSelectionShown(bool shown) {
  ListCell::setSelectionShown(shown);
  // Also false if a `selectedBackgroundView` has been set since the shade was shown, in which case
  // the shade is removed below.
  bool needsShade = shown && !selectedBackgroundView();
  if (needsShade && !selectionShade_) {
    selectionShade_ = make<UIView>(bounds());
    selectionShade_->setBackgroundColor(UIColor::colorWithWhiteAlpha(0.85, 1));
    selectionShade_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  }
  // The shade goes to index 1 if there is a background view, which would otherwise cover it, and
  // to index 0 if not. After its removal it is kept for the next selection.
  if (needsShade)
    insertSubviewAtIndex(selectionShade_, bool(backgroundView()));
  else if (selectionShade_)
    selectionShade_->removeFromSuperview();
}
