// A container whose children are chosen with a segmented control: above or below them, in the place of the title, or in
// the toolbar. Whenever it comes, it shows the first one.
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
  PROPERTY(Ref<QWSegmentedControl>, segmentedControl, setSegmentedControl)  // a new one for each list and appearance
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

  // The control has these places while it stands there.
  bool presentsSelectedViewControllerItemsInToolbar() const override;

 protected:
  bool presentsTitleViewOfChild() const override;

 private:
  void createControl(const Array& viewControllers);
  void removeControl();
  void addControlAt(QWSegmentedViewControllerPosition position);
  void layOutControl();

  QWSegmentedViewControllerPosition segmentPosition_ = QWSegmentedViewControllerPositionNavigationBar;
  Ref<QWSegmentedControl> placedControl_;  // the control that has been put up, and where
  QWSegmentedViewControllerPosition placedPosition_ = QWSegmentedViewControllerPositionNavigationBar;
};
