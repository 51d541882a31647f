// Represents an existing view in another layout, so several layouts can arrange the same views. The proxy finds the
// view by its name in the container view or in the containers around it. It moves the view into its own container view
// and passes measurements and frames on to it.
#pragma once
#include "framework/Classes/Layout/QWLayoutBox.h"

class QWLayoutViewProxy : public QWLayoutBox {
  OBJECT(QWLayoutViewProxy, QWLayoutBox)
  ACCESSORS(Ref<UIView>, view, setView)
  PROPERTY(Dictionary, viewAttributes, setViewAttributes)  // properties that this layout sets on the view
  void setupViewAttributes();

  // Zero while the view is hidden, so it takes no space.
  CGSize maximumSize() const override;
  CGSize minimumSize() const override;
  CGRect frame() const override;  // the view's frame

  Object layoutWithName(const String& name) const override;
  Object layoutWithKeyPath(const String& path) const override;

  void performLayoutWithFrame(CGRect frame) override;
  void setBoxFrameTakingCareOfTransform(CGRect frame) override;
  void clearMeasurements() override;

 protected:
  CGSize measure(CGSize constraint) override;

 private:
  bool isOutsideView(const Ref<UIView>& view) const;
  Ref<UIView> findNamedView() const;
  void moveViewToContainer();

  Ref<UIView> view_;
};
