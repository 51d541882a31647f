// A container with a tab bar above or below the children, which selects the child that is shown.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWTabView.h"

enum QWTabViewControllerStyle : int64_t { QWTabViewControllerStyleBottom, QWTabViewControllerStyleTop };

using QWTabViewControllerBlock = std::function<void(const Ref<QWViewController>& controller, uint64_t index)>;

class QWTabViewController : public QWContainerViewController, public QWTabViewDelegate {
  OBJECT(QWTabViewController, QWContainerViewController)
  void postInit() override;
  void setViewControllers(Array viewControllers) override;
  void setSelectedIndex(uint64_t index) override;
  void presentViewControllerAtIndexWithTransition(uint64_t index, int64_t transition) override;

  PROPERTY(Ref<QWTabView>, tabBar, setTabBar)
  ACCESSORS(QWTabViewControllerStyle, style, setStyle)
  void updateTabBarItems();
  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeNone; }

  // These blocks run before and after a child is presented because its tab was tapped.
  PROPERTY(QWTabViewControllerBlock, willSelectViewControllerBlock, setWillSelectViewControllerBlock)
  PROPERTY(QWTabViewControllerBlock, didSelectViewControllerBlock, setDidSelectViewControllerBlock)
  void tabViewDidSelectItemAtIndex(const Ref<QWTabView>&, uint64_t index) override;

  void loadView() override;
  void viewDidUnload() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewDidLayoutSubviews() override;

 private:
  Array applyStylesAndReturnItems();

  QWTabViewControllerStyle style_ = QWTabViewControllerStyleBottom;
};
