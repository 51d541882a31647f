// Wraps the content of a list item, so that the user can swipe it aside and reveal buttons behind it. It is used like
// any other content:
//
//   auto content = make<QWSwipableCollectionCellContentViewController>(make<FilmContent>());
//   content->setRightActions(...);
//   make<QWCollectionContentCellController>(content);
#pragma once
#include "framework/Classes/UI/Public/Collection/QWCollectionCellContentViewController.h"
#include "framework/Classes/UI/Public/Collection/QWSwipableCollectionCellAction.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

// The swipable controller that wraps a content controller, or null if it isn't wrapped.
inline constexpr Attached<Weak<QWSwipableCollectionCellContentViewController>> parentSwipeableContentViewController{
    "parentSwipeableContentViewController"};

class QWSwipableCollectionCellContentViewController : public QWCollectionCellContentViewController,
                                                      public UIScrollViewDelegate {
  OBJECT(QWSwipableCollectionCellContentViewController, QWCollectionCellContentViewController)
  using Action = QWSwipableCollectionCellAction;
  using Group = QWSwipableCollectionCellActionGroup;
  void init() override { init(make<QWCollectionCellContentViewController>()); }
  void init(const Ref<QWCollectionCellContentViewController>& content);
  void dealloc() override;

  PROPERTY(Ref<QWCollectionCellContentViewController>, contentViewController, setContentViewController)
  PROPERTY(Ref<Group>, leftActions, setLeftActions)  // changes take effect the next time that a cell shows the item
  PROPERTY(Ref<Group>, rightActions, setRightActions)
  ACCESSORS(bool, enabled, setEnabled)

  // ---- views: null while no cell shows the item

  READONLY(Ref<UIScrollView>, scrollView)
  READONLY(Ref<UIView>, scrollContentView)
  READONLY(Ref<UIView>, leftActionsViewContainer)
  READONLY(Ref<UIView>, rightActionsViewContainer)

  // ---- the wrapped content

  void setCollectionCellController(Ref<QWCollectionCellController> controller) override;
  void prepareForReuseUsingContentViewContentViewCell(const Ref<UIView>& content, const Ref<UIView>& cell) override;
  String reuseIdentifier() override;
  CGSize preferredSizeConstraintToSize(CGSize size) override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  bool updatesScrollViewContentSize(bool force);  // returns whether the size was updated
  void applyStyleToActions();
  void layoutActionViews();

  // ---- swiping

  PROPERTY(Ref<Action>, currentLeftAction, setCurrentLeftAction)  // the action that runs if the finger is lifted now
  PROPERTY(Ref<Action>, currentRightAction, setCurrentRightAction)
  // True while the animation of an action runs. The item can't be swiped or selected then.
  PROPERTY(bool, isAnimatingPendingAction, setIsAnimatingPendingAction)
  void triggerAction(const Ref<Action>& action);
  void presentsSingleActionPreviousActionLeftDirection(const Ref<Action>& action, const Ref<Action>& previous,
                                                       bool left, double direction);
  void dismissAllSingleActionsNonAnimated();
  void scrollViewDidScroll(ScrollView) override;
  void scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView, CGPoint velocity, CGPoint& target) override;
  void handleTapGesture();

 private:
  struct Side {
    Ref<Group> group;
    Ref<UIView> buttonContainer;
    int sign;  // the sign of the scroll offset that reveals this side
    bool showsSingleAction() const { return group && group->style() == QWSwipableCollectionCellActionGroupStyleSingle; }
    bool staysOpen() const { return !group || group->style() == QWSwipableCollectionCellActionGroupStyleReveal; }
    bool isLeft() const { return sign < 0; }
  };
  std::array<Side, 2> sides() const;
  static void forEachAction(const Side& side, FunctionRef<void(const Ref<Action>&, const Ref<UIButton>&)> function);
  static Ref<UIButton> buttonForAction(const Side& side, const Ref<Action>& action);
  Ref<UIView> viewNamed(const char* name) const;
  const Ref<Action>& currentAction(const Side& side) const {
    return side.isLeft() ? currentLeftAction_ : currentRightAction_;
  }

  void setupButtons();
  void setupEnableState();
  void setupActionViewsBindings();
  void setupTapGestureRecognizer();
  void observeViewSize(CGSize measuredSize);
  void scheduleActionViewsLayout();
  CGFloat resizeContainerAndReturnButtonWidth(const Side& side);

  void layOutButtons(const Side& side);
  void presentReachedAction(const Side& side);
  void setButtonsTouchable(const Side& side, bool touchable);
  void scheduleHidingButtons();
  void runAnimatedAction(const Ref<Action>& action);
  void finishAnimatedAction();

  bool enabled_ = true, hasAppeared_ = false, needsLayout_ = false;
  CGPoint lastScrollOffset_;
  String internalBindingsContext_;
};
