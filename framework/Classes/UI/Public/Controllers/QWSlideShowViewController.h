// Shows pictures one at a time in full-screen size. The title says which picture it is ("2 of 9"), and the toolbar has
// arrows. The bars fade out after a few seconds, and a tap shows them again.
//
//   auto show = slideShowControllerWithImagePaths(stills, 2);
//   navigation->pushViewControllerAnimated(show, true);
#pragma once
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"

class QWSlideShowViewController : public QWTableCollectionViewController {
  OBJECT(QWSlideShowViewController, QWTableCollectionViewController)
  // `collection` contains URLs. To show other objects, pass a factory that creates cells for them.
  void init(const Ref<QWCollection>& collection, int64_t start = 0);
  void init(const Ref<QWCollection>& collection, const Ref<QWCollectionCellControllerFactory>& factory, int64_t start);
  void init(const Array& imageURLs, int64_t start);
  void postInit() override;
  void dealloc() override;

  PROPERTY(bool, controlsAreDisplayed, setControlsAreDisplayed)
  PROPERTY(bool, shouldHideControls, setShouldHideControls)  // fades out the bars, and lets a tap toggle them
  PROPERTY(bool, overrideTitleToDisplayCurrentPage, setOverrideTitleToDisplayCurrentPage)

  static Ref<QWCollectionCellControllerFactoryItem> defaultItemForURL();
  void updateTitle();
  void showControls();
  void hideControls();
  void nextImage(const Object& sender);
  void previousImage(const Object& sender);
  OPERATION("showControls", showControls)
  OPERATION("hideControls", hideControls)
  OPERATION("nextImage:", nextImage)
  OPERATION("previousImage:", previousImage)

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  IndexPath tableViewWillSelectRowAtIndexPath(TableView table, const IndexPath& path) override;
  void didReload() override;
  void didEndUpdates() override;

 private:
  int64_t pictureCount() const { return int64_t(numberOfObjectsForSection(0)); }
  void updateToolbarAndTitle();
  void scrollToPicture(int64_t page);
  void hideControlsAfterDelay(double seconds);
  void fadeBarsToAlpha(CGFloat alpha);
  String titleBindingContext() const;
};

// The URLs of pictures that are given as URLs or file paths. Invalid paths are left out, and `start` is adjusted so
// that it still refers to the same picture.
struct QWSlideShowPictures {
  Array urls;
  int64_t start;
  static QWSlideShowPictures withPaths(const Array& paths, int64_t start);
};
template <std::derived_from<QWSlideShowViewController> T = QWSlideShowViewController>
Ref<T> slideShowControllerWithImagePaths(const Array& paths, int64_t start = 0) {
  auto pictures = QWSlideShowPictures::withPaths(paths, start);
  return make<T>(pictures.urls, pictures.start);
}
