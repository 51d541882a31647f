#include "app/Classes/Catalogue/CatalogueSite.h"

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/Foundation/Web/WebTransfer.h"

static String configured(Key key) {
  auto value = as<NSString>(NSBundle::mainBundle()->objectForInfoDictionaryKey(key));
  return value ? value : "";
}
void CatalogueSite::prepare() {
  auto file = NSBundle::mainBundle()->pathForResourceOfType(configured("QVDCertificateAuthority"), "pem");
  if (auto authority = file ? NSData::dataWithContentsOfFile(file) : nullptr)
    WebTransfer::trustAuthorities(authority->string());
  WebTransfer::Detours detours;
  if (auto server = configured("QVDCatalogueServer")->utf8(); !server.empty())
    for (auto language : {"en", "fr"}) detours[NSURL::URLWithString(address(language))->host()->utf8()] = server;
  WebTransfer::setDetours(detours);
  NetworkReachability::setServiceIsOnThisMachine(configured("QVDEnglishHost")->hasPrefix("localhost"));
}

String CatalogueSite::address(const String& language) {
  return format("https://www.%@/", configured(isFrench(language) ? "QVDFrenchHost" : "QVDEnglishHost"));
}
String CatalogueSite::plainAddress(const String& language) {
  return format("http://www.%@/", configured(isFrench(language) ? "QVDFrenchPlainHost" : "QVDEnglishPlainHost"));
}
Ref<NSURL> CatalogueSite::page(const char* french, const char* english) {
  bool inFrench = isInterfaceFrench();
  return NSURL::URLWithString(format("%@%s", address(inFrench ? "fr" : "en"), inFrench ? french : english));
}
String CatalogueSite::apiKey() { return configured("QVDCatalogueKey"); }
String CatalogueSite::alwaysFrenchPartner() { return configured("QVDFrenchPartner"); }

String CatalogueSite::interfaceLanguage() { return QWLocalizationCurrentLocalization(); }
String CatalogueSite::moviesLanguage() { return sharedInstance<QVDUserDefaults>()->moviesLanguage(); }

static constexpr char sessionKey[] = "userInfo";
Dictionary CatalogueSite::member() {
  return as<NSDictionary>(NSUserDefaults::standardUserDefaults()->objectForKey(sessionKey));
}
void CatalogueSite::setMember(const Dictionary& session) {
  NSUserDefaults::standardUserDefaults()->setObjectForKey(session, sessionKey);
  NSUserDefaults::standardUserDefaults()->synchronize();
}
String CatalogueSite::memberToken() {
  auto session = member();
  return session ? as<NSString>(session["token"]) : nullptr;
}

std::string CatalogueSite::escaped(const String& text) {
  return text ? addPercentEscapes(text, "", QWSpecialURLCharacters)->utf8() : "";
}
