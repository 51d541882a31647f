// A list of items that a layout arranges.
#pragma once
#include "platform/UIKit/Views/UIScrollView.h"

class UICollectionView : public UIScrollView {
  OBJECT(UICollectionView, UIScrollView)
};
