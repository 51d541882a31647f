// The styles of table rows and their cells.
#include <optional>

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Private/NSMutableDictionary+QWTableViewCellControllerStyle.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Views/UIImageView.h"

// ---- names of enumeration values in style sheets

static constexpr auto cellStyles =
    LABELS(QWTableViewCellStyle, QWTableViewCellStyleDefault, UITableViewCellStyleDefault, QWTableViewCellStyleValue1,
           UITableViewCellStyleValue1, QWTableViewCellStyleValue2, UITableViewCellStyleValue2,
           QWTableViewCellStyleSubtitle, UITableViewCellStyleSubtitle, QWTableViewCellStyleIPadForm,
           QWTableViewCellStyleIPhoneForm, QWTableViewCellStyleSubtitle2, QWTableViewCellStyleCustomLayout);
static constexpr auto accessoryTypes =
    LABELS(UITableViewCellAccessoryType, UITableViewCellAccessoryNone, UITableViewCellAccessoryDisclosureIndicator,
           UITableViewCellAccessoryDetailDisclosureButton, UITableViewCellAccessoryCheckmark);

// Initializing this constant registers the labels at program start. Its value isn't needed.
[[maybe_unused]] static const bool described = describe<QWTableViewCellController>(
    {{"cellStyle", cellStyles},
     {"accessoryType", accessoryTypes},
     {"editingAccessoryType", accessoryTypes},
     {"selectionStyle", LABELS(UITableViewCellSelectionStyle, UITableViewCellSelectionStyleNone,
                               UITableViewCellSelectionStyleBlue, UITableViewCellSelectionStyleGray)}});

// The labels are built at the first call, from the same list that describes the property, so both
// accept the same names. The object is deliberately not destroyed, which keeps it usable while the
// program exits.
QWTableViewCellStyle cellStyle(const MutableDictionary& style) {
  static const auto& labels = *new auto([] {
    QWPropertyExtendedAttributes attributes;
    cellStyles(attributes);
    return attributes.enumDescriptor();
  }());
  return QWTableViewCellStyle(enumValueForKeyWithEnumDescriptor(style, "cellStyle", labels));
}
Ref<UIImage> accessoryImage(const MutableDictionary& style) { return imageForKey(style, "accessoryImage"); }

// ---- cells

// Whether `view` draws the cell's style. The platform's other subviews are inserted in front of it.
static bool isCellStyleView(const UITableViewCell& cell, const Object& view) {
  // The cell's background views can be style views as well, but they don't count here.
  return is<QWStyleView>(view) && view != cell.backgroundView() && view != cell.selectedBackgroundView();
}
// Replaces the method for all table cells as soon as the program starts. Without the shift, a view
// inserted at index 0 would end up behind the style view and be covered by it.
[[maybe_unused]] static const bool hooked = exchange<UITableViewCell, &UIView::insertSubviewAtIndex>(
    [](UITableViewCell& cell, auto& original, const Ref<UIView>& view, int64_t index) {
      auto subviews = cell.subviews();
      // The inserted view itself is left out, so moving the style view doesn't shift its own
      // index.
      bool hasStyleView = std::any_of(subviews->begin(), subviews->end(),
                                      [&](auto& each) { return each != view && isCellStyleView(cell, each); });
      // The bool counts as 0 or 1, so with a style view, index 0 becomes 1.
      original(view, index + hasStyleView);
    });

static bool applyStyleToCell(Class& c, const MutableDictionary& style, const Ref<UIView>& view,
                             const AppliedStack& applied, const Ref<QWStyleDelegate>& delegate) {
  bool isNew = applyStyleToViewAppliedStackDelegate.callSuper<UITableViewCell>(c, style, view, applied, delegate);
  // The accessory view is created only if the inherited method reports true, so a repeated call
  // that reports false doesn't replace it.
  if (!isNew || !style) return false;
  if (auto image = accessoryImage(style)) as<UITableViewCell>(view)->setAccessoryView(make<UIImageView>(image));
  return true;
}
// Adds the function above to the cell class at program start. It then runs for cells in place of
// the inherited method, which it calls first.
[[maybe_unused]] static const bool extended =
    UITableViewCell::theClass().extend({applyStyleToViewAppliedStackDelegate.implementedBy<applyStyleToCell>()});

// The width of a cell's accessory image. Rows are measured before they have a cell, so the image is looked up in the
// row's style, which then caches the width.
static constexpr Attached<std::optional<CGFloat>> accessoryWidthIn{"accessoryWidth"};

