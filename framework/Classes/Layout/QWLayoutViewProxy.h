// Stands in a layout tree for a view that exists already, known by its name. It is looked for in the container view and
// in those around it, moves there, and is measured and placed as if it were the child itself. A layout can so arrange
// views that another one has arranged before.
#pragma once
#include "framework/Classes/Layout/QWLayoutBox.h"

class QWLayoutViewProxy : public QWLayoutBox {
  OBJECT(QWLayoutViewProxy, QWLayoutBox)
  ACCESSORS(Ref<UIView>, view, setView)
  PROPERTY(Dictionary, viewAttributes, setViewAttributes)  // properties that the layout gives the view
  void setupViewAttributes();

  // A hidden view takes no room.
  CGSize maximumSize() const override;
  CGSize minimumSize() const override;
  CGRect frame() const override;  // the view's

  Object layoutWithName(const String& name) const override;
  Object layoutWithKeyPath(const String& path) const override;

  void performLayoutWithFrame(CGRect frame) override;
  void setBoxFrameTakingCareOfTransform(CGRect frame) override;
  void clearMeasurements() override;

 protected:
  CGSize measure(CGSize constraint) override;

 private:
  bool canRepresent(const Ref<UIView>& view) const;
  Ref<UIView> findNamedView() const;
  void moveViewToContainer();

  Ref<UIView> view_;
};
