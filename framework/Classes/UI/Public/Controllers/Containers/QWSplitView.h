// Arranges views in a row or a column. The size of each view is either fixed, a fraction of the split view's size, or
// an equal share of the remaining space.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "platform/UIKit/Controllers/UIViewController.h"

class QWSplitView;

enum QWSplitViewConstraintsType : int64_t {
  QWSplitViewConstraintsTypeFlexibleSize,
  QWSplitViewConstraintsTypeFixedSizeInPixels,
  QWSplitViewConstraintsTypeFixedSizeRatio
};
enum QWSplitViewOrientation : int64_t {
  QWSplitViewOrientationHorizontal,  // from left to right
  QWSplitViewOrientationVertical
};

class QWSplitViewConstraints : public QWObject {
  OBJECT(QWSplitViewConstraints, QWObject)
  void postInit() override;
  static Ref<QWSplitViewConstraints> constraints() { return make<QWSplitViewConstraints>(); }
  PROPERTY(QWSplitViewConstraintsType, type, setType)
  PROPERTY(CGFloat, size, setSize)  // in points, or as a fraction of the split view's size
};

// Returns the constraints of a controller's view. They are created at the first call, and are flexible unless they are
// changed.
Ref<QWSplitViewConstraints> splitViewConstraints(UIViewController& controller);
void setSplitViewConstraints(UIViewController& controller, const Ref<QWSplitViewConstraints>& constraints);

class QWSplitViewDelegate {
 public:
  virtual int64_t numberOfViewsInSplitView(const Ref<QWSplitView>&) = 0;
  virtual Ref<UIView> splitViewViewAtIndex(const Ref<QWSplitView>&, int64_t index) = 0;
  virtual Ref<QWSplitViewConstraints> splitViewConstraintsForViewAtIndex(const Ref<QWSplitView>&, int64_t index) = 0;

 protected:
  ~QWSplitViewDelegate() = default;
};

class QWSplitView : public UIView {
  OBJECT(QWSplitView, UIView)
  void dealloc() override;
  PROPERTY(Weak<QWSplitViewDelegate>, delegate, setDelegate)
  PROPERTY(QWSplitViewOrientation, orientation, setOrientation)

  void reloadData();  // calls the delegate again, but doesn't remove the previous views
  READONLY(Array, controllerViews)
  void layoutSubviews() override;  // also called after a view's constraints have changed
  void preformLayoutOnSubViewControllers();

  // Computes the frames of views with these constraints for the current size. The frames aren't rounded, and views with
  // fixed sizes may exceed the bounds.
  std::vector<CGRect> computeFramesForViewsWithConstraints(
      const std::vector<Ref<QWSplitViewConstraints>>& constraints) const;

 private:
  String bindingContext() const;

  Array controllerViews_;
};
