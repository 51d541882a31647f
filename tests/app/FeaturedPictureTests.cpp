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

Ref<UIView> viewFromSheet(const char* name) {
  auto manager = make<QWStyleManager>();
  manager->loadContentOfFile(NSBundle::bundleWithPath("resources")->pathForResourceOfType("QVDStyles", "style"));
  return inflateViewFromStyleWithIdFromStyleManager(name, manager);
}

TEST_F(Viewer, SeesFeaturedPicturesAsLargeAsTheirPagesAllow) {
  auto file = home.at("wide.png");
  UIImagePNGRepresentation(imageWithColorSize(UIColor::redColor(), {160, 90}))->writeToFileAtomically(file);
  auto shown = film("wide");
  shown->bigThumbnailURL()->setRemoteURL(NSURL::fileURLWithPath(file));
  auto view = as<QVDFilmView>(viewFromSheet("FeaturedFilm"));
  view->setMovie(shown);

  struct {
    const char* page;
    CGSize room, seen;
  } cases[] = {{"little is cut off", {1024, 620}, {1024, 620}},
               {"upright, it ends below", {300, 600}, {300, 225}},
               {"lower, it ends there, too", {300, 400}, {300, 225}},
               {"very wide, it ends at the side", {900, 180}, {426.6667, 180}}};
  for (auto& c : cases) {
    view->setFrame({{}, c.room});
    for (int i = 0; i < 2; ++i) view->layoutIfNeeded();
    auto still = viewWithName(view, "still")->frame();
    EXPECT_NEAR(still.size.width, c.seen.width, 0.01) << c.page;
    EXPECT_NEAR(still.size.height, c.seen.height, 0.01) << c.page;
    auto ground = as<UIImageView>(viewWithName(view, "ground"))->image();
    ASSERT_EQ(bool(ground), c.seen != c.room) << c.page;
    if (!ground) continue;
    auto shape = ground->size().width / ground->size().height;
    EXPECT_NEAR(shape * c.room.height / c.room.width, 1, 0.05) << c.page << ": made for another page";
  }
}

TEST_F(Viewer, SeesWherePicturesOfChannelsAreStillToCome) {
  auto view = as<QVDChannelView>(viewFromSheet("Channel"));
  auto still = viewWithName(view, "still");
  auto ground = still->backgroundColor();
  ASSERT_TRUE(ground);
  view->setItem(make<QVDPartner>(dictionaryOf({{"slug", "north-light"}, {"bg_color", "#1B3A4B"}})));
  EXPECT_FALSE(equal(still->backgroundColor(), ground)) << "the partner's own colour";
  view->setItem(make<QVDChannel>(dictionaryOf({{"slug", "drama"}})));
  EXPECT_TRUE(equal(still->backgroundColor(), ground));
}

}  // namespace
