// Layout boxes that stack their children from top to bottom or from left to right.
//
// If all children fit, each gets the length that it prefers, and flexible spaces share the rest. Otherwise the flexible
// spaces shrink to zero first, also those in nested stacks. Then children that want more than their share are measured
// again within it. Between two neighbours, only the larger margin counts.
#pragma once
#include "framework/Classes/Layout/QWLayoutBox.h"

class QWBoxLayout : public QWLayoutBox {
  OBJECT(QWBoxLayout, QWLayoutBox)
  QWBoxLayout() { sizeToFitLayoutBoxes_ = true; }

  // If true, the box is only as large as its children. Otherwise it takes all the space that is available.
  PROPERTY(bool, sizeToFitLayoutBoxes, setSizeToFitLayoutBoxes)

  bool stacksVertically() const override = 0;
  bool stacksHorizontally() const override { return !stacksVertically(); }
  CGSize neededSize() const override { return needed_; }
  CGSize smallestSize() const override { return smallestSize_; }

  CGSize preferredSizeConstraintToSize(CGSize size) override;
  void performLayoutWithFrame(CGRect frame) override;

 private:
  struct Item;
  class Measurement;
  std::vector<Item> visibleItemsAndTrailingMargin(bool withSpaces, CGFloat& trailingMargin) const;
  void positionChildren();

  CGSize needed_, smallestSize_;  // the size of the box in the last measurement, with and without flexible spaces
};

class QWVerticalBoxLayout : public QWBoxLayout {
  OBJECT(QWVerticalBoxLayout, QWBoxLayout)
  bool stacksVertically() const override { return true; }
};
class QWHorizontalBoxLayout : public QWBoxLayout {
  OBJECT(QWHorizontalBoxLayout, QWBoxLayout)
  bool stacksVertically() const override { return false; }
};
