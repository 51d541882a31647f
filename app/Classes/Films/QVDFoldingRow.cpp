#include "app/Classes/Films/QVDFoldingRow.h"

IMPLEMENT(QVDFoldingRow)

CGSize QVDFoldingRow::preferredSizeConstraintToSize(CGSize size) {
  // For the size of the last measurement, the base class returns a cached result, so isFolded_ must stay as it was.
  bool isCached = withoutPadding(withinLimits(size)) == lastComputedSize_;
  if (!isCached) {
    isFolded_ = false;
    isFolded_ = super::preferredSizeConstraintToSize({FLT_MAX, size.height}).width > size.width;
  }
  return super::preferredSizeConstraintToSize(size);
}
