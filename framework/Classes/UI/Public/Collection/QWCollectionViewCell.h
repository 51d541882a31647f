// The cell of collection views whose items are run by cell controllers.
#pragma once
#include "platform/UIKit/Lists/UICollectionViewCell.h"

class UICollectionView;

class QWCollectionViewCell : public UICollectionViewCell {
  OBJECT(QWCollectionViewCell, UICollectionViewCell)
  PROPERTY(bool, hasBeenInitialized, setHasBeenInitialized)  // a controller has made it ready; once for all items
  Ref<UICollectionView> parentCollectionView() const;        // nothing outside of any
  CGSize preferredSizeConstraintToSize(CGSize size);         // its content's
};
