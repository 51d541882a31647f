// Morphs between several layouts. At a ratio of 0 the items are arranged as in the first layout, at 1 as in the second,
// and at 1.5 halfway between the second and the third. One item, the anchor, stays visible while the ratio changes.
//
//   auto layout = QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(arrayOf(few, many));
//   layout->morphToRatioCenterItemAnimatedCompletion(1, nullptr, true, nullptr);
//
// Pinching the collection view with two fingers also changes the ratio.
#pragma once
#include <optional>

#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayout.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UICollectionViewCell.h"

class QWAnimationManager;
class QWCollectionViewMorphableLayout;
class UIPinchGestureRecognizer;

class QWCollectionViewMorphableLayoutDelegate {
 public:
  using Morph = const Ref<QWCollectionViewMorphableLayout>&;
  virtual void morphableLayoutWillMorphFormRatioToRatio(Morph, double from, double to) = 0;
  // `velocity` is the difference between `ratio` and the previous ratio.
  virtual void morphableLayoutIsMorphingWithRatioVelocity(Morph, double ratio, double velocity) = 0;
  virtual void morphableLayoutDidMorphFormRatioToRatio(Morph, double from, double to) = 0;

 protected:
  ~QWCollectionViewMorphableLayoutDelegate() = default;
};

// Called for each visible cell when the ratio has changed. The default does nothing. Cell classes can extend themselves
// with another implementation.
inline constexpr Open<void(UICollectionViewCell&, const Ref<QWCollectionViewMorphableLayout>&, double ratio)>
    morphableLayoutDidUpdateRatio{"morphableLayout:didUpdateRatio:"};

class QWCollectionViewMorphableLayout : public QWCollectionViewLayout {
  OBJECT(QWCollectionViewMorphableLayout, QWCollectionViewLayout)
  using Morph = const Ref<QWCollectionViewMorphableLayout>&;
  using DidReachLayoutBlock = std::function<void(Morph, const Ref<QWCollectionViewLayout>&, const IndexPath& interest)>;
  using IsMorphingLayoutBlock = std::function<void(Morph, bool isMorphing, const IndexPath& interest)>;
  using Completion = std::function<void()>;

  // `layouts` contains at least two layouts.
  static Ref<QWCollectionViewMorphableLayout> morphableLayoutWithLayouts(const Array& layouts);
  QWCollectionViewMorphableLayout() { pinchMaximumDistance_ = 300; }
  void dealloc() override;

  PROPERTY(Array, layouts, setLayouts)
  PROPERTY(Weak<QWCollectionViewMorphableLayoutDelegate>, delegate, setDelegate)
  ACCESSORS(double, morphRatio, setMorphRatio)
  // Called when the ratio reaches a whole number.
  PROPERTY(DidReachLayoutBlock, didReachLayoutBlock, setDidReachLayoutBlock)
  // Called when a transition between two layouts starts or ends: the ratio changes from a whole number to a fraction,
  // or back.
  PROPERTY(IsMorphingLayoutBlock, isMorphingLayoutBlock, setIsMorphingLayoutBlock)
  int64_t currentLayoutIndex() const;
  Ref<QWCollectionViewLayout> currentLayout() const { return layoutAtIndex(currentLayoutIndex()); }

  // ---- morphing. `completion` runs when the ratio stops changing, even if a later call or a pinch has changed the
  // target.

  void morphToRatioCenterItemAnimatedCompletion(double ratio, const IndexPath& item, bool animated,
                                                const Completion& completion);
  // Call `startTransitionUsingCentralPoint` before, because it chooses the anchor.
  void morphToRatioCenterItemAnimationDurationCompletion(double ratio, const IndexPath& item, double duration,
                                                         const Completion& completion);
  void startTransitionUsingCentralPoint(CGPoint point);  // chooses the item nearest to `point` as the anchor
  CGPoint contentOffsetForMorphRatio(double ratio) const;
  PROPERTY(bool, isMorphing, setIsMorphing)
  // Fixes the item of interest, for example during a pinch. If null, the item depends on the selection and the scroll
  // position.
  PROPERTY(IndexPath, viewOfInterest, setViewOfInterest)
  PROPERTY(double, startMorphRatioForDelegate, setStartMorphRatioForDelegate)
  PROPERTY(double, endMorphRatioForDelegate, setEndMorphRatioForDelegate)
  PROPERTY(bool, toggleSlowAnimations, setToggleSlowAnimations)  // ten times slower, to examine them

