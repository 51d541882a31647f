// Controls one item of a list: it stores the item's object, and creates and fills the view that shows it. The view
// belongs to the list, which reuses it for other items, so a controller can lose its view at any time.
//
// Screens customize a controller through callbacks, which receive it as their argument, or by subclassing it.
#pragma once
#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "framework/Classes/Styles/QWStyleDelegate.h"
#include "framework/Classes/Styles/QWStyleManager.h"

class QWCollectionViewController;
class QWPropertyExtendedAttributes;

// The actions that the user can perform on an item. The `QWTableViewCellFlag...` values are aliases.
enum QWItemViewFlags : uint64_t {
  QWItemViewFlagNone = 1,
  QWItemViewFlagSelectable = 2,
  QWItemViewFlagEditable = 4,
  QWItemViewFlagRemovable = 8,
  QWItemViewFlagMovable = 16,
  QWItemViewFlagAll = 30,
  QWTableViewCellFlagNone = QWItemViewFlagNone,
  QWTableViewCellFlagSelectable = QWItemViewFlagSelectable,
  QWTableViewCellFlagEditable = QWItemViewFlagEditable,
  QWTableViewCellFlagRemovable = QWItemViewFlagRemovable,
  QWTableViewCellFlagMovable = QWItemViewFlagMovable,
  QWTableViewCellFlagAll = QWItemViewFlagAll
};

class QWCollectionCellController : public NSObject, public QWStyleDelegate {
  OBJECT(QWCollectionCellController, NSObject)
  void init() override;
  virtual void postInit();  // sets the defaults; overrides call the base first
  void dealloc() override;

  PROPERTY(String, name, setName)  // style sheets select the item by this name
  PROPERTY(Object, value, setValue)
  ACCESSORS(IndexPath, indexPath, setIndexPath)  // null until the list sets it
  PROPERTY(uint64_t, flags, setFlags)            // a combination of QWItemViewFlags
  PROPERTY(Weak<QWCollectionViewController>, containerController, setContainerController)
  ACCESSORS(Weak<UIView>, view, setView)
  PROPERTY(Weak<NSObject>, target, setTarget)  // free for use by the code that creates the controller

  // Sets `indexPath`. Unlike `setIndexPath`, it creates the NSIndexPath only if the item has a view, because a change
  // of the list can move many items that aren't visible.
  void setRowAndSection(int64_t row, int64_t section);

  // ---- the view

  virtual String identifier();                      // items with the same identifier share reusable views
  virtual Ref<UIView> loadView();                   // creates a view and passes it to initView
  virtual void initView(const Ref<UIView>& view);   // called once for each new view
  virtual void setupView(const Ref<UIView>& view);  // fills the view with this item, to show or to measure it
  // Called when `view` no longer shows this item. If `view` is a cell, removes its bindings.
  virtual void leaveView(const Ref<UIView>& view);
  virtual void rotateViewAnimated(const Ref<UIView>& /*view*/, bool /*animated*/) {}
  // Repeated calls of viewDidAppear or viewDidDisappear are ignored.
  virtual void viewDidAppear(const Ref<UIView>& view);
  virtual void viewDidDisappear();
  PROPERTY(bool, isViewAppeared, setIsViewAppeared)

  // ---- user actions

  virtual IndexPath willSelect() { return indexPath(); }
  virtual void didSelect();
  virtual void didSelectAccessoryView();
  virtual void didBecomeFirstResponder();
  virtual void didResignFirstResponder();

  // ---- size

  ACCESSORS(CGSize, size, setSize)
  virtual void setSizeNotifyingContainerForUpdate(CGSize size, bool notifies);
  virtual void invalidateSize();  // makes the list measure the item again
  // Returns the size that the list uses. Table rows override this function to measure themselves, and cache the result
  // until `setInvalidatedSize(true)` is called.
  virtual CGSize measuredSize() { return size(); }
  virtual void setInvalidatedSize(bool) {}

  // ---- callbacks

  PROPERTY(Ref<QWCallback>, createCallback, setCreateCallback)  // runs each time before `identifier` is computed
  PROPERTY(Ref<QWCallback>, viewInitCallback, setViewInitCallback)
  PROPERTY(Ref<QWCallback>, setupCallback, setSetupCallback)
  PROPERTY(Ref<QWCallback>, viewDidAppearCallback, setViewDidAppearCallback)
  PROPERTY(Ref<QWCallback>, viewDidDisappearCallback, setViewDidDisappearCallback)
  PROPERTY(Ref<QWCallback>, leaveCallback, setLeaveCallback)
  PROPERTY(Ref<QWCallback>, layoutCallback, setLayoutCallback)  // runs when a table row lays out its cell
  PROPERTY(Ref<QWCallback>, selectionCallback, setSelectionCallback)
  PROPERTY(Ref<QWCallback>, accessorySelectionCallback, setAccessorySelectionCallback)
  PROPERTY(Ref<QWCallback>, becomeFirstResponderCallback, setBecomeFirstResponderCallback)
  PROPERTY(Ref<QWCallback>, resignFirstResponderCallback, setResignFirstResponderCallback)
  // Removes the object when the user deletes the item. Without this callback, the object controller removes it.
  PROPERTY(Ref<QWCallback>, removeCallback, setRemoveCallback)
  PROPERTY(Ref<QWCallback>, deallocCallback, setDeallocCallback)

  // ---- style: the part of the list's style that applies to this item, cached after the first lookup

  Ref<QWStyleManager> styleManager() const;
  MutableDictionary controllerStyle();
  virtual void applyStyle();  // applies the item's style to its current view
  void applyStyleToView(const Ref<UIView>& view);
  void applyControllerStyle();  // applies the item's style to the controller's own properties
  void applyStyleForView(const MutableDictionary& style, const Ref<UIView>& view);
  Ref<UIView> parentControllerView() const;  // the view that contains all items, such as the table view

 protected:
  void runCallback(Ref<QWCallback> callback);

 private:
  void applyStyleAndWatchResources(FunctionRef<void()> apply);

  struct Position {
    int64_t row = -1, section = -1;  // -1 if the item has no position yet
    bool operator==(const Position&) const = default;
  } position_;
  mutable IndexPath indexPath_;  // cached; outdated if it differs from `position_`
  Weak<UIView> view_;
  CGSize size_;
  bool isControllerStyleApplied_ = false, isApplyingStyle_ = false;
};

// Returns the controller whose item `view` shows, or null.
Ref<QWCollectionCellController> cellControllerOf(const UIView& view);
void bindView(const Ref<UIView>& view, const Ref<QWCollectionCellController>& controller);
