/*
 * Loads pictures from files and from test routes into image views and checks which parts are
 * shown, what the delegate hears and when requests start or end. The fixture serves one generated
 * PNG under several paths, and a listener turns each result into a word that the tests compare
 * after advancing the clock. The request manager is shared between tests, so the fixture cancels
 * what is left over. The last test puts such views into reused table cells and checks that fast
 * scrolling keeps requests and images bounded.
 */
#include <set>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Network/QWWebRequestManager.h"
#include "framework/Classes/UI/Public/Views/QWImageView.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "tests/Finger.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/Web.h"

namespace {

// Nothing is drawn, as only a valid image is needed: 4 by 4 pixels, opaque, at scale 1. The
// context has to be ended after the image has been taken, because contexts form a stack.
Ref<UIImage> plainImage() {
  UIGraphicsBeginImageContextWithOptions({4, 4}, true, 1);
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return image;
}

// Collects the results as words in the order of their arrival, so that comparing one string checks
// their kind, number and order.
class PictureListener : public NSObject, public QWImageViewDelegate {
  OBJECT(PictureListener, NSObject)
  void imageViewDidLoadImageCached(const Ref<QWImageView>&, const Ref<UIImage>&, bool cached) override {
    events += cached ? "cached " : "loaded ";
  }
  void imageViewDidFailLoadWithError(const Ref<QWImageView>& view, const Ref<NSError>&) override {
    events += "failed ";
    // This calls back into the view while it is still reporting the failure, so the view must cope
    // with a new address at that moment.
    if (nextURL) view->setImageURL(nextURL);
  }
  std::string events;
  Ref<NSURL> nextURL;  // the address to load after a failure
};
IMPLEMENT(PictureListener)

class ImageViews : public testing::Test, protected WebServer, protected Screen {
 protected:
  ImageViews() {
    for (auto path : {"/a", "/b"}) servePicture(path);
    // Requests to this path stay pending, which holds a view in its loading state.
    routes["/slow"] = [](auto& e) { e.stall(); };
    window->addSubview(view);
    view->setDelegate(listener);
  }
  ~ImageViews() override {
    // Runs while the view and the listener still exist, since members are destroyed after this
    // body. A stalled request would otherwise stay in the shared manager for the next test.
    QWWebRequestManager::sharedManager()->cancelAllRequests();
    clock.step();
  }
  void servePicture(const std::string& path) {
    // The handler gets its own copy of the picture and so doesn't depend on the fixture.
    routes[path] = [picture = picture](auto& e) { e.answer(200, picture, "Content-Type: image/png\r\n"); };
  }
  // Looks only at the direct parent, not at alpha, so a part that is just being faded counts as
  // visible.
  bool isVisible(const Ref<UIView>& part) { return part && part->superview() == view; }
  // Clears the old events first, so that the wait can only end with a new one. A failure ends it
  // as well and gives true, so callers that care must look at the events.
  bool load(const std::string& path) {
    listener->events.clear();
    view->setImageURL(at(path));
    return clock.await([&] { return !listener->events.empty(); });
  }

