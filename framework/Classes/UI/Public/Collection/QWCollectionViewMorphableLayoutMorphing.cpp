// The part of QWCollectionViewMorphableLayout that changes the ratio and scrolls the content accordingly.
#include <algorithm>
#include <cmath>

#include "framework/Classes/Animation/Public/QWAnimationInterpolator.h"
#include "framework/Classes/Animation/Public/QWAnimationManager.h"
#include "framework/Classes/UI/Public/Collection/Interpolation.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewMorphableLayout.h"
#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Gestures/UIPinchGestureRecognizer.h"
#include "platform/UIKit/Lists/UICollectionView.h"
#include "platform/UIKit/Views/UIWindow.h"

// ---- the anchor, which stays visible

static CGPoint centerOf(CGRect r) { return {CGRectGetMidX(r), CGRectGetMidY(r)}; }

void QWCollectionViewMorphableLayout::startTransitionUsingCentralPoint(CGPoint point) {
  centralIndexPath_ = indexPathForViewNearPoint(point);
  startMorphContentOffset_ = visibleRect().origin;
  startMorphRatio_ = morphRatio_;
}
// Makes the item in the middle of the view the anchor if the ratio is set without a transition.
void QWCollectionViewMorphableLayout::anchorItemAtViewCenter() {
  bool hasAnchorHere = startMorphRatio_ == morphRatio_ && startMorphContentOffset_ == visibleRect().origin;
  if (isMorphing() || isPinchInProgress() || !isIntegerRatio(morphRatio_) || (hasAnchorHere && centralIndexPath_))
    return;
  startTransitionUsingCentralPoint(centerOf(visibleRect()));
}

CGPoint QWCollectionViewMorphableLayout::clampOffset(CGSize content, CGPoint offset) const {
  auto view = collectionView();
  if (!view) return offset;
  auto inset = view->contentInset();
  auto size = view->bounds().size;
  auto clampAxis = [](CGFloat value, CGFloat minimum, CGFloat maximum) {
    return std::clamp(value, minimum, std::max(minimum, maximum));
  };
  return {clampAxis(offset.x, -inset.left, content.width + inset.right - size.width),
          clampAxis(offset.y, -inset.top, content.height + inset.bottom - size.height)};
}
// Returns the content offset at which a layout shows the anchor.
CGPoint QWCollectionViewMorphableLayout::offsetOfAnchorInLayout(int64_t index) const {
  auto layout = layoutAtIndex(index);
  return clampOffset(layout->collectionViewContentSize(), layout->contentOffsetForViewAtIndexPath(centralIndexPath_));
}
// Returns the content offset for a ratio during a transition. The offset starts at the view's current one. At each
// whole ratio on the way, that layout shows the anchor. In between, the offset is interpolated.
CGPoint QWCollectionViewMorphableLayout::contentOffsetForMorphRatio(double ratio) const {
  auto start = startMorphRatio_;
  if (ratio == start || indexOfLastLayout() < 0) return startMorphContentOffset_;
  if (isIntegerRatio(ratio)) return offsetOfAnchorInLayout(int64_t(ratio));
  bool isIncreasing = ratio > start;
  double next = isIncreasing ? std::ceil(ratio) : std::floor(ratio), previous = isIncreasing ? next - 1 : next + 1;
  bool hasPassedLayout = isIncreasing ? previous > start : previous < start;
  double from = hasPassedLayout ? previous : start;
  return CGPointInterpolate(hasPassedLayout ? offsetOfAnchorInLayout(int64_t(previous)) : startMorphContentOffset_,
                            offsetOfAnchorInLayout(int64_t(next)), (ratio - from) / (next - from));
}

// ---- the ratio

double QWCollectionViewMorphableLayout::morphRatio() const { return morphRatio_; }
void QWCollectionViewMorphableLayout::setMorphRatio(double requestedRatio) {
  auto ratio = clampRatio(requestedRatio);
  if (ratio == morphRatio_) return;
  KeepAlive alive(this);
  anchorItemAtViewCenter();
  change("morphRatio", [&] { morphRatio_ = ratio; });
  if (auto view = collectionView()) {
    auto cells = view->visibleCells();
    auto content = collectionViewContentSize();
    view->setContentOffset(clampOffset(content, contentOffsetForMorphRatio(ratio)));
    // The content size must match the new offset. If there are fewer items at the next layout, the view only corrects
    // an offset that was within the content.
    view->setContentSize(content);
    for (auto& cell : cells) morphableLayoutDidUpdateRatio(*as<UICollectionViewCell>(cell), this, ratio);
  }
  notifyRatioChange(std::exchange(previousMorphRatio_, ratio));
  invalidateLayout();
}
void QWCollectionViewMorphableLayout::notifyRatioChange(double previousRatio) {
  auto ratio = morphRatio_;
  if (auto reached = didReachLayoutBlock(); reached && isIntegerRatio(ratio))
    reached(this, layoutAtIndex(int64_t(ratio)), indexPathForViewOfInterest());
  if (auto listener = isMorphingLayoutBlock(); listener && isIntegerRatio(previousRatio) != isIntegerRatio(ratio))
    listener(this, !isIntegerRatio(ratio), indexPathForViewOfInterest());
  if (auto listener = delegate(); listener && isMorphing())
    listener->morphableLayoutIsMorphingWithRatioVelocity(this, ratio, ratio - previousRatio);
}