CGFloat QWTableViewCellController::accessoryWidthFromStyleSheet() const {
  // The cast is needed because this method is const and controllerStyle() isn't.
  auto rowStyle = const_cast<QWTableViewCellController*>(this)->controllerStyle();
  if (!rowStyle) return 0;
  auto cachedWidth = accessoryWidthIn(*rowStyle);
  // An empty optional means that nobody has looked yet, while 0 means that there is no image. Rows
  // without an image are therefore searched once as well, and rows that share a style share the
  // result.
  if (!cachedWidth) {
    // The shared cell takes the place of the row's own, which may not exist yet.
    auto styleOfCell = styleForObjectPropertyName(rowStyle, QWUITableViewCell::sharedInstance(), "tableViewCell");
    auto image = styleOfCell ? accessoryImage(styleOfCell) : nullptr;
    accessoryWidthIn.set(*rowStyle, cachedWidth = image ? image->size().width : 0);
  }
  return *cachedWidth;
}

// ---- the position of a row in its section

static bool isVersion7OrLater() {  // such versions draw sections without rounded corners
  static const bool is = QWOSVersion()->doubleValue() >= 7;
  return is;
}

QWTableViewCellController::PositionInSection QWTableViewCellController::positionInSection() const {
  auto table = parentTableViewController();
  auto path = indexPath();
  // In a section of 3 rows, row 2 is the last. A single row is both first and last. Without a
  // table, the count is 0 and no row is the last, as none has the index -1.
  auto count = table && path ? int64_t(table->numberOfObjectsForSection(path->section())) : 0;
  return {path && path->row() == 0, path && path->row() == count - 1};
}
bool QWTableViewCellController::isCellBackground(View view) const {
  auto cell = tableViewCell();
  // A null view is ruled out first, since it would otherwise match a background that isn't set.
  return cell && view && (cell->backgroundView() == view || cell->selectedBackgroundView() == view);
}

// A corner style that names its corners applies to any view. Only the table cell style depends on
// the row's position, and it needs a background view in a grouped table on a system that rounds
// sections.
uint64_t QWTableViewCellController::viewCornerStyleWithStyle(View view, Style style) {
  auto table = parentTableView();
  if (!table) return QWStyleViewCornerTypeNone;
  switch (cornerStyle(style)) {
    case QWViewCornerStyleRounded: return QWStyleViewCornerTypeAll;
    case QWViewCornerStyleRoundedTop: return QWStyleViewCornerTypeTop;
    case QWViewCornerStyleRoundedBottom: return QWStyleViewCornerTypeBottom;
    case QWViewCornerStyleTableViewCell: break;
    default: return QWStyleViewCornerTypeNone;
  }
  if (isVersion7OrLater() || table->style() != UITableViewStyleGrouped || !isCellBackground(view))
    return QWStyleViewCornerTypeNone;
  auto [isFirst, isLast] = positionInSection();
  // The first row gets the top corners, the last one the bottom corners, a single row both, and a
  // row in between none.
  return (isFirst ? QWStyleViewCornerTypeTop : QWStyleViewCornerTypeNone) |
         (isLast ? QWStyleViewCornerTypeBottom : QWStyleViewCornerTypeNone);
}
int64_t QWTableViewCellController::viewBorderStyleWithStyle(View view, Style style) {
  if (!parentTableView()) return QWStyleViewBorderLocationNone;
  // A style without a border entry is treated like one that asks for the table cell border.
  auto border = style && style->objectForKey(QWStyleBorderStyle) ? borderStyle(style) : QWViewBorderStyleTableViewCell;
  // The table cell border is a flag. If it is set, the other flags are ignored and the row's
  // position decides.
  if (!(border & QWViewBorderStyleTableViewCell)) return borderLocationOf(border);
  if (!isCellBackground(view)) return QWStyleViewBorderLocationNone;
  auto [isFirst, isLast] = positionInSection();
  // Together, the rows draw one frame around the section: each has the left and right edge, the
  // first adds the top and the last the bottom. The lines between rows are left to the separators.
  return QWStyleViewBorderLocationLeft | QWStyleViewBorderLocationRight |
         (isFirst ? QWStyleViewBorderLocationTop : QWStyleViewBorderLocationNone) |
         (isLast ? QWStyleViewBorderLocationBottom : QWStyleViewBorderLocationNone);
}
int64_t QWTableViewCellController::viewSeparatorStyleWithStyle(View view, Style style) {
  if (!parentTableView()) return QWStyleViewSeparatorLocationNone;
  switch (separatorStyle(style)) {
    case QWViewSeparatorStyleTop: return QWStyleViewSeparatorLocationTop;
    case QWViewSeparatorStyleBottom: return QWStyleViewSeparatorLocationBottom;
    case QWViewSeparatorStyleLeft: return QWStyleViewSeparatorLocationLeft;
    case QWViewSeparatorStyleRight: return QWStyleViewSeparatorLocationRight;
    default: break;
  }
  // Reached if the style names no side. The last row gets no separator, because the border already
  // draws its bottom edge.
  return isCellBackground(view) && !positionInSection().isLast ? QWStyleViewSeparatorLocationBottom
                                                               : QWStyleViewSeparatorLocationNone;
}
// The style's own colour comes first, then the table's. A missing table, or one without
// separators, gives a clear colour, so the line is invisible.
Ref<UIColor> QWTableViewCellController::separatorColorForViewWithStyle(View, Style style) {
  if (auto color = separatorColor(style)) return color;
  auto table = parentTableView();
  bool hasSeparators = table && table->separatorStyle() != UITableViewCellSeparatorStyleNone;
  return hasSeparators ? table->separatorColor() : UIColor::clearColor();
}

