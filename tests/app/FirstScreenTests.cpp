// Tests the first screens of both devices, which show the films that the catalogue recommends.
#include "app/Classes/Classes-iPad/QVDFeaturedViewController.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewController.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Views/QWImageView.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controls/UIPageControl.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/WholeScreen.h"
#include "tests/app/Online.h"

namespace {

enum class Device { Phone, Tablet };

class FirstScreens : public Online, public testing::WithParamInterface<Device> {
 protected:
  FirstScreens() {
    DeviceProfile::current() = isPhone() ? DeviceProfile::phone() : DeviceProfile::tablet();
    QWMappingManager::defaultManager()->loadContentOfFileNamed("QVDMappings");
    QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles");
  }
  ~FirstScreens() override {
    window->setRootViewController(nullptr);
    Weak<QWTableViewController> released = std::exchange(films, nullptr);
    clock.step(1);
    EXPECT_FALSE(released.get()) << "the screen is still retained";
    QWMappingManager::defaultManager()->setTree(nullptr);
    QWStyleManager::defaultManager()->setTree(nullptr);
    DeviceProfile::current() = previousDevice_;
  }
  static bool isPhone() { return GetParam() == Device::Phone; }
  void show() {
    if (isPhone())
      films = make<QVDiPhoneFeaturedViewController>();
    else
      films = make<QVDFeaturedViewController>();
    window = make<UIWindow>(UIScreen::mainScreen()->bounds());
    window->setRootViewController(make<UINavigationController>(Ref<UIViewController>(films)));
    window->makeKeyAndVisible();
    settle(clock);
  }
  static Array list() { return document()->objectsForKey("pagefeature"); }
  // Returns the title of the film whose page fills the screen.
  std::string visibleFilm() {
    auto bounds = window->bounds();
    auto hit = window->hitTestWithEvent({bounds.size.width / 2, bounds.size.height / 2}, nullptr);
    for (auto v = hit; v; v = v->superview())
      if (auto film = as<QVDFilmView>(v)) {
        auto page = film->convertRectToView(film->bounds(), nullptr);
        EXPECT_NEAR(page.origin.x, 0, 0.001);
        EXPECT_NEAR(page.size.width, bounds.size.width, 0.001);
        EXPECT_NEAR(CGRectGetMaxY(page), bounds.size.height, 0.001);
        return film->movie()->title()->utf8();
      }
    return "";
  }
  std::string titleOf(size_t i) { return as<QVDMovie>(list()[i])->title()->utf8(); }
  bool showsText(const char* text) const { return showsText(films->view(), text); }
  static bool showsText(const Ref<UIView>& view, const char* text) {
    auto label = as<UILabel>(view);
    if (label && label->text() && label->text()->isEqualToString(text)) return true;
    for (auto& inner : view->subviews())
      if (showsText(as<UIView>(inner), text)) return true;
    return false;
  }
  void press(KeyInput::Key key) {
    {
      Turn turn;
      DesktopInput::key({key});
    }
    settle(clock);
  }

  Ref<UIWindow> window;
  Ref<QWTableViewController> films;

