// How the ratio moves, and the content with it.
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

// ---- the content keeps its anchor

static CGPoint middleOf(CGRect r) { return {CGRectGetMidX(r), CGRectGetMidY(r)}; }

void QWCollectionViewMorphableLayout::startTransitionUsingCentralPoint(CGPoint point) {
  centralIndexPath_ = indexPathForViewNearPoint(point);
  startMorphContentOffset_ = visibleRect().origin;
  startMorphRatio_ = morphRatio_;
}
// A ratio that is simply set starts from where the content is now.
void QWCollectionViewMorphableLayout::anchorToVisibleCenter() {
  bool startsHere = startMorphRatio_ == morphRatio_ && startMorphContentOffset_ == visibleRect().origin;
  if (isMorphing() || isPinched() || !isWholeRatio(morphRatio_) || (startsHere && centralIndexPath_)) return;
  startTransitionUsingCentralPoint(middleOf(visibleRect()));
}

CGPoint QWCollectionViewMorphableLayout::clampOffset(CGSize content, CGPoint offset) const {
  auto view = collectionView();
  if (!view) return offset;
  auto inset = view->contentInset();
  auto room = view->bounds().size;
  auto keep = [](CGFloat at, CGFloat least, CGFloat most) { return std::clamp(at, least, std::max(least, most)); };
  return {keep(offset.x, -inset.left, content.width + inset.right - room.width),
          keep(offset.y, -inset.top, content.height + inset.bottom - room.height)};
}
// Where a layout shows the anchor.
CGPoint QWCollectionViewMorphableLayout::offsetInLayout(int64_t index) const {
  auto layout = layoutAtIndex(index);
  return clampOffset(layout->collectionViewContentSize(), layout->contentOffsetForViewAtIndexPath(centralIndexPath_));
}
// It leaves from where the content was at the start, and passes the place that each layout on the way gives it.
CGPoint QWCollectionViewMorphableLayout::contentOffsetForMorphRatio(double ratio) const {
  auto start = startMorphRatio_;
  if (ratio == start || lastLayoutIndex() < 0) return startMorphContentOffset_;
  if (isWholeRatio(ratio)) return offsetInLayout(int64_t(ratio));
  bool rises = ratio > start;
  double next = rises ? std::ceil(ratio) : std::floor(ratio), before = rises ? next - 1 : next + 1;
  bool hasPassed = rises ? before > start : before < start;
  double from = hasPassed ? before : start;
  return CGPointInterpolate(hasPassed ? offsetInLayout(int64_t(before)) : startMorphContentOffset_,
                            offsetInLayout(int64_t(next)), (ratio - from) / (next - from));
}

// ---- the ratio

double QWCollectionViewMorphableLayout::morphRatio() const { return morphRatio_; }
void QWCollectionViewMorphableLayout::setMorphRatio(double wanted) {
  auto ratio = clampRatio(wanted);
  if (ratio == morphRatio_) return;
  KeepAlive alive(this);
  anchorToVisibleCenter();
  change("morphRatio", [&] { morphRatio_ = ratio; });
  if (auto view = collectionView()) {
    auto cells = view->visibleCells();
    auto content = collectionViewContentSize();
    view->setContentOffset(clampOffset(content, contentOffsetForMorphRatio(ratio)));
    view->setContentSize(content);  // which holds the offset inside when the list is another one before it shows again
    for (auto& cell : cells) morphableLayoutDidUpdateRatio(*as<UICollectionViewCell>(cell), this, ratio);
  }
  notifyRatioChange(std::exchange(previousMorphRatio_, ratio));
  invalidateLayout();
}
void QWCollectionViewMorphableLayout::notifyRatioChange(double former) {
  auto ratio = morphRatio_;
  if (auto reached = didReachLayoutBlock(); reached && isWholeRatio(ratio))
    reached(this, layoutAtIndex(int64_t(ratio)), indexPathForViewOfInterest());
  if (auto told = isMorphingLayoutBlock(); told && isWholeRatio(former) != isWholeRatio(ratio))
    told(this, !isWholeRatio(ratio), indexPathForViewOfInterest());
  if (auto told = delegate(); told && isMorphing())
    told->morphableLayoutIsMorphingWithRatioVelocity(this, ratio, ratio - former);
}

