#include "app/Classes/Catalogue/CatalogueLanguage.h"

#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"

// For another language, add a row here, its hosts to Info.plist, and the application's texts to the resources. A
// session is bound to the hosts of all languages (see `issuer` in CatalogueSite.cpp), so all members have to log in
// again.
static constexpr CatalogueLanguage languages[] = {
    {
        .code = "en",
        .name = "English",
        .hostKey = "QVDEnglishHost",
        .plainHostKey = "QVDEnglishPlainHost",
        .mostPopular = "most_popular",
        .forKids = "kids_cartoon",
        .newsletter = "bulletin_qvd",
        .registration = "member/register/",
        .passwordReset = "member/reset-password/",
        .receipts = "transaction/subscriptions/order_history",
        .unsubscription = "unsubscribe/",
    },
    {
        .code = "fr",
        .name = "French",
        .hostKey = "QVDFrenchHost",
        .plainHostKey = "QVDFrenchPlainHost",
        .mostPopular = "plus_vus",
        .forKids = "Animation_enfant",
        .newsletter = "bulletin_zrt",
        .registration = "membre/enregistrement/",
        .passwordReset = "membre/reinit-mot-de-passe/",
        .receipts = "transaction/abonnements/historique",
        .unsubscription = "desabonnement/",
    },
};

std::span<const CatalogueLanguage> CatalogueLanguage::all() { return languages; }
const CatalogueLanguage* CatalogueLanguage::find(const String& language) {
  for (auto& each : languages)
    if (equal(language, String(each.code)) || (language && language->hasPrefix(format("%s-", each.code)))) return &each;
  return nullptr;
}
const CatalogueLanguage& CatalogueLanguage::of(const String& language) {
  auto found = find(language);
  return found ? *found : languages[0];
}
const CatalogueLanguage& CatalogueLanguage::ofInterface() {
  return of(QWLocalizationManager::sharedManager()->language());
}
