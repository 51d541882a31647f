#include "app/Classes/Catalogue/CatalogueSite.h"

#include <algorithm>
#include <string_view>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringValidationsAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Foundation/Web/WebTransfer.h"

// ---- the configuration

static String infoValue(Key key) {
  auto value = as<NSString>(NSBundle::mainBundle()->objectForInfoDictionaryKey(key));
  return value ? value : "";
}
// Returns a host without the prefix and the slash that people often add: " https://www.Example.org/ " becomes
// "example.org".
static String host(Key key) {
  auto spaces = NSCharacterSet::whitespaceAndNewlineCharacterSet();
  auto host = infoValue(key)->stringByTrimmingCharactersInSet(spaces)->lowercaseString();
  for (std::string_view prefix : {"https://", "http://", "www."})
    if (host->utf8().starts_with(prefix)) host = host->substringFromIndex(prefix.size());
  return host->hasSuffix("/") ? host->substringToIndex(host->length() - 1) : host;
}

static bool isHost(const String& text) {
  return isValidFormat(text, "[^\\s/\\\\?#@%:]+(:[0-9]+)?") &&
         WebAddress::of(NSURL::URLWithString(format("https://www.%@/", text)));
}
// Returns the file with the certificate of the site's own authority, or null if there is none.
static String authorityFile() {
  return NSBundle::mainBundle()->pathForResourceOfType(infoValue("QVDCertificateAuthority"), "pem");
}

String CatalogueSite::configurationError() {
  for (auto kind : {&CatalogueLanguage::hostKey, &CatalogueLanguage::plainHostKey})
    for (auto& language : CatalogueLanguage::all())
      if (auto key = language.*kind; !isHost(host(key)))
        return format("%s in %@/Info.plist must be a host, such as films.example.org. It is \"%@\".", key,
                      NSBundle::mainBundle()->bundlePath(), infoValue(key));
  if (auto file = authorityFile()) {
    auto certificate = NSData::dataWithContentsOfFile(file);
    if (!certificate || certificate->string().find("-----BEGIN CERTIFICATE-----") == std::string::npos)
      return format("%@ must contain a certificate in PEM format.", file);
  }
  return {};
}

String CatalogueSite::address(const String& language) {
  return format("https://www.%@/", host(CatalogueLanguage::of(language).hostKey));
}
String CatalogueSite::plainAddress(const String& language) {
  return format("http://www.%@/", host(CatalogueLanguage::of(language).plainHostKey));
}
static bool isOnThisMachine() {
  auto isLocal = [](auto& language) {
    auto address = WebAddress::of(NSURL::URLWithString(CatalogueSite::address(language.code)));
    return address && address->isOnThisMachine();
  };
  return std::ranges::all_of(CatalogueLanguage::all(), isLocal);
}
Ref<NSURL> CatalogueSite::pageURL(const char* CatalogueLanguage::*path) {
  auto& language = CatalogueLanguage::ofInterface();
  return NSURL::URLWithString(format("%@%s", address(language.code), language.*path));
}
String CatalogueSite::apiKey() { return infoValue("QVDCatalogueKey"); }
String CatalogueSite::frenchOnlyPartner() { return infoValue("QVDFrenchPartner"); }

String CatalogueSite::deviceLanguage() { return QWLocalizationCurrentLocalization(); }
String CatalogueSite::moviesLanguage() { return sharedInstance<QVDUserDefaults>()->moviesLanguage(); }

std::string CatalogueSite::percentEscaped(const String& text) {
  return text ? addPercentEscapes(text, "", QWSpecialURLCharacters)->utf8() : "";
}

// ---- the member's session

static constexpr char sessionKey[] = "userInfo", issuerKey[] = "userInfo_issuer";

// All hosts of a catalogue have the same members, so a session that one of them issued is valid at the others.
static String issuer() {
  std::string hosts;
  for (auto& language : CatalogueLanguage::all()) hosts += (hosts.empty() ? "" : " ") + host(language.hostKey)->utf8();
  return hosts;
}

// Earlier versions stored the session without its issuer. Returns whether this site may have issued such a session.
//
// Applications with the same bundle identifier share their settings. Under our identifier, the session comes from the
// catalogue on this machine, so no other catalogue may get it. An application with another identifier has its own
// settings, so the session is its own, too.
static bool mayHaveIssuedOldSession() {
  return isOnThisMachine() || !equal(NSBundle::mainBundle()->bundleIdentifier(), "com.gloamridge.QVD");
}
Dictionary CatalogueSite::memberSession() {
  auto defaults = NSUserDefaults::standardUserDefaults();
  auto known = defaults->stringForKey(issuerKey);
  bool isValid = known ? equal(known, issuer()) : mayHaveIssuedOldSession();
  return isValid ? as<NSDictionary>(defaults->objectForKey(sessionKey)) : nullptr;
}
void CatalogueSite::setMemberSession(const Dictionary& session) {
  auto defaults = NSUserDefaults::standardUserDefaults();
  defaults->setObjectForKey(session, sessionKey);
  defaults->setObjectForKey(session ? issuer() : nullptr, issuerKey);
  defaults->synchronize();
}
String CatalogueSite::memberToken() {
  auto session = memberSession();
  return session ? as<NSString>(session["token"]) : nullptr;
}

// ---- the start

// Stores this site as the issuer of a session from an earlier version.
static void bindOldSession() {
  bool isBound = bool(NSUserDefaults::standardUserDefaults()->objectForKey(issuerKey));
  if (auto session = CatalogueSite::memberSession(); session && !isBound) CatalogueSite::setMemberSession(session);
}
void CatalogueSite::prepare() {
  auto file = authorityFile();
  if (auto authority = file ? NSData::dataWithContentsOfFile(file) : nullptr)
    WebTransfer::trustAuthorities(authority->string());
  WebTransfer::HostOverrides overrides;
  if (auto server = infoValue("QVDCatalogueServer")->utf8(); !server.empty())
    for (auto& language : CatalogueLanguage::all())
      overrides[NSURL::URLWithString(address(language.code))->host()->utf8()] = server;
  WebTransfer::setHostOverrides(overrides);
  NetworkReachability::setServiceIsOnThisMachine(isOnThisMachine());
  bindOldSession();
}
