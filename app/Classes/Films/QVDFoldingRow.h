// Lays its children out in a row if all of them fit, otherwise in a column.
#pragma once
#include "framework/Classes/Layout/QWBoxLayout.h"

class QVDFoldingRow : public QWBoxLayout {
  OBJECT(QVDFoldingRow, QWBoxLayout)
  bool stacksVertically() const override { return isFolded_; }
  CGSize preferredSizeConstraintToSize(CGSize size) override;

 private:
  bool isFolded_ = false;
};
