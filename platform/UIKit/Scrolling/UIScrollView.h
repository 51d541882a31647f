// Shows a part of a content that is larger than the view. A finger drags it, and it glides on.
#pragma once
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Scrolling/Gliding.h"
#include "platform/UIKit/Views/UIView.h"

inline constexpr char UITrackingRunLoopMode[] = "UITrackingRunLoopMode";  // while a finger drags or the content glides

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
  virtual void scrollViewDidScroll(ScrollView) {}  // at each change of the offset
  virtual void scrollViewWillBeginDragging(ScrollView) {}
  // The target is where the content will come to rest; it may be changed. The velocity is in points a millisecond.
  virtual void scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView, CGPoint, CGPoint&) {}
  virtual void scrollViewDidEndDraggingWillDecelerate(ScrollView, bool) {}
  virtual void scrollViewWillBeginDecelerating(ScrollView) {}
  virtual void scrollViewDidEndDecelerating(ScrollView) {}
  virtual void scrollViewDidEndScrollingAnimation(ScrollView) {}  // however it ended
  virtual void scrollViewDidScrollToTop(ScrollView) {}

 protected:
  ~UIScrollViewDelegate() = default;
};

class UIScrollView : public UIView {
  OBJECT(UIScrollView, UIView)
  UIScrollView();
  void init(CGRect frame) override;

  ACCESSORS(CGPoint, contentOffset, setContentOffset)  // what lies at the view's corner; it ends any movement
  virtual void setContentOffsetAnimated(CGPoint offset, bool animated);
  ACCESSORS(CGSize, contentSize, setContentSize)
  ACCESSORS(UIEdgeInsets, contentInset, setContentInset)  // room around the content
  void scrollRectToVisibleAnimated(CGRect rect, bool animated);

  PROPERTY(Weak<UIScrollViewDelegate>, delegate, setDelegate)
  ACCESSORS(bool, scrollEnabled, setScrollEnabled)  // turning it off ends a drag under way
  PROPERTY(bool, pagingEnabled, setPagingEnabled)
  PROPERTY(bool, bounces, setBounces)
  PROPERTY(bool, alwaysBounceVertical, setAlwaysBounceVertical)
  PROPERTY(bool, alwaysBounceHorizontal, setAlwaysBounceHorizontal)
  PROPERTY(CGFloat, decelerationRate, setDecelerationRate)             // what is left of the speed after a millisecond
  PROPERTY(bool, canCancelContentTouches, setCanCancelContentTouches)  // also of a finger that has rested first
  PROPERTY(bool, scrollsToTop, setScrollsToTop)

  PROPERTY(bool, showsHorizontalScrollIndicator, setShowsHorizontalScrollIndicator)
  PROPERTY(bool, showsVerticalScrollIndicator, setShowsVerticalScrollIndicator)
  PROPERTY(UIEdgeInsets, scrollIndicatorInsets, setScrollIndicatorInsets)
  PROPERTY(UIScrollViewIndicatorStyle, indicatorStyle, setIndicatorStyle)
  void flashScrollIndicators();

  READONLY(Ref<UIPanGestureRecognizer>, panGestureRecognizer)
  bool isTracking() const { return tracking_; }  // a finger is on it
  bool isDragging() const { return dragging_; }
  bool isDecelerating() const { return movement_ == Movement::Glide; }
  bool isTooFastToTouch() const;  // what lies in it: a finger only ends the movement

  void setFrame(CGRect frame) override;
  void setBounds(CGRect bounds) override;
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  void didMoveToWindow() override;

  bool scrollByWheel(CGPoint way) override;
  Ref<UIGestureRecognizer> scrollingRecognizer() const override;

  void setTouched(bool down);
  void drag(const Ref<UIPanGestureRecognizer>& pan);
  void step();
  void endTurning();
  OPERATION("drag:", drag)
  OPERATION("step", step)
  OPERATION("endTurning", endTurning)

 protected:
  void dealloc() override;

  ScrollLimits limits() const;  // of the offset
  // Where a drag that would come to rest at that offset is to end instead. The velocity is in points a millisecond.
  virtual CGPoint restingOffset(CGPoint proposed, CGPoint) { return proposed; }

 private:
  enum class Movement : uint8_t { None, Glide, Animation };
  bool canScroll(bool vertically) const;
  void keepOffsetInLimits(Passing<void()> change);
  void scrollTo(CGPoint offset);

  void beginDragging();
  void subtractTouchSlack();
  void scrollWithFinger();
  void endDragging(CGPoint velocity);
  void releaseCaughtContent();
  void scrollByWheelTo(CGPoint offset);
  double glideDuration() const;
  double glideDurationTo(CGPoint target, CGPoint velocity) const;
  CGPoint proposedOffset(CGPoint velocity) const;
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
  bool hasCaughtGlide_ = false;    // by a finger, on its way
  Ref<class NSTimer> wheelTimer_;  // a wheel drags the content until then
  CGPoint fingerOffset_;           // where the finger has dragged the offset, without the resistance beyond the edges

  Movement movement_ = Movement::None;
  Ref<class CADisplayLink> displayLink_;
  Gliding gliding_{};
  CGPoint animationStart_, animationEnd_;  // of an animation
  double movementTime_ = 0;                // of its begin, or of a glide's last step
  Ref<CALayer> indicators_[2];
};

EXCHANGEABLE(&UIScrollView::setContentOffset)
