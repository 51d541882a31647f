#include <algorithm>
#include <random>

#include "framework/Classes/UI/Public/Carousel/QWCarouselView.h"
#include "framework/Classes/UI/Public/Carousel/UIViewWithIdentifier.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

// A data source of sections with pages of different widths. The tag of a page's view is the number of the page, that of
// a header belongs to its section.
class Pages : public NSObject, public QWCarouselViewDataSource, public QWCarouselViewDelegate {
  OBJECT(Pages, NSObject)
  using Carousel = const Ref<QWCarouselView>&;
  int64_t numberOfSectionsInCarouselView(Carousel) override { return int64_t(widths.size()); }
  int64_t carouselViewNumberOfRowsInSection(Carousel, int64_t section) override {
    return int64_t(widths[size_t(section)].size());
  }
  Ref<UIView> carouselViewViewForRowAtIndexPath(Carousel carousel, const IndexPath& path) override {
    auto view = as<UIViewWithIdentifier>(carousel->dequeueReusableViewWithIdentifier("page"));
    if (!view) {
      ++createdViews;
      view = make<UIViewWithIdentifier>();
      view->setReuseIdentifier(String("page"));
    }
    view->setTag(tagOf(path));
    return view;
  }
  Ref<UIView> carouselViewViewForHeaderInSection(Carousel, int64_t section) override {
    if (!hasHeaders) return {};
    auto header = make<UIView>(CGRectMake(0, 0, 10, 40));
    header->setTag(-1 - section);
    return header;
  }
  bool carouselViewHasSizes(Carousel) override { return true; }
  CGSize carouselViewSizeForViewAtIndexPath(Carousel, const IndexPath& path) override {
    return {widths[size_t(path->section())][size_t(path->row())], 200};
  }
  void carouselViewViewDidAppearAtIndexPath(Carousel, const IndexPath&) override { ++visiblePages; }
  void carouselViewViewDidDisappearAtIndexPath(Carousel, const IndexPath&) override { --visiblePages; }
  static int64_t tagOf(const IndexPath& path) { return 1 + path->section() * 1000 + path->row(); }

  std::vector<std::vector<CGFloat>> widths;
  bool hasHeaders = false;
  int createdViews = 0, visiblePages = 0;
};
IMPLEMENT(Pages)

class Carousels : public testing::Test, protected Screen {
 protected:
  Carousels() {
    carousel->setSpacing(20);
    carousel->setDelegate(pages);
    carousel->setDataSource(pages);
    window->addSubview(carousel);
  }
  void show(std::vector<std::vector<CGFloat>> widths) {
    pages->widths = std::move(widths);
    carousel->reloadData();
    clock.step(1);
  }
  double position() {
    clock.step();
    return carousel->internalContentOffset();
  }
  void moveTo(double position) {
    carousel->setContentOffsetAnimated(position, false);
    clock.step(0.1);
  }
  static IndexPath at(int64_t row, int64_t section = 0) { return NSIndexPath::indexPathForRowInSection(row, section); }

  Ref<Pages> pages = make<Pages>();
  Ref<QWCarouselView> carousel = make<QWCarouselView>(CGRectMake(0, 0, 320, 480));
  ScreenPicture picture{window->layer(), 1};
  NSRunLoop::PassCallback frames = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { picture.update(); });
};

TEST_F(Carousels, ShowThePagesAroundTheirPosition) {
  show({{300, 300}, {}, {300, 300}});
  moveTo(1);
  EXPECT_EQ(carousel->rectForRowAtIndexPath(at(0)), CGRectMake(-310, 140, 300, 200));
  EXPECT_EQ(carousel->viewAtIndexPath(at(1))->frame(), CGRectMake(10, 140, 300, 200));
  EXPECT_EQ(carousel->rectForRowAtIndexPath(at(0, 2)), CGRectMake(330, 140, 300, 200));
  EXPECT_EQ(carousel->visibleIndexPaths()->count(), 1u);
  moveTo(1.5);
  EXPECT_EQ(carousel->viewAtIndexPath(at(1))->center().x, 0);
  EXPECT_EQ(carousel->viewAtIndexPath(at(0, 2))->center().x, 320);
  EXPECT_EQ(carousel->currentSection(), 2);
  EXPECT_EQ(pages->createdViews, 2) << "views are reused";
}

TEST_F(Carousels, CanBeMovedFarBeyondTheirEnds) {
  show({{300, 100}});
  moveTo(1e12);
  EXPECT_EQ(carousel->currentPage(), 1);
  EXPECT_EQ(carousel->visibleIndexPaths()->count(), 0);
  EXPECT_EQ(carousel->convertToPageCoordinateTranslation(0, 1e12), 1e12 / 320);
  moveTo(1);
  EXPECT_EQ(carousel->viewAtIndexPath(at(1))->center().x, 160);
}

