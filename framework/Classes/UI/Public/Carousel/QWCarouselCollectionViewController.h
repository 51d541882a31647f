// Shows a list as a carousel: each item is a page, as large as its cell controller says. A page control may go with it,
// each following the other; its owner sets it before the view is loaded.
#pragma once
#include "framework/Classes/UI/Public/Carousel/QWCarouselView.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"

class UIPageControl;

class QWCarouselCollectionViewController : public QWCollectionViewController,
                                           public QWCarouselViewDataSource,
                                           public QWCarouselViewDelegate {
  OBJECT(QWCarouselCollectionViewController, QWCollectionViewController)
  PROPERTY(Ref<QWCarouselView>, carouselView, setCarouselView)  // made with the view, unless that is one itself
  PROPERTY(Ref<UIPageControl>, pageControl, setPageControl)
  void scrollToRowAtIndexPathAnimated(const IndexPath& path, bool animated);

  Ref<UIView> contentView() const override { return carouselView(); }
  Array visibleIndexPaths() const override;
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) override;
  void updateSizeForControllerAtIndexPath(const IndexPath&) override {}  // sizes are read at the next reload
  void didReload() override;
  void didEndUpdates() override { didReload(); }

  void loadView() override;
  void viewDidLoad() override;
  void viewDidUnload() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void dealloc() override;

  using Carousel = const Ref<QWCarouselView>&;
  int64_t numberOfSectionsInCarouselView(Carousel) override { return int64_t(numberOfSections()); }
  int64_t carouselViewNumberOfRowsInSection(Carousel, int64_t section) override;
  Ref<UIView> carouselViewViewForRowAtIndexPath(Carousel carousel, const IndexPath& path) override;
  Ref<UIView> carouselViewViewForHeaderInSection(Carousel carousel, int64_t section) override;  // asked for once
  bool carouselViewHasSizes(Carousel) override { return true; }
  CGSize carouselViewSizeForViewAtIndexPath(Carousel, const IndexPath& path) override;
  void carouselViewViewDidAppearAtIndexPath(Carousel carousel, const IndexPath& path) override;
  void carouselViewViewDidDisappearAtIndexPath(Carousel carousel, const IndexPath& path) override;

  // The page control follows the carousel, and the other way round.
  void updatePageControlPage(const Object& page);
  void scrollToPage(const Object& control);
  OPERATION("updatePageControlPage:", updatePageControlPage)
  OPERATION("scrollToPage:", scrollToPage)

 protected:
  void updateItemViewControllersVisibility(bool appear) override;

 private:
  String pageControlContext() const;
  std::map<int64_t, Ref<UIView>> headerViewsForSections_;
  bool isOnScreen_ = false;  // since the screen has come
};
