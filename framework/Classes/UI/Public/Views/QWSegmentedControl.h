// Chooses one of several segments in a row. Each is a button, which is styled like any other, and may have an action of
// its own.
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
  PROPERTY(QWSegmentedControlButtonPosition, position, setPosition)  // for styles
  PROPERTY(Weak<QWSegmentedControl>, segmentedControl, setSegmentedControl)

  void execute(const Object& sender);
  OPERATION("execute:", execute)
  void setFrame(CGRect frame) override;
  void setContentEdgeInsets(UIEdgeInsets insets) override;

  // Where the row has less room than its segments want, they keep in mind how large they are by themselves.
  CGSize naturalSize() const { return bounds().size == sizeInRow_ ? naturalSize_ : bounds().size; }
  void setFrameInRow(CGRect frame);

 private:
  CGSize naturalSize_, sizeInRow_;
};

class QWSegmentedControl : public UIControl {
  OBJECT(QWSegmentedControl, UIControl)
  QWSegmentedControl();
  void init(const Array& items);  // texts and images

  // The selection sends value changed, then runs the segment's block. It stays on its segment when others come or go.
  ACCESSORS(int64_t, selectedSegmentIndex, setSelectedSegmentIndex)  // -1: none yet
  void setSelectedSegment(const Ref<QWSegmentedControlButton>& segment);
  // One segment stays selected, and is not chosen again. Without it, each tap counts, and none looks selected.
  PROPERTY(bool, momentary, setMomentary)
  // Else the row lies in the middle. In a bar the control keeps the room that it gets, and the widest segments give
  // way.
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
  // The target, which is not owned, gets the control.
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

  // Of single segments. A new title or image gives its segment another width.
  String titleForSegmentAtIndex(int64_t index) const;
  void setTitleForSegmentAtIndex(const String& title, int64_t index);
  Ref<UIImage> imageForSegmentAtIndex(int64_t index) const;
  void setImageForSegmentAtIndex(const Ref<UIImage>& image, int64_t index);
  bool isEnabledForSegmentAtIndex(int64_t index) const;
  void setEnabledForSegmentAtIndex(bool enabled, int64_t index);
  CGFloat widthForSegmentAtIndex(int64_t index) const;
  void setWidthForSegmentAtIndex(CGFloat width, int64_t index);
  CGSize contentOffsetForSegmentAtIndex(int64_t index) const;  // the distances at the left and at the top
  void setContentOffsetForSegmentAtIndex(CGSize offset, int64_t index);

  CGSize sizeThatFits(CGSize size) const override;
  void sizeToFit() override;  // around its centre
  void layoutSubviews() override;

 private:
  void updatePositions();
  void updateSegment(int64_t index, Passing<void(QWSegmentedControlButton&)> change);
  int64_t indexOf(const Segment& segment) const;
  bool isInBar() const;
  CGFloat maxSegmentWidth(CGFloat room) const;

  std::vector<Segment> segments_;
  int64_t selectedSegmentIndex_ = -1;
  CGSize lastFittingSize_;  // for the segments as they were then
};
