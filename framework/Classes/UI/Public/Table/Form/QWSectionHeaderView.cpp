#include "framework/Classes/UI/Public/Table/Form/QWSectionHeaderView.h"

#include <cfloat>
#include <cmath>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/QWStringHelper.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QWSectionHeaderView)
IMPLEMENT(QWSectionFooterView)

void QWSectionHeaderView::postInit() {
  super::postInit();
  setAutoresizingMask(UIViewAutoresizingFlexibleWidth);  // the text determines the height
}
void QWSectionHeaderView::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}

// ---- the table

Ref<QWTableViewController> QWSectionHeaderView::tableViewController() const { return tableViewController_; }
Ref<UITableView> QWSectionHeaderView::tableView() const {
  auto list = tableViewController();
  return list ? list->tableView() : nullptr;
}
static bool isGrouped(const Ref<UITableView>& table) { return table->style() == UITableViewStyleGrouped; }

void QWSectionHeaderView::setTableViewController(Ref<QWTableViewController> list) {
  change("tableViewController", [&] { tableViewController_ = list; });
  setupDefaults();
  QWBindingsContext context(this);
  if (list) bindWithBlock(list, "tableView", [this](auto&) { setupDefaults(); });
}

// ---- default appearance

static Ref<UIColor> color(uint64_t red, uint64_t green, uint64_t blue, uint64_t alpha = 255) {
  return colorWithRedIntGreenIntBlueIntAlphaInt(red, green, blue, alpha);
}
void QWSectionHeaderView::applyLabelDefaults(bool isGrouped) {
  auto white = UIColor::whiteColor();
  auto slate = UIColor::colorWithRedGreenBlueAlpha(0.298039, 0.3372255, 0.423529, 1);
  label()->setBackgroundColor(UIColor::clearColor());
  label()->setFont(UIFont::boldSystemFontOfSize(isGrouped ? 17 : 18));
  label()->setTextColor(isGrouped ? slate : white);
  label()->setShadowColor(isGrouped ? white : color(0, 0, 0, 1));
  label()->setShadowOffset({0, 1});
}
void QWSectionFooterView::applyLabelDefaults(bool isGrouped) {
  super::applyLabelDefaults(isGrouped);
  label()->setTextAlignment(isGrouped ? NSTextAlignmentCenter : NSTextAlignmentLeft);
  if (!isGrouped) return label()->setShadowColor(UIColor::colorWithRedGreenBlueAlpha(0.44, 0.44, 0.44, 1));
  label()->setFont(UIFont::systemFontOfSize(15));
  label()->setTextColor(color(69, 79, 99));
  label()->setNumberOfLines(0);
}

void QWSectionHeaderView::setupDefaults() {
  auto table = tableView();
  auto style = appliedStyle(*this);
  if (!table || (style && !isEmpty(style))) return;
  bool isGroupedTable = isGrouped(table);
  if (label()) applyLabelDefaults(isGroupedTable);
  if (isGroupedTable)
    setBackgroundColor(UIColor::clearColor());
  else
    setBorderWidth(1);
  setEmbossTopColor(isGroupedTable ? nullptr : color(165, 177, 186));
  setBorderColor(isGroupedTable ? nullptr : color(113, 125, 133));
  setBorderLocation(QWStyleViewBorderLocation(
      isGroupedTable ? QWStyleViewBorderLocationNone : QWStyleViewBorderLocationTop | QWStyleViewBorderLocationBottom));
  setGradientColors(isGroupedTable ? nullptr : arrayOf(color(144, 159, 170), color(183, 192, 199)));
  setGradientColorLocations(isGroupedTable ? nullptr : arrayOf(box(0.0), box(1.0)));
  setNeedsDisplay();
  layoutSubviews();
}

void QWSectionHeaderView::removeDefaults() {
  setEmbossTopColor(nullptr);
  setBorderColor(nullptr);
  setBorderLocation(QWStyleViewBorderLocationNone);
  setGradientColors(nullptr);
  setGradientColorLocations(nullptr);
  if (label()) label()->setShadowColor(nullptr);
}

