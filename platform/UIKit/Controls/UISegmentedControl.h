// A row of segments with titles, one of which can be selected.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

enum UISegmentedControlStyle : int64_t {
  UISegmentedControlStylePlain,
  UISegmentedControlStyleBordered,
  UISegmentedControlStyleBar,
  UISegmentedControlStyleBezeled
};
inline constexpr int64_t UISegmentedControlNoSegment = -1;

class UISegmentedControl : public UIControl {
  OBJECT(UISegmentedControl, UIControl)
  UISegmentedControl() { selectedSegmentIndex_ = UISegmentedControlNoSegment; }
  void init(CGRect frame) override;
  void init(const Array& titles);  // gets the size that fits the titles

  READONLY(uint64_t, numberOfSegments)
  void insertSegmentWithTitleAtIndexAnimated(const String& title, uint64_t index, bool animated);
  void removeSegmentAtIndexAnimated(uint64_t index, bool animated);
  void removeAllSegments();
  String titleForSegmentAtIndex(uint64_t index) const;
  void setTitleForSegmentAtIndex(const String& title, uint64_t index);

  PROPERTY(int64_t, selectedSegmentIndex, setSelectedSegmentIndex)  // setting it sends no event
  PROPERTY(UISegmentedControlStyle, segmentedControlStyle, setSegmentedControlStyle)

  CGSize sizeThatFits(CGSize size) const override;
  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  void tintColorDidChange() override { updateAppearance(); }
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;

 protected:
  void updateAppearance() override { setNeedsDisplay(); }

 private:
  CGFloat widthOfSegment() const { return bounds().size.width / CGFloat(titles_.size()); }
  std::vector<String> titles_;
};
