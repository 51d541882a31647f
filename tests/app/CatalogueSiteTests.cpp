#include "app/Classes/Catalogue/CatalogueSite.h"
#include "catalogue/Catalogue.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Web/WebTransfer.h"
#include "tests/app/Viewer.h"

namespace {

class SiteSettings : public Viewer {
 protected:
  ~SiteSettings() override {
    NSBundle::setMainBundle(previousBundle_);
    WebTransfer::setHostOverrides({});
    NetworkReachability::setServiceIsOnThisMachine(false);
  }

  void configure(const std::string& english, const std::string& french = "fr.films.example",
                 const std::string& identifier = "com.gloamridge.QVD") {
    std::string entries;
    for (auto& [key, value] : {std::pair<const char*, std::string>("QVDEnglishHost", english),
                               {"QVDFrenchHost", french},
                               {"QVDEnglishPlainHost", "http://www.films.example"},
                               {"QVDFrenchPlainHost", "films.example:8080"},
                               {"QVDCertificateAuthority", "authority"},
                               {"CFBundleIdentifier", identifier}})
      entries += "<key>" + std::string(key) + "</key><string>" + value + "</string>";
    home.write("bundle/Info.plist", "<plist version=\"1.0\"><dict>" + entries + "</dict></plist>");
    NSBundle::setMainBundle(NSBundle::bundleWithPath(home.at("bundle")));
  }
  // Starts the application with these hosts, and returns whether a member is logged in.
  bool isLoggedInAt(const std::string& english, const std::string& french, const std::string& identifier) {
    configure(english, french, identifier);
    CatalogueSite::prepare();
    return bool(CatalogueSite::memberToken());
  }

 private:
  Ref<NSBundle> previousBundle_ = NSBundle::mainBundle();
};

constexpr char originalIdentifier[] = "com.gloamridge.QVD", ownIdentifier[] = "example.films";

TEST_F(SiteSettings, AcceptsHostsAsPeopleWriteThem) {
  for (auto host : {"films.example", " https://www.Films.example/\n", "www.films.example", "HTTPS://films.example"}) {
    configure(host);
    EXPECT_FALSE(CatalogueSite::configurationError()) << host;
    EXPECT_EQ(CatalogueSite::address("en")->utf8(), "https://www.films.example/") << host;
  }
  EXPECT_EQ(CatalogueSite::plainAddress("en")->utf8(), "http://www.films.example/");
  EXPECT_EQ(CatalogueSite::plainAddress("fr")->utf8(), "http://www.films.example:8080/");
}

TEST_F(SiteSettings, RejectsInvalidHosts) {
  for (auto host : {"", "ftp://films.example", "films.example/en", "my films", "ada@films.example",
                    "films.example:", "films.example:99999"}) {
    configure("films.example", host);
    auto error = CatalogueSite::configurationError();
    ASSERT_TRUE(error) << host;
    EXPECT_TRUE(error->hasPrefix("QVDFrenchHost in ") && error->containsString(host)) << error->utf8();
  }
}

TEST_F(SiteSettings, RejectsAnAuthorityThatIsNotInPEMFormat) {
  configure("films.example");
  for (auto& [text, isValid] : {std::pair<std::string, bool>{"", false},
                                {"\x30\x82\x03\x05", false},  // in DER format
                                {Catalogue::authority(), true}}) {
    home.write("bundle/authority.pem", text);
    auto error = CatalogueSite::configurationError();
    EXPECT_EQ(!error, isValid);
    EXPECT_TRUE(isValid || error->containsString("bundle/authority.pem"));
  }
}

TEST_F(SiteSettings, KeepsASessionForTheSiteThatIssuedIt) {
  configure("films.example");
  CatalogueSite::setMemberSession(dictionaryOf({{"token", "t"}, {"username", "ada"}}));
  EXPECT_FALSE(isLoggedInAt("other.example", "fr.films.example", ownIdentifier));
  EXPECT_FALSE(isLoggedInAt("films.example", "other.example", ownIdentifier));
  EXPECT_TRUE(isLoggedInAt("https://www.films.example", "fr.films.example", ownIdentifier));
}

TEST_F(SiteSettings, ReadsTheSessionsOfEarlierVersions) {
  struct Case {
    const char *english, *french, *identifier;
    bool isLoggedIn;
  };
  for (auto& [english, french, identifier, isLoggedIn] :
       {Case{"localhost:8443", "fr.localhost:8443", originalIdentifier, true},
        {"films.example", "films.example", ownIdentifier, true},
        {"films.example", "films.example", originalIdentifier,
         false},  // a copy of the application's resources with the same identifier
        {"localhost:8443", "films.example", originalIdentifier, false}}) {
    CatalogueSite::setMemberSession(nullptr);
    NSUserDefaults::standardUserDefaults()->setObjectForKey(dictionaryOf({{"token", "t"}}), "userInfo");
    EXPECT_EQ(isLoggedInAt(english, french, identifier), isLoggedIn) << english << " " << french << " " << identifier;
    EXPECT_FALSE(isLoggedInAt("other.example", french, identifier))
        << "the first start has bound the session to its site";
  }
}

TEST_F(SiteSettings, RecognizesACopyThatNamesTheLocalCatalogue) {
  namespace fs = std::filesystem;
  auto copy = home.at("copy")->utf8();
  fs::copy("resources", copy, fs::copy_options::recursive);
  EXPECT_TRUE(Catalogue::isNamedBy(copy));

  home.write("copy/catalogue.pem", "mine");
  home.write("made/empty", "");
  Catalogue(Catalogue::usualPort).writeBundle(copy, home.at("made")->utf8());
  EXPECT_EQ(NSData::dataWithContentsOfFile(home.at("copy/catalogue.pem"))->string(), "mine");
  EXPECT_EQ(NSData::dataWithContentsOfFile(home.at("made/catalogue.pem"))->string(), Catalogue::authority());

  for (auto other : {"bundle", "missing"}) {
    configure("films.example", "fr.localhost:8443");
    EXPECT_FALSE(Catalogue::isNamedBy(home.at(other)->utf8())) << other;
  }
}

}  // namespace
