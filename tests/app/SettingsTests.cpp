#include <sys/stat.h>

#include <fstream>

#include "app/Classes/Account/QVDLoginViewController.h"
#include "app/Classes/Account/QVDViewControllerFactory.h"
#include "app/Classes/Account/QVDWebViewDelegate.h"
#include "app/Classes/Account/QVDiPhoneLoginViewController.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Classes-iPad/QVDFeaturedViewController.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneAppDelegate.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UIWindow.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "platform/UIKit/WebPages/UIWebView.h"
#include "tests/Environment.h"
#include "tests/Finger.h"
#include "tests/WholeScreen.h"
#include "tests/app/Online.h"

namespace {

using Factory = QVDViewControllerFactory;

class SettingsScreens : public Online {
 protected:
  SettingsScreens() {
    QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles");
    for (auto language : {"fr", "en"}) settings()->setMoviesLanguage(language);  // loads the bundle's texts
  }
  ~SettingsScreens() override {
    window->setHidden(true);
    window->setRootViewController(nullptr);
    settle(clock);
    DeviceProfile::current() = DeviceProfile::tablet();
    QWStyleManager::defaultManager()->setTree(nullptr);
    NSUserDefaults::standardUserDefaults()->removeObjectForKey("userInfo");
  }
  void show(const Ref<UIViewController>& screen) {
    window->setFrame(UIScreen::mainScreen()->bounds());
    navigation = make<UINavigationController>(screen);
    window->setRootViewController(navigation);
    window->makeKeyAndVisible();
    settle(clock);
  }
  static Ref<QWTableViewCellController> row(const Factory::Form& form, uint64_t section, uint64_t index) {
    return as<QWTableViewCellController>(as<QWFormSection>(form->sectionAtIndex(section))->cellControllers()[index]);
  }
  static std::string titles(const Factory::Form& form) {
    std::string all;
    for (uint64_t s = 0; s < form->sections()->count(); ++s, all += "/ ")
      for (uint64_t r = 0; r < as<QWFormSection>(form->sectionAtIndex(s))->count(); ++r)
        all += row(form, s, r)->text()->utf8() + (row(form, s, r)->accessoryType() == 3 ? "* " : " ");
    return all;
  }
  Ref<UIWindow> window = make<UIWindow>(CGRect());
  Ref<UINavigationController> navigation;
};

TEST_F(SettingsScreens, ListTheQualitiesOfFilms) {
  settings()->setMoviesWifiQuality(QVDMovieQuality1080p);
  EXPECT_EQ(titles(Factory::viewControllerForMoviesQuality()), "360p 480p 480p, high quality 720p 1080p* / / ");
  DeviceProfile::current().carrier = "Lighthouse Mobile";
  auto list = Factory::viewControllerForMoviesQuality();
  EXPECT_EQ(titles(list),
            "360p 480p 480p, high quality 720p 1080p* / "
            "360p (recommended)* 480p 480p, high quality 720p 1080p / / ");
  show(list);
  row(list, 0, 0)->didSelect();
  EXPECT_EQ(settings()->moviesWifiQuality(), QVDMovieQuality360p);
  EXPECT_EQ(titles(list).substr(0, 11), "360p* 480p ");
}

TEST_F(SettingsScreens, ChangeToTheSelectedLanguage) {
  auto form = Factory::viewControllerForSettings();
  show(form);
  EXPECT_EQ(titles(form), "Language of films Captions Quality / Newsletter / Log in / About / ");
  auto heading = as<UILabel>(as<QWFormSection>(form->sectionAtIndex(0))->headerView()->subviews()[0]);
  EXPECT_TRUE(equal(heading->textColor(), ZUVOdeearance::titleColor()));
  EXPECT_EQ(row(form, 0, 2)->detailText()->utf8(), "1080p on Wi-Fi");
  show(make<UIViewController>());
  settings()->setMoviesLanguage("fr");
  show(form);
  EXPECT_EQ(row(form, 0, 2)->detailText()->utf8(), "1080p en Wi-Fi");
  EXPECT_EQ(row(form, 2, 0)->text()->utf8(), "Se connecter");
  settings()->setMoviesWifiQuality(QVDMovieQuality(9));  // a value of a later version
  EXPECT_FALSE(row(form, 0, 2)->detailText());
}

TEST_F(SettingsScreens, FitTheTabletsPopoverWithRowsThatAreEasyToTap) {
  for (auto member : {Dictionary(), dictionaryOf({{"username", "ada@example.org"}, {"token", "T"}})}) {
    CatalogueSite::setMemberSession(member);
    auto form = Factory::viewControllerForSettings();
    show(form);
    window->setFrame({{}, {320, 480}});
    settle(clock);
    CGRect last;
    for (int64_t s = 0; s < 4; ++s)
      for (int64_t r = 0; r < int64_t(as<QWFormSection>(form->sectionAtIndex(uint64_t(s)))->count()); ++r) {
        last = form->tableView()->rectForRowAtIndexPath(NSIndexPath::indexPathForRowInSection(r, s));
        EXPECT_GE(last.size.height, 43) << row(form, uint64_t(s), uint64_t(r))->text()->utf8();
      }
    EXPECT_LE(CGRectGetMaxY(last), form->preferredContentSize().height);
  }
}

TEST_F(SettingsScreens, KeepTheMembersNameOnOneLine) {
  auto name = "bernadette-ann@example.org";
  CatalogueSite::setMemberSession(dictionaryOf({{"username", name}, {"token", "T"}}));
  auto widthOf = [](const String& text) {
    auto label = make<UILabel>();
    label->setNumberOfLines(0);
    label->setText(text);
    return label->sizeThatFits({290, 1000}).width;
  };
  // If the line ended at the hyphen, it would be longer than the name.
  EXPECT_NEAR(widthOf(row(Factory::viewControllerForSettings(), 2, 0)->text()), widthOf(name), 1);
}

TEST_F(SettingsScreens, SubscribeToTheNewsletter) {
  DeviceProfile::current() = DeviceProfile::phone();
  auto form = Factory::viewControllerForNewsLetterSettings();
  show(form);
  settings()->setNewsLetterEmail("ada@example");
  row(form, 1, 0)->didSelect();
  settle(clock);
  EXPECT_TRUE(catalogue.asked("newsletter").empty());
  {
    Screen screen;
    screen.tapButton("OK");
    screen.clock.step(1);
  }
  settings()->setNewsLetterEmail("ada@example.org ");  // the keyboard's suggestions add a space
  row(form, 1, 0)->didSelect();
  settle(clock);
  EXPECT_TRUE(settings()->newsLetterEnabled());
  EXPECT_EQ(parametersOf(catalogue.asked("newsletter").back().body)["email"], "ada@example.org");
  ASSERT_EQ(navigation->viewControllers()->count(), 2u);
  auto done = as<UIButton>(as<QWViewController>(navigation->topViewController())->rightButton()->shownView());
  EXPECT_EQ(done->titleLabel()->frame().origin.x, -10);
}

TEST_F(SettingsScreens, LinkToTheSiteInTheLanguageOfTheInterface) {
  for (auto [language, unsubscribe, page, list] :
       {std::tuple{"fr", "desabonnement/", "membre/enregistrement/", "bulletin_zrt"},
        {"en", "unsubscribe/", "member/register/", "bulletin_qvd"}}) {
    settings()->setMoviesLanguage(language);
    EXPECT_TRUE(row(Factory::viewControllerForNewsLetterSettings(), 2, 1)->text()->hasSuffix(unsubscribe));
    EXPECT_EQ(CatalogueSite::pageURL(&CatalogueLanguage::registration)->absoluteString()->utf8(),
              CatalogueSite::address(language)->utf8() + page);
    bool isAnswered = false;
    QVDWebService::registerToNewsLetterUsingEmailCompletionBlock("a@example.org", [&](auto&) { isAnswered = true; });
    EXPECT_TRUE(clock.await([&] { return isAnswered; }));
    EXPECT_EQ(parametersOf(catalogue.asked("newsletter").back().body)["list_of_newsletter"], list);
  }
}

// A fake program records the links that the desktop would open.
TEST_F(SettingsScreens, OpenLinksInTheDesktopsBrowser) {
  Folder programs;
  auto openedLink = programs.path->utf8() + "/opened";
  programs.write("xdg-open",
                 "#!/bin/sh\nprintf %s \"$1\" > " + openedLink + ".new && mv " + openedLink + ".new " + openedLink);
  chmod((programs.path->utf8() + "/xdg-open").c_str(), 0755);
  EnvironmentVariable path("PATH", programs.path->utf8() + ":" + getenv("PATH"));
  auto loadsInPage = [](const char* address, UIWebViewNavigationType type) {
    return make<QVDWebViewDelegate>()->webViewShouldStartLoadWithRequestNavigationType(
        nullptr, make<NSURLRequest>(NSURL::URLWithString(address)), type);
  };
  EXPECT_TRUE(loadsInPage("file:///about.html", UIWebViewNavigationTypeOther)) << "the page itself";
  EXPECT_FALSE(loadsInPage("http://a.b/$(id);x", UIWebViewNavigationTypeLinkClicked));
  auto linkText = [&] {
    std::ifstream file(openedLink);
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  EXPECT_TRUE(clock.await([&] { return !linkText().empty(); }));
  EXPECT_EQ(linkText(), "http://a.b/$(id);x");
  EXPECT_FALSE(UIApplication::sharedApplication()->openURL(NSURL::URLWithString("file:///etc/passwd")));
}

TEST_F(SettingsScreens, DescribeTheApplicationInTheViewersLanguage) {
  auto browser = Browser::running();
  for (auto [language, expected] :
       {std::pair("fr", "Les films d’un catalogue"), {"en", "Films of a public catalogue"}}) {
    settings()->setMoviesLanguage(language);
    show(Factory::viewControllerForAbout());
    auto page = as<UIWebView>(navigation->topViewController()->view()->subviews()->lastObject());
    EXPECT_TRUE(clock.await([&] {
      return page->stringByEvaluatingJavaScriptFromString("document.body.innerText")->utf8().find(expected) !=
             std::string::npos;
    })) << expected;
  }
}

TEST_F(SettingsScreens, LogIn) {
  auto below = make<UIViewController>();
  show(below);
  bool isConnected = false;
  QVDLoginViewController::presentFrom(below, [&] { isConnected = !below->presentedViewController(); });
  settle(clock);
  auto screen =
      as<QVDLoginViewController>(as<UINavigationController>(below->presentedViewController())->topViewController());
  auto form = screen->loginView();
  screen->connect(nullptr);
  EXPECT_TRUE(form->emailTextField()->isEditing()) << "the first empty field gets the focus";
  auto error = form->connectErrorLabel();
  EXPECT_FALSE(error->hidden());
  EXPECT_GE(error->layer()->presentationLayer()->frame().origin.y, CGRectGetMaxY(form->passwordTextField()->frame()));
  form->emailTextField()->setText(Catalogue::member + std::string(" "));  // the keyboard's suggestions add a space
  form->passwordTextField()->setText("wrong");
  form->passwordTextField()->becomeFirstResponder();
  screen->connect(nullptr);
  EXPECT_FALSE(form->passwordTextField()->isEditing()) << "the password has to be typed again";
  auto isLoggingIn = [&] { return form->connectButton()->titleLabel()->hidden(); };  // a spinner replaces the title
  EXPECT_TRUE(isLoggingIn());
  screen->hideError();
  EXPECT_TRUE(clock.await([&] { return !error->hidden(); }));
  EXPECT_FALSE(isLoggingIn());
  EXPECT_TRUE(form->passwordTextField()->isEditing());
  auto session = [] { return NSUserDefaults::standardUserDefaults()->objectForKey("userInfo"); };
  EXPECT_FALSE(session());
  form->passwordTextField()->setText(Catalogue::password);
  catalogue.answerInstead("sessions", [](auto& exchange) { exchange.answer(503, ""); });
  screen->hideError();
  screen->connect(nullptr);
  EXPECT_TRUE(clock.await([&] { return bool(screen->presentedViewController()); }))
      << "an error of the server doesn't count as a wrong password";
  EXPECT_TRUE(error->hidden());
  clock.step(1);
  DesktopInput::key({KeyInput::Key::Return});
  clock.step(1);
  EXPECT_TRUE(form->passwordTextField()->isEditing());
  DesktopInput::key({KeyInput::Key::Return});  // the return key sends the form again
  EXPECT_TRUE(clock.await([&] { return !!session(); }));
  EXPECT_TRUE(clock.await([] { return WebDataSingleton::sharedInstance()->myRentals()->count() == 3; }));
  settle(clock);
  EXPECT_TRUE(isConnected) << "the block is called after the screen has been dismissed";
}

TEST_F(SettingsScreens, RequireAllFieldsOfThePhonesLogIn) {
  DeviceProfile::current() = DeviceProfile::phone();
  auto form = make<QVDiPhoneLoginViewController>();
  show(form);
  form->connectionButtonPressed(nullptr);
  EXPECT_TRUE(form->errorMessage()->hidden());
  form->usernameField()->setText(Catalogue::member);
  form->connectionButtonPressed(nullptr);
  EXPECT_FALSE(form->errorMessage()->hidden());
  EXPECT_TRUE(catalogue.asked("sessions").empty());
}

TEST_F(SettingsScreens, CloseThePageAboveTheLogInWithIt) {
  auto below = make<UIViewController>();
  show(below);
  int connected = 0;
  for (auto& block : {QVDLoginViewController::ConnectionBlock([&] { ++connected; }), {nullptr}}) {
    NSUserDefaults::standardUserDefaults()->removeObjectForKey("userInfo");
    QVDLoginViewController::presentFrom(below, block);
    settle(clock);
    auto screen =
        as<QVDLoginViewController>(as<UINavigationController>(below->presentedViewController())->topViewController());
    screen->loginView()->emailTextField()->setText(Catalogue::member);
    screen->loginView()->passwordTextField()->setText(Catalogue::password);
    screen->connect(nullptr);
    screen->suscribeButtonPressed(nullptr);  // before the response has arrived
    clock.step(1);
    EXPECT_TRUE(clock.await([&] { return bool(CatalogueSite::memberSession()); }));
    clock.step(2);
    EXPECT_FALSE(below->presentedViewController()) << "the log-in and the page are both dismissed";
    EXPECT_EQ(connected, 1);
  }
}

TEST_F(SettingsScreens, OpenTheLogInFromTheTabletsPopover) {
  auto films = make<QVDFeaturedViewController>();
  show(films);
  films->rightButton()->press();
  settle(clock);
  films->rightButton()->press();  // the popover is already open
  auto popover = films->settings();
  ASSERT_TRUE(popover && popover->popoverVisible());
  auto form =
      as<QWFormTableViewController>(as<UINavigationController>(popover->contentViewController())->topViewController());
  row(form, 2, 0)->didSelect();
  settle(clock);
  EXPECT_FALSE(popover->popoverVisible());
  auto above = as<UINavigationController>(films->presentedViewController());
  ASSERT_TRUE(above);
  as<QVDLoginViewController>(above->topViewController())->dismissMe();
  settle(clock);
  EXPECT_FALSE(films->presentedViewController());
}

TEST_F(SettingsScreens, ShowTheMemberOnAPhone) {
  DeviceProfile::current() = DeviceProfile::phone();
  auto delegate = make<QVDiPhoneAppDelegate>();
  delegate->applicationDidFinishLaunchingWithOptions(UIApplication::sharedApplication(), nullptr);
  auto tabs = as<UITabBarController>(delegate->window()->rootViewController());
  auto accountRow = [&] {
    auto settingsTab = as<UINavigationController>(tabs->viewControllers()->lastObject());
    return row(as<QWFormTableViewController>(settingsTab->topViewController()), 2, 0)->text()->utf8();
  };
  tabs->setSelectedIndex(2);
  EXPECT_EQ(accountRow(), "Log in");
  NSUserDefaults::standardUserDefaults()->setObjectForKey(dictionaryOf({{"username", "ada"}, {"token", "x"}}),
                                                          "userInfo");
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDLoginiPhone, nullptr);
  EXPECT_EQ(accountRow(), "Log out                    ada");
  EXPECT_EQ(tabs->selectedIndex(), 2u);

  tabs->setSelectedIndex(5);
  auto newsletter = as<UINavigationController>(tabs->selectedViewController());
  for (auto& page :
       {Factory::viewControllerForNewsLetterSettings(), Factory::viewControllerForNewsLetterSubscribeConfirmation()})
    newsletter->pushViewControllerAnimated(page, false);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(kSubscribeDone, nullptr);
  EXPECT_EQ(tabs->selectedIndex(), 0u);
  EXPECT_EQ(newsletter->viewControllers()->count(), 1u) << "the tab returns to its first screen";
  delegate->window()->setHidden(true);
  settle(clock);
}

}  // namespace
