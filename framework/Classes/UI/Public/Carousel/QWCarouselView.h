// Shows one item on each page, the current one in the middle, and turns the pages sideways under a finger. Pages are as
// wide as their items want; a header for the current section may stand above them.
//
// The position is a number of pages, with a fraction on the way. The layer holds it: to move the carousel is to animate
// this one number, and each frame draws the layer anew, which puts the views into their places. Only items in sight
// have a view, which is used again for others.
#pragma once
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class CAPropertyAnimation;
class QWCarouselView;

class QWCarouselViewDataSource {
 public:
  using Carousel = const Ref<QWCarouselView>&;
  virtual int64_t numberOfSectionsInCarouselView(Carousel) { return 0; }
  virtual int64_t carouselViewNumberOfRowsInSection(Carousel, int64_t) { return 0; }
  virtual Ref<UIView> carouselViewViewForRowAtIndexPath(Carousel, const IndexPath&) { return {}; }

 protected:
  ~QWCarouselViewDataSource() = default;
};

class QWCarouselViewDelegate : public UIScrollViewDelegate {
 public:
  using Carousel = const Ref<QWCarouselView>&;
  virtual Ref<UIView> carouselViewViewForHeaderInSection(Carousel carousel, int64_t section);  // the present one
  virtual bool carouselViewHasSizes(Carousel) { return false; }  // otherwise all have the default size
  virtual CGSize carouselViewSizeForViewAtIndexPath(Carousel, const IndexPath&) { return {}; }
  virtual void carouselViewViewDidDisappearAtIndexPath(Carousel, const IndexPath&) {}
  virtual void carouselViewViewDidAppearAtIndexPath(Carousel, const IndexPath&) {}
  virtual void carouselViewDidScroll(Carousel) {}

 protected:
  ~QWCarouselViewDelegate() = default;
};

class QWCarouselViewLayer : public CALayer {
  OBJECT(QWCarouselViewLayer, CALayer)
  PROPERTY(double, contentOffset, setContentOffset)  // in pages
  bool needsDisplayForKey(Key key) const override;
};

class QWCarouselView : public UIScrollView, public UIGestureRecognizerDelegate {
  OBJECT(QWCarouselView, UIScrollView)
  void init(CGRect frame) override;
  virtual void postInit();
  Class& layerClass() const override { return QWCarouselViewLayer::theClass(); }

  PROPERTY(Weak<QWCarouselViewDataSource>, dataSource, setDataSource)
  void setDelegate(Ref<UIScrollViewDelegate> delegate) override;  // a QWCarouselViewDelegate is told of the pages
  void setContentInset(UIEdgeInsets inset) override;  // what bars cover: pages stand in the middle of the rest
  void reloadData();

  PROPERTY(int64_t, numberOfPages, setNumberOfPages)  // the rows of all sections
  PROPERTY(int64_t, currentPage, setCurrentPage)
  PROPERTY(int64_t, currentSection, setCurrentSection)
  PROPERTY(double, internalContentOffset, setInternalContentOffset)  // the position that shows, in pages
  PROPERTY(CGFloat, spacing, setSpacing)                             // between pages
  PROPERTY(int64_t, displayType, setDisplayType)                     // 0 is the only one that shows items
  PROPERTY(Ref<UIView>, visibleHeaderView, setVisibleHeaderView)

  // The carousel has no offset in points: what moves one on the way to something else leaves it alone.
  void setContentOffsetAnimated(double position, bool animated);
  void setContentOffsetAnimated(CGPoint, bool) override {}
  void updateOffset(double position);  // shows it

  int64_t numberOfSections() const;
  int64_t numberOfItemsInSection(int64_t section) const;
  bool hasItems() const;
  IndexPath indexPathForPage(int64_t page) const;
  int64_t pageForIndexPath(const IndexPath& path) const;

  // A view that answers a reuseIdentifier waits for the next item of its kind.
  void enqueueReusableView(const Ref<UIView>& view);
  Ref<UIView> dequeueReusableViewWithIdentifier(const String& identifier);
  Array visibleIndexPaths() const { return visibleViewsForIndexPaths_->allKeys(); }
  Array visibleViews() const;
  Ref<UIView> viewAtIndexPath(const IndexPath& path) const;

  CGSize defaultSize() const { return {bounds().size.width, 100}; }
  CGSize sizeForPage(int64_t page) const;  // beyond the ends: that of the last one there
  CGSize sizeForViewAtIndexPath(const IndexPath& path) const { return sizeForPage(pageForIndexPath(path)); }
  CGFloat convertToViewCoordinateOffset(double page, double amount) const;  // a part of a page in points
  // How many pages a finger turns back that has moved so far, from the middle of the page nearest to the start.
  double convertToPageCoordinateTranslation(double start, CGFloat translation) const;
  CGRect rectForRowAtIndexPath(const IndexPath& path) const;
  bool isVisibleAtIndexPath(const IndexPath& path) const;

  void updateViewsAnimated(bool animated);  // new ones fade in
  void layoutSubViewAtIndexPath(const Ref<UIView>& view, const IndexPath& path);
  void layoutSubviews() override { updateViewsAnimated(false); }
  void drawLayerInContext(const Ref<CALayer>& layer, const Ref<CGContext>& context) override;

  void handlePanFrom(const Ref<UIPanGestureRecognizer>& pan);
  OPERATION("handlePanFrom:", handlePanFrom)
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  Ref<UIGestureRecognizer> scrollingRecognizer() const override;
  bool turnWheel(CGPoint way) override;

 private:
  Ref<QWCarouselViewLayer> carouselLayer() const { return as<QWCarouselViewLayer>(layer()); }
  int64_t nearestPage(double position) const;
  // The end on that side: from there on, all are as wide.
  bool isBeyond(int64_t page, int way) const { return way < 0 ? page < 0 : page >= numberOfPages(); }
  void readPageSizes();
  void clampOffsetToPages();
  void updateCurrentPage(int64_t page);
  void updateHeader();
  void startOffsetAnimation(const Ref<CAPropertyAnimation>& animation, double target);
  void finishPan(double velocity);

  std::vector<IndexPath> findVisibleIndexPaths() const;
  void layOutHeader();
  void removeViewAtIndexPath(const IndexPath& path);
  void addViewAtIndexPath(const IndexPath& path, bool animated);

  Weak<QWCarouselViewDelegate> carouselDelegate_;
  std::vector<CGSize> rowSizes_;  // of each page; none: all have the default size
  MutableDictionary visibleViewsForIndexPaths_ = make<NSMutableDictionary>();
  MutableDictionary reusableViews_ = make<NSMutableDictionary>();
  Ref<UIView> headerViewToRemove_;
  Ref<UIPanGestureRecognizer> panRecognizer_;
  double contentOffsetWhenStartPanning_ = 0;
  // Whoever gives or hears of a view may change the pages: they are read again when all views are there.
  bool isUpdating_ = false, needsReload_ = false;
};
