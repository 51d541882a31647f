// A node of a layout tree that is no view: it gives room to others. This one takes all the room that it is offered,
// within its limits, and each of its children takes the whole of it; derived boxes do better.
//
//   auto column = make<QWVerticalBoxLayout>();
//   column->addLayoutBox(title);
//   column->addLayoutBox(subtitle);
//   layoutBox(view).addLayoutBox(column);
//
// Style sheets write the same shortly:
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

  // Where the children lie in room that they leave.
  PROPERTY(QWLayoutVerticalAlignment, verticalAlignment, setVerticalAlignment)
  PROPERTY(QWLayoutHorizontalAlignment, horizontalAlignment, setHorizontalAlignment)

  // The container's; the views in this box become subviews of it.
  Ref<UIView> containerLayoutView() const override { return containerLayoutView_; }
  void setContainerLayoutView(const Ref<UIView>& view);

  void performLayoutWithFrame(CGRect frame) override;
  void setBoxFrameTakingCareOfTransform(CGRect frame) override;

  // Has a root measured and laid out anew, whether it has been measured before or not.
  void updateStylesheets();

  // The child at the index, or the nearest one before it, that shows.
  Object previousVisibleBoxFromIndex(int64_t index) const;

 protected:
  CGSize measure(CGSize constraint) override { return withinLimits(constraint); }
  void moveToContainerView(const Ref<UIView>& view) override { setContainerLayoutView(view); }

 private:
  Weak<UIView> containerLayoutView_;
};
