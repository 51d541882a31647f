// Lays its children side by side where all of them fit, and else below one another.
#pragma once
#include "framework/Classes/Layout/QWBoxLayout.h"

class QVDFoldingRow : public QWBoxLayout {
  OBJECT(QVDFoldingRow, QWBoxLayout)
  bool stacksVertically() const override { return isFolded_; }
  CGSize preferredSizeConstraintToSize(CGSize size) override;

 private:
  bool isFolded_ = false;
};
