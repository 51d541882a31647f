// The base class for cells of a collection view.
#pragma once
#include "platform/UIKit/Lists/ListCell.h"

class UICollectionViewCell : public ListCell {
  OBJECT(UICollectionViewCell, ListCell)
};
