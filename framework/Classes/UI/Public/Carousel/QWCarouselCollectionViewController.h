// Shows a list as a carousel: each item is a page, with the size that its cell controller specifies. A page control
// that is set before the view is loaded shows the current page, and scrolls the carousel when it is tapped.
#pragma once
#include "framework/Classes/UI/Public/Carousel/QWCarouselView.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"

class UIPageControl;

class QWCarouselCollectionViewController : public QWCollectionViewController,
                                           public QWCarouselViewDataSource,
                                           public QWCarouselViewDelegate {
  OBJECT(QWCarouselCollectionViewController, QWCollectionViewController)
  // Created with the controller's view, unless that view is a carousel itself.
  PROPERTY(Ref<QWCarouselView>, carouselView, setCarouselView)
  PROPERTY(Ref<UIPageControl>, pageControl, setPageControl)
  void scrollToRowAtIndexPathAnimated(const IndexPath& path, bool animated);

  Ref<UIView> contentView() const override { return carouselView(); }
  Array visibleIndexPaths() const override;
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) override;
  // Does nothing, because the carousel only reads sizes when it reloads.
  void updateSizeForControllerAtIndexPath(const IndexPath&) override {}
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
  // The header of a section is cached after the first call.
  Ref<UIView> carouselViewViewForHeaderInSection(Carousel carousel, int64_t section) override;
  bool carouselViewHasSizes(Carousel) override { return true; }
  CGSize carouselViewSizeForViewAtIndexPath(Carousel, const IndexPath& path) override;
  void carouselViewViewDidAppearAtIndexPath(Carousel carousel, const IndexPath& path) override;
  void carouselViewViewDidDisappearAtIndexPath(Carousel carousel, const IndexPath& path) override;

  // Synchronize the page control with the carousel.
  void updatePageControlPage(const Object& page);
  void scrollToPage(const Object& control);
  OPERATION("updatePageControlPage:", updatePageControlPage)
  OPERATION("scrollToPage:", scrollToPage)

 protected:
  void updateItemViewControllersVisibility(bool appear) override;

 private:
  String pageControlBindingsContext() const;
  std::map<int64_t, Ref<UIView>> headerViewsForSections_;
  bool isOnScreen_ = false;  // from viewWillAppear to viewWillDisappear
};
