// A container with a segmented control that selects the child. The control is above or below the children, in the
// navigation bar instead of the title, or in the toolbar. The first child is selected each time that the container
// appears, except after a cancelled swipe back.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "framework/Classes/UI/Public/Views/QWSegmentedControl.h"

enum QWSegmentedViewControllerPosition : int64_t {
  QWSegmentedViewControllerPositionTop,
  QWSegmentedViewControllerPositionBottom,
  QWSegmentedViewControllerPositionNavigationBar,
  QWSegmentedViewControllerPositionToolbar
};

class QWSegmentedViewController : public QWContainerViewController {
  OBJECT(QWSegmentedViewController, QWContainerViewController)
  void postInit() override;
  void dealloc() override;
  void setViewControllers(Array viewControllers) override;

  ACCESSORS(QWSegmentedViewControllerPosition, segmentPosition, setSegmentPosition)
  PROPERTY(Ref<QWSegmentedControl>, segmentedControl, setSegmentedControl)  // recreated when the container appears
  void updateSegmentUsingViewControllers(const Array& viewControllers);
  void updateSegmentPositionUsingPosition(QWSegmentedViewControllerPosition position);
  PROPERTY(String, internalBindingContext, setInternalBindingContext)

  void changeList(const Object& sender);
  OPERATION("changeList:", changeList)

  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidLayoutSubviews() override;
  void viewDidUnload() override;
  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeNone; }
  bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const override {
    return orientation == UIInterfaceOrientationPortrait;
  }

  // Returns false while the control is in the toolbar.
  bool presentsSelectedViewControllerItemsInToolbar() const override;

 protected:
  bool presentsTitleViewOfChild() const override;

 private:
  void createControl(const Array& viewControllers);
  void removeControl();
  void addControlAt(QWSegmentedViewControllerPosition position);
  void layOutControl();

  QWSegmentedViewControllerPosition segmentPosition_ = QWSegmentedViewControllerPositionNavigationBar;
  Ref<QWSegmentedControl> shownControl_;  // the visible control, and where it was added
  QWSegmentedViewControllerPosition shownPosition_ = QWSegmentedViewControllerPositionNavigationBar;
};
