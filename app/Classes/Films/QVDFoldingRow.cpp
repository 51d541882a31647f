#include "app/Classes/Films/QVDFoldingRow.h"

IMPLEMENT(QVDFoldingRow)

CGSize QVDFoldingRow::preferredSizeConstraintToSize(CGSize size) {
  if (withoutPadding(withinLimits(size)) != lastComputedSize_) {
    isFolded_ = false;
    isFolded_ = super::preferredSizeConstraintToSize({FLT_MAX, size.height}).width > size.width;
  }
  return super::preferredSizeConstraintToSize(size);
}
