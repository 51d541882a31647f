// Runs one item of a list: holds its object, and makes, prepares and follows the view that shows it. That view belongs
// to the list, which uses it again for other items; a controller may lose it at any time.
//
// Screens customise it through callbacks, which get the controller as their argument, or derive from it.
#pragma once
#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "framework/Classes/Styles/QWStyleDelegate.h"
#include "framework/Classes/Styles/QWStyleManager.h"

class QWCollectionViewController;
class QWPropertyExtendedAttributes;

// What the user may do with an item. Each has two names.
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
  virtual void postInit();  // the defaults; subclasses add theirs after the base's
  void dealloc() override;

  PROPERTY(String, name, setName)  // sheets address it by this one
  PROPERTY(Object, value, setValue)
  ACCESSORS(IndexPath, indexPath, setIndexPath)  // its row and its section
  PROPERTY(uint64_t, flags, setFlags)            // of QWItemViewFlags
  PROPERTY(Weak<QWCollectionViewController>, containerController, setContainerController)
  ACCESSORS(Weak<UIView>, view, setView)
  PROPERTY(Weak<NSObject>, target, setTarget)  // for whoever made it

  // The same for lists. Few of the items that an edit moves are in sight, and have their path made.
  void setRowAndSection(int64_t row, int64_t section);

  // ---- the view, in the order in which the list asks

  virtual String identifier();                      // items that answer the same one share their views
  virtual Ref<UIView> loadView();                   // a new view, which has been through initView
  virtual void initView(const Ref<UIView>& view);   // once for each new view
  virtual void setupView(const Ref<UIView>& view);  // whenever a view is to show this item
  virtual void leaveView(const Ref<UIView>& view);  // it is another's from now on: what was put there for this one goes
  virtual void rotateViewAnimated(const Ref<UIView>& /*view*/, bool /*animated*/) {}
  virtual void viewDidAppear(const Ref<UIView>& view);  // each of the two is told again and again, and heeded once
  virtual void viewDidDisappear();
  PROPERTY(bool, isViewAppeared, setIsViewAppeared)

  // ---- what the user does

  virtual IndexPath willSelect() { return indexPath(); }
  virtual void didSelect();
  virtual void didSelectAccessoryView();
  virtual void didBecomeFirstResponder();
  virtual void didResignFirstResponder();

  // ---- its size

  ACCESSORS(CGSize, size, setSize)
  virtual void setSizeNotifyingContainerForUpdate(CGSize size, bool notifies);
  virtual void invalidateSize();  // the list measures the item anew
  // What the list asks for. Rows measure themselves here, once for each time that their size was called invalid.
  virtual CGSize measuredSize() { return size(); }
  virtual void setInvalidatedSize(bool) {}

  // ---- callbacks

  PROPERTY(Ref<QWCallback>, createCallback, setCreateCallback)  // each time before the identifier is worked out
  PROPERTY(Ref<QWCallback>, viewInitCallback, setViewInitCallback)
  PROPERTY(Ref<QWCallback>, setupCallback, setSetupCallback)
  PROPERTY(Ref<QWCallback>, viewDidAppearCallback, setViewDidAppearCallback)
  PROPERTY(Ref<QWCallback>, viewDidDisappearCallback, setViewDidDisappearCallback)
  PROPERTY(Ref<QWCallback>, leaveCallback, setLeaveCallback)
  PROPERTY(Ref<QWCallback>, layoutCallback, setLayoutCallback)  // run by rows that lay out their cell
  PROPERTY(Ref<QWCallback>, selectionCallback, setSelectionCallback)
  PROPERTY(Ref<QWCallback>, accessorySelectionCallback, setAccessorySelectionCallback)
  PROPERTY(Ref<QWCallback>, becomeFirstResponderCallback, setBecomeFirstResponderCallback)
  PROPERTY(Ref<QWCallback>, resignFirstResponderCallback, setResignFirstResponderCallback)
  PROPERTY(Ref<QWCallback>, removeCallback, setRemoveCallback)  // removes the object, in place of the list
  PROPERTY(Ref<QWCallback>, deallocCallback, setDeallocCallback)

  // ---- its style: the part of the list's that is for this item, found once

  Ref<QWStyleManager> styleManager() const;
  MutableDictionary controllerStyle();
  virtual void applyStyle();  // to its present view
  void applyStyleToView(const Ref<UIView>& view);
  void applyControllerStyle();  // to its own properties
  void applyStyleForView(const MutableDictionary& style, const Ref<UIView>& view);
  Ref<UIView> parentControllerView() const;  // the list's

 protected:
  void runCallback(Ref<QWCallback> callback);

 private:
  void applyStyleAndWatchResources(Passing<void()> apply);

  struct Position {
    int64_t row = -1, section = -1;  // nowhere
    bool operator==(const Position&) const = default;
  } position_;
  mutable IndexPath indexPath_;  // of that place, or of a former one: it is made when somebody asks
  Weak<UIView> view_;
  CGSize size_;
  bool isControllerStyleApplied_ = false, isApplyingStyle_ = false;
};

// The controller whose item the view shows.
Ref<QWCollectionCellController> cellControllerOf(const UIView& view);
void bindView(const Ref<UIView>& view, const Ref<QWCollectionCellController>& controller);
