/*
 * Measures, arranges and draws the bubble. _preferredContentSize adds up texts, accessory views
 * and gaps, and layoutSubviews divides the actual size by the same measures, so a change to one
 * needs the matching change in the other. Both set aside arrowHeight at the bottom, where drawRect
 * puts the arrow.
 */
#include "platform/MapKit/MKCalloutView.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Dialogs/DialogStyle.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(MKCalloutView)

static constexpr CGFloat gap = 10, widest = 280, height = 42;

void MKCalloutView::init(CGRect frame) {
  super::init(frame);
  setOpaque(false);
  // The outline depends on the size, so it is drawn again after a resize instead of being
  // stretched.
  setContentMode(UIViewContentModeRedraw);
  for (auto label : {&title_, &subtitle_}) {
    bool isTitle = label == &title_;
    *label = make<UILabel>(CGRect());
    (*label)->setFont(isTitle ? UIFont::boldSystemFontOfSize(15) : UIFont::systemFontOfSize(12));
    (*label)->setTextColor(isTitle ? DialogStyle::textColor() : DialogStyle::secondaryTextColor());
    (*label)->setBackgroundColor(UIColor::clearColor());
    addSubview(*label);
  }
}

String MKCalloutView::calloutTitle() const { return title_->text(); }
void MKCalloutView::setCalloutTitle(String title) { title_->setText(title); }
String MKCalloutView::calloutSubtitle() const { return subtitle_->text(); }
void MKCalloutView::setCalloutSubtitle(String subtitle) { subtitle_->setText(subtitle); }
void MKCalloutView::setAccessoryViews(const Ref<UIView>& left, const Ref<UIView>& right) {
  left_ = left;
  right_ = right;
  for (auto& view : {left_, right_})
    if (view) addSubview(view);
}

// A missing view takes up no gap either.
static CGFloat widthWithGap(const Ref<UIView>& view) { return view ? view->bounds().size.width + gap : 0; }
static bool hasText(const Ref<UILabel>& label) { return label->text() && label->text()->length(); }

// A title 100 wide and a left view of 30 x 30 give a width of 100 + 40 + 2 * 10 = 160 and a height
// of max(42, 40) + 13 = 55. Longer texts count as at most `widest`.
CGSize MKCalloutView::_preferredContentSize() const {
  CGFloat texts = 0, contentHeight = height;
  for (auto& label : {title_, subtitle_})
    if (hasText(label)) texts = std::max(texts, std::ceil(label->sizeThatFits({widest, height}).width));
  for (auto& view : {left_, right_})
    if (view) contentHeight = std::max(contentHeight, view->bounds().size.height + gap);
  CGFloat width = std::min(texts, widest) + widthWithGap(left_) + widthWithGap(right_) + 2 * gap;
  return {std::max(width, UICalloutViewMinimumWidth()), contentHeight + arrowHeight};
}
void MKCalloutView::layoutSubviews() {
  super::layoutSubviews();
  auto size = bounds().size;
  // `middle` is the centre of the bubble without its arrow. For the size 160 x 55 and a left view
  // 30 wide, it is 21, and the texts start at 50 with a width of 100.
  CGFloat middle = (size.height - arrowHeight) / 2, from = gap + widthWithGap(left_);
  CGFloat width = std::max(0.0, size.width - from - gap - widthWithGap(right_));
  bool hasBoth = hasText(title_) && hasText(subtitle_);
  // At the usual height, two texts occupy 3 to 23 and 22 to 38. A single one is centred on
  // `middle`.
  title_->setFrame({{from, hasBoth ? middle - 18 : middle - 10}, {width, 20}});
  subtitle_->setFrame({{from, hasBoth ? middle + 1 : middle - 8}, {width, 16}});
  auto placeAccessory = [&](const Ref<UIView>& view, CGFloat x) {
    if (view) view->setFrame({{x, std::round(middle - view->bounds().size.height / 2)}, view->bounds().size});
  };
  placeAccessory(left_, gap);
  placeAccessory(right_, size.width - widthWithGap(right_));
}

void MKCalloutView::drawRect(CGRect) {
  // A stroke extends to both sides of its path. The inset of half its width keeps it inside the
  // bounds.
  auto r = CGRectInset(bounds(), edge / 2, edge / 2);
  CGFloat left = CGRectGetMinX(r), top = CGRectGetMinY(r), right = CGRectGetMaxX(r), tip = CGRectGetMaxY(r);
  CGFloat bottom = tip - arrowHeight, middle = CGRectGetMidX(r);
  auto context = UIGraphicsGetCurrentContext();
  // Filling consumes the context's current path, so it is built again for the stroke.
  auto buildPath = [&] {
    CGContextBeginPath(context);
    CGContextMoveToPoint(context, middle, top);
    CGContextAddArcToPoint(context, right, top, right, bottom, cornerRadius);
    CGContextAddArcToPoint(context, right, bottom, middle, bottom, cornerRadius);
    // The arrow is 26 wide at its base. At the default minimum width of 43, the outline is 42 wide
    // and its corners leave 28 for it.
    CGContextAddLineToPoint(context, middle + arrowHeight, bottom);
    CGContextAddLineToPoint(context, middle, tip);
    CGContextAddLineToPoint(context, middle - arrowHeight, bottom);
    CGContextAddArcToPoint(context, left, bottom, left, top, cornerRadius);
    CGContextAddArcToPoint(context, left, top, middle, top, cornerRadius);
    CGContextClosePath(context);
  };
  DialogStyle::backgroundColor()->setFill();
  buildPath();
  CGContextFillPath(context);
  DialogStyle::separatorColor()->setStroke();
  CGContextSetLineWidth(context, edge);
  buildPath();
  CGContextStrokePath(context);
}
