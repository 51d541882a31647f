#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWCollection/QWCollectionTableViewCellController.h"

#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Graphics/UIColor.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QWCollectionTableViewCellController)

static constexpr int64_t spinnerTag = 98634;

// ---- texts and spinner in the style sheet

static String localizedMessage(const MutableDictionary& style, Key key, const char* defaultMessage) {
  auto messageInStyle = style ? stringForKey(style, key) : nullptr;
  return QWLocalizedStringWithString(messageInStyle ? messageInStyle : String(defaultMessage));
}
static UIActivityIndicatorViewStyle indicatorStyle(const MutableDictionary& style) {
  static const auto& labels = *new auto([] {
    QWPropertyExtendedAttributes attributes;
    LABELS(UIActivityIndicatorViewStyle, UIActivityIndicatorViewStyleWhiteLarge, UIActivityIndicatorViewStyleWhite,
           UIActivityIndicatorViewStyleGray)
    (attributes);
    return attributes.enumDescriptor();
  }());
  if (!style || !style->objectForKey("indicatorStyle")) return UIActivityIndicatorViewStyleGray;
  return UIActivityIndicatorViewStyle(enumValueForKeyWithEnumDescriptor(style, "indicatorStyle", labels));
}

// ---- size

void QWCollectionTableViewCellController::postInit() {
  super::postInit();
  setFlags(QWItemViewFlagNone);
}
bool QWCollectionTableViewCellController::isTablePaged() const {
  auto table = parentTableView();
  return table && table->pagingEnabled();
}
CGSize QWCollectionTableViewCellController::computeSize() {
  setInvalidatedSize(false);
  return isTablePaged() ? CGSize{-1, -1} : CGSize{320, 44};
}
void QWCollectionTableViewCellController::setContainerController(Ref<QWCollectionViewController> controller) {
  super::setContainerController(controller);
  setSizeNotifyingContainerForUpdate(computeSize(), false);
  setInvalidatedSize(true);  // measured again later, because paging may be switched on
}

bool QWCollectionTableViewCellController::forceHidden() const {
  auto carousel = Class::named("QWCarouselCollectionViewController");
  auto list = containerController();
  return (carousel && list && list->isa().isKindOf(*carousel)) || isTablePaged();
}

// ---- the cell

void QWCollectionTableViewCellController::initTableViewCell(Cell cell) {
  auto spinner = make<UIActivityIndicatorView>(indicatorStyle(controllerStyle()));
  auto size = cell->contentView()->bounds().size;
  spinner->setTag(spinnerTag);
  spinner->setCenter({size.width / 2, size.height / 2});
  spinner->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                               UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
  spinner->setHidden(true);
  cell->contentView()->addSubview(spinner);
  cell->textLabel()->setTextAlignment(NSTextAlignmentCenter);
  cell->textLabel()->setBackgroundColor(UIColor::clearColor());
}
void QWCollectionTableViewCellController::setupCell(Cell cell) {
  super::setupCell(cell);
  update(cell);
  QWBindingsContext context(cell);
  for (auto key : {"isFetching", "count"}) bindTargetAction(value(), key, this, "internalUpdate:");
}
void QWCollectionTableViewCellController::internalUpdate(const Object&) {
  performSelectorOnMainThreadWithObjectWaitUntilDone(this, "updateOwnCell", nullptr, false);
}

String QWCollectionTableViewCellController::countMessage() {
  auto count = int64_t(as<QWCollection>(value())->count());
  if (auto list = parentTableViewController(); list && indexPath())
    if (auto maximum = list->maximumNumberOfObjectsToDisplayInSection(indexPath()->section()); maximum > 0)
      count = std::min(count, maximum);
  auto style = controllerStyle();
  if (count == 0) return localizedMessage(style, "noItemsMessage", "No results");
  if (count == 1) return localizedMessage(style, "oneItemMessage", "1 result");
  auto pattern = localizedMessage(style, "manyItemsMessage", "%d results");
  auto placeholder = pattern->rangeOfString("%d");
  return placeholder.length ? pattern->stringByReplacingCharactersInRangeWithString(placeholder, format("%d", count))
                            : pattern;
}
void QWCollectionTableViewCellController::update(Cell cell) {
  auto collection = as<QWCollection>(value());
  if (!cell || !collection) return;
  auto size = cell->frame().size;
  bool showsSpinner = !forceHidden() && collection->isFetching() && size.width > 0 && size.height > 0;
  if (auto spinner = as<UIActivityIndicatorView>(cell->contentView()->viewWithTag(spinnerTag))) {
    spinner->setHidden(!showsSpinner);
    showsSpinner ? spinner->startAnimating() : spinner->stopAnimating();
  }
  setText(showsSpinner ? String(" ") : countMessage());
}
