#include "app/Classes/Catalogue/QVDUserDefaults.h"

#include "app/Classes/Catalogue/CatalogueLanguage.h"
#include "app/Classes/Framework/QVDPersistentDocument.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringValidationsAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QVDUserDefaults)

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

// Stores the viewer's own choice. `moviesLanguage` is stored too, but overwritten at each start.
static constexpr char chosenLanguageKey[] = "QVDUserDefaults_chosenLanguage";

void QVDUserDefaults::restoreMoviesLanguage(const String& fallback) {
  auto chosen = as<NSString>(NSUserDefaults::standardUserDefaults()->objectForKey(chosenLanguageKey));
  isRestoringLanguage_ = true;
  setMoviesLanguage(!commandLineLanguage.empty() ? commandLineLanguage : chosen ? chosen : fallback);
  isRestoringLanguage_ = false;
}
void QVDUserDefaults::moviesLanguageChanged() {
  if (!isRestoringLanguage_)
    NSUserDefaults::standardUserDefaults()->setObjectForKey(moviesLanguage(), chosenLanguageKey);
  QVDPersistentDocument::sharedDocument()->setCurrentLanguage(moviesLanguage());
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMoviesLanguageDidChangeNotification, nullptr);
  QWLocalizationManager::sharedManager()->setLanguage(moviesLanguage());
}

void QVDUserDefaults::moviesWifiQualityChanged() {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMoviesQualityDidChangeNotification, nullptr);
}

// ---- how the settings form offers the properties

// Labels the languages in the language of the interface, and lists that language before the others.
static void offerLanguages(QWPropertyExtendedAttributes& attributes, bool withOff) {
  auto label = [](const char* key) { return make<NSString>(QWLocalizedStringWithString(key)->utf8()); };
  auto valuesByLabel = make<NSMutableDictionary>();
  if (withOff) valuesByLabel->setObjectForKey("", label("Off"));
  auto order = make<NSMutableArray>();
  order->addObjectsFromArray(arrayOf("", CatalogueLanguage::ofInterface().code));  // found before its second entry
  for (auto& language : CatalogueLanguage::all()) {
    valuesByLabel->setObjectForKey(language.code, label(language.name));
    order->addObject(language.code);
  }
  attributes.setValuesAndLabels(valuesByLabel);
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
