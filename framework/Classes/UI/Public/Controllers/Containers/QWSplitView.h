// Lays views out side by side, or one below the other. Each has a fixed size, a part of the whole, or a share of what
// the others leave.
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
  PROPERTY(CGFloat, size, setSize)  // in points, or as a part of the whole
};

// Every controller has some, made when somebody first asks for them. It is flexible unless they say otherwise.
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

  void reloadData();  // the views and their constraints. Former views stay where they are
  READONLY(Array, controllerViews)
  void layoutSubviews() override;  // also after each change of the constraints
  void preformLayoutOnSubViewControllers();

  // The frames of views with such constraints, now. Nothing is rounded, and fixed sizes may reach beyond the end.
  std::vector<CGRect> computeFramesForViewsWithConstraints(
      const std::vector<Ref<QWSplitViewConstraints>>& constraints) const;

 private:
  String bindingContext() const;

  Array controllerViews_;
};
