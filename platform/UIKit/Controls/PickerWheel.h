// One wheel of a picker view. Internal to this folder.
#pragma once
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Views/UILabel.h"

class UIPickerView;

class PickerWheel : public UIScrollView, public UIScrollViewDelegate {
  OBJECT(PickerWheel, UIScrollView)
  void init(UIPickerView& picker, int64_t component, int64_t rows);

  int64_t rows() const { return rows_; }
  int64_t row() const { return row_; }  // the selected row, to which the wheel may still be scrolling
  void selectRow(int64_t row, bool animated);

  void layoutSubviews() override;
  void tap(const Ref<UIGestureRecognizer>& recognizer);
  OPERATION("tap:", tap)
  void scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView, CGPoint, CGPoint& target) override;
  void scrollViewDidEndDraggingWillDecelerate(ScrollView, bool glides) override;
  void scrollViewDidEndDecelerating(ScrollView) override { notifySelection(); }

  static constexpr CGFloat rowHeight = 34;

 private:
  int64_t rowAtOffset(CGFloat offset) const;
  CGFloat offsetOfRow(int64_t row) const { return CGFloat(row) * rowHeight - contentInset().top; }
  void updateRowLabel(UILabel& label, int64_t row);
  void notifySelection();

  Weak<UIPickerView> picker_;
  int64_t component_ = 0, rows_ = 0, row_ = 0, notifiedRow_ = 0;
  std::vector<Ref<UILabel>> labels_;  // enough labels for the visible rows, which are reused while scrolling
};
