// Shows all its children side by side, or one below the other. How much room each has is said by its own constraints:
//
//   splitViewConstraints(*menu)->setType(QWSplitViewConstraintsTypeFixedSizeInPixels);
//   splitViewConstraints(*menu)->setSize(300);
//   auto split = make<QWSplitViewController>(arrayOf(menu, films));
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/QWSplitView.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

// What happens to a child when the list changes.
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
  // Who leaves shrinks to nothing, and who comes grows from it, unless the second block moves the views in its own way.
  // The others run before and after the movement. Each runs once for every child, former ones included.
  void setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(
      const Array& viewControllers, double duration, const QWSplitViewTransitionBlock& start,
      const QWSplitViewTransitionBlock& animation, const QWSplitViewTransitionBlock& end);

  PROPERTY(QWSplitViewOrientation, orientation, setOrientation)  // counts when the view is loaded
  PROPERTY(Ref<QWSplitView>, splitView, setSplitView)
  PROPERTY(bool, automaticallyAdjustInsetsToMatchNavigationControllerTransparency,
           setAutomaticallyAdjustInsetsToMatchNavigationControllerTransparency)  // keeps it clear of bars

  // Those of all children.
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
  void replaceChildren(const Array& former, const ChangeAnimation& movement);
  std::vector<AnimatedChild> animatedChildren(const Array& former) const;

  Array viewControllers_;
  bool showsCurrentList_ = false;  // since the view was loaded, or the list was changed out of sight
  ScreenChange childrenChange_;
};
