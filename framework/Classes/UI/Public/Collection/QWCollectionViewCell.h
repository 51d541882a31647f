// The cell of collection views whose items have cell controllers.
#pragma once
#include "platform/UIKit/Lists/UICollectionViewCell.h"

class UICollectionView;

class QWCollectionViewCell : public UICollectionViewCell {
  OBJECT(QWCollectionViewCell, UICollectionViewCell)
  PROPERTY(bool, hasBeenInitialized, setHasBeenInitialized)  // true after the first cell controller has called initView
  Ref<UICollectionView> parentCollectionView() const;        // null if the cell isn't in one
  CGSize preferredSizeConstraintToSize(CGSize size);         // the preferred size of its content
};
