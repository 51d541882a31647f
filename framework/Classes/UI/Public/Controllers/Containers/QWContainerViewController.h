// Shows one of its child screens at a time, in a view that fills its own. The bars around the outermost container have
// the title and the buttons of the innermost child in sight.
//
//   auto films = controllerWithViewControllers<QWContainerViewController>(arrayOf(newest, popular));
//   films->presentViewControllerAtIndexWithTransition(1, QWContainerTransitionPushFromRight);
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

// They lie above the platform's own transitions, which serve as well: UIViewAnimationOptionTransitionFlipFromLeft.
enum QWContainerTransition : int64_t {
  QWContainerTransitionNone = 0,
  QWContainerTransitionPushFromRight = 0x800000,
  QWContainerTransitionPushFromLeft = 0x900000,
  QWContainerTransitionMoveInFromBottom = 0xA00000,
  QWContainerTransitionRevealFromTop = 0xB00000
};

class QWContainerViewController : public QWViewController {
  OBJECT(QWContainerViewController, QWViewController)
  virtual void init(const Array& viewControllers);
  void postInit() override;
  void dealloc() override;

  ACCESSORS(Array, viewControllers, setViewControllers)  // the first one shows
  // Selecting is for children that cover the former one: it stays below until the list changes.
  ACCESSORS(uint64_t, selectedIndex, setSelectedIndex)
  READONLY(Ref<UIViewController>, selectedViewController)

  // The selected child makes way for another. Subclasses hear of every presentation through the first of the two. The
  // completion runs when the former child has gone, after the call has returned; it doesn't when the child shows
  // already.
  virtual void presentViewControllerAtIndexWithTransition(uint64_t index, int64_t transition);
  void presentViewControllerAtIndexWithTransitionCompletion(uint64_t index, int64_t transition,
                                                            const std::function<void()>& completion);

  // What the bars have of the selected child.
  PROPERTY(bool, presentsSelectedViewControllerItemsInNavigationBar,
           setPresentsSelectedViewControllerItemsInNavigationBar)
  PROPERTY(bool, presentsSelectedViewControllerItemsInToolbar, setPresentsSelectedViewControllerItemsInToolbar)
  void setNavigationItemFromViewController(const Ref<UIViewController>& child);
  PROPERTY(String, subControllerNavigationItemBindings, setSubControllerNavigationItemBindings)

  PROPERTY(Ref<UIView>, containerView, setContainerView)  // the selected child fills it
  void loadView() override;
  void viewDidUnload() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void applyStyleForNavigation() override;

 protected:
  // Another list, without a presentation. Who stays in it isn't told of anything, but for covered children: their views
  // leave.
  void replaceViewControllers(const Array& viewControllers, uint64_t selectedIndex);
  bool showsView(const Ref<UIViewController>& child) const;

  bool showsTitleIn(const Ref<UILabel>& label) const override { return hasCreatedLabel(label); }
  virtual bool presentsTitleViewOfChild() const { return true; }
  // What a bar shows for it: a split or a stack around it has no items but these.
  Ref<UINavigationItem> shownNavigationItem();
  // On all controllers up to the outermost, while it is in sight. The owner knows how they look.
  void showToolbarItems(const Array& items, const Ref<UIViewController>& owner);
  void updateBars();

 private:
  Ref<UIViewController> childAtIndex(uint64_t index) const;
  void storeSelectedIndex(uint64_t index);
  void replaceChild(const Ref<UIViewController>& former, const Ref<UIViewController>& next, int64_t transition,
                    const std::function<void()>& completion);
  void addViewOfChild(const Ref<UIViewController>& child);
  void animateTransition(int64_t transition, const std::function<void()>& arrived);

  void bindNavigationItemOf(const Ref<UIViewController>& child);
  void updateTitleFrom(const Ref<UIViewController>& child);
  void clearBars();

  Array viewControllers_;
  uint64_t selectedIndex_ = 0;
  Weak<UIViewController> frontmostChild_;
  ScreenChange childChange_;
};

// A new container of any of these classes.
template <std::derived_from<QWContainerViewController> T>
Ref<T> controllerWithViewControllers(const Array& viewControllers) {
  return make<T>(viewControllers);
}
