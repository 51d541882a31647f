// Shows one of its child controllers at a time. If containers are nested, the bars around the outermost one show the
// title and the buttons of the innermost visible child.
//
//   auto films = controllerWithViewControllers<QWContainerViewController>(arrayOf(newest, popular));
//   films->presentViewControllerAtIndexWithTransition(1, QWContainerTransitionPushFromRight);
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

// The platform's transitions can be used as well, for example UIViewAnimationOptionTransitionFlipFromLeft. The values
// here are higher, so both kinds fit into one parameter.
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

  ACCESSORS(Array, viewControllers, setViewControllers)  // setting it selects the first child
  // Setting the index puts the new child's view above that of the previous child, which stays there until the list
  // changes. To replace the previous child, call `presentViewControllerAtIndexWithTransition`.
  ACCESSORS(uint64_t, selectedIndex, setSelectedIndex)
  READONLY(Ref<UIViewController>, selectedViewController)

  // Replaces the selected child with another one. The container itself always calls the first function, so subclasses
  // can override that one to observe each change. `completion` runs after the previous child has disappeared, never
  // before the call returns. It doesn't run if the child doesn't exist or is already shown, or if the container's view
  // isn't loaded.
  virtual void presentViewControllerAtIndexWithTransition(uint64_t index, int64_t transition);
  void presentViewControllerAtIndexWithTransitionCompletion(uint64_t index, int64_t transition,
                                                            const std::function<void()>& completion);

  // Whether the navigation bar and the toolbar show the items of the selected child.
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
  // Changes the list without presenting a child. Children that stay in it aren't notified. The views of those that
  // aren't selected are removed.
  void replaceViewControllers(const Array& viewControllers, uint64_t selectedIndex);
  bool showsView(const Ref<UIViewController>& child) const;

  bool showsTitleIn(const Ref<UILabel>& label) const override { return hasCreatedLabel(label); }
  virtual bool presentsTitleViewOfChild() const { return true; }
  // Returns the navigation item that a navigation bar shows for this container. Inside a split or a stack, that is the
  // item of the split or stack, which has no buttons of its own.
  Ref<UINavigationItem> shownNavigationItem();
  // Sets the toolbar items of this container and of all controllers around it. If one of these doesn't present the
  // items of this container, only this container's items change. `owner` is the controller that provides the items, and
  // styles the toolbar.
  void showToolbarItems(const Array& items, const Ref<UIViewController>& owner);
  void updateBars();

 private:
  Ref<UIViewController> childAtIndex(uint64_t index) const;
  void assignSelectedIndex(uint64_t index);
  void replaceChild(const Ref<UIViewController>& oldChild, const Ref<UIViewController>& newChild, int64_t transition,
                    const std::function<void()>& completion);
  void addViewOfChild(const Ref<UIViewController>& child);
  void animateTransition(int64_t transition, const std::function<void()>& completion);

  void bindNavigationItemOf(const Ref<UIViewController>& child);
  void updateTitleFrom(const Ref<UIViewController>& child);
  void removeBarItems();

  Array viewControllers_;
  uint64_t selectedIndex_ = 0;
  Weak<UIViewController> frontmostChild_;
  ScreenChange childChange_;
};

template <std::derived_from<QWContainerViewController> T>
Ref<T> controllerWithViewControllers(const Array& viewControllers) {
  return make<T>(viewControllers);
}
