// A list of items that a layout arranges.
#pragma once
#include "platform/UIKit/Scrolling/UIScrollView.h"

class UICollectionView : public UIScrollView {
  OBJECT(UICollectionView, UIScrollView)
};
