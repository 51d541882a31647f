// Rows and columns of equal cells, each with a view. While the grid is edited, a long press lifts a picture of one, and
// the cells that it is dragged over make way for it.
#pragma once
#include "framework/Classes/UI/Private/QWGridView+NSIndexPath.h"
#include "platform/UIKit/Gestures/UIEvent.h"

class QWGridView;

struct QWGridViewTerms {
  using Grid = const Ref<QWGridView>&;
};

class QWGridViewDataSource : public QWGridViewTerms {
 public:
  virtual uint64_t numberOfRowsForGridView(Grid) = 0;
  virtual uint64_t numberOfColumnsForGridView(Grid) = 0;
  virtual Ref<UIView> gridViewViewAtIndexPath(Grid, const IndexPath&) = 0;  // nothing leaves the place empty

  virtual bool gridViewCanEditViewAtIndexPath(Grid, const IndexPath&) { return false; }
  virtual bool gridViewCanMoveViewFromIndexPathToIndexPath(Grid, const IndexPath&, const IndexPath&) { return false; }
  // The two change places right after.
  virtual void gridViewDidMoveViewFromIndexPathToIndexPath(Grid, const IndexPath&, const IndexPath&) {}

 protected:
  ~QWGridViewDataSource() = default;
};

class QWGridViewDelegate : public QWGridViewTerms {
 public:
  // False: what is dragged doesn't follow the finger there.
  virtual bool gridViewCanMoveViewAtIndexPathToPoint(Grid, const IndexPath&, CGPoint) { return true; }
  virtual void gridViewDidMoveViewAtIndexPathToPoint(Grid, const IndexPath&, CGPoint) {}       // it was let go there
  virtual bool gridViewShouldMoveDraggedViewToOriginFromPoint(Grid, CGPoint) { return true; }  // else it fades away

 protected:
  ~QWGridViewDelegate() = default;
};

class QWGridView : public UIView {
  OBJECT(QWGridView, UIView)
  QWGridView() { draggedViewScale_ = 2; }
  void init(CGRect frame, CGSize gridSize);  // columns and rows

  PROPERTY(Weak<QWGridViewDataSource>, dataSource, setDataSource)
  PROPERTY(Weak<QWGridViewDelegate>, delegate, setDelegate)
  void reloadData();
  void clear();
  // Asks for the view anew. Places are filled in their order.
  void insertViewAtIndexPathAnimated(const IndexPath& path, bool animated);

  READONLY(uint64_t, rows)
  READONLY(uint64_t, columns)
  READONLY(double, columnWidth)
  READONLY(double, rowHeight)
  READONLY(Array, views)  // row by row, NSNull for an empty place
  READONLY(uint64_t, viewCount)

  // Places, by their index, view or point. What lies less than a cell before the first one counts as the first one.
  uint64_t indexForIndexPath(const IndexPath& path) const;
  IndexPath indexPathForIndex(uint64_t index) const;
  Ref<UIView> viewAtIndexPath(const IndexPath& path) const;
  IndexPath indexPathForView(const Ref<UIView>& view) const;
  CGPoint pointForIndexPath(const IndexPath& path) const;
  IndexPath indexPathForPoint(CGPoint point) const;
  Ref<UIView> viewAtPoint(CGPoint point) const;

  // Only touches of the grid itself lift something: its cells leave theirs to it.
  ACCESSORS(bool, editing, setEditing)
  ACCESSORS(double, minimumPressDuration, setMinimumPressDuration)
  PROPERTY(double, draggedViewScale, setDraggedViewScale)
  READONLY(Ref<UIView>, draggedView)  // the picture that follows the finger
  READONLY(IndexPath, fromIndexPath)  // where its cell is by now
  READONLY(IndexPath, toIndexPath)    // with which that is changing places

  void longPressBeganAtPoint(CGPoint point);
  void longPressMovedToPoint(CGPoint point);
  void longPressEndedToPoint(CGPoint point);

  void layoutSubviews() override;
  void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;

  // The first systems with gestures find the press by one, all others by the time of the touches.
  static bool supportsGestureRecognizers();
  void handleLongPressGesture(const Ref<UIGestureRecognizer>& gesture);
  OPERATION("handleLongPressGesture:", handleLongPressGesture)
  void recognizedLongPress(const Ref<UITouch>& touch);
  OPERATION("recognizedLongPress:", recognizedLongPress)

 protected:
  bool hasCells() const { return !views_.empty(); }
  // Some have come since all were put into their places, or the grid has another size.
  bool hasMisplacedViews() const { return hasMisplacedViews_ || laidOutSize_ != bounds().size; }
  virtual void updateLayout() { setViewFrames(); }  // with each layout
  void setViewFrames();

 private:
  IndexPath occupiedPathAtPoint(CGPoint point) const;
  void swapCells(const IndexPath& from, const IndexPath& to);
  void finishSwap(const IndexPath& from, const IndexPath& to);
  void endPress(const Ref<NSSet>& touches);
  void setScrollViewCancelsTouches(bool canCancel);
  void deleteDraggedView();

  uint64_t rows_ = 0, columns_ = 0;
  std::vector<Ref<UIView>> views_;
  bool hasMisplacedViews_ = false;
  CGSize laidOutSize_;
  bool editing_ = false;
  double minimumPressDuration_ = 0;
  Ref<UIView> draggedView_;
  bool isReleased_ = false;  // and on its way: the next finger has nothing to do with it
  IndexPath fromIndexPath_, toIndexPath_;
  Ref<UITouch> pressTouch_;  // from its beginning on the grid
  double pressStart_ = 0;
  bool isPressLong_ = false;
};