// Updates the view's size at once after a change of the style, because the table asks for its height before the next
// layout.
static bool applyToHeader(Class& c, const MutableDictionary& style, const Ref<UIView>& view,
                          const AppliedStack& applied, const Ref<QWStyleDelegate>& delegate) {
  if (auto header = as<QWSectionHeaderView>(view); header && style && !isEmpty(style)) header->removeDefaults();
  bool isNew = applyStyleToViewAppliedStackDelegate.callSuper<QWSectionHeaderView>(c, style, view, applied, delegate);
  if (view) view->layoutSubviews();
  return isNew;
}
[[maybe_unused]] static const bool extended =
    QWSectionHeaderView::theClass().extend({applyStyleToViewAppliedStackDelegate.implementedBy<applyToHeader>()});

// ---- text

String QWSectionHeaderView::text() const { return text_; }
void QWSectionHeaderView::setText(String text) {
  change("text", [&] { text_ = text ? as<NSString>(text->copy()) : nullptr; });
  if (!label()) {
    auto label = make<UILabel>(bounds());
    label->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    label->setBackgroundColor(UIColor::clearColor());
    addSubview(label);
    setLabel(label);
    setupDefaults();
  }
  layoutSubviews();
}
String QWSectionFooterView::displayedText(bool isGrouped) const {
  return isGrouped || !text() ? text() : text()->stringByReplacingOccurrencesOfStringWithString("\n", " ");
}

QWSectionHeaderView::Margins QWSectionHeaderView::margins(bool isGrouped) const {
  if (!isGrouped) return {12, 1, -1};
  return isTablet() ? Margins{9, 5, 8} : Margins{9, 7, 7};
}
QWSectionHeaderView::Margins QWSectionFooterView::margins(bool isGrouped) const {
  return isGrouped ? Margins{9, 6, 6} : super::margins(isGrouped);
}

CGRect QWSectionHeaderView::textFrame(const Ref<UITableView>& table) const {
  auto insets = contentInsets();
  auto margin = margins(isGrouped(table));
  auto left = QWTableViewCellController::computeTableViewCellMarginUsingTableView(table) + margin.side;
  auto availableWidth = table->frame().size.width - 2 * left - insets.left - insets.right;
  auto maximumHeight =
      label()->numberOfLines() ? std::ceil(CGFloat(label()->numberOfLines()) * label()->font()->lineHeight()) : FLT_MAX;
  auto size = QWStringHelper::sizeForTextFontConstrainedToSizeLineBreakMode(
      displayedText(isGrouped(table)), label()->font(), {availableWidth, maximumHeight}, label()->lineBreakMode());
  auto freeWidth = availableWidth - size.width;
  auto alignment = label()->textAlignment();
  auto x = insets.left + left +
           (alignment == NSTextAlignmentCenter  ? freeWidth / 2
            : alignment == NSTextAlignmentRight ? freeWidth
                                                : 0);
  return {{x, insets.top + margin.above}, size};
}
CGSize QWSectionHeaderView::sizeForTextFrame(CGRect text, const Ref<UITableView>& table) const {
  auto below = margins(isGrouped(table)).below + contentInsets().bottom;
  return {table->frame().size.width, std::ceil(CGRectGetMaxY(text) + below)};
}
CGSize QWSectionHeaderView::sizeThatFits(CGSize size) const {
  auto table = tableView();
  return table && label() ? sizeForTextFrame(textFrame(table), table) : super::sizeThatFits(size);
}

// Sets the size of the view only while it isn't in its table. The table sets the frames of its headers itself, so it is
// notified if the height has to change.
void QWSectionHeaderView::layoutSubviews() {
  super::layoutSubviews();
  auto table = tableView();
  if (!table || !label()) return;
  auto text = textFrame(table);
  auto size = sizeForTextFrame(text, table);
  if (superview() != table)
    setFrame({{0, frame().origin.y}, size});
  else if (frame().size.height != size.height)
    tableViewController()->updateSizeForControllerAtIndexPath(nullptr);
  label()->setText(displayedText(isGrouped(table)));
  label()->setFrame(CGRectIntegral(text));
}
