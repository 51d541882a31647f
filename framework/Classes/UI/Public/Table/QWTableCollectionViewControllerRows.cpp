// The data source and delegate of the table: rows, selection, editing, and section headers and footers.
#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Table/Form/QWSectionHeaderView.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

using List = QWTableCollectionViewController;

// ---- rows. The number of rows is that of the row controllers, because the object controller may contain changes that
// it hasn't reported yet.

int64_t List::numberOfSectionsInTableView(TableView) {
  return tableViewHasBeenReloaded() ? int64_t(sectionsToControllers().size()) : 0;
}
int64_t List::tableViewNumberOfRowsInSection(TableView, int64_t section) {
  auto& sections = sectionsToControllers();
  bool hasSection = tableViewHasBeenReloaded() && size_t(section) < sections.size();
  return hasSection ? int64_t(sections[size_t(section)].size()) : 0;
}
CGFloat List::tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) {
  auto size = sizeForViewAtIndexPath(path);
  auto height = orientation() == 1 ? size.width : size.height;
  keepRememberedRowAtTop(path);
  return height == 0 ? table->rowHeight() : std::max(0.0, height);
}
Ref<UITableViewCell> List::tableViewCellForRowAtIndexPath(TableView, const IndexPath& path) {
  auto view = createViewAtIndexPath(path);
  if (!view) {
    QWDebugLog(this, "there is no view for the row at %@, which stays empty", path);
    return make<UITableViewCell>(UITableViewCellStyleDefault, nullptr);
  }
  if (!is<UITableViewCell>(view)) throw NSException(NSGenericException, "invalid type for view");
  return as<UITableViewCell>(view);
}
Ref<UIView> List::dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath&) {
  return tableView()->dequeueReusableCellWithIdentifier(identifier);
}
int64_t List::tableViewIndentationLevelForRowAtIndexPath(TableView, const IndexPath& path) {
  auto row = as<QWTableViewCellController>(controllerAtIndexPath(path));
  return row ? row->indentationLevel() : 0;
}
Ref<QWCollectionCellController> List::createEmptyController() const { return make<QWTableViewCellController>(); }

// ---- selection

IndexPath List::tableViewWillSelectRowAtIndexPath(TableView, const IndexPath& path) {
  if (!willSelectViewAtIndexPath(path)) return {};
  selectRowAtIndexPathAnimated(path, true);
  return path;
}

static Ref<QWTableCollectionViewControllerDelegate> tableDelegate(const List& list) {
  return as<QWTableCollectionViewControllerDelegate>(Object(list.delegate()));
}
void List::tableViewDidSelectRowAtIndexPath(TableView, const IndexPath& path) {
  KeepAlive alive(this);
  if (searchBar()) searchBar()->resignFirstResponder();
  auto row = controllerAtIndexPath(path);
  didSelectViewAtIndexPath(path);
  if (auto listDelegate = tableDelegate(*this); listDelegate && row)
    listDelegate->objectTableViewControllerDidSelectRowAtIndexPathWithObject(this, path, row->value());
}
void List::tableViewAccessoryButtonTappedForRowWithIndexPath(TableView, const IndexPath& path) {
  KeepAlive alive(this);
  auto row = controllerAtIndexPath(path);
  didSelectAccessoryViewAtIndexPath(path);
  if (auto listDelegate = tableDelegate(*this); listDelegate && row)
    listDelegate->objectTableViewControllerDidSelectAccessoryViewRowAtIndexPathWithObject(this, path, row->value());
}

// ---- editing

UITableViewCellEditingStyle List::tableViewEditingStyleForRowAtIndexPath(TableView, const IndexPath& path) {
  bool isRemovable = flagsForViewAtIndexPath(path) & QWItemViewFlagRemovable;
  return isRemovable ? UITableViewCellEditingStyleDelete : UITableViewCellEditingStyleNone;
}
void List::tableViewCommitEditingStyleForRowAtIndexPath(TableView, UITableViewCellEditingStyle style,
                                                        const IndexPath& path) {
  if (style != UITableViewCellEditingStyleDelete) return;
  didRemoveViewAtIndexPath(path);
  fetchMoreIfNeededFromIndexPath(path);
  if (editButton()) editButton()->setEnabled(true);
}
bool List::tableViewCanEditRowAtIndexPath(TableView, const IndexPath& path) { return isViewEditableAtIndexPath(path); }
bool List::tableViewCanMoveRowAtIndexPath(TableView table, const IndexPath& path) {
  return (editing() || table->editing()) && isViewMovableAtIndexPath(path);
}
IndexPath List::tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView, const IndexPath& from,
                                                                                     const IndexPath& proposed) {
  return targetIndexPathForMoveFromIndexPathToProposedIndexPath(from, proposed);
}
void List::tableViewMoveRowAtIndexPathToIndexPath(TableView, const IndexPath& from, const IndexPath& to) {
  didMoveViewAtIndexPathToIndexPath(from, to);
}

// ---- section headers and footers

// Returns null while the table is about to be reloaded, because its section numbers may then be outdated.
Ref<QWObjectController> List::objectControllerIfReloaded() const {
  return tableViewHasBeenReloaded() ? objectController() : nullptr;
}

// Styles a header or footer with the entry `name` of the list's style, unless it already has a style.
Ref<UIView> List::styledSectionView(const Object& headerOrFooter, const char* name) {
  auto view = as<UIView>(headerOrFooter);
  if (view && !appliedStyle(*view)) applyStylePropertyName(view, controllerStyle(this), name);
  return view;
}
Ref<UIView> List::tableViewViewForHeaderInSection(TableView, int64_t section) {
  auto objects = objectControllerIfReloaded();
  return objects ? styledSectionView(objects->headerViewForSection(section), "sectionHeaderView") : nullptr;
}
Ref<UIView> List::tableViewViewForFooterInSection(TableView, int64_t section) {
  auto objects = objectControllerIfReloaded();
  return objects ? styledSectionView(objects->footerViewForSection(section), "sectionFooterView") : nullptr;
}
String List::tableViewTitleForHeaderInSection(TableView table, int64_t section) {
  auto objects = objectControllerIfReloaded();
  bool hasCustomView = !objects || tableViewViewForHeaderInSection(table, section);
  return hasCustomView ? nullptr : as<NSString>(objects->headerTitleForSection(section));
}
String List::tableViewTitleForFooterInSection(TableView table, int64_t section) {
  auto objects = objectControllerIfReloaded();
  bool hasCustomView = !objects || tableViewViewForFooterInSection(table, section);
  return hasCustomView ? nullptr : as<NSString>(objects->footerTitleForSection(section));
}

static CGFloat headerOrFooterHeight(const Ref<UIView>& view, const Object& title) {
  auto titled = as<QWSectionHeaderView>(view);
  auto height = titled ? titled->sizeThatFits({}).height : view ? view->frame().size.height : 0;
  auto text = as<NSString>(title);
  return height <= 0 && text && text->length() ? UITableViewAutomaticDimension : height;
}
CGFloat List::tableViewHeightForHeaderInSection(TableView table, int64_t section) {
  auto objects = objectControllerIfReloaded();
  return objects ? headerOrFooterHeight(tableViewViewForHeaderInSection(table, section),
                                        objects->headerTitleForSection(section))
                 : 0;
}
CGFloat List::tableViewHeightForFooterInSection(TableView table, int64_t section) {
  auto objects = objectControllerIfReloaded();
  return objects ? headerOrFooterHeight(tableViewViewForFooterInSection(table, section),
                                        objects->footerTitleForSection(section))
                 : 0;
}
