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
  setAutoresizingMask(UIViewAutoresizingFlexibleWidth);  // its height follows from its text
}
void QWSectionHeaderView::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}

// ---- its table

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

// ---- its look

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
  auto own = appliedStyle(*this);
  if (!table || (own && !isEmpty(own))) return;
  bool inGroups = isGrouped(table);
  if (label()) applyLabelDefaults(inGroups);
  if (inGroups)
    setBackgroundColor(UIColor::clearColor());
  else
    setBorderWidth(1);
  setEmbossTopColor(inGroups ? nullptr : color(165, 177, 186));
  setBorderColor(inGroups ? nullptr : color(113, 125, 133));
  setBorderLocation(QWStyleViewBorderLocation(
      inGroups ? QWStyleViewBorderLocationNone : QWStyleViewBorderLocationTop | QWStyleViewBorderLocationBottom));
  setGradientColors(inGroups ? nullptr : arrayOf(color(144, 159, 170), color(183, 192, 199)));
  setGradientColorLocations(inGroups ? nullptr : arrayOf(box(0.0), box(1.0)));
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

// A table asks for the height before it lays out the view.
static bool applyToHeader(Class& c, const MutableDictionary& style, const Ref<UIView>& view,
                          const AppliedStack& applied, const Ref<QWStyleDelegate>& delegate) {
  if (auto header = as<QWSectionHeaderView>(view); header && style && !isEmpty(style)) header->removeDefaults();
  bool isNew = applyStyleToViewAppliedStackDelegate.above<QWSectionHeaderView>(c, style, view, applied, delegate);
  if (view) view->layoutSubviews();
  return isNew;
}
[[maybe_unused]] static const bool extended =
    QWSectionHeaderView::theClass().extend({applyStyleToViewAppliedStackDelegate.by<applyToHeader>()});

// ---- its text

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
  auto around = margins(isGrouped(table));
  auto left = QWTableViewCellController::computeTableViewCellMarginUsingTableView(table) + around.side;
  auto room = table->frame().size.width - 2 * left - insets.left - insets.right;
  auto most =
      label()->numberOfLines() ? std::ceil(CGFloat(label()->numberOfLines()) * label()->font()->lineHeight()) : FLT_MAX;
  auto size = QWStringHelper::sizeForTextFontConstrainedToSizeLineBreakMode(
      displayedText(isGrouped(table)), label()->font(), {room, most}, label()->lineBreakMode());
  auto spare = room - size.width;
  auto alignment = label()->textAlignment();
  auto x = insets.left + left +
           (alignment == NSTextAlignmentCenter  ? spare / 2
            : alignment == NSTextAlignmentRight ? spare
                                                : 0);
  return {{x, insets.top + around.above}, size};
}
CGSize QWSectionHeaderView::sizeForTextFrame(CGRect text, const Ref<UITableView>& table) const {
  auto below = margins(isGrouped(table)).below + contentInsets().bottom;
  return {table->frame().size.width, std::ceil(CGRectGetMaxY(text) + below)};
}
CGSize QWSectionHeaderView::sizeThatFits(CGSize size) const {
  auto table = tableView();
  return table && label() ? sizeForTextFrame(textFrame(table), table) : super::sizeThatFits(size);
}

// Its table places it, and asks again for its height where that is another one now.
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
