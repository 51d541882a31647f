// Shows a part of its content, which can be larger than the view. A finger drags the content, which then glides on.
#pragma once
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Scrolling/Gliding.h"
#include "platform/UIKit/Views/UIView.h"

inline constexpr char UITrackingRunLoopMode[] = "UITrackingRunLoopMode";  // the run loop's mode during scrolling

enum UIScrollViewIndicatorStyle : int64_t {
  UIScrollViewIndicatorStyleDefault,
  UIScrollViewIndicatorStyleBlack,
  UIScrollViewIndicatorStyleWhite
};
inline constexpr CGFloat UIScrollViewDecelerationRateNormal = 0.998, UIScrollViewDecelerationRateFast = 0.99;

class UIScrollView;

class UIScrollViewDelegate {
 public:
  using ScrollView = const Ref<UIScrollView>&;
  virtual void scrollViewDidScroll(ScrollView) {}  // after each change of the offset
  virtual void scrollViewWillBeginDragging(ScrollView) {}
  // The content will come to rest at the target, which the delegate can change. The velocity is in points per
  // millisecond.
  virtual void scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView, CGPoint, CGPoint&) {}
  virtual void scrollViewDidEndDraggingWillDecelerate(ScrollView, bool) {}
  virtual void scrollViewWillBeginDecelerating(ScrollView) {}
  virtual void scrollViewDidEndDecelerating(ScrollView) {}
  virtual void scrollViewDidEndScrollingAnimation(ScrollView) {}  // also called if the animation was interrupted
  virtual void scrollViewDidScrollToTop(ScrollView) {}

 protected:
  ~UIScrollViewDelegate() = default;
};

class UIScrollView : public UIView {
  OBJECT(UIScrollView, UIView)
  UIScrollView();
  void init(CGRect frame) override;

  // The point of the content at the view's top left corner. Setting it stops any movement, except in
  // `scrollViewDidScroll`.
  ACCESSORS(CGPoint, contentOffset, setContentOffset)
  virtual void setContentOffsetAnimated(CGPoint offset, bool animated);
  ACCESSORS(CGSize, contentSize, setContentSize)
  ACCESSORS(UIEdgeInsets, contentInset, setContentInset)  // extra space around the content
  void scrollRectToVisibleAnimated(CGRect rect, bool animated);

  PROPERTY(Weak<UIScrollViewDelegate>, delegate, setDelegate)
  ACCESSORS(bool, scrollEnabled, setScrollEnabled)  // disabling it cancels a drag
  PROPERTY(bool, pagingEnabled, setPagingEnabled)
  PROPERTY(bool, bounces, setBounces)
  PROPERTY(bool, alwaysBounceVertical, setAlwaysBounceVertical)
  PROPERTY(bool, alwaysBounceHorizontal, setAlwaysBounceHorizontal)
  PROPERTY(CGFloat, decelerationRate, setDecelerationRate)  // the part of the speed that is left after a millisecond
  // If false, a view in the content that has received a touch keeps it, and nothing scrolls.
  PROPERTY(bool, canCancelContentTouches, setCanCancelContentTouches)
  PROPERTY(bool, scrollsToTop, setScrollsToTop)

  PROPERTY(bool, showsHorizontalScrollIndicator, setShowsHorizontalScrollIndicator)
  PROPERTY(bool, showsVerticalScrollIndicator, setShowsVerticalScrollIndicator)
  PROPERTY(UIEdgeInsets, scrollIndicatorInsets, setScrollIndicatorInsets)
  PROPERTY(UIScrollViewIndicatorStyle, indicatorStyle, setIndicatorStyle)
  void flashScrollIndicators();

  READONLY(Ref<UIPanGestureRecognizer>, panGestureRecognizer)
  bool isTracking() const { return tracking_; }  // true while a finger touches the view, or a wheel scrolls it
  bool isDragging() const { return dragging_; }
  bool isDecelerating() const { return movement_ == Movement::Glide; }

  void setFrame(CGRect frame) override;
  void setBounds(CGRect bounds) override;
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  void didMoveToWindow() override;

  bool scrollByWheel(CGPoint delta) override;
  bool isTooFastToTouch() const override;
  Ref<UIGestureRecognizer> scrollingRecognizer() const override;

  void setTouched(bool down);
  void drag(const Ref<UIPanGestureRecognizer>& pan);
  void advanceMovement();
  void endWheelDrag();
  OPERATION("drag:", drag)
  OPERATION("advanceMovement", advanceMovement)
  OPERATION("endWheelDrag", endWheelDrag)

 protected:
  void dealloc() override;

  ScrollLimits limits() const;  // the allowed range of the offset
  // Returns where a drag ends that would otherwise end at `proposed`. The velocity is in points per millisecond.
  virtual CGPoint restingOffset(CGPoint proposed, CGPoint) { return proposed; }

 private:
  enum class Movement : uint8_t { None, Glide, Animation };
  bool canScroll(bool vertically) const;
  void changeAndKeepOffsetInLimits(FunctionRef<void()> change);
  void scrollTo(CGPoint offset);

  void beginDragging();
  void subtractDragThreshold();
  void scrollWithFinger();
  void endDragging(CGPoint velocity);
  void simulateShortDrag();
  void scrollByWheelTo(CGPoint offset);
  double glideTimeConstant() const;
  double glideTimeConstantTo(CGPoint target, CGPoint velocity) const;
  CGPoint glideTargetFor(CGPoint velocity) const;
  void startMovement(Movement movement);
  void finishMovement();
  void stopMovement();
  bool advanceAnimation(double now);

  void setIndicatorsVisible(bool shown);
  void layOutIndicators();

  CGSize contentSize_;
  UIEdgeInsets contentInset_;
  Ref<UIPanGestureRecognizer> pan_;
  bool scrollEnabled_ = true;
  bool tracking_ = false, dragging_ = false, scrollsInternally_ = false;
  bool hasCaughtGlide_ = false;    // a finger has stopped a glide and is still down
  Ref<class NSTimer> wheelTimer_;  // ends the drag that a wheel simulates
  CGPoint fingerOffset_;           // where the finger has dragged the content, without the resistance beyond the edges

  Movement movement_ = Movement::None;
  Ref<class CADisplayLink> displayLink_;
  Gliding gliding_{};
  CGPoint animationStart_, animationEnd_;
  double movementTime_ = 0;  // the start of an animation, or the last step of a glide
  Ref<CALayer> indicators_[2];
};

EXCHANGEABLE(&UIScrollView::setContentOffset)
