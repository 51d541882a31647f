// Shows one item per page, with the current page in the middle. The user swipes sideways to the next page. Each page
// has the width of its item, and a header for the current section can be shown above the pages.
//
// The position is measured in pages: 1.5 is halfway between the second and the third. The layer stores it, so the
// carousel is moved by animating this number: each frame redraws the layer, which moves the views to their new
// positions. Only visible items have a view, which is reused for others.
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
  // Returns the header for a section. By default, the current header stays.
  virtual Ref<UIView> carouselViewViewForHeaderInSection(Carousel carousel, int64_t section);
  virtual bool carouselViewHasSizes(Carousel) { return false; }  // if false, all pages have the default size
  virtual CGSize carouselViewSizeForViewAtIndexPath(Carousel, const IndexPath&) { return {}; }
  virtual void carouselViewViewDidDisappearAtIndexPath(Carousel, const IndexPath&) {}
  virtual void carouselViewViewDidAppearAtIndexPath(Carousel, const IndexPath&) {}
  virtual void carouselViewDidScroll(Carousel) {}

 protected:
  ~QWCarouselViewDelegate() = default;
};

class QWCarouselViewLayer : public CALayer {
  OBJECT(QWCarouselViewLayer, CALayer)
  PROPERTY(double, contentOffset, setContentOffset)  // the position in pages
  bool needsDisplayForKey(Key key) const override;
};

class QWCarouselView : public UIScrollView, public UIGestureRecognizerDelegate {
  OBJECT(QWCarouselView, UIScrollView)
  void init(CGRect frame) override;
  virtual void postInit();
  Class& layerClass() const override { return QWCarouselViewLayer::theClass(); }

  PROPERTY(Weak<QWCarouselViewDataSource>, dataSource, setDataSource)
  // If `delegate` is a QWCarouselViewDelegate, it also receives the carousel's own calls.
  void setDelegate(Ref<UIScrollViewDelegate> delegate) override;
  void setContentInset(UIEdgeInsets inset) override;  // the insets reduce the area in which pages are centred
  void reloadData();

  PROPERTY(int64_t, numberOfPages, setNumberOfPages)  // the number of rows in all sections
  PROPERTY(int64_t, currentPage, setCurrentPage)
  PROPERTY(int64_t, currentSection, setCurrentSection)
  PROPERTY(double, internalContentOffset, setInternalContentOffset)  // the position that is shown now, in pages
  PROPERTY(CGFloat, spacing, setSpacing)                             // between pages
  PROPERTY(int64_t, displayType, setDisplayType)                     // items are only shown if it is 0
  PROPERTY(Ref<UIView>, visibleHeaderView, setVisibleHeaderView)

  // Moves to a position in pages. The inherited overload, which takes an offset in points, does nothing.
  void setContentOffsetAnimated(double position, bool animated);
  void setContentOffsetAnimated(CGPoint, bool) override {}
  void updateOffset(double position);  // moves the views to `position`

  int64_t numberOfSections() const;
  int64_t numberOfItemsInSection(int64_t section) const;
  bool hasItems() const;
  IndexPath indexPathForPage(int64_t page) const;
  int64_t pageForIndexPath(const IndexPath& path) const;

  // Stores a view that has disappeared, so it can be reused for another item. Views without a `reuseIdentifier`
  // property aren't stored.
  void enqueueReusableView(const Ref<UIView>& view);
  Ref<UIView> dequeueReusableViewWithIdentifier(const String& identifier);
  Array visibleIndexPaths() const { return visibleViewsForIndexPaths_->allKeys(); }
  Array visibleViews() const;
  Ref<UIView> viewAtIndexPath(const IndexPath& path) const;

  CGSize defaultSize() const { return {bounds().size.width, 100}; }
  CGSize sizeForPage(int64_t page) const;  // beyond an end, the size of the page at that end
  CGSize sizeForViewAtIndexPath(const IndexPath& path) const { return sizeForPage(pageForIndexPath(path)); }
  // Converts a part of a page, such as 0.5, to points.
  CGFloat convertToViewCoordinateOffset(double page, double amount) const;
  // Converts the movement of a finger from points to pages: returns by how much the position decreases. The movement is
  // measured from the middle of the page nearest to `start`.
  double convertToPageCoordinateTranslation(double start, CGFloat translation) const;
  CGRect rectForRowAtIndexPath(const IndexPath& path) const;
  bool isVisibleAtIndexPath(const IndexPath& path) const;

  void updateViewsAnimated(bool animated);  // if `animated`, new views fade in
  void layoutSubViewAtIndexPath(const Ref<UIView>& view, const IndexPath& path);
  void layoutSubviews() override { updateViewsAnimated(false); }
  void drawLayerInContext(const Ref<CALayer>& layer, const Ref<CGContext>& context) override;

  void handlePanFrom(const Ref<UIPanGestureRecognizer>& pan);
  OPERATION("handlePanFrom:", handlePanFrom)
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  Ref<UIGestureRecognizer> scrollingRecognizer() const override;
  bool scrollByWheel(CGPoint direction) override;

 private:
  Ref<QWCarouselViewLayer> carouselLayer() const { return as<QWCarouselViewLayer>(layer()); }
  int64_t nearestPage(double position) const;
  // Returns true if `page` is beyond the first or last page in this direction. All pages beyond an end have the same
  // width.
  bool isBeyondEnd(int64_t page, int direction) const { return direction < 0 ? page < 0 : page >= numberOfPages(); }
  void updatePageCountAndSizes();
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
  std::vector<CGSize> rowSizes_;  // the size of each page; empty if all have the default size
  MutableDictionary visibleViewsForIndexPaths_ = make<NSMutableDictionary>();
  MutableDictionary reusableViews_ = make<NSMutableDictionary>();
  Ref<UIView> headerViewToRemove_;
  Ref<UIPanGestureRecognizer> panRecognizer_;
  double contentOffsetWhenStartPanning_ = 0;
  // The data source and the delegate may reload the carousel while its views are updated. The reload then happens
  // afterwards.
  bool isUpdating_ = false, needsReload_ = false;
};
