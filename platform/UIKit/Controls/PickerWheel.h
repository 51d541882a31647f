// One wheel of a picker. For the sources of pickers only.
#pragma once
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Views/UILabel.h"

class UIPickerView;

class PickerWheel : public UIScrollView, public UIScrollViewDelegate {
  OBJECT(PickerWheel, UIScrollView)
  void init(UIPickerView& picker, int64_t component, int64_t rows);

  int64_t rows() const { return rows_; }
  int64_t row() const { return row_; }  // where it stands, or is on its way to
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
  CGFloat offsetOf(int64_t row) const { return CGFloat(row) * rowHeight - contentInset().top; }
  void updateRowLabel(UILabel& label, int64_t row);
  void notifySelection();

  Weak<UIPickerView> picker_;
  int64_t component_ = 0, rows_ = 0, row_ = 0, notifiedRow_ = 0;
  std::vector<Ref<UILabel>> labels_;  // as many as show at once, used again and again
};