// ---- animated morphing

void QWCollectionViewMorphableLayout::morphToRatioCenterItemAnimatedCompletion(double ratio, const IndexPath& item,
                                                                               bool animated,
                                                                               const Completion& completion) {
  startTransitionUsingCentralPoint(centerOf(item ? frameForViewAtIndexPath(item) : visibleRect()));
  morphToRatioCenterItemAnimationDurationCompletion(ratio, item, animated ? 0.3 : 0, completion);
}
void QWCollectionViewMorphableLayout::morphToRatioCenterItemAnimationDurationCompletion(double requestedRatio,
                                                                                        const IndexPath&,
                                                                                        double duration,
                                                                                        const Completion& completion) {
  KeepAlive alive(this);
  auto ratio = clampRatio(requestedRatio);
  if (completion) completions_.push_back(completion);
  setViewOfInterest(indexPathForViewOfInterest());
  pinch_.offsetAfterUnchangedPinch.reset();
  if (!isMorphing()) {
    setIsMorphing(true);
    setStartMorphRatioForDelegate(morphRatio_);
    setEndMorphRatioForDelegate(ratio);
    if (auto listener = delegate()) listener->morphableLayoutWillMorphFormRatioToRatio(this, morphRatio_, ratio);
  }
  // If the ratio stays the same, only its animation is stopped, and the view may continue to scroll to a page.
  ratio == morphRatio_ ? stopAnimation() : stopMovement();
  if (auto view = collectionView(); duration <= 0 || !view || !view->window()) {
    setMorphRatio(ratio);
    return finishMorph();
  }
  auto animation = QWAnimationPropertyInterpolator::animationWithObjectKeyPath(this, "morphRatio");
  animation->setValues(arrayOf(float(morphRatio_), float(ratio)));
  animation->setDuration(toggleSlowAnimations() ? 10 * duration : duration);
  animation->setEventBlock([weak = Weak<QWCollectionViewMorphableLayout>(this)](auto&, QWAnimationEvent event) {
    if (auto self = weak.get(); self && event == QWAnimationEventDidEnd) self->finishMorph();
  });
  if (!animationManager_) animationManager_ = make<QWAnimationManager>();
  animationManager_->registerInScreen(UIScreen::mainScreen());
  animation->startInManager(animationManager_);
}
// Stops the animation of the ratio and all scrolling. Content that is scrolled beyond an edge jumps back.
void QWCollectionViewMorphableLayout::stopMovement() {
  stopAnimation();
  if (auto view = collectionView())
    view->setContentOffsetAnimated(clampOffset(view->contentSize(), view->contentOffset()), false);
}
void QWCollectionViewMorphableLayout::stopAnimation() {
  if (!animationManager_) return;
  animationManager_->stopAllAnimations();
  animationManager_->unregisterFromScreen();
}
void QWCollectionViewMorphableLayout::finishMorph() {
  KeepAlive alive(this);
  stopAnimation();
  setViewOfInterest(nullptr);
  setIsMorphing(false);
  if (auto listener = delegate())
    listener->morphableLayoutDidMorphFormRatioToRatio(this, startMorphRatioForDelegate(), endMorphRatioForDelegate());
  runCompletions();
}
void QWCollectionViewMorphableLayout::runCompletions() {
  for (auto& completion : std::exchange(completions_, {})) completion();
}

// ---- pinching

void QWCollectionViewMorphableLayout::setupPinchGesture() {
  auto view = collectionView();
  if (!view) return;
  auto pinchRecognizer = pinchGestureRecognizer();
  if (!pinchRecognizer) {
    auto onPinch = [weak = Weak<QWCollectionViewMorphableLayout>(this)](auto& recognizer) {
      if (auto self = weak.get()) self->handlePinch(as<UIPinchGestureRecognizer>(recognizer));
    };
    pinchRecognizer = gestureRecognizerWithBlock<UIPinchGestureRecognizer>(
        onPinch, [](auto& recognizer) { return recognizer->numberOfTouches() == 2; });
    setPinchGestureRecognizer(pinchRecognizer);
  }
  view->addGestureRecognizer(pinchRecognizer);
  view->panGestureRecognizer()->requireGestureRecognizerToFail(pinchRecognizer);
  view->panGestureRecognizer()->setMaximumNumberOfTouches(1);
}
void QWCollectionViewMorphableLayout::removePinchRecognizer() {
  auto pinchRecognizer = pinchGestureRecognizer();
  if (auto view = pinchRecognizer ? pinchRecognizer->view() : nullptr) view->removeGestureRecognizer(pinchRecognizer);
}
bool QWCollectionViewMorphableLayout::isPinchInProgress() const {
  auto pinchRecognizer = pinchGestureRecognizer();
  auto state = pinchRecognizer ? pinchRecognizer->state() : UIGestureRecognizerStatePossible;
  return state == UIGestureRecognizerStateBegan || state == UIGestureRecognizerStateChanged;
}

