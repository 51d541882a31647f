// The complete application on a device, and a viewer who reads the texts on the screen and touches them.
#pragma once
#include "app/Classes/Account/QVDLoginViewController.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/QVDApplicationDelegate.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/WebPages/UIWebView.h"
#include "tests/Finger.h"
#include "tests/WholeScreen.h"
#include "tests/app/Online.h"

class Started : public Online, LaidOut {
 protected:
  Started(const DeviceProfile& device, Class& delegateClass) {
    DeviceProfile::current() = device;
    for (auto language : {"fr", "en"}) settings()->setMoviesLanguage(language);  // loads the bundle's texts
    delegate = as<QVDApplicationDelegate>(delegateClass.allocate());
    delegate->init();
    delegate->applicationDidFinishLaunchingWithOptions(UIApplication::sharedApplication(), nullptr);
    settle(clock);
  }
  ~Started() override {
    if (auto open = QWPopoverManager::sharedInstance()->nonRetainedPopoverControllerValues())
      for (auto& each : open->allObjects()->copied())
        if (auto popover = as<QWPopoverController>(as<NSValue>(each)->nonretainedObjectValue()))
          popover->dismissPopoverAnimated(false);
    delegate->window()->setHidden(true);
    delegate->window()->setRootViewController(nullptr);
    clock.step(1);
    delegate = nullptr;
    DeviceProfile::current() = DeviceProfile::tablet();
    QWMappingManager::defaultManager()->setTree(nullptr);
    QWStyleManager::defaultManager()->setTree(nullptr);
    NSUserDefaults::standardUserDefaults()->removeObjectForKey("userInfo");
  }

  // Waits until the text is visible, gives the viewer time to notice it, and taps it.
  void tap(const std::string& text) {
    ASSERT_TRUE(sees(text)) << text;
    clock.step(0.6);
    finger.tapText(text);
    clock.step(0.6);
  }
  bool sees(const std::string& text) {
    return !HasFatalFailure() && comes([&] { return Finger::canReach(text); });
  }
  void type(const std::string& text) {
    for (char c : text) {
      Turn turn;
      DesktopInput::key({KeyInput::Key::Text, std::string(1, c)});
    }
    clock.step(0.6);
  }

  Ref<UITabBarController> tabs() { return as<UITabBarController>(delegate->window()->rootViewController()); }
  std::string numberOn(const char* tab) {
    for (auto& screen : tabs()->viewControllers())
      if (auto item = as<UIViewController>(screen)->tabBarItem(); item->title()->utf8() == tab)
        return item->badgeValue() ? item->badgeValue()->utf8() : "";
    return "no such tab";
  }
  static std::string titles(const char* list) {
    std::string all;
    for (auto& film : document()->objectsForKey(list)) all += as<QVDMovie>(film)->identifier()->utf8() + " ";
    return all;
  }

  // Returns how often a list was requested from its start. Requests for further pages don't count.
  int64_t timesBegun(const std::string& path) {
    auto requests = catalogue.asked(path);
    return std::count_if(requests.begin(), requests.end(), [](auto& request) {
      auto parameters = parametersOf(request.query);
      return parameters["page"] == "1" || parameters["at_index"] == "0";
    });
  }

  // Returns the web page or the film that is presented above the tabs.
  Ref<UIWebView> page() {
    auto navigation = as<UINavigationController>(tabs()->presentedViewController());
    return navigation ? webViewIn(navigation->topViewController()->view()) : nullptr;
  }
  bool plays() {
    if (HasFatalFailure()) return false;
    auto script = "String(document.querySelector('video')?.currentTime > 0)";
    return clock.await(
        [&] { return page() && equal(page()->stringByEvaluatingJavaScriptFromString(script), String("true")); });
  }

  // Steps of an evening that are the same on all devices.
  void findWatchAndKeepAFilm() {
    tap("Search");
    tap("A title, a director, a word");
    type("moth");
    tap("Moth Season");
    tap("Watch");
    EXPECT_TRUE(plays());
    tap("Done");
    tap("Favourite");
    tap("Download");
  }
  // Opens each screen although the style sheet lacks the views of which the screens consist.
  void openEveryScreen(std::initializer_list<const char*> names) {
    for (auto view : {"Film", "FeaturedFilm", "FilmPage", "FilmOverlay", "Channel", "PartnerHeader", "ListHeader",
                      "ListTitle", "RentalsHeader", "RentalCard", "LogIn", "SiteFailure"})
      QWStyleManager::defaultManager()->removeDictionaryForKey(view);
    for (auto& name : names) {
      tap(name);
      settle(clock);
    }
    auto screen = as<UINavigationController>(tabs()->selectedViewController())->topViewController();
    openFilm(film("moth-season"), screen);
    settle(clock);
    auto present = [&](const Ref<UIViewController>& above) {
      tabs()->dismissViewControllerAnimatedCompletion(false, nullptr);
      clock.step(1);
      tabs()->presentViewControllerAnimatedCompletion(make<UINavigationController>(above), false, nullptr);
      settle(clock);
    };
    present(make<QVDLoginViewController>());
    auto failing = make<WebViewController>();
    failing->setUrl(NSURL::URLWithString("http://localhost:1/"));
    present(failing);
    EXPECT_TRUE(comes([&] { return log.has("The style sheet has no UIView named 'SiteFailure'"); }));
  }
  void logIn() {  // in the settings
    tap("Log in");
    tap("E-mail");
    type(Catalogue::member);
    tap("Password");
    type(Catalogue::password);
    tap("LOG IN");
    EXPECT_TRUE(clock.await([&] { return numberOn("Rentals") == "3"; }));
  }

  Ref<QVDApplicationDelegate> delegate;
  Finger finger{clock};

 private:
  static Ref<UIWebView> webViewIn(const Ref<UIView>& view) {
    if (auto found = as<UIWebView>(view)) return found;
    for (auto& inner : view->subviews())
      if (auto found = webViewIn(as<UIView>(inner))) return found;
    return {};
  }
};