// ---- morphing by itself

void QWCollectionViewMorphableLayout::morphToRatioCenterItemAnimatedCompletion(double ratio, const IndexPath& item,
                                                                               bool animated,
                                                                               const Completion& completion) {
  startTransitionUsingCentralPoint(middleOf(item ? frameForViewAtIndexPath(item) : visibleRect()));
  morphToRatioCenterItemAnimationDurationCompletion(ratio, item, animated ? 0.3 : 0, completion);
}
void QWCollectionViewMorphableLayout::morphToRatioCenterItemAnimationDurationCompletion(double wanted, const IndexPath&,
                                                                                        double duration,
                                                                                        const Completion& completion) {
  KeepAlive alive(this);
  auto ratio = clampRatio(wanted);
  if (completion) completions_.push_back(completion);
  setViewOfInterest(indexPathForViewOfInterest());
  pinch_.givenUpAt.reset();
  if (!isMorphing()) {
    setIsMorphing(true);
    setStartMorphRatioForDelegate(morphRatio_);
    setEndMorphRatioForDelegate(ratio);
    if (auto told = delegate()) told->morphableLayoutWillMorphFormRatioToRatio(this, morphRatio_, ratio);
  }
  ratio == morphRatio_ ? stopAnimation() : stopMovement();  // it may be on its way to a page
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
// Neither the ratio nor the content moves on by itself, not even back from beyond an edge.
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
  if (auto told = delegate())
    told->morphableLayoutDidMorphFormRatioToRatio(this, startMorphRatioForDelegate(), endMorphRatioForDelegate());
  runCompletions();
}
void QWCollectionViewMorphableLayout::runCompletions() {
  for (auto& completion : std::exchange(completions_, {})) completion();
}

// ---- two fingers

void QWCollectionViewMorphableLayout::setupPinchGesture() {
  auto view = collectionView();
  if (!view) return;
  auto fingers = pinchGestureRecognizer();
  if (!fingers) {
    auto follow = [weak = Weak<QWCollectionViewMorphableLayout>(this)](auto& recognizer) {
      if (auto self = weak.get()) self->handlePinch(as<UIPinchGestureRecognizer>(recognizer));
    };
    fingers = gestureRecognizerWithBlock<UIPinchGestureRecognizer>(
        follow, [](auto& recognizer) { return recognizer->numberOfTouches() == 2; });
    setPinchGestureRecognizer(fingers);
  }
  view->addGestureRecognizer(fingers);
  view->panGestureRecognizer()->requireGestureRecognizerToFail(fingers);
  view->panGestureRecognizer()->setMaximumNumberOfTouches(1);
}
void QWCollectionViewMorphableLayout::removePinchRecognizer() {
  auto fingers = pinchGestureRecognizer();
  if (auto view = fingers ? fingers->view() : nullptr) view->removeGestureRecognizer(fingers);
}
bool QWCollectionViewMorphableLayout::isPinched() const {
  auto fingers = pinchGestureRecognizer();
  auto state = fingers ? fingers->state() : UIGestureRecognizerStatePossible;
  return state == UIGestureRecognizerStateBegan || state == UIGestureRecognizerStateChanged;
}

