#include "app/Classes/QVDApplicationDelegate.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Classes-iPad/QVDTabBarController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "app/Classes/Library/FilmTextFetcher.h"
#include "app/Classes/Library/QVDDocument.h"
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

// Returns the first of the viewer's preferred languages in which films are available.
static String preferredLanguage() {
  for (auto& language : NSLocale::preferredLanguages())
    if (auto available = CatalogueLanguage::find(as<NSString>(language))) return available->code;
  return CatalogueLanguage::of(nullptr).code;
}

// Keeps the viewer's lists loaded, so that interrupted downloads continue and films expire in time.
static void loadLibrary() {
  auto document = QVDDocument::sharedDocument();
  for (auto key : {QVDFavoritesKey, QVDDownloadedKey}) {
    document->retainObjectsForKey(key);
    document->objectsForKey(key);
  }
}

// Fetches the texts of the viewer's own films in the current language, as soon as there is a network. The films
// themselves stay when the language changes.
void QVDApplicationDelegate::fetchLibraryTexts() {
  if (!ZUVOdeDelegateMessageHandler::isOnline()) return;
  textFetchers_.clear();
  for (auto& film : QVDDocument::sharedDocument()->moviesInOtherLanguages())
    textFetchers_.push_back(make<FilmTextFetcher>(as<QVDMovie>(film)));
}

bool QVDApplicationDelegate::applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) {
  forgetFeedStarts();
  sharedInstance<QVDUserDefaults>()->restoreMoviesLanguage(preferredLanguage());
  setWindow(make<UIWindow>(UIScreen::mainScreen()->bounds()));
  window()->setTintColor(
      ZUVOdeearance::titleColor());  // before any screen, because alerts and action sheets use it, too
  window()->makeKeyAndVisible();     // the first screen may show an alert at once
  window()->setRootViewController(firstScreen());
  loadLibrary();
  QWBindingsContext context(this);
  bindExecuteBlockImmediatlyWithBlock(Object(QVDDocument::sharedDocument()), "currentLanguage", true,
                                      [this](auto&) { fetchLibraryTexts(); });
  for (auto name : {kNetworkReachabilityChangedNotification, UIApplicationWillEnterForegroundNotification})
    bindNotificationNameWithBlock(name, [this](auto&) { fetchLibraryTexts(); });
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
