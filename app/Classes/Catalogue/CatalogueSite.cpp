#include "app/Classes/Catalogue/CatalogueSite.h"

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/Foundation/Web/WebTransfer.h"

static String infoValue(Key key) {
  auto value = as<NSString>(NSBundle::mainBundle()->objectForInfoDictionaryKey(key));
  return value ? value : "";
}
void CatalogueSite::prepare() {
  auto file = NSBundle::mainBundle()->pathForResourceOfType(infoValue("QVDCertificateAuthority"), "pem");
  if (auto authority = file ? NSData::dataWithContentsOfFile(file) : nullptr)
    WebTransfer::trustAuthorities(authority->string());
  WebTransfer::Detours detours;
  if (auto server = infoValue("QVDCatalogueServer")->utf8(); !server.empty())
    for (auto language : {"en", "fr"}) detours[NSURL::URLWithString(address(language))->host()->utf8()] = server;
  WebTransfer::setDetours(detours);
  NetworkReachability::setServiceIsOnThisMachine(infoValue("QVDEnglishHost")->hasPrefix("localhost"));
}

String CatalogueSite::address(const String& language) {
  return format("https://www.%@/", infoValue(isFrench(language) ? "QVDFrenchHost" : "QVDEnglishHost"));
}
String CatalogueSite::plainAddress(const String& language) {
  return format("http://www.%@/", infoValue(isFrench(language) ? "QVDFrenchPlainHost" : "QVDEnglishPlainHost"));
}
Ref<NSURL> CatalogueSite::pageURL(const char* frenchPath, const char* englishPath) {
  bool inFrench = isInterfaceFrench();
  return NSURL::URLWithString(format("%@%s", address(inFrench ? "fr" : "en"), inFrench ? frenchPath : englishPath));
}
String CatalogueSite::apiKey() { return infoValue("QVDCatalogueKey"); }
String CatalogueSite::frenchOnlyPartner() { return infoValue("QVDFrenchPartner"); }

String CatalogueSite::interfaceLanguage() { return QWLocalizationCurrentLocalization(); }
String CatalogueSite::moviesLanguage() { return sharedInstance<QVDUserDefaults>()->moviesLanguage(); }

static constexpr char sessionKey[] = "userInfo";
Dictionary CatalogueSite::memberSession() {
  return as<NSDictionary>(NSUserDefaults::standardUserDefaults()->objectForKey(sessionKey));
}
void CatalogueSite::setMemberSession(const Dictionary& session) {
  NSUserDefaults::standardUserDefaults()->setObjectForKey(session, sessionKey);
  NSUserDefaults::standardUserDefaults()->synchronize();
}
String CatalogueSite::memberToken() {
  auto session = memberSession();
  return session ? as<NSString>(session["token"]) : nullptr;
}

std::string CatalogueSite::percentEscaped(const String& text) {
  return text ? addPercentEscapes(text, "", QWSpecialURLCharacters)->utf8() : "";
}
