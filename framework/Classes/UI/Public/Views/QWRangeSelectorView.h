// Selects a value or a range of values between a minimum and a maximum. The user drags one or two selectors along a
// track, and labels show the selected values.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"

enum QWRangeSelectorDisplayType : int32_t { QWRangeSelectorDisplayTypeSingle, QWRangeSelectorDisplayTypeRange };

class QWRangeSelectorView : public UIView {
  OBJECT(QWRangeSelectorView, UIView)
  QWRangeSelectorView();
  void init(CGRect frame) override;

  ACCESSORS(double, startValue, setStartValue)
  ACCESSORS(double, endValue, setEndValue)
  PROPERTY(double, minimumValue, setMinimumValue)
  PROPERTY(double, maximumValue, setMaximumValue)
  PROPERTY(double, increment, setIncrement)  // dragged values are multiples of it; 0 allows any value
  PROPERTY(QWRangeSelectorDisplayType, displayType, setDisplayType)
  PROPERTY(bool, startSelectionEnabled, setStartSelectionEnabled)  // false hides the selector
  PROPERTY(bool, endSelectionEnabled, setEndSelectionEnabled)

  // `selector` is 0 for the start and 1 for the end.
  PROPERTY(std::function<void(int64_t selector)>, willStartEditingBlock, setWillStartEditingBlock)
  PROPERTY(std::function<void()>, didEndEditingBlock, setDidEndEditingBlock)

  // The labels stay empty until values are set. If they would overlap each other or a selector, a joined label replaces
  // them. Labels outside the selected range are highlighted.
  PROPERTY(String, textFormat, setTextFormat)              // has one placeholder, for the value
  PROPERTY(String, joinedTextFormat, setJoinedTextFormat)  // has two placeholders, for the start and end values
  PROPERTY(double, labelMargins, setLabelMargins)
  READONLY(Ref<UILabel>, startSelectorLabel)
  READONLY(Ref<UILabel>, endSelectorLabel)
  READONLY(Ref<UILabel>, joinedStartAndEndSelectorLabel)

  READONLY(Ref<UIButton>, startSelectorButton)
  READONLY(Ref<UIButton>, endSelectorButton)
  PROPERTY(CGSize, selectorButtonSize, setSelectorButtonSize)  // a negative size stands for the view's height
  READONLY(Ref<UIImageView>, backgroundImageView)              // the track
  READONLY(Ref<UIImageView>, selectedRangeImageView)
  PROPERTY(UIEdgeInsets, backgroundImageViewEdgeInsets, setBackgroundImageViewEdgeInsets)
  PROPERTY(UIEdgeInsets, selectedRangeImageViewEdgeInsets, setSelectedRangeImageViewEdgeInsets)

  void didTranslateSelectorOffsetOldStartValueOldEndValue(int64_t selector, CGFloat offset, double oldStart,
                                                          double oldEnd);

  void startTouched(const Object&) { willStartEditing(0); }
  OPERATION("startTouched:", startTouched)
  void endTouched(const Object&) { willStartEditing(1); }
  OPERATION("endTouched:", endTouched)
  void touchEnded(const Object&) { callDidEndEditingBlock(); }
  OPERATION("touchEnded:", touchEnded)
  void touchCancelled(const Ref<UIButton>& selector);
  OPERATION("touchCancelled:", touchCancelled)

  void layoutSubviews() override;

 protected:
  void updateAppearance() override { setNeedsLayout(); }

 private:
  struct Values {
    double start = 0, end = 0;
  };
  Values shownValues() const;
  bool isRange() const { return displayType_ != QWRangeSelectorDisplayTypeSingle; }
  CGSize selectorSize() const;
  CGFloat maximumSelectorOffset() const;  // the distance between a selector's first and last position
  double snapToIncrement(double value) const;

  void updateLabel(const Ref<UILabel>& label, double value);
  Ref<UIButton> addSelectorButton(int64_t selector, Selector touched);
  Ref<UIPanGestureRecognizer> panGestureRecognizerForSelector(int64_t selector);
  void willStartEditing(int64_t selector);
  void callDidEndEditingBlock();

  void layOutSelectors();
  void layOutLabels();
  void layOutSelectedRangeImage();

  double startValue_ = 0, endValue_ = 1;
  Values valuesBeforeDrag_;
  Ref<UIImageView> backgroundImageView_, selectedRangeImageView_;
  Ref<UIButton> startSelectorButton_, endSelectorButton_;
  Ref<UILabel> startSelectorLabel_, endSelectorLabel_, joinedStartAndEndSelectorLabel_;
};
