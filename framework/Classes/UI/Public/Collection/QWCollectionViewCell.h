// The cell that QWCollectionViewLayoutController uses for its items.
#pragma once
#include "platform/UIKit/Lists/UICollectionViewCell.h"

class UICollectionView;

class QWCollectionViewCell : public UICollectionViewCell {
  OBJECT(QWCollectionViewCell, UICollectionViewCell)
  PROPERTY(bool, hasBeenInitialized, setHasBeenInitialized)  // true once a cell controller has initialized the cell
  Ref<UICollectionView> parentCollectionView() const;        // null if the cell isn't in one
  CGSize preferredSizeConstraintToSize(CGSize size);
};
