#include <algorithm>
#include <random>

#include "framework/Classes/UI/Public/Carousel/QWCarouselView.h"
#include "framework/Classes/UI/Public/Carousel/UIViewWithIdentifier.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

// A data source of sections with pages of different widths. A page view's tag is the number of its page, a header's tag
// that of its section.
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
      ++made;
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
  void carouselViewViewDidAppearAtIndexPath(Carousel, const IndexPath&) override { ++inSight; }
  void carouselViewViewDidDisappearAtIndexPath(Carousel, const IndexPath&) override { --inSight; }
  static int64_t tagOf(const IndexPath& path) { return 1 + path->section() * 1000 + path->row(); }

  std::vector<std::vector<CGFloat>> widths;
  bool hasHeaders = false;
  int made = 0, inSight = 0;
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
  EXPECT_EQ(pages->made, 2) << "views are used again";
}

TEST_F(Carousels, CanBeSentFarBeyondTheirEnds) {
  show({{300, 100}});
  moveTo(1e12);
  EXPECT_EQ(carousel->currentPage(), 1);
  EXPECT_EQ(carousel->visibleIndexPaths()->count(), 0);
  EXPECT_EQ(carousel->convertToPageCoordinateTranslation(0, 1e12), 1e12 / 320);
  moveTo(1);
  EXPECT_EQ(carousel->viewAtIndexPath(at(1))->center().x, 160);
}

TEST_F(Carousels, FollowAFingerAndComeToRestOnAPage) {
  show({{300, 300, 300, 300, 300}});
  finger.down({200, 300});
  finger.move({180, 300});
  finger.move({20, 300}, 0.5);
  EXPECT_NEAR(position(), 0.5, 1e-6);
  finger.move({84, 300}, 0.5);
  EXPECT_NEAR(position(), 0.3, 1e-6);
  finger.up(0.5);
  clock.step(1);
  EXPECT_EQ(position(), 0) << "let go at rest, it goes to the nearest page";

  auto flick = [&](CGFloat way) { finger.drag({160, 300}, {160 + way, 300}, 0.1); };
  flick(-60);
  clock.step(0.15);
  auto caughtAt = position();
  ASSERT_TRUE(caughtAt > 0 && caughtAt < 1) << caughtAt;
  finger.down({200, 300});
  finger.move({215, 300}, 0);
  caughtAt = position();
  finger.move({216, 300});
  EXPECT_NEAR(position(), caughtAt, 0.01) << "it stays where it was caught";
  finger.up(0.5);
  clock.step(1);
  for (CGFloat way : {60.0, 60.0, -60.0, -60.0, -60.0, -60.0, -60.0, -60.0}) {
    auto next = std::clamp<int64_t>(carousel->currentPage() + (way < 0 ? 1 : -1), 0, 4);
    flick(way);
    clock.step(1);
    EXPECT_EQ(position(), double(next));
  }
  for (int i = 0; i < 40; clock.step(0.016), ++i) DesktopInput::wheel({{160, 300}, {10, 0}});
  clock.step(1);
  EXPECT_EQ(position(), 3) << "a page at a push";

  auto drawn = picture.update();
  EXPECT_TRUE(drawn.isEmpty()) << "what has ended draws nothing any more";
}

// Touches, scrolls, moves, reloads and rotates the carousel at random. At the end, it must rest on a page and show the
// right views.
TEST_F(Carousels, ComeToRestOnAPageWhateverHappens) {
  pages->hasHeaders = true;
  for (unsigned seed = 0; seed < 10; ++seed) {
    std::mt19937 random(seed);
    auto any = [&](int count) { return int(random() % unsigned(count)); };
    auto change = [&] {
      pages->widths.assign(size_t(any(4)), {});
      for (auto& section : pages->widths)
        for (int i = any(4); i > 0; --i) section.push_back(any(5) ? 40 + any(400) : 0);
      carousel->reloadData();
    };
    change();
    std::string walk;
    for (int i = 0; i < 25; ++i) {
      int step = any(9);
      walk += char('0' + step);
      CGPoint place{CGFloat(any(320)), CGFloat(60 + any(300))};
      if (step < 2) finger.down(place);
      if (step == 2) finger.move(place, 0.01 * any(30));
      if (step == 3) finger.glide(place, 0.01 * any(20));
      if (step == 4) finger.up(0.01 * any(10));
      if (step == 5) DesktopInput::wheel({place, {CGFloat(any(200) - 100), CGFloat(any(20))}});
      if (step == 6) change();
      if (step == 7) carousel->setContentOffsetAnimated(any(int(carousel->numberOfPages()) + 1), any(2));
      if (step == 8) carousel->setFrame(CGRectMake(0, 0, any(2) ? 320 : 480, any(2) ? 480 : 300));
      clock.step(0.01 * any(60));
      ASSERT_EQ(size_t(pages->inSight >= 0), 1u);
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
    size_t shown = 0;
    auto views = carousel->subviews();
    for (auto& each : views) {
      auto view = as<UIView>(each);
      if (view->tag() < 0) {
        ASSERT_EQ(view->tag(), -1 - carousel->currentSection());
      } else if (view->tag()) {
        ++shown;
      }
    }
    auto paths = carousel->visibleIndexPaths();
    ASSERT_EQ(shown, paths->count());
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

TEST_F(Carousels, RestOnAPageAfterTheyWereEmptiedUnderAFinger) {
  show({{300, 300, 300}});
  finger.down({200, 300});
  finger.move({180, 300});
  finger.move({60, 300});
  show({});
  finger.up();
  show({{300, 300, 300}});
  EXPECT_EQ(position(), 0);
}

TEST_F(Carousels, SurvivePagesOfNoWidthAndOfNoSize) {
  carousel->setSpacing(0);
  show({{0, 0, 0}});
  finger.drag({200, 300}, {20, 300});
  clock.step(1);
  Log log;
  show({{300, std::nan(""), -5}});
  EXPECT_EQ(carousel->sizeForPage(1), (CGSize{320, 100}));
  EXPECT_TRUE(log.has("no size"));
}

}  // namespace
