// Shows rows and columns of equally large cells, each with a view. In edit mode, a long press lifts a snapshot of a
// cell. While it is dragged, the cell swaps positions with the cells under the finger.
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
  virtual Ref<UIView> gridViewViewAtIndexPath(Grid, const IndexPath&) = 0;  // null leaves the cell empty

  virtual bool gridViewCanEditViewAtIndexPath(Grid, const IndexPath&) { return false; }
  virtual bool gridViewCanMoveViewFromIndexPathToIndexPath(Grid, const IndexPath&, const IndexPath&) { return false; }
  // Called after the two cells have been animated to their new positions, just before `views` changes.
  virtual void gridViewDidMoveViewFromIndexPathToIndexPath(Grid, const IndexPath&, const IndexPath&) {}

 protected:
  ~QWGridViewDataSource() = default;
};

class QWGridViewDelegate : public QWGridViewTerms {
 public:
  // If this returns false, the dragged view doesn't move to that point.
  virtual bool gridViewCanMoveViewAtIndexPathToPoint(Grid, const IndexPath&, CGPoint) { return true; }
  virtual void gridViewDidMoveViewAtIndexPathToPoint(Grid, const IndexPath&, CGPoint) {}       // it was dropped there
  virtual bool gridViewShouldMoveDraggedViewToOriginFromPoint(Grid, CGPoint) { return true; }  // if false, it fades out

 protected:
  ~QWGridViewDelegate() = default;
};

class QWGridView : public UIView {
  OBJECT(QWGridView, UIView)
  QWGridView() { draggedViewScale_ = 2; }
  void init(CGRect frame, CGSize gridSize);  // `gridSize` is the number of columns and rows

  PROPERTY(Weak<QWGridViewDataSource>, dataSource, setDataSource)
  PROPERTY(Weak<QWGridViewDelegate>, delegate, setDelegate)
  void reloadData();
  void clear();
  // Gets the cell's view from the data source. New cells must be inserted in order.
  void insertViewAtIndexPathAnimated(const IndexPath& path, bool animated);

  READONLY(uint64_t, rows)
  READONLY(uint64_t, columns)
  READONLY(double, columnWidth)
  READONLY(double, rowHeight)
  READONLY(Array, views)  // row by row, with NSNull for an empty cell
  READONLY(uint64_t, viewCount)

  // Conversions between index paths, indexes, views and points. A point that is less than one cell outside the left or
  // top edge belongs to the first column or row.
  uint64_t indexForIndexPath(const IndexPath& path) const;
  IndexPath indexPathForIndex(uint64_t index) const;
  Ref<UIView> viewAtIndexPath(const IndexPath& path) const;
  IndexPath indexPathForView(const Ref<UIView>& view) const;
  CGPoint pointForIndexPath(const IndexPath& path) const;
  IndexPath indexPathForPoint(CGPoint point) const;
  Ref<UIView> viewAtPoint(CGPoint point) const;

  // In edit mode, cells can be dragged. Only touches of the grid itself count, so the cells' views must not accept
  // touches.
  ACCESSORS(bool, editing, setEditing)
  ACCESSORS(double, minimumPressDuration, setMinimumPressDuration)
  PROPERTY(double, draggedViewScale, setDraggedViewScale)
  READONLY(Ref<UIView>, draggedView)  // the snapshot that follows the finger
  READONLY(IndexPath, fromIndexPath)  // the current position of the lifted cell
  READONLY(IndexPath, toIndexPath)    // the position of the cell with which it is being swapped

  void longPressBeganAtPoint(CGPoint point);
  void longPressMovedToPoint(CGPoint point);
  void longPressEndedToPoint(CGPoint point);

  void layoutSubviews() override;
  void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;

  // In system versions 3.2 and 4, long presses are detected by a gesture recognizer, in all others by the duration of a
  // touch.
  static bool supportsGestureRecognizers();
  void handleLongPressGesture(const Ref<UIGestureRecognizer>& gesture);
  OPERATION("handleLongPressGesture:", handleLongPressGesture)
  void recognizedLongPress(const Ref<UITouch>& touch);
  OPERATION("recognizedLongPress:", recognizedLongPress)

 protected:
  bool hasCells() const { return !views_.empty(); }
  // Whether views have been added or swapped, or the grid has been resized, since the last layout.
  bool hasMisplacedViews() const { return hasMisplacedViews_ || laidOutSize_ != bounds().size; }
  virtual void updateLayout() { setViewFrames(); }  // called by each layout
  void setViewFrames();

 private:
  IndexPath indexPathOfViewAtPoint(CGPoint point) const;
  void swapCells(const IndexPath& from, const IndexPath& to);
  void finishSwap(const IndexPath& from, const IndexPath& to);
  void endPress(const Ref<NSSet>& touches);
  void setScrollViewCanCancelTouches(bool canCancel);
  void deleteDraggedView();

  uint64_t rows_ = 0, columns_ = 0;
  std::vector<Ref<UIView>> views_;
  bool hasMisplacedViews_ = false;
  CGSize laidOutSize_;
  bool editing_ = false;
  double minimumPressDuration_ = 0;
  Ref<UIView> draggedView_;
  bool isReleased_ = false;  // true while the dragged view is animated away; it then ignores touches
  IndexPath fromIndexPath_, toIndexPath_;
  Ref<UITouch> pressTouch_;  // the touch that may become a long press
  double pressStart_ = 0;
  bool isPressLong_ = false;
};
