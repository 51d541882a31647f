// Boxes that lay their children one after the other: from top to bottom, or from left to right.
//
// Children that fit together have the length that they want, and flexible spaces share what is left. Where they don't
// fit, the spaces get nothing, those in other stacks neither; then who wants more than its share is asked to do with
// it. Margins that meet count once, the larger of the two.
#pragma once
#include "framework/Classes/Layout/QWLayoutBox.h"

class QWBoxLayout : public QWLayoutBox {
  OBJECT(QWBoxLayout, QWLayoutBox)
  QWBoxLayout() { sizeToFitLayoutBoxes_ = true; }

  // Whether the box wants just what its children take, or all that it is offered.
  PROPERTY(bool, sizeToFitLayoutBoxes, setSizeToFitLayoutBoxes)

  bool stacksVertically() const override = 0;
  bool stacksHorizontally() const override { return !stacksVertically(); }
  CGSize neededSize() const override { return needed_; }
  CGSize leastSize() const override { return least_; }

  CGSize preferredSizeConstraintToSize(CGSize size) override;
  void performLayoutWithFrame(CGRect frame) override;

 private:
  struct Item;
  class Measurement;
  std::vector<Item> visibleItems(bool withSpaces, CGFloat& trailingMargin) const;
  void positionChildren();

  CGSize needed_, least_;  // what the children take, as they were measured last; with and without flexible spaces
};

class QWVerticalBoxLayout : public QWBoxLayout {
  OBJECT(QWVerticalBoxLayout, QWBoxLayout)
  bool stacksVertically() const override { return true; }
};
class QWHorizontalBoxLayout : public QWBoxLayout {
  OBJECT(QWHorizontalBoxLayout, QWBoxLayout)
  bool stacksVertically() const override { return false; }
};