  // ---- pinching

  // How far the fingers must move apart, in points, to get from one layout to the next.
  PROPERTY(double, pinchMaximumDistance, setPinchMaximumDistance)
  PROPERTY(Ref<UIPinchGestureRecognizer>, pinchGestureRecognizer, setPinchGestureRecognizer)
  void setupPinchGesture();

  // ---- the layout's own functions

  void setCollectionView(const Ref<UICollectionView>& view) override;
  void prepareLayout() override;
  CGRect frameForViewAtIndexPath(const IndexPath& path) const override;
  CGSize collectionViewContentSize() const override;
  LayoutAttributes layoutAttributesForItemAtIndexPath(const IndexPath& path) override;
  Array layoutAttributesForElementsInRect(CGRect rect) override;
  IndexPath indexPathForViewOfInterest() const override;
  CGPoint contentOffsetForViewAtIndexPath(const IndexPath& path) const override;
  CGPoint targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed, CGPoint velocity) override;
  CGPoint targetContentOffsetForProposedContentOffset(CGPoint proposed) override;

  void prepareForCollectionViewUpdates(const Array& items) override;
  void finalizeCollectionViewUpdates() override;
  LayoutAttributes initialLayoutAttributesForAppearingItemAtIndexPath(const IndexPath& path) override;
  LayoutAttributes finalLayoutAttributesForDisappearingItemAtIndexPath(const IndexPath& path) override;

 private:
  struct LayoutPair {  // two neighbouring layouts; `fraction` is the position of the ratio between them, from 0 to 1
    int64_t low, high;
    double fraction;
  };
  struct Pinch {
    double startRatio = 0, lowestRatio = 0, startSpread = 0, reportedStart = 0, reportedTarget = 0;
    IndexPath item;
    std::optional<CGPoint> offsetAfterUnchangedPinch;
    bool isFirstChange = true;
  };
  static bool isIntegerRatio(double ratio);
  int64_t indexOfLastLayout() const;
  Ref<QWCollectionViewLayout> layoutAtIndex(int64_t index) const;
  LayoutPair layoutPairForRatio(double ratio) const;
  LayoutPair layoutPairForAttributes() const;
  bool interpolateItem(const LayoutPair& pair, const IndexPath& path, CGRect& frame, int64_t& zIndex) const;
  double clampRatio(double ratio) const;

  CGPoint clampOffset(CGSize contentSize, CGPoint offset) const;
  CGPoint offsetOfAnchorInLayout(int64_t index) const;
  void anchorItemAtViewCenter();
  void notifyRatioChange(double previousRatio);
  void stopMovement();
  void stopAnimation();
  void finishMorph();
  void runCompletions();

  void removePinchRecognizer();
  void handlePinch(const Ref<UIPinchGestureRecognizer>& recognizer);
  void beginPinch(double spread, CGPoint middle);
  void updatePinch(double spread, double velocity);
  void notifyTargetChange(double target);
  void endPinch(double velocity);
  bool isPinchInProgress() const;

  double morphRatio_ = 0, previousMorphRatio_ = 0, startMorphRatio_ = 0;
  CGPoint startMorphContentOffset_;
  IndexPath centralIndexPath_;
  Ref<QWAnimationManager> animationManager_;
  std::vector<Completion> completions_;
  Pinch pinch_;
  Ref<NSMutableArray> deleteIndexPaths_, insertIndexPaths_;  // set while the collection view inserts or deletes items
};
