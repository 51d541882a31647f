#include "app/Classes/Framework/QVDGridView.h"

IMPLEMENT(QVDGridView)

void QVDGridView::updateLayout() {
  if (!hasCells()) reloadData();
  if (hasMisplacedViews()) setViewFrames();
}
