// Tests the offer at the start of the application, which leads to the newsletter's form.
#include "app/Classes/Classes-iPhone/QVDiPhoneAppDelegate.h"
#include "tests/app/Started.h"

namespace {

class NewsletterOffer : public Started, public testing::WithParamInterface<bool> {
 protected:
  NewsletterOffer()
      : Started(GetParam() ? DeviceProfile::phone() : DeviceProfile::tablet(),
                GetParam() ? QVDiPhoneAppDelegate::theClass() : QVDApplicationDelegate::theClass()) {}
  void startAgain() {
    delegate->window()->setHidden(true);
    delegate->applicationDidFinishLaunchingWithOptions(UIApplication::sharedApplication(), nullptr);
    settle(clock);
  }
};

TEST_P(NewsletterOffer, AppearsOnceAfterTheFirstFilm) {
  settings()->setNewsLetterPopupHasBeenDisplayed(false);
  startAgain();
  EXPECT_FALSE(Finger::canReach("Yes")) << "it would cover the first film";
  auto application = UIApplication::sharedApplication();
  application->setNetworkActivityIndicatorVisible(true);
  clock.step(1);
  application->setNetworkActivityIndicatorVisible(false);
  clock.step(1.9);
  EXPECT_FALSE(Finger::canReach("Yes")) << "the pause starts again after each activity";
  clock.step(5);
  tap("Yes");
  EXPECT_TRUE(sees("Hear about new films twice a month."));

  startAgain();
  clock.step(5);
  EXPECT_FALSE(Finger::canReach("Yes"));
}

TEST_P(NewsletterOffer, WaitsWhileTheViewerTypes) {
  settings()->setNewsLetterPopupHasBeenDisplayed(false);
  startAgain();
  auto application = UIApplication::sharedApplication();
  application->setNetworkActivityIndicatorVisible(true);  // otherwise the offer would appear before the search is open
  tap("Search");
  tap("A title, a director, a word");
  application->setNetworkActivityIndicatorVisible(false);
  clock.step(10);
  EXPECT_FALSE(Finger::canReach("Yes")) << "the search field has the focus";
  type("moth");
  settle(clock);
  clock.step(10);
  EXPECT_FALSE(Finger::canReach("Yes"));
  DesktopInput::key({KeyInput::Key::Return});
  clock.step(5);
  tap("No");
  EXPECT_FALSE(Finger::canReach("No"));
}

INSTANTIATE_TEST_SUITE_P(Devices, NewsletterOffer, testing::Bool(),
                         [](auto& device) { return device.param ? "Phone" : "Tablet"; });

}  // namespace
