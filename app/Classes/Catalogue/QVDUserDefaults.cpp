#include "app/Classes/Catalogue/QVDUserDefaults.h"

#include "app/Classes/Framework/QVDPersistentDocument.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringValidationsAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QVDUserDefaults)

bool isFrench(const String& language) {
  return language && (language->isEqualToString("fr") || language->hasPrefix("fr-"));
}
bool isInterfaceFrench() { return isFrench(QWLocalizationManager::sharedManager()->language()); }

void QVDUserDefaults::postInit() {
  setNewsLetterEnabled(false);
  setMoviesWifiQuality(QVDMovieQuality1080p);
  setMovies3GQuality(QVDMovieQuality360p);
  setCaptionsLanguage("");
  setNewsLetterPopupHasBeenDisplayed(false);
  super::postInit();
}

bool QVDUserDefaults::captionsEnabled() const { return captionsLanguage() && captionsLanguage()->length(); }

// ---- the language

// The viewer's own choice. The property is stored as well, but holds whatever the last start has set.
static constexpr char chosenLanguage[] = "QVDUserDefaults_chosenLanguage";

void QVDUserDefaults::beginInLanguage(const String& language) {
  auto chosen = as<NSString>(NSUserDefaults::standardUserDefaults()->objectForKey(chosenLanguage));
  isBeginning_ = true;
  setMoviesLanguage(!languageOfThisRun.empty() ? languageOfThisRun : chosen ? chosen : language);
  isBeginning_ = false;
}
void QVDUserDefaults::moviesLanguageChanged() {
  if (!isBeginning_) NSUserDefaults::standardUserDefaults()->setObjectForKey(moviesLanguage(), chosenLanguage);
  QVDPersistentDocument::sharedDocument()->setCurrentLanguage(moviesLanguage());
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMoviesLanguageDidChangeNotification, nullptr);
  QWLocalizationManager::sharedManager()->setLanguage(moviesLanguage());
}

void QVDUserDefaults::moviesWifiQualityChanged() {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMoviesQualityDidChangeNotification, nullptr);
}

// ---- how the settings are offered

// Under the names that they have now, the interface's own language before the other.
static void offerLanguages(QWPropertyExtendedAttributes& attributes, bool orNone) {
  auto named = [](const char* key) { return make<NSString>(QWLocalizedStringWithString(key)->utf8()); };
  auto offered = make<NSMutableDictionary>();
  if (orNone) offered->setObjectForKey("", named("Off"));
  offered->setObjectForKey("fr", named("French"));
  offered->setObjectForKey("en", named("English"));
  attributes.setValuesAndLabels(offered);
  auto order = isInterfaceFrench() ? arrayOf("", "fr", "en") : arrayOf("", "en", "fr");
  attributes.setSortingBlock([order](const Object& a, const String&, const Object& b, const String&) {
    auto first = order->indexOfObject(a), second = order->indexOfObject(b);
    return first < second ? -1 : first > second;
  });
}
void QVDUserDefaults::moviesLanguageExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
  offerLanguages(attributes, false);
}
void QVDUserDefaults::captionsLanguageExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
  offerLanguages(attributes, true);
}

void QVDUserDefaults::moviesWifiQualityExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
  static auto& qualities = *new auto(QWEnumDefinitionFunc("QVDMovieQuality", false,
                                                          "QVDMovieQuality360p, QVDMovieQuality480p, "
                                                          "QVDMovieQuality480pHQ, QVDMovieQuality720p, "
                                                          "QVDMovieQuality1080p",
                                                          {0, 1, 2, 3, 4}));
  attributes.setEnumDescriptor(qualities);
  attributes.setSortingBlock([](const Object& a, const String&, const Object& b, const String&) {
    return as<NSNumber>(a)->compare(as<NSNumber>(b));
  });
}
void QVDUserDefaults::movies3GQualityExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
  moviesWifiQualityExtendedAttributes(attributes);
}

void QVDUserDefaults::newsLetterEmailExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
  attributes.setValidationPredicate(NSPredicate::predicateWithBlock(
      [settings = Weak<QVDUserDefaults>(this)](auto&) { return isValidEmail(settings.get()->newsLetterEmail()); }));
}
