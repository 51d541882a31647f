/*
 * Sizes and places the title of a section's header or footer. `init` creates the label,
 * `updateAppearance` styles it to suit the table, and `sizeThatFits` and `layoutSubviews` use the
 * same margins and gaps, so they must change together. Without a table, the view is treated as
 * part of a plain one.
 */
#include "platform/UIKit/Lists/UITableHeaderFooterView.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(UITableHeaderFooterView)

static constexpr CGFloat margin = 15, gap = 7, gapAbove = 28, barHeight = 28;

void UITableHeaderFooterView::init(CGRect frame) {
  UIView::init(frame);
  label_ = make<UILabel>();
  label_->setOpaque(false);
  label_->setNumberOfLines(0);
  addSubview(label_);
  updateAppearance();
}
Ref<UILabel> UITableHeaderFooterView::textLabel() const { return label_; }
bool UITableHeaderFooterView::isInGroupedTable() const {
  auto table = tableView();
  return table && table->style() == UITableViewStyleGrouped;
}

// Plain tables have bars with bold titles. Grouped tables have small grey titles without a background.
void UITableHeaderFooterView::updateAppearance() {
  // Before `init` has created the label there is nothing to style; `init` calls this itself
  // afterwards.
  if (!label_) return;
  bool grouped = isInGroupedTable();
  label_->setFont(grouped ? UIFont::systemFontOfSize(13) : UIFont::boldSystemFontOfSize(17));
  label_->setTextColor(grouped ? UIColor::colorWithRedGreenBlueAlpha(0.43, 0.43, 0.45, 1) : UIColor::blackColor());
  setBackgroundColor(grouped ? UIColor::clearColor() : UIColor::colorWithWhiteAlpha(0.97, 1));
  setNeedsLayout();
}

CGSize UITableHeaderFooterView::sizeThatFits(CGSize size) const {
  // A title 16 points high gives 51 (16 + 7 + 28) for a grouped header, 30 (16 + 7 + 7) for a
  // grouped footer, and the minimum of 28 in a plain table.
  CGFloat textHeight = std::ceil(label_->sizeThatFits({size.width - 2 * margin, 1e6}).height);
  if (!isInGroupedTable()) return {size.width, std::max(barHeight, textHeight + gap)};
  return {size.width, textHeight + gap + (isFooter_ ? gap : gapAbove)};
}
void UITableHeaderFooterView::layoutSubviews() {
  UIView::layoutSubviews();
  auto size = bounds().size;
  // The title of a grouped header sits 7 points above the bottom edge, so extra height becomes
  // space above it.
  CGFloat above = !isInGroupedTable() ? 0
                  : isFooter_         ? gap
                                      : size.height - gap - label_->sizeThatFits({size.width - 2 * margin, 1e6}).height;
  CGFloat below = isInGroupedTable() ? gap : 0;
  label_->setFrame(CGRectMake(margin, above, size.width - 2 * margin, std::max(0.0, size.height - above - below)));
}
