// An empty box that fills the free space in a stack. Several flexible spaces share it equally. Style sheets can also
// write "Flexible" or "FlexibleSpace".
#pragma once
#include "framework/Classes/Layout/QWLayoutBox.h"

class QWLayoutFlexibleSpace : public QWLayoutBox {
  OBJECT(QWLayoutFlexibleSpace, QWLayoutBox)
  bool isFlexibleSpace() const override { return true; }
  void performLayoutWithFrame(CGRect frame) override { setBoxFrameTakingCareOfTransform(frame); }

 protected:
  CGSize measure(CGSize constraint) override;
};
