#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(UICollectionView)
