// Shows all its children in a row or a column. The constraints of each child determine its size:
//
//   splitViewConstraints(*menu)->setType(QWSplitViewConstraintsTypeFixedSizeInPixels);
//   splitViewConstraints(*menu)->setSize(300);
//   auto split = make<QWSplitViewController>(arrayOf(menu, films));
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/QWSplitView.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

// States whether a change of `viewControllers` removes, adds or keeps a child.
enum class QWSplitViewTransition { Removed, Added, Kept };
using QWSplitViewTransitionBlock =
    std::function<void(const Ref<UIViewController>& child, QWSplitViewTransition state, CGRect start, CGRect end)>;

class QWSplitViewController : public QWViewController, public QWSplitViewDelegate {
  OBJECT(QWSplitViewController, QWViewController)
  void init(const Array& viewControllers);
  void init(const Array& viewControllers, QWSplitViewOrientation orientation);
  static Ref<QWSplitViewController> splitViewControllerWithOrientation(QWSplitViewOrientation orientation) {
    return make<QWSplitViewController>(nullptr, orientation);
  }
  static Ref<QWSplitViewController> splitViewControllerWithViewControllers(const Array& viewControllers) {
    return make<QWSplitViewController>(viewControllers);
  }
  static Ref<QWSplitViewController> splitViewControllerWithViewControllersOrientation(
      const Array& viewControllers, QWSplitViewOrientation orientation) {
    return make<QWSplitViewController>(viewControllers, orientation);
  }

  ACCESSORS(Array, viewControllers, setViewControllers)
  // Changes the list with an animation. Removed children shrink to nothing, and new ones grow from nothing, unless
  // `animation` moves the views itself. `start` runs before the animation, `end` after it. Each block runs once for
  // every child, including removed ones. Without a duration, or while the split is hidden, the blocks don't run.
  void setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(
      const Array& viewControllers, double duration, const QWSplitViewTransitionBlock& start,
      const QWSplitViewTransitionBlock& animation, const QWSplitViewTransitionBlock& end);

  PROPERTY(QWSplitViewOrientation, orientation, setOrientation)  // applied when the view is loaded
  PROPERTY(Ref<QWSplitView>, splitView, setSplitView)
  PROPERTY(bool, automaticallyAdjustInsetsToMatchNavigationControllerTransparency,
           setAutomaticallyAdjustInsetsToMatchNavigationControllerTransparency)  // keeps the children clear of bars

  // The toolbar items of all children. The setter ignores `items`.
  Array toolbarItems() const override;
  void setToolbarItemsAnimated(const Array& items, bool animated) override;

  int64_t numberOfViewsInSplitView(const Ref<QWSplitView>&) override;
  Ref<UIView> splitViewViewAtIndex(const Ref<QWSplitView>&, int64_t index) override;
  Ref<QWSplitViewConstraints> splitViewConstraintsForViewAtIndex(const Ref<QWSplitView>&, int64_t index) override;

  void loadView() override;
  void viewDidUnload() override;
  void viewWillAppear(bool animated) override;
  void viewDidLayoutSubviews() override;

 private:
  struct AnimatedChild {
    Ref<UIViewController> child;
    QWSplitViewTransition state;
    CGRect start, end;
  };
  struct ChangeAnimation {
    double duration;
    QWSplitViewTransitionBlock start, animation, end;
  };
  Ref<UIViewController> childAtIndex(int64_t index) const;
  void reloadSplitView();
  void replaceChildren(const Array& oldChildren, const ChangeAnimation& animation);
  std::vector<AnimatedChild> childrenToAnimate(const Array& oldChildren) const;

  Array viewControllers_;
  bool showsCurrentList_ = false;  // false until the split view shows the current list
  ScreenChange childrenChange_;
};