void QWCollectionViewMorphableLayout::handlePinch(const Ref<UIPinchGestureRecognizer>& fingers) {
  KeepAlive alive(this);
  auto state = fingers->state();
  if (state == UIGestureRecognizerStateEnded || state == UIGestureRecognizerStateCancelled)
    return endPinch(fingers->velocity());
  auto view = collectionView();
  if (!view || fingers->numberOfTouches() != 2) return;
  auto one = fingers->locationOfTouchInView(0, view), other = fingers->locationOfTouchInView(1, view);
  auto spread = std::hypot(one.x - other.x, one.y - other.y) / pinchMaximumDistance();
  if (state == UIGestureRecognizerStateBegan) beginPinch(spread, {(one.x + other.x) / 2, (one.y + other.y) / 2});
  if (state == UIGestureRecognizerStateChanged) updatePinch(spread, fingers->velocity());
}
void QWCollectionViewMorphableLayout::beginPinch(double spread, CGPoint middle) {
  stopMovement();
  startTransitionUsingCentralPoint(middle);
  pinch_.isFirstChange = true;
  pinch_.startSpread = spread;
  pinch_.startRatio = morphRatio_;
  pinch_.givenUpAt.reset();
  pinch_.base = std::clamp(std::floor(morphRatio_), 0.0, std::max(0.0, double(lastLayoutIndex()) - 1));
  pinch_.item = centralIndexPath_;
  setViewOfInterest(pinch_.item);
}

// The first movement from a whole ratio chooses the neighbour. The gesture leads no further than that.
void QWCollectionViewMorphableLayout::updatePinch(double spread, double velocity) {
  auto start = pinch_.startRatio, last = double(lastLayoutIndex());
  if (last < 1) return;
  if (pinch_.isFirstChange)
    pinch_.base = std::clamp(std::floor(start) - (isWholeRatio(start) && spread < pinch_.startSpread), 0.0, last - 1);
  auto ratio = std::clamp(start + spread - pinch_.startSpread, pinch_.base, pinch_.base + 1);
  auto target = std::clamp(std::floor(ratio) + (velocity >= 0), 0.0, last);
  setStartMorphRatioForDelegate(start);
  setEndMorphRatioForDelegate(target);
  setIsMorphing(ratio != start);
  notifyTargetChange(target);
  pinch_.lastTarget = target;
  setMorphRatio(ratio);
}
void QWCollectionViewMorphableLayout::notifyTargetChange(double target) {
  auto told = delegate();
  auto& from = pinch_.reportedStart;
  if (pinch_.isFirstChange) {
    if (pinch_.startRatio == target) return;
    pinch_.isFirstChange = false;
    from = pinch_.startRatio;
  } else if (target == pinch_.lastTarget) {
    return;
  } else {
    if (told) told->morphableLayoutDidMorphFormRatioToRatio(this, from, pinch_.lastTarget);
    from = pinch_.lastTarget;
  }
  if (told) told->morphableLayoutWillMorphFormRatioToRatio(this, from, target);
}

void QWCollectionViewMorphableLayout::endPinch(double velocity) {
  constexpr double flick = 2, secondsALayout = 0.25;
  if (pinch_.startRatio == morphRatio_ && isWholeRatio(morphRatio_)) {
    setIsMorphing(false);
    pinch_.givenUpAt = visibleRect().origin;
    bool wasTold = !pinch_.isFirstChange;
    if (auto told = wasTold ? delegate() : nullptr)
      told->morphableLayoutDidMorphFormRatioToRatio(this, pinch_.reportedStart, morphRatio_);
    return runCompletions();
  }
  auto low = std::floor(morphRatio_), part = morphRatio_ - low;
  bool up = std::abs(velocity) > flick ? velocity > 0 : part > 0.5;
  auto target = std::clamp(low + up, pinch_.base, pinch_.base + 1);
  setStartMorphRatioForDelegate(low);
  setEndMorphRatioForDelegate(target);
  morphToRatioCenterItemAnimationDurationCompletion(target, pinch_.item,
                                                    std::abs(morphRatio_ - target) * secondsALayout, nullptr);
  setViewOfInterest(nullptr);
}

static void followNoRatio(UICollectionViewCell&, const Ref<QWCollectionViewMorphableLayout>&, double) {}
[[maybe_unused]] static const bool extended =
    UICollectionViewCell::theClass().extend({morphableLayoutDidUpdateRatio.by<followNoRatio>()});