void QWCollectionViewMorphableLayout::handlePinch(const Ref<UIPinchGestureRecognizer>& pinchRecognizer) {
  KeepAlive alive(this);
  auto state = pinchRecognizer->state();
  if (state == UIGestureRecognizerStateEnded || state == UIGestureRecognizerStateCancelled)
    return endPinch(pinchRecognizer->velocity());
  auto view = collectionView();
  if (!view || pinchRecognizer->numberOfTouches() != 2) return;
  auto first = pinchRecognizer->locationOfTouchInView(0, view),
       second = pinchRecognizer->locationOfTouchInView(1, view);
  auto spread = std::hypot(first.x - second.x, first.y - second.y) / pinchMaximumDistance();
  if (state == UIGestureRecognizerStateBegan) beginPinch(spread, {(first.x + second.x) / 2, (first.y + second.y) / 2});
  if (state == UIGestureRecognizerStateChanged) updatePinch(spread, pinchRecognizer->velocity());
}
void QWCollectionViewMorphableLayout::beginPinch(double spread, CGPoint middle) {
  stopMovement();
  startTransitionUsingCentralPoint(middle);
  pinch_.isFirstChange = true;
  pinch_.startSpread = spread;
  pinch_.startRatio = morphRatio_;
  pinch_.offsetAfterUnchangedPinch.reset();
  pinch_.lowestRatio = std::clamp(std::floor(morphRatio_), 0.0, std::max(0.0, double(indexOfLastLayout()) - 1));
  pinch_.item = centralIndexPath_;
  setViewOfInterest(pinch_.item);
}

// If the pinch starts at a whole ratio, its first movement decides which neighbouring layout it leads to. The pinch
// can't go beyond that layout.
void QWCollectionViewMorphableLayout::updatePinch(double spread, double velocity) {
  auto start = pinch_.startRatio, last = double(indexOfLastLayout());
  if (last < 1) return;
  if (pinch_.isFirstChange)
    pinch_.lowestRatio =
        std::clamp(std::floor(start) - (isIntegerRatio(start) && spread < pinch_.startSpread), 0.0, last - 1);
  auto ratio = std::clamp(start + spread - pinch_.startSpread, pinch_.lowestRatio, pinch_.lowestRatio + 1);
  auto target = std::clamp(std::floor(ratio) + (velocity >= 0), 0.0, last);
  setStartMorphRatioForDelegate(start);
  setEndMorphRatioForDelegate(target);
  setIsMorphing(ratio != start);
  notifyTargetChange(target);
  pinch_.reportedTarget = target;
  setMorphRatio(ratio);
}
void QWCollectionViewMorphableLayout::notifyTargetChange(double target) {
  auto listener = delegate();
  auto& from = pinch_.reportedStart;
  if (pinch_.isFirstChange) {
    if (pinch_.startRatio == target) return;
    pinch_.isFirstChange = false;
    from = pinch_.startRatio;
  } else if (target == pinch_.reportedTarget) {
    return;
  } else {
    if (listener) listener->morphableLayoutDidMorphFormRatioToRatio(this, from, pinch_.reportedTarget);
    from = pinch_.reportedTarget;
  }
  if (listener) listener->morphableLayoutWillMorphFormRatioToRatio(this, from, target);
}

void QWCollectionViewMorphableLayout::endPinch(double velocity) {
  constexpr double flickVelocity = 2, secondsPerLayout = 0.25;
  if (pinch_.startRatio == morphRatio_ && isIntegerRatio(morphRatio_)) {
    setIsMorphing(false);
    pinch_.offsetAfterUnchangedPinch = visibleRect().origin;
    bool wasReported = !pinch_.isFirstChange;
    if (auto listener = wasReported ? delegate() : nullptr)
      listener->morphableLayoutDidMorphFormRatioToRatio(this, pinch_.reportedStart, morphRatio_);
    return runCompletions();
  }
  auto low = std::floor(morphRatio_), fraction = morphRatio_ - low;
  bool isIncreasing = std::abs(velocity) > flickVelocity ? velocity > 0 : fraction > 0.5;
  auto target = std::clamp(low + isIncreasing, pinch_.lowestRatio, pinch_.lowestRatio + 1);
  setStartMorphRatioForDelegate(low);
  setEndMorphRatioForDelegate(target);
  morphToRatioCenterItemAnimationDurationCompletion(target, pinch_.item,
                                                    std::abs(morphRatio_ - target) * secondsPerLayout, nullptr);
  setViewOfInterest(nullptr);
}

static void ignoreRatio(UICollectionViewCell&, const Ref<QWCollectionViewMorphableLayout>&, double) {}
[[maybe_unused]] static const bool extended =
    UICollectionViewCell::theClass().extend({morphableLayoutDidUpdateRatio.implementedBy<ignoreRatio>()});
