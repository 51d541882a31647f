#include "app/Classes/QVDApplicationDelegate.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Classes-iPad/QVDTabBarController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "app/Classes/NewsletterOffer.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "framework/Classes/Mappings/QWMappingContext.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Time/NSLocale.h"

IMPLEMENT(QVDApplicationDelegate)

void QVDApplicationDelegate::init() {
  super::init();
  CatalogueSite::prepare();
  ZUVOdeDelegateMessageHandler::sharedMessageHandler();
  QWMappingContext::loadContentOfFileNamed("QVDMappings");
  QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles");
  QWConfiguration::initWithContentOfFileNamesType("Brenvold", QWConfigurationTypeRelease);
}

// The first of the viewer's languages that the films are described in.
static String preferredLanguage() {
  for (auto& language : NSLocale::preferredLanguages()) {
    auto name = as<NSString>(language);
    if (isFrench(name)) return "fr";
    if (name->hasPrefix("en")) return "en";
  }
  return "en";
}

// It stays so: downloads that were cut off go on, and films expire in time.
static void openLibrary() {
  auto document = QVDDocument::sharedDocument();
  for (auto key : {QVDFavoritesKey, QVDDownloadedKey}) {
    document->retainObjectsForKey(key);
    document->objectsForKey(key);
  }
}

// The viewer's own films stay when the language changes. What is said of them comes anew then, as soon as it can be
// had.
static void describeLibrary() {
  if (!ZUVOdeDelegateMessageHandler::isOnline()) return;
  for (auto& each : QVDDocument::sharedDocument()->moviesInOtherLanguages()) {
    auto film = as<QVDMovie>(each);
    film->setFeedSourceForDetails(QVDWebService::sourceForMovieDetails(film));
    film->feedSourceForDetails()->fetchRange({0, 1});
  }
}

bool QVDApplicationDelegate::applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) {
  forgetFeedStarts();
  sharedInstance<QVDUserDefaults>()->restoreMoviesLanguage(preferredLanguage());
  setWindow(make<UIWindow>(UIScreen::mainScreen()->bounds()));
  window()->setTintColor(ZUVOdeearance::titleColor());  // also of what appears before it: alerts, sheets
  window()->makeKeyAndVisible();                        // the first screen may bring up an alert at once
  window()->setRootViewController(firstScreen());
  openLibrary();
  QWBindingsContext context(this);
  bindExecuteBlockImmediatlyWithBlock(Object(QVDDocument::sharedDocument()), "currentLanguage", true,
                                      [](auto&) { describeLibrary(); });
  bindNotificationNameWithBlock(kNetworkReachabilityChangedNotification, [](auto&) { describeLibrary(); });
  offerNewsletter(as<UITabBarController>(window()->rootViewController()));
  WebDataSingleton::postUpdateTokenWithCompletion([](auto&) {});
  return true;
}
Ref<UIViewController> QVDApplicationDelegate::firstScreen() { return make<QVDTabBarController>(); }
void QVDApplicationDelegate::applicationDidBecomeActive(Application) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(kApplicationBecameActiveNotification, nullptr);
  WebDataSingleton::getMyRentals();
}

void QVDApplicationDelegate::applicationDidEnterBackground(Application) { QVDDocument::sharedDocument()->save(); }
void QVDApplicationDelegate::applicationWillTerminate(Application) { QVDDocument::sharedDocument()->save(); }
