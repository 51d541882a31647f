// A node of a layout tree that isn't a view but arranges other nodes. This base class takes all the available space
// within its limits, and gives each child the complete space. Subclasses such as QWVerticalBoxLayout arrange their
// children.
//
//   auto column = make<QWVerticalBoxLayout>();
//   column->addLayoutBox(title);
//   column->addLayoutBox(subtitle);
//   layoutBox(view).addLayoutBox(column);
//
// The same in a style sheet:
//
//   "layout" : [ { "VBox" : [ { "UILabel" : "title" }, { "UILabel" : "subtitle" } ] } ]
#pragma once
#include "framework/Classes/Layout/QWLayoutBoxProtocol.h"

enum QWLayoutVerticalAlignment : int64_t {
  QWLayoutVerticalAlignmentTop,
  QWLayoutVerticalAlignmentCenter,
  QWLayoutVerticalAlignmentBottom
};
enum QWLayoutHorizontalAlignment : int64_t {
  QWLayoutHorizontalAlignmentLeft,
  QWLayoutHorizontalAlignmentCenter,
  QWLayoutHorizontalAlignmentRight
};

class QWLayoutBox : public NSObject, public QWLayoutBoxProtocol {
  OBJECT(QWLayoutBox, NSObject)
  QWLayoutBox();
  NSObject& object() const override { return const_cast<QWLayoutBox&>(*this); }

  PROPERTY(String, name, setName, Copy)
  PROPERTY(bool, hidden, setHidden)
  PROPERTY(CGRect, frame, setFrame)

  // The position of the children if they don't fill the box.
  PROPERTY(QWLayoutVerticalAlignment, verticalAlignment, setVerticalAlignment)
  PROPERTY(QWLayoutHorizontalAlignment, horizontalAlignment, setHorizontalAlignment)

  // The view that contains this box. All views in the box become its subviews.
  Ref<UIView> containerLayoutView() const override { return containerLayoutView_; }
  void setContainerLayoutView(const Ref<UIView>& view);

  void performLayoutWithFrame(CGRect frame) override;
  void setBoxFrameTakingCareOfTransform(CGRect frame) override;

  // Clears all measurements and requests a new layout. Does nothing if the box is inside another one.
  void updateStylesheets();

  // Returns the child at the index, or the nearest visible one before it.
  Object previousVisibleBoxFromIndex(int64_t index) const;

 protected:
  CGSize measure(CGSize constraint) override { return withinLimits(constraint); }
  void moveToContainerView(const Ref<UIView>& view) override { setContainerLayoutView(view); }

 private:
  Weak<UIView> containerLayoutView_;
};
