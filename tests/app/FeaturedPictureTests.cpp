// Checks how a picture fills its frame, for different shapes of both, and what is shown before the picture is loaded.
#include "app/Classes/Films/QVDChannelView.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/Records/QVDChannel.h"
#include "app/Classes/Records/QVDPartner.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "tests/app/Viewer.h"

namespace {

// Builds a view from the app's real style sheet, with a new manager for each call. The result has
// the general type, so callers cast it to the class they expect for that style.
Ref<UIView> viewFromStyleSheet(const char* name) {
  auto manager = make<QWStyleManager>();
  manager->loadContentOfFile(NSBundle::bundleWithPath("resources")->pathForResourceOfType("QVDStyles", "style"));
  return inflateViewFromStyleWithIdFromStyleManager(name, manager);
}

TEST_F(Viewer, SeesFeaturedPicturesAsLargeAsTheirPagesAllow) {
  auto file = home.at("wide.png");
  UIImagePNGRepresentation(imageWithColorSize(UIColor::redColor(), {160, 90}))->writeToFileAtomically(file);
  auto movie = film("wide");
  // A file URL takes the place of the remote one, so the picture is read from disk and needs no
  // server.
  movie->bigThumbnailURL()->setRemoteURL(NSURL::fileURLWithPath(file));
  auto view = as<QVDFilmView>(viewFromStyleSheet("FeaturedFilm"));
  view->setMovie(movie);

  // The picture is 16:9, but its frame may differ from that by a factor of up to 4/3, from 4:3 to
  // 64:27. A width of 300 therefore gives a height of at most 225, and a height of 180 a width of
  // at most 426.67. The first page, at about 1.65, lies in between and is filled.
  struct {
    const char* page;
    CGSize pageSize, pictureSize;
  } cases[] = {{"on a page of similar shape, the picture fills it", {1024, 620}, {1024, 620}},
               {"on an upright page, the picture ends above the bottom", {300, 600}, {300, 225}},
               {"on a lower upright page, it ends at the same height", {300, 400}, {300, 225}},
               {"on a very wide page, it ends before the right edge", {900, 180}, {426.6667, 180}}};
  for (auto& testCase : cases) {
    view->setFrame({{}, testCase.pageSize});
    // The second pass carries out any layout that the first one asks for itself.
    for (int i = 0; i < 2; ++i) view->layoutIfNeeded();
    auto still = viewWithName(view, "still")->frame();
    EXPECT_NEAR(still.size.width, testCase.pictureSize.width, 0.01) << testCase.page;
    EXPECT_NEAR(still.size.height, testCase.pictureSize.height, 0.01) << testCase.page;
    auto background = as<UIImageView>(viewWithName(view, "ground"))->image();
    // A background is needed exactly where the picture leaves part of the page uncovered.
    ASSERT_EQ(bool(background), testCase.pictureSize != testCase.pageSize) << testCase.page;
    if (!background) continue;
    auto aspectRatio = background->size().width / background->size().height;
    // The product is 1 if both shapes agree. The view is reused, so a background kept from the 300
    // by 600 page would give 0.67 on the 300 by 400 page. The tolerance allows for rounded image
    // sizes.
    EXPECT_NEAR(aspectRatio * testCase.pageSize.height / testCase.pageSize.width, 1, 0.05)
        << testCase.page << ": the background was made for another page size";
  }
}

TEST_F(Viewer, SeesAColourWhereAChannelsPictureIsLoading) {
  auto view = as<QVDChannelView>(viewFromStyleSheet("Channel"));
  auto still = viewWithName(view, "still");
  // Taken before any item is set, so this is the colour from the style sheet.
  auto background = still->backgroundColor();
  ASSERT_TRUE(background);
  view->setItem(make<QVDPartner>(dictionaryOf({{"slug", "north-light"}, {"bg_color", "#1B3A4B"}})));
  EXPECT_FALSE(equal(still->backgroundColor(), background)) << "the partner's own colour";
  // This channel has no colour of its own. The same view must return to the style's colour instead
  // of keeping the partner's.
  view->setItem(make<QVDChannel>(dictionaryOf({{"slug", "drama"}})));
  EXPECT_TRUE(equal(still->backgroundColor(), background));
}

}  // namespace
