#include "app/Classes/Framework/QVDGridView.h"

IMPLEMENT(QVDGridView)

void QVDGridView::arrange() {
  if (!hasPlaces()) reloadData();
  if (hasMisplacedViews()) placeViews();
}
