// Selects one of several segments in a row. Each segment is a button, which can be styled like any other button and can
// have its own action.
//
//   auto control = make<QWSegmentedControl>(arrayOf("Films", "Actors"));
//   control->addTargetActionForControlEvents(self(), "changeList:", UIControlEventValueChanged);
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

class QWSegmentedControl;

using QWSegmentedControlBlock = std::function<void()>;

enum QWSegmentedControlButtonPosition : int64_t {
  QWSegmentedControlButtonPositionFirst = 1,
  QWSegmentedControlButtonPositionMiddle = 2,
  QWSegmentedControlButtonPositionLast = 4,
  QWSegmentedControlButtonPositionAlone = 8
};

class QWSegmentedControlButton : public UIButton {
  OBJECT(QWSegmentedControlButton, UIButton)
  void init(CGRect frame) override;
  PROPERTY(QWSegmentedControlBlock, block, setBlock)
  PROPERTY(QWSegmentedControlButtonPosition, position, setPosition)  // style sheets can depend on it
  PROPERTY(Weak<QWSegmentedControl>, segmentedControl, setSegmentedControl)

  void execute(const Object& sender);
  OPERATION("execute:", execute)
  void setFrame(CGRect frame) override;
  void setContentEdgeInsets(UIEdgeInsets insets) override;

  // Returns the size of the segment before `setFrameInRow` made it narrower to fit into the row.
  CGSize naturalSize() const { return bounds().size == sizeInRow_ ? naturalSize_ : bounds().size; }
  void setFrameInRow(CGRect frame);

 private:
  CGSize naturalSize_, sizeInRow_;
};

class QWSegmentedControl : public UIControl {
  OBJECT(QWSegmentedControl, UIControl)
  QWSegmentedControl();
  void init(const Array& items);  // strings and images

  // Selecting a segment sends UIControlEventValueChanged and then runs the segment's block. The same segment stays
  // selected when others are inserted or removed.
  ACCESSORS(int64_t, selectedSegmentIndex, setSelectedSegmentIndex)  // -1 if no segment is selected
  void setSelectedSegment(const Ref<QWSegmentedControlButton>& segment);
  // Contrary to what the name suggests, the tapped segment stays selected if this is true, and tapping it again does
  // nothing. If false, every tap has an effect, but no segment looks selected.
  PROPERTY(bool, momentary, setMomentary)
  // If true, the control is resized to fit its segments. If false, the segments are centred in the control. In a bar,
  // the control keeps the size that the bar sets until its segments change, and the widest segments become narrower if
  // necessary.
  PROPERTY(bool, autoResizeToFitContent, setAutoResizeToFitContent)

  READONLY(Array, segments)
  Ref<QWSegmentedControlButton> segmentAtIndex(int64_t index) const;
  void removeSegmentAtIndexAnimated(int64_t index, bool animated);
  void removeAllSegments();

  using Segment = Ref<QWSegmentedControlButton>;
  using Title = const String&;
  using Image = const Ref<UIImage>&;
  using Block = const QWSegmentedControlBlock&;
  using Target = const Object&;
  Segment insertSegmentWithTitleImageAtIndexAnimatedAction(Title, Image, int64_t index, bool animated, Block action);
  Segment insertSegmentWithTitleAtIndexAnimated(Title title, int64_t index, bool animated) {
    return insertSegmentWithTitleImageAtIndexAnimatedAction(title, nullptr, index, animated, nullptr);
  }
  Segment insertSegmentWithImageAtIndexAnimated(Image image, int64_t index, bool animated) {
    return insertSegmentWithTitleImageAtIndexAnimatedAction(nullptr, image, index, animated, nullptr);
  }
  Segment insertSegmentWithTitleAtIndexAnimatedAction(Title title, int64_t index, bool animated, Block action) {
    return insertSegmentWithTitleImageAtIndexAnimatedAction(title, nullptr, index, animated, action);
  }
  Segment insertSegmentWithImageAtIndexAnimatedAction(Image image, int64_t index, bool animated, Block action) {
    return insertSegmentWithTitleImageAtIndexAnimatedAction(nullptr, image, index, animated, action);
  }
  // The target isn't retained. Its action receives the segmented control.
  Segment insertSegmentWithTitleImageAtIndexAnimatedTargetAction(Title, Image, int64_t index, bool animated, Target,
                                                                 Selector action);
  Segment insertSegmentWithTitleAtIndexAnimatedTargetAction(Title title, int64_t index, bool animated, Target target,
                                                            Selector action) {
    return insertSegmentWithTitleImageAtIndexAnimatedTargetAction(title, nullptr, index, animated, target, action);
  }
  Segment insertSegmentWithImageAtIndexAnimatedTargetAction(Image image, int64_t index, bool animated, Target target,
                                                            Selector action) {
    return insertSegmentWithTitleImageAtIndexAnimatedTargetAction(nullptr, image, index, animated, target, action);
  }

  // Properties of single segments. A new title or image also changes the width of the segment.
  String titleForSegmentAtIndex(int64_t index) const;
  void setTitleForSegmentAtIndex(const String& title, int64_t index);
  Ref<UIImage> imageForSegmentAtIndex(int64_t index) const;
  void setImageForSegmentAtIndex(const Ref<UIImage>& image, int64_t index);
  bool isEnabledForSegmentAtIndex(int64_t index) const;
  void setEnabledForSegmentAtIndex(bool enabled, int64_t index);
  CGFloat widthForSegmentAtIndex(int64_t index) const;
  void setWidthForSegmentAtIndex(CGFloat width, int64_t index);
  CGSize contentOffsetForSegmentAtIndex(int64_t index) const;  // the left and the top inset
  void setContentOffsetForSegmentAtIndex(CGSize offset, int64_t index);

  CGSize sizeThatFits(CGSize size) const override;
  void sizeToFit() override;  // keeps the control's centre
  void layoutSubviews() override;

 private:
  void updateSegmentPositions();
  void updateSegment(int64_t index, FunctionRef<void(QWSegmentedControlButton&)> change);
  int64_t indexOf(const Segment& segment) const;
  bool isInBar() const;
  CGFloat maxSegmentWidth(CGFloat available) const;

  std::vector<Segment> segments_;
  int64_t selectedSegmentIndex_ = -1;
  CGSize lastFittingSize_;  // the result of `sizeThatFits` at the last layout
};