bool QWTableViewCellController::objectShouldReplaceViewWithDescriptorWithStyle(
    const Object& owner, const QWClassPropertyDescriptor& property, Style style) {
  auto& name = *property.name();
  bool isBackground = name.isEqualToString("backgroundView") || name.isEqualToString("selectedBackgroundView");
  auto cell = as<UITableViewCell>(owner);
  // Without a style that has entries, the cell keeps the background it has.
  if (!style || isEmpty(style) || !cell || !isBackground) return false;
  auto styleOfCell = appliedStyle(*cell);
  // This can be true only for the selected background. The normal background clears the cell's
  // colour even if the cell's style sets one.
  bool hasColor =
      styleOfCell && styleOfCell->objectForKey(QWStyleBackgroundColor) && !name.isEqualToString("backgroundView");
  // Besides answering the question, this method changes the cell, so the order and number of calls
  // can matter.
  if (isVersion7OrLater() && !hasColor) cell->setBackgroundColor(UIColor::clearColor());
  return true;
}

// Looks up the styles of a cell's background views. Each row does this only once, because rows often get a new cell.
void QWTableViewCellController::findBackgroundStyles(Cell cell) {
  // Set before the early returns, so a row for which nothing is found isn't searched again either.
  hasCheckedStyleToReapply_ = true;
  // Only style views have the corners, borders and separators that are updated later.
  if (!is<QWStyleView>(cell->backgroundView()) && !is<QWStyleView>(cell->selectedBackgroundView())) return;
  auto rowStyle = controllerStyle();
  auto styleOfCell = rowStyle ? styleForObjectPropertyName(rowStyle, cell, "tableViewCell") : nullptr;
  if (!styleOfCell) return;
  // Either style can be null, and that background is then skipped.
  styleForBackgroundView_ = styleForObjectPropertyName(styleOfCell, cell->backgroundView(), "backgroundView");
  styleForSelectedBackgroundView_ =
      styleForObjectPropertyName(styleOfCell, cell->selectedBackgroundView(), "selectedBackgroundView");
}
// Corners, borders and separators depend on whether the row is first or last in its section, which
// changes when rows are added or removed. They are recalculated here without applying the whole
// style again.
void QWTableViewCellController::reapplyStyleForBackgroundViews() {
  auto cell = tableViewCell();
  if (!cell) return;
  auto manager = styleManager();
  // Returns before the lookup is marked as done, so a style sheet that is loaded later is still
  // taken into account.
  if (!manager || manager->isEmpty()) return;
  if (!hasCheckedStyleToReapply_) findBackgroundStyles(cell);
  auto reapply = [&](const Ref<UIView>& background, Style style) {
    // A background that has no style, or isn't a style view, gives null here and stays untouched.
    auto view = style ? as<QWStyleView>(background) : nullptr;
    if (!view) return;
    view->setCorners(viewCornerStyleWithStyle(view, style));
    view->setBorderLocation(QWStyleViewBorderLocation(viewBorderStyleWithStyle(view, style)));
    view->setSeparatorLocation(QWStyleViewSeparatorLocation(viewSeparatorStyleWithStyle(view, style)));
  };
  // Both views are read from the current cell, while the styles stay with the row, so this also
  // works after the row has received another cell.
  reapply(cell->backgroundView(), styleForBackgroundView_);
  reapply(cell->selectedBackgroundView(), styleForSelectedBackgroundView_);
}
