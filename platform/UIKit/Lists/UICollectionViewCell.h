/*
 * A list cell type of its own, without additions to ListCell.
 */
#pragma once
#include "platform/UIKit/Lists/ListCell.h"

class UICollectionViewCell : public ListCell {
  OBJECT(UICollectionViewCell, ListCell)
};
