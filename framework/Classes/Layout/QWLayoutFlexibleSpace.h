// An empty box that takes a share of what is left over along the stack in which it lies. Style sheets write it
// "Flexible" or "FlexibleSpace" too.
#pragma once
#include "framework/Classes/Layout/QWLayoutBox.h"

class QWLayoutFlexibleSpace : public QWLayoutBox {
  OBJECT(QWLayoutFlexibleSpace, QWLayoutBox)
  bool isFlexibleSpace() const override { return true; }
  void performLayoutWithFrame(CGRect frame) override { setBoxFrameTakingCareOfTransform(frame); }

 protected:
  CGSize measure(CGSize constraint) override;
};
