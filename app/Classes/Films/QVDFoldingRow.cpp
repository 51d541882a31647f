#include "app/Classes/Films/QVDFoldingRow.h"

IMPLEMENT(QVDFoldingRow)

CGSize QVDFoldingRow::preferredSizeConstraintToSize(CGSize size) {
  // If the size is the same as at the last measurement, the base class returns that result again. `isFolded_` belongs
  // to the result, so it isn't computed again either.
  bool isCached = withoutPadding(withinLimits(size)) == lastComputedSize_;
  if (!isCached) {
    isFolded_ = false;
    isFolded_ = super::preferredSizeConstraintToSize({FLT_MAX, size.height}).width > size.width;
  }
  return super::preferredSizeConstraintToSize(size);
}