 private:
  DeviceProfile previousDevice_ = DeviceProfile::current();
};

TEST_P(FirstScreens, TurnPages) {
  show();
  ASSERT_EQ(list()->count(), 7u);
  EXPECT_EQ(visibleFilm(), titleOf(0));
  EXPECT_EQ(catalogue.asked("pictures").size(), 2u) << "only the first film and the next one are loaded";
  press(KeyInput::Key::Right);
  EXPECT_EQ(visibleFilm(), titleOf(1));
  EXPECT_EQ(catalogue.asked("pictures").size(), 3u);
  Finger finger(clock);
  auto screenSize = window->bounds().size;
  finger.drag({screenSize.width * 0.8, screenSize.height / 2}, {screenSize.width * 0.2, screenSize.height / 2}, 0.1);
  settle(clock);
  EXPECT_EQ(visibleFilm(), titleOf(2));
  auto title = films->navigationItem()->titleView();
  auto dots = as<UIPageControl>(title);
  for (auto& view : title->subviews())
    if (!dots) dots = as<UIPageControl>(view);
  EXPECT_EQ(dots->numberOfPages(), 7);
  EXPECT_EQ(dots->currentPage(), 2);

  auto application = UIApplication::sharedApplication();
  auto formerOrientation = application->statusBarOrientation();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  settle(clock);
  EXPECT_EQ(visibleFilm(), titleOf(2)) << "the same film, after a turn of the device";
  application->rotateToInterfaceOrientation(formerOrientation);
  settle(clock);
  EXPECT_EQ(visibleFilm(), titleOf(2));
}

// The screen must show its films in the end, even if the first requests for films and pictures fail.
TEST_P(FirstScreens, ShowTheirFilmsAfterFailures) {
  int answers = 0;
  auto answerWithoutFilms = [&](auto& exchange) {
    exchange.answer(answers++ ? 503 : 200, "{\"data\":[]}", "Content-Type: application/json\r\n");
  };
  catalogue.answerInstead("banner", answerWithoutFilms, 2);
  catalogue.answerInstead("pictures", [](auto& exchange) { exchange.answer(503, ""); });
  show();
  EXPECT_EQ(list()->count(), 0u);
  EXPECT_TRUE(showsText("No films"));
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationWillEnterForegroundNotification,
                                                                    nullptr);
  auto noAnswer = QWLocalizedStringWithString("kNoAnswer")->utf8();
  EXPECT_TRUE(clock.await([&] { return showsText(noAnswer.c_str()); }));
  Gate lateResponse;
  catalogue.answerInstead("banner", lateResponse.answer("", 503));
  auto requests = catalogue.asked("banner").size();
  clock.step(6);
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("banner").size() > requests; }));
  clock.step(30);
  EXPECT_TRUE(showsText(noAnswer.c_str())) << "the message stays until a response arrives";
  lateResponse.open();
  for (int i = 0; i < 5 && !list()->count(); ++i) {
    settle(clock);
    clock.step(10);
  }
  ASSERT_EQ(list()->count(), 7u);
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("pictures").size() > 0; }));
  settle(clock);
  auto still = as<QWImageView>(viewWithName(films->view(), "still"));
  ASSERT_TRUE(still);
  EXPECT_FALSE(still->image());
  NetworkReachability::setStatus(NotReachable);
  NetworkReachability::setStatus(ReachableViaWiFi);
  EXPECT_TRUE(clock.await([&] { return !!still->image(); }));
  EXPECT_FALSE(showsText("No films"));
}

TEST_P(FirstScreens, ReportASilentCatalogueWhileTheyWait) {
  auto answerWithoutFilms = [](auto& exchange) {
    exchange.answer(200, "{\"data\":[]}", "Content-Type: application/json\r\n");
  };
  catalogue.answerInstead("banner", answerWithoutFilms, 1);
  show();
  Gate lateResponse;
  catalogue.answerInstead("banner", lateResponse.answer("", 503), 1);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationWillEnterForegroundNotification,
                                                                    nullptr);
  ASSERT_TRUE(clock.await([&] { return catalogue.asked("banner").size() == 2; }));
  auto noAnswer = QWLocalizedStringWithString("kNoAnswer")->utf8();
  clock.step(10);
  EXPECT_FALSE(showsText(noAnswer.c_str())) << "the catalogue may just be slow";
  clock.step(10);
  EXPECT_TRUE(showsText(noAnswer.c_str()));
  EXPECT_EQ(catalogue.asked("banner").size(), 2u) << "the request is still running";
  lateResponse.open();
  for (int i = 0; i < 5 && !list()->count(); ++i) {
    settle(clock);
    clock.step(10);
  }
  EXPECT_EQ(list()->count(), 7u);
  EXPECT_FALSE(showsText(noAnswer.c_str()));
}

INSTANTIATE_TEST_SUITE_P(OnEachDevice, FirstScreens, testing::Values(Device::Phone, Device::Tablet),
                         [](auto& device) { return device.param == Device::Phone ? "Phone" : "Tablet"; });

}  // namespace