  const std::string picture = UIImagePNGRepresentation(plainImage())->string();
  Ref<PictureListener> listener = make<PictureListener>();
  Ref<QWImageView> view = make<QWImageView>(CGRectMake(20, 20, 100, 60));
};

TEST_F(ImageViews, ShowFilesImmediately) {
  Folder folder;
  view->setSpinnerStyle(QWImageViewSpinnerStyleGray);
  view->setDefaultImage(plainImage());
  EXPECT_TRUE(isVisible(view->defaultImageView()));
  view->setImageURL(NSURL::fileURLWithPath(folder.write("a.png", picture)));
  // No clock step comes before this check: a file has to be shown and reported, as cached, before
  // the setter returns.
  EXPECT_EQ(listener->events, "cached ");
  EXPECT_TRUE(view->image() && isVisible(view->imageView()));
  EXPECT_FALSE(isVisible(view->defaultImageView()) || isVisible(view->activityIndicator()));
  view->setImageURL(nullptr);
  EXPECT_TRUE(!view->image() && isVisible(view->defaultImageView()));
}

TEST_F(ImageViews, FadeInLoadedImages) {
  view->setSpinnerStyle(QWImageViewSpinnerStyleWhite);
  view->setDefaultImage(plainImage());
  view->setImageURL(at("/a"));
  EXPECT_FALSE(isVisible(view->imageView()));
  view->setSpinnerStyle(QWImageViewSpinnerStyleGray);
  view->setDefaultImage(plainImage());
  // The last subview is the frontmost one.
  EXPECT_EQ(view->subviews()->lastObject(), view->activityIndicator())
      << "another default image doesn't hide the spinner";
  ASSERT_TRUE(clock.await([&] { return bool(view->image()); }));
  EXPECT_EQ(listener->events, "loaded ");
  // The image, the default image and the spinner coexist during the fade. They are all there 0.3
  // seconds after loading, and only the image is left after 0.5.
  clock.step(0.3);
  EXPECT_TRUE(isVisible(view->imageView()) && isVisible(view->defaultImageView()) &&
              isVisible(view->activityIndicator()));
  clock.step(0.2);
  EXPECT_EQ(view->subviews()->count(), 1u) << "the default image can be tapped and the spinner are removed";
  EXPECT_EQ(view->imageView()->alpha(), 1);

  load("/b");
  clock.step(0.2);
  view->setImageURL(at("/slow"));  // the end of the previous fade must not remove the new image
  // The fade begun for the previous image takes less than 0.5 seconds, so its end falls into this
  // step. The default image was partly faded by then and has to be opaque again.
  clock.step(1);
  EXPECT_TRUE(isVisible(view->defaultImageView()) && isVisible(view->activityIndicator()));
  EXPECT_EQ(view->defaultImageView()->alpha(), 1);

  view->removeFromSuperview();
  // No clock step follows, so the image must already have replaced the default image when the
  // delegate is told.
  load("/a");
  EXPECT_TRUE(isVisible(view->imageView()) && !isVisible(view->defaultImageView()))
      << "an image isn't faded in outside of a window";
}

TEST_F(ImageViews, RetryOnlyWhenReloaded) {
  Log log;
  view->setDefaultImage(plainImage());
  EXPECT_TRUE(load("/none"));
  EXPECT_EQ(listener->events, "failed ");
  EXPECT_TRUE(isVisible(view->defaultImageView()));
  EXPECT_TRUE(log.has("Could not fetch image with URL") && log.has("/none"));
  view->setImageURL(at("/none"));
  // Setting the address that has just failed starts no request; only a reload does.
  EXPECT_FALSE(view->imageLoader());
  view->reload();
  EXPECT_TRUE(view->imageLoader());
  listener->nextURL = at("/a");  // loads another image while the failure is being reported
  EXPECT_TRUE(clock.await([&] { return bool(view->image()); }));
  // The first failure comes from the initial load and the second from the reload. The listener
  // answers the second with the other address, which then loads.
  EXPECT_EQ(listener->events, "failed failed loaded ");
}

TEST_F(ImageViews, CanBeTapped) {
  int taps = 0;
  view->setDefaultImage(plainImage());
  view->setInteractive(true);
  // The default image is set before and after the view becomes interactive, so the new one has to
  // be tappable too.
  view->setDefaultImage(plainImage());
  {
    QWBindingsContext context(view);
    bindEventWithBlock(view, UIControlEventTouchDown, [&] { ++taps; });
  }
  finger.tap({50, 50});
  EXPECT_EQ(taps, 1) << "the default image can be tapped";
  load("/a");
  clock.step(1);
  // An interactive view shows its image as the background of a button, which must therefore follow
  // the content mode and the frame.
  EXPECT_EQ(view->button()->backgroundImageForState(UIControlStateNormal), view->image());
  view->setImageViewContentMode(UIViewContentModeScaleAspectFill);
  view->setFrame(CGRectMake(20, 20, 200, 120));
  EXPECT_EQ(view->button()->contentMode(), UIViewContentModeScaleAspectFill);
  // The new frame reaches to (220, 140), the old one ended at (120, 80), so this point is hit only
  // if the button has grown as well.
  finger.tap({210, 130});
  EXPECT_EQ(taps, 2) << "the complete resized image can be tapped";
  view->setInteractive(false);
  finger.tap({70, 50});
  EXPECT_EQ(taps, 2);
}

// ---- a long list

class FilmList : public NSObject, public UITableViewDataSource, public QWImageViewDelegate {
  OBJECT(FilmList, NSObject)
  int64_t tableViewNumberOfRowsInSection(TableView, int64_t) override { return int64_t(films.size()); }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override {
    // A reused cell keeps its image view, which is found by its tag. Giving it another address
    // must end the request of the row it showed before.
    auto cell = table->dequeueReusableCellWithIdentifier("film");
    if (!cell) {
      cell = make<UITableViewCell>(UITableViewCellStyleDefault, "film");
      auto still = make<QWImageView>(CGRectMake(0, 0, 80, 44));
      still->setTag(1);
      still->setDelegate(this);
      cell->contentView()->addSubview(still);
    }
    as<QWImageView>(cell->viewWithTag(1))->setImageURL(films[size_t(path->row())]);
    return cell;
  }
  void imageViewDidLoadImageCached(const Ref<QWImageView>&, const Ref<UIImage>& image, bool) override {
    images.emplace_back(image);
  }
  size_t imagesInMemory() const {
    return size_t(std::count_if(images.begin(), images.end(), [](auto& image) { return bool(image.get()); }));
  }
  std::vector<Ref<NSURL>> films;
  // Weak entries don't keep the images alive, so counting the ones that are still set tells how
  // many are held elsewhere.
  std::vector<Weak<UIImage>> images;
};
IMPLEMENT(FilmList)

TEST_F(ImageViews, LoadOnlyTheVisibleImagesOfALongList) {
  auto list = make<FilmList>();
  for (int i = 0; i < 1000; ++i) {
    auto path = "/film" + std::to_string(i);
    servePicture(path);
    list->films.push_back(at(path));
  }
  auto table = make<UITableView>(window->bounds(), UITableViewStylePlain);
  table->setDataSource(list);
  window->addSubview(table);
  auto manager = QWWebRequestManager::sharedManager();
  // The division gives 10, so the limit is 13. A height of 480 touches at most 12 rows of 44,
  // which leaves one to spare.
  size_t cells = 480 / 44 + 3;
  for (CGFloat y = 0; y < 44 * 1000 - 480; y += 150) {
    table->setContentOffset({0, y});
    // Each pass scrolls by more than three rows but waits only briefly, so new requests start
    // while older ones may still be pending.
    clock.step(0.01);
    std::set<std::string> loading;
    // An address may appear only once in both queues together; a second insertion of it fails the
    // check.
    for (auto& requests : {manager->runningRequests(), manager->waitingRequests()})
      for (auto& request : *requests)
        EXPECT_TRUE(loading.insert(as<QWWebRequest>(request)->URL()->absoluteString()->utf8()).second);
    EXPECT_LE(loading.size(), cells) << "rows that were scrolled out don't load images";
    // Every eighth pass, as 1200 / 150 is 8, lets the running requests finish before the images
    // are counted.
    if (int(y) % 1200 == 0) {
      EXPECT_TRUE(clock.await([&] { return !manager->numberOfRunningRequest(); }));
      EXPECT_LE(list->imagesInMemory(), cells);
    }
  }
  // The loop pauses 37 times, each time with at least 11 other rows in view, which makes about 400
  // images. This shows that the limits above weren't met by loading nothing.
  EXPECT_GT(list->images.size(), 300u);
}

}  // namespace