TEST_F(Carousels, FollowAFingerAndStopOnAPage) {
  show({{300, 300, 300, 300, 300}});
  finger.down({200, 300});
  finger.move({180, 300});
  finger.move({20, 300}, 0.5);
  EXPECT_NEAR(position(), 0.5, 1e-6);
  finger.move({84, 300}, 0.5);
  EXPECT_NEAR(position(), 0.3, 1e-6);
  finger.up(0.5);
  clock.step(1);
  EXPECT_EQ(position(), 0) << "after a release without speed, it moves to the nearest page";

  auto flick = [&](CGFloat distance) { finger.drag({160, 300}, {160 + distance, 300}, 0.1); };
  flick(-60);
  clock.step(0.15);
  auto caughtPosition = position();
  ASSERT_TRUE(caughtPosition > 0 && caughtPosition < 1) << caughtPosition;
  finger.down({200, 300});
  finger.move({215, 300}, 0);
  caughtPosition = position();
  finger.move({216, 300});
  EXPECT_NEAR(position(), caughtPosition, 0.01) << "the carousel stays where it was caught";
  finger.up(0.5);
  clock.step(1);
  for (CGFloat distance : {60.0, 60.0, -60.0, -60.0, -60.0, -60.0, -60.0, -60.0}) {
    auto next = std::clamp<int64_t>(carousel->currentPage() + (distance < 0 ? 1 : -1), 0, 4);
    flick(distance);
    clock.step(1);
    EXPECT_EQ(position(), double(next));
  }
  for (int i = 0; i < 40; clock.step(0.016), ++i) DesktopInput::wheel({{160, 300}, {10, 0}});
  clock.step(1);
  EXPECT_EQ(position(), 3) << "one turn of the wheel moves by one page";

  auto changedArea = picture.update();
  EXPECT_TRUE(changedArea.isEmpty()) << "nothing is drawn after the end of the movement";
}

// Touches, scrolls, moves, reloads and rotates the carousel at random. In the end, it must rest on a page and show the
// correct views.
TEST_F(Carousels, StopOnAPageAfterAnyEvents) {
  pages->hasHeaders = true;
  for (unsigned seed = 0; seed < 10; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](int count) { return int(random() % unsigned(count)); };
    auto changePages = [&] {
      pages->widths.assign(size_t(randomBelow(4)), {});
      for (auto& section : pages->widths)
        for (int i = randomBelow(4); i > 0; --i) section.push_back(randomBelow(5) ? 40 + randomBelow(400) : 0);
      carousel->reloadData();
    };
    changePages();
    std::string walk;
    for (int i = 0; i < 25; ++i) {
      int step = randomBelow(9);
      walk += char('0' + step);
      CGPoint point{CGFloat(randomBelow(320)), CGFloat(60 + randomBelow(300))};
      if (step < 2) finger.down(point);
      if (step == 2) finger.move(point, 0.01 * randomBelow(30));
      if (step == 3) finger.glide(point, 0.01 * randomBelow(20));
      if (step == 4) finger.up(0.01 * randomBelow(10));
      if (step == 5) DesktopInput::wheel({point, {CGFloat(randomBelow(200) - 100), CGFloat(randomBelow(20))}});
      if (step == 6) changePages();
      if (step == 7)
        carousel->setContentOffsetAnimated(randomBelow(int(carousel->numberOfPages()) + 1), randomBelow(2));
      if (step == 8) carousel->setFrame(CGRectMake(0, 0, randomBelow(2) ? 320 : 480, randomBelow(2) ? 480 : 300));
      clock.step(0.01 * randomBelow(60));
      ASSERT_EQ(size_t(pages->visiblePages >= 0), 1u);
    }
    finger.up();
    clock.step(2);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    auto page = carousel->currentPage(), count = carousel->numberOfPages();
    if (walk.find('7') == walk.npos) {
      ASSERT_EQ(position(), double(page));
    }
    ASSERT_TRUE(page >= 0 && (page < count || !page));
    auto path = carousel->indexPathForPage(page);
    ASSERT_EQ(carousel->currentSection(), path ? path->section() : 0);
    size_t visiblePages = 0;
    auto views = carousel->subviews();
    for (auto& each : views) {
      auto view = as<UIView>(each);
      if (view->tag() < 0) {
        ASSERT_EQ(view->tag(), -1 - carousel->currentSection());
      } else if (view->tag()) {
        ++visiblePages;
      }
    }
    auto paths = carousel->visibleIndexPaths();
    ASSERT_EQ(visiblePages, paths->count());
    for (auto& each : paths) {
      auto view = carousel->viewAtIndexPath(as<NSIndexPath>(each));
      ASSERT_EQ(view->tag(), Pages::tagOf(as<NSIndexPath>(each)));
      ASSERT_EQ(view->frame(), carousel->rectForRowAtIndexPath(as<NSIndexPath>(each)));
      ASSERT_TRUE(CGRectIntersectsRect(carousel->bounds(), view->frame()) || !view->frame().size.width);
    }
    if (path && carousel->isVisibleAtIndexPath(path)) {
      ASSERT_TRUE(carousel->viewAtIndexPath(path));
    }
    carousel->setContentOffsetAnimated(0, false);
  }
}

TEST_F(Carousels, StopOnAPageAfterTheyWereEmptiedDuringADrag) {
  show({{300, 300, 300}});
  finger.down({200, 300});
  finger.move({180, 300});
  finger.move({60, 300});
  show({});
  finger.up();
  show({{300, 300, 300}});
  EXPECT_EQ(position(), 0);
}

TEST_F(Carousels, SurvivePagesWithoutAValidSize) {
  carousel->setSpacing(0);
  show({{0, 0, 0}});
  finger.drag({200, 300}, {20, 300});
  clock.step(1);
  Log log;
  show({{300, std::nan(""), -5}});
  EXPECT_EQ(carousel->sizeForPage(1), (CGSize{320, 100}));
  EXPECT_TRUE(log.has("invalid size"));
}

}  // namespace
