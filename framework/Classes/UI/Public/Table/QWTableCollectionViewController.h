// Shows the sections and objects of an object controller as rows, and follows their changes with animations.
//
//   auto films = make<QWTableCollectionViewController>(collection, factory);
//   navigation->pushViewControllerAnimated(films, true);
//
// While the screen is away, changes only mark it stale: it reloads when it comes.
#pragma once
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"

class QWTableCollectionViewController;

using QWTableRowAnimationBlock = std::function<UITableViewRowAnimation(const Ref<QWTableCollectionViewController>&,
                                                                       const Array& objects, const Array& indexPaths)>;
using QWTableSectionAnimationBlock =
    std::function<UITableViewRowAnimation(const Ref<QWTableCollectionViewController>&, int64_t section)>;

class QWTableCollectionViewControllerDelegate : public QWCollectionViewControllerDelegate {
 public:
  using Table = const Ref<QWTableCollectionViewController>&;
  virtual void objectTableViewControllerDidSelectRowAtIndexPathWithObject(Table, const IndexPath&, const Object&) {}
  virtual void objectTableViewControllerDidSelectAccessoryViewRowAtIndexPathWithObject(Table, const IndexPath&,
                                                                                       const Object&) {}

 protected:
  ~QWTableCollectionViewControllerDelegate() = default;
};

class QWTableCollectionViewController : public QWTableViewController {
  OBJECT(QWTableCollectionViewController, QWTableViewController)
  void postInit() override;
  void dealloc() override;

  PROPERTY(UITableViewRowAnimation, rowInsertAnimation, setRowInsertAnimation)
  PROPERTY(UITableViewRowAnimation, rowRemoveAnimation, setRowRemoveAnimation)
  // Each answers one of the two above, until another one takes its place.
  PROPERTY(QWTableRowAnimationBlock, rowInsertAnimationBlock, setRowInsertAnimationBlock)
  PROPERTY(QWTableRowAnimationBlock, rowRemoveAnimationBlock, setRowRemoveAnimationBlock)
  PROPERTY(QWTableSectionAnimationBlock, sectionInsertAnimationBlock, setSectionInsertAnimationBlock)
  PROPERTY(QWTableSectionAnimationBlock, sectionRemoveAnimationBlock, setSectionRemoveAnimationBlock)

  // ---- what is selected: an object. It is found again wherever changes and reloads take it.

  IndexPath selectedIndexPath() const override;
  void setSelectedIndexPath(IndexPath path) override;
  virtual void selectRowAtIndexPathAnimated(const IndexPath& path, bool animated);
  virtual void deselectRowAtIndexPathAnimated(const IndexPath& path, bool animated);

  // ---- the screen

  void viewWillAppear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void tableViewVisibilityChanged(const Object& hidden);
  OPERATION("tableViewVisibilityChanged:", tableViewVisibilityChanged)
  PROPERTY(String, bindingContextForTableView, setBindingContextForTableView)

  // ---- the list

  void setObjectController(Ref<QWObjectController> controller) override;
  void reload() override;
  void didBeginUpdates() override;
  void didEndUpdates() override;
  void didInsertObjectsAtIndexPaths(const Array& objects, const Array& paths) override;
  void didRemoveObjectsAtIndexPaths(const Array& objects, const Array& paths) override;
  void didInsertSectionAtIndex(int64_t section) override;
  void didRemoveSectionAtIndex(int64_t section) override;
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) override;

  // ---- what the table asks

  int64_t numberOfSectionsInTableView(TableView table) override;
  int64_t tableViewNumberOfRowsInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) override;
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override;
  int64_t tableViewIndentationLevelForRowAtIndexPath(TableView table, const IndexPath& path) override;

  IndexPath tableViewWillSelectRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewDidSelectRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewAccessoryButtonTappedForRowWithIndexPath(TableView table, const IndexPath& path) override;

  UITableViewCellEditingStyle tableViewEditingStyleForRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewCommitEditingStyleForRowAtIndexPath(TableView table, UITableViewCellEditingStyle style,
                                                    const IndexPath& path) override;
  bool tableViewCanEditRowAtIndexPath(TableView table, const IndexPath& path) override;
  bool tableViewCanMoveRowAtIndexPath(TableView table, const IndexPath& path) override;
  IndexPath tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView table, const IndexPath& from,
                                                                                 const IndexPath& proposed) override;
  void tableViewMoveRowAtIndexPathToIndexPath(TableView table, const IndexPath& from, const IndexPath& to) override;

  String tableViewTitleForHeaderInSection(TableView table, int64_t section) override;
  String tableViewTitleForFooterInSection(TableView table, int64_t section) override;
  Ref<UIView> tableViewViewForHeaderInSection(TableView table, int64_t section) override;
  Ref<UIView> tableViewViewForFooterInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForHeaderInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForFooterInSection(TableView table, int64_t section) override;

  // ---- where scrolling ends, more may be in sight

  void scrollViewDidEndDraggingWillDecelerate(ScrollView table, bool decelerates) override;
  void scrollViewDidEndDecelerating(ScrollView table) override;
  void scrollViewDidEndScrollingAnimation(ScrollView table) override;
  void scrollViewDidScrollToTop(ScrollView table) override;

 protected:
  Ref<QWCollectionCellController> controllerForObjectWithoutRule() const override;
  void showSelection(bool animated) override;
  virtual void scrollingHasEnded();

 private:
  template <class Block>
  UITableViewRowAnimation animation(const Block& block, const auto&... of);
  void findSelection();
  Ref<UIView> styledView(const Object& view, const char* name);

  bool isInTableUpdate_ = false;
  Weak<QWCollectionCellController> selectedRow_;
  Object selectedObject_;
};
