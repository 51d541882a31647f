#include "app/Classes/Films/QVDFoldingRow.h"

IMPLEMENT(QVDFoldingRow)

CGSize QVDFoldingRow::preferredSizeConstraintToSize(CGSize size) {
  bool isKnown = withoutPadding(withinLimits(size)) == lastComputedSize_;  // the base keeps what it has measured
  if (!isKnown) {
    isFolded_ = false;
    isFolded_ = super::preferredSizeConstraintToSize({FLT_MAX, size.height}).width > size.width;
  }
  return super::preferredSizeConstraintToSize(size);
}
