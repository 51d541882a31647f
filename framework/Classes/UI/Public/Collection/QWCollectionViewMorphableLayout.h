// Several layouts, and all that lies between them: at a ratio of 0 the items lie as in the first one, at 1 as in the
// second, at 1.5 halfway from there to the third. One item keeps its place in the view on the way.
//
//   auto layout = QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(arrayOf(few, many));
//   layout->morphToRatioCenterItemAnimatedCompletion(1, nullptr, true, nullptr);
//
// Two fingers on the collection view move the ratio as well.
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
  virtual void morphableLayoutIsMorphingWithRatioVelocity(Morph, double ratio, double velocity) = 0;  // since the last
  virtual void morphableLayoutDidMorphFormRatioToRatio(Morph, double from, double to) = 0;

 protected:
  ~QWCollectionViewMorphableLayoutDelegate() = default;
};

// What cells in sight hear of each new ratio. Classes that follow it extend themselves with an answer.
inline constexpr Open<void(UICollectionViewCell&, const Ref<QWCollectionViewMorphableLayout>&, double ratio)>
    morphableLayoutDidUpdateRatio{"morphableLayout:didUpdateRatio:"};

class QWCollectionViewMorphableLayout : public QWCollectionViewLayout {
  OBJECT(QWCollectionViewMorphableLayout, QWCollectionViewLayout)
  using Morph = const Ref<QWCollectionViewMorphableLayout>&;
  using DidReachLayoutBlock = std::function<void(Morph, const Ref<QWCollectionViewLayout>&, const IndexPath& interest)>;
  using IsMorphingLayoutBlock = std::function<void(Morph, bool isMorphing, const IndexPath& interest)>;
  using Completion = std::function<void()>;

  static Ref<QWCollectionViewMorphableLayout> morphableLayoutWithLayouts(const Array& layouts);  // two or more
  QWCollectionViewMorphableLayout() { pinchMaximumDistance_ = 300; }
  void dealloc() override;

  PROPERTY(Array, layouts, setLayouts)
  PROPERTY(Weak<QWCollectionViewMorphableLayoutDelegate>, delegate, setDelegate)
  ACCESSORS(double, morphRatio, setMorphRatio)
  PROPERTY(DidReachLayoutBlock, didReachLayoutBlock, setDidReachLayoutBlock)        // a whole ratio
  PROPERTY(IsMorphingLayoutBlock, isMorphingLayoutBlock, setIsMorphingLayoutBlock)  // it leaves or reaches one
  int64_t currentLayoutIndex() const;
  Ref<QWCollectionViewLayout> currentLayout() const { return layoutAtIndex(currentLayoutIndex()); }

  // ---- morphing. The completion runs when the ratio has come to rest.

  void morphToRatioCenterItemAnimatedCompletion(double ratio, const IndexPath& item, bool animated,
                                                const Completion& completion);
  // The anchor has been set before.
  void morphToRatioCenterItemAnimationDurationCompletion(double ratio, const IndexPath& item, double duration,
                                                         const Completion& completion);
  void startTransitionUsingCentralPoint(CGPoint point);  // what lies there keeps its place
  CGPoint contentOffsetForMorphRatio(double ratio) const;
  PROPERTY(bool, isMorphing, setIsMorphing)
  PROPERTY(IndexPath, viewOfInterest, setViewOfInterest)  // while it morphs
  PROPERTY(double, startMorphRatioForDelegate, setStartMorphRatioForDelegate)
  PROPERTY(double, endMorphRatioForDelegate, setEndMorphRatioForDelegate)
  PROPERTY(bool, toggleSlowAnimations, setToggleSlowAnimations)  // ten times slower, to look at them

  // ---- two fingers

  PROPERTY(double, pinchMaximumDistance, setPinchMaximumDistance)  // that they spread from one layout to the next
  PROPERTY(Ref<UIPinchGestureRecognizer>, pinchGestureRecognizer, setPinchGestureRecognizer)
  void setupPinchGesture();

  // ---- the layout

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
  struct LayoutPair {  // of neighbouring layouts, and how far it is from the first to the second
    int64_t low, high;
    double part;
  };
  struct Pinch {
    double startRatio = 0, base = 0, startSpread = 0, reportedStart = 0, lastTarget = 0;
    IndexPath item;
    std::optional<CGPoint> givenUpAt;
    bool isFirstChange = true;
  };
  static bool isWholeRatio(double ratio);
  int64_t lastLayoutIndex() const;
  Ref<QWCollectionViewLayout> layoutAtIndex(int64_t index) const;
  LayoutPair pairForRatio(double ratio) const;
  LayoutPair pairForAttributes() const;
  bool interpolateItem(const LayoutPair& pair, const IndexPath& path, CGRect& frame, int64_t& zIndex) const;
  double clampRatio(double ratio) const;

  CGPoint clampOffset(CGSize content, CGPoint offset) const;
  CGPoint offsetInLayout(int64_t index) const;
  void anchor(CGPoint point);
  void anchorToVisibleCenter();
  void notifyRatioChange(double former);
  void stopMovement();
  void stopAnimation();
  void finishMorph();
  void runCompletions();
  IndexPath pathAfterUpdate(const IndexPath& path) const;

  void removePinchRecognizer();
  void handlePinch(const Ref<UIPinchGestureRecognizer>& fingers);
  void beginPinch(double spread, CGPoint middle);
  void updatePinch(double spread, double velocity);
  void notifyTargetChange(double target);
  void endPinch(double velocity);
  bool isPinched() const;

  double morphRatio_ = 0, previousMorphRatio_ = 0, startMorphRatio_ = 0;
  CGPoint startMorphContentOffset_;
  IndexPath centralIndexPath_;
  Ref<QWAnimationManager> animationManager_;
  std::vector<Completion> completions_;
  Pinch pinch_;
  Ref<NSMutableArray> deleteIndexPaths_, insertIndexPaths_;  // during an update
};
