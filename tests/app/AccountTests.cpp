#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Library/QVDWebService.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UIWindow.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "tests/app/Online.h"

namespace {

class RentalObserver : public NSObject {
  OBJECT(RentalObserver, NSObject)
  void init() override {
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
        this, "recordUpdate:", QVDMyRentalsUpdateNotification, nullptr);
  }
  void recordUpdate(const Object& notification) {
    auto rentals = as<NSDictionary>(as<NSNotification>(notification)->object());
    updates += rentals ? std::to_string(rentals->count()) : "-";
  }
  OPERATION("recordUpdate:", recordUpdate)
  std::string updates;
};
IMPLEMENT(RentalObserver)

class Account : public Online {
 protected:
  using Success = WebDataSingleton::Completion;
  // Runs a call and returns its response, or the error's code as a number.
  Object awaitResponse(const std::function<void(Success, WebDataSingleton::Failure)>& call) {
    Object answer;
    bool isDone = false;
    call([&](auto& value) { answer = value, isDone = true; },
         [&](auto& error) { answer = box(error->code()), isDone = true; });
    EXPECT_TRUE(clock.await([&] { return isDone; }));
    return answer;
  }
  void logIn() {
    auto answer = awaitResponse([](auto success, auto failure) {
      WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure(Catalogue::member, Catalogue::password,
                                                                              success, failure);
    });
    NSUserDefaults::standardUserDefaults()->setObjectForKey(answer, "userInfo");
  }
  void logOut() {
    bool done = false;
    WebDataSingleton::logOutHandlerCompletion([&] { done = true; });
    EXPECT_TRUE(clock.await([&] { return done; }));
  }
  static Ref<WebDataSingleton> shared() { return WebDataSingleton::sharedInstance(); }
  std::string lastToken(const std::string& part) { return catalogue.asked(part).back().header("UUID_USER"); }

  Ref<RentalObserver> observer = make<RentalObserver>();
};

TEST_F(Account, KnowsTheMembersRentalsUntilTheLogOut) {
  EXPECT_FALSE(awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); }));
  EXPECT_EQ(observer->updates, "");
  logIn();
  awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
  EXPECT_EQ(observer->updates, "3");
  auto rental = as<NSDictionary>(shared()->myRentals()["concrete-summer"]);
  EXPECT_TRUE(rental && rental["film_jacket"] && dateFrom(rental["expiration_date"]));

  catalogue.answerInstead("active-rentals", [](auto& exchange) { exchange.answer(500, "{}"); });
  EXPECT_FALSE(awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); }));
  EXPECT_EQ(observer->updates, "3-");
  EXPECT_EQ(shared()->myRentals()->count(), 3u);

  auto token = CatalogueSite::memberToken()->utf8();
  logOut();
  EXPECT_EQ(observer->updates, "3--");
  EXPECT_EQ(shared()->myRentals()->count(), 0u);
  EXPECT_FALSE(CatalogueSite::memberToken());
  awaitResponse([](auto done, auto) { WebDataSingleton::getChannelsWithCompletion(done); });
  EXPECT_EQ(lastToken("channels"), "");
  EXPECT_FALSE(log.has(token) || log.has(Catalogue::apiKey));
}

TEST_F(Account, DeletesTheMembersCookiesAtALogOutWithoutANetwork) {
  catalogue.answerInstead("sessions/", [](auto& exchange) {
    exchange.answer(200, R"({"token":"t"})", "Content-Type: application/json\r\nSet-Cookie: member=ada; Path=/\r\n");
  });
  logIn();
  catalogue.answerInstead("sessions/logout", [](auto& exchange) { exchange.reset(); });
  auto browser = Browser::running();
  logOut();
  EXPECT_TRUE(clock.await([&] { return !catalogue.asked("logout").empty(); }));
  EXPECT_EQ(catalogue.asked("logout").back().header("cookie"), "member=ada") << "this session is to be ended";
  awaitResponse([](auto done, auto) { WebDataSingleton::getChannelsWithCompletion(done); });
  EXPECT_EQ(catalogue.asked("channels").back().header("cookie"), "");
  EXPECT_NE(Browser::running(), browser) << "the next member's pages would get the cookies of this one's";
}

// The member may be paying on a page when the catalogue rejects the token.
TEST_F(Account, KeepsTheCookiesOfOpenPagesUntilTheNextLogInOrLogOut) {
  auto browser = Browser::running();
  auto cookie = dictionaryOf({{"name", "member"}, {"value", "ada"}, {"url", catalogue.address("")}});
  auto cookies = [&] {
    auto result = browser->sendAndWait("Storage.getCookies", dictionaryOf({}), "", 20);
    return as<NSArray>(result.value()["cookies"])->count();
  };
  for (bool logsIn : {true, false}) {
    browser->send("Storage.setCookies", dictionaryOf({{"cookies", arrayOf(cookie)}}));
    WebDataSingleton::eraseUserTokenAndRentals();
    EXPECT_EQ(cookies(), 1u);
    EXPECT_NE(Browser::running(), browser) << "new pages would get them, too";
    logsIn ? logIn() : logOut();
    EXPECT_EQ(cookies(), 0u) << logsIn;
  }
}

TEST_F(Account, SendsTheTokenOnlyWhereItIsNeeded) {
  auto partners = [](auto done, auto) { WebDataSingleton::getPartnersWithCompletion(done); };
  auto answerCacheable = [](auto& exchange) {
    bool isFirst = !parametersOf(exchange.request.query).contains("page");
    exchange.answer(200, isFirst ? R"({"data":[{"slug":"a"}]})" : R"({"data":[]})",
                    "Content-Type: application/json\r\nCache-Control: max-age=600\r\n");
  };
  catalogue.answerInstead("partners", answerCacheable, 0);
  awaitResponse(partners);
  logIn();
  awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
  awaitResponse([](auto done, auto failed) {
    WebDataSingleton::getFilmWithSlugAndCompletionWithFailure("moth-season", done, failed);
  });
  for (auto part : {"active-rentals", "films"}) EXPECT_EQ(lastToken(part), CatalogueSite::memberToken()->utf8());
  awaitResponse([](auto done, auto) { WebDataSingleton::getChannelsWithCompletion(done); });
  EXPECT_EQ(lastToken("channels"), "");
  awaitResponse(partners);
  EXPECT_EQ(catalogue.asked("partners").size(), 2u) << "both pages are cached, whoever is logged in";
}

TEST_F(Account, RequestsRentalsUntilItReceivesThem) {
  logIn();
  catalogue.answerInstead(
      "active-rentals", [](auto& exchange) { exchange.answer(503, ""); }, 3);
  NetworkReachability::setStatus(NotReachable);
  awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
  clock.step(100);
  EXPECT_EQ(catalogue.asked("active-rentals").size(), 1u) << "there is no network";
  NetworkReachability::setStatus(ReachableViaWiFi);
  EXPECT_TRUE(clock.await([&] { return observer->updates == "--"; }));
  clock.step(6);
  EXPECT_TRUE(clock.await([&] { return observer->updates == "---"; }));
  clock.step(11);
  EXPECT_TRUE(clock.await([&] { return observer->updates == "---3"; }));
}

// Rentals must end on time even if the device's date is changed meanwhile. A rental whose end has already passed stays
// until the catalogue removes it.
TEST_F(Account, EndsRentalsOnTime) {
  clock.step(0.3);  // real times aren't whole seconds, either
  logIn();
  catalogue.answerInstead("active-rentals", [](auto& exchange) {
    exchange.answer(200, R"({"data":[{"film_slug":"a","expiration_date":"2015-04-01T14:00:00Z"},
                                     {"film_slug":"b","expiration_date":"2015-04-01T12:05:00Z"},
                                     {"film_slug":"c","expiration_date":"2015-04-01T11:00:00Z"}, {"film_slug":" "}]})",
                    "Content-Type: application/json\r\n");
  });
  awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
  clock.setDateWrongBy(1e6);
  clock.step(299);
  EXPECT_EQ(observer->updates, "3");
  clock.step(1);
  EXPECT_EQ(observer->updates, "32");
  EXPECT_FALSE(WebDataSingleton::rentalOfFilm("b"));
  clock.step(7200);
  EXPECT_EQ(observer->updates, "321");
}

TEST_F(Account, ReadsRentalsInTheLanguageOfTheFilms) {
  settings()->setMoviesLanguage("fr");
  logIn();
  awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
  EXPECT_EQ(valueAt(shared()->myRentals(), {"concrete-summer", "film_title"})->description()->utf8(), "Été de béton");
}

TEST_F(Account, KnowsANewRentalAtOnce) {
  logIn();
  Gate earlierResponse;
  catalogue.answerInstead("active-rentals", earlierResponse.answer(R"({"data":[]})"));
  bool isDone = false;
  WebDataSingleton::getMyRentalsWithCompletion([&](auto&) { isDone = true; });
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("active-rentals").size() == 1; }));
  WebDataSingleton::markFilmAsRented("moth-season");
  earlierResponse.open();
  EXPECT_TRUE(clock.await([&] { return isDone; }));
  EXPECT_TRUE(WebDataSingleton::rentalOfFilm("moth-season")) << "that response is older than the rental";
  logOut();
  EXPECT_FALSE(WebDataSingleton::rentalOfFilm("moth-season")) << "it belonged to the member who has logged out";
}

TEST_F(Account, RepeatsARequestIfTheLanguageChangesMeanwhile) {
  Gate late;
  catalogue.answerInstead("partners", late.answer(R"({"rental_desc": "A rental lasts 48 hours."})"));
  Object answer;
  WebDataSingleton::getPartnerWithSlugAndCompletionAndFailure(
      "paper-boat", [&](auto& a) { answer = a; }, nullptr);
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("partners").size() == 1; }));
  settings()->setMoviesLanguage("fr");
  late.open();
  EXPECT_TRUE(clock.await([&] { return bool(answer); }));
  EXPECT_EQ(valueAt(answer, {"rental_desc"})->description()->utf8(), "Une location dure 48 heures.");
}

TEST_F(Account, LogsInOnlyWithASessionThatSettingsCanStore) {
  const std::pair<const char*, const char*> cases[] = {
      {"{\"token\":\"t\",\"age\":null,\"clubs\":[null,{\"id\":7,\"name\":null}]}",
       "{token = t; clubs = ({id = 7}); username = ada}"},
      {"{\"token\":\"\",\"username\":\"ada\"}", "-1011"},
      {"{\"status\":-1,\"token\":\"t\",\"username\":\"ada\"}", "-1013"},
      {"[]", "-1011"},
      {"null", "-1011"}};
  for (auto& [answer, expected] : cases) {
    catalogue.answerInstead("sessions",
                            [answer](auto& e) { e.answer(200, answer, "Content-Type: application/json\r\n"); });
    auto session = awaitResponse([](auto success, auto failure) {
      WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure("ada", "x", success, failure);
    });
    EXPECT_EQ(session->description()->utf8(), expected);
    NSUserDefaults::standardUserDefaults()->setObjectForKey(session, "userInfo");
    EXPECT_TRUE(equal(NSUserDefaults::standardUserDefaults()->objectForKey("userInfo"), session)) << answer;
  }
}

TEST_F(Account, LogsOutEvenIfTheCatalogueDoesNotRespond) {
  logIn();
  catalogue.answerInstead(
      "logout", [](auto& exchange) { exchange.breakOff(); }, 0);
  logOut();
  EXPECT_FALSE(CatalogueSite::memberToken()) << "before the catalogue responds";
  EXPECT_TRUE(clock.await([&] { return log.has("Failed to logout: "); }));
}

TEST_F(Account, IgnoresResponsesForThePreviousMember) {
  logIn();
  Gate late;
  catalogue.answerInstead("active-rentals", late.answer("{\"data\":[{\"film_slug\":\"a\"}]}"));
  catalogue.answerInstead("update-token", late.answer("{\"token\":\"late\"}"));
  int answers = 0;
  WebDataSingleton::getMyRentalsWithCompletion([&](auto& answer) { answers += !answer; });
  WebDataSingleton::postUpdateTokenWithCompletion([&](auto& answer) { answers += !answer; });
  logOut();
  EXPECT_FALSE(CatalogueSite::memberToken());
  logIn();
  auto next = CatalogueSite::memberToken();
  late.open();
  EXPECT_TRUE(clock.await([&] { return answers == 2; }));
  EXPECT_EQ(shared()->myRentals()->count(), 0u);
  EXPECT_TRUE(equal(CatalogueSite::memberToken(), next));
}

TEST_F(Account, KeepsAMemberWhoLogsInWhileAnotherIsLoggedOut) {
  logIn();
  awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
  EXPECT_GT(shared()->myRentals()->count(), 0u);
  Gate late;
  catalogue.answerInstead("logout", late.answer("{}"));
  logOut();
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("logout").size() == 1; }));
  logIn();
  auto next = CatalogueSite::memberToken();
  late.open();
  for (int i = 0; i < 3; ++i) awaitResponse([](auto done, auto) { WebDataSingleton::getChannelsWithCompletion(done); });
  EXPECT_TRUE(next && equal(CatalogueSite::memberToken(), next));
  EXPECT_EQ(shared()->myRentals()->count(), 0u) << "they belonged to the other member";
}

TEST_F(Account, DistinguishesARefusedPasswordFromOtherFailures) {
  struct Case {
    int status;
    const char* type;
    int code;
  };
  for (auto& [status, type, code] : {Case{400, "application/json", NSURLErrorUserAuthenticationRequired},
                                     {401, "text/html", NSURLErrorUserAuthenticationRequired},
                                     {403, "application/json", NSURLErrorUserAuthenticationRequired},
                                     {422, "application/json", NSURLErrorUserAuthenticationRequired},
                                     {403, "text/html", NSURLErrorBadServerResponse},  // a captcha page
                                     {429, "application/json", NSURLErrorBadServerResponse},
                                     {503, "application/json", NSURLErrorBadServerResponse}}) {
    catalogue.answerInstead("sessions", [status = status, type = type](auto& exchange) {
      exchange.answer(status, "{}", "Content-Type: " + std::string(type) + "\r\n");
    });
    auto answer = awaitResponse([](auto done, auto failed) {
      WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure("ada", "x", done, failed);
    });
    EXPECT_TRUE(equal(answer, box(code))) << status << " " << type;
  }
}

TEST_F(Account, CompletesOnlyTheLatestLogIn) {
  Gate late;
  int completions = 0;
  auto logInAs = [&](const char* name, const char* password) {
    auto countCompletion = [&completions](auto&) { ++completions; };
    WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure(name, password, countCompletion,
                                                                            countCompletion);
  };
  auto asked = [&] { return catalogue.asked("sessions").size(); };
  catalogue.answerInstead("sessions", late.answer("{\"token\":\"old\"}"), 2);
  logInAs("eve", "x");
  EXPECT_TRUE(clock.await([&] { return asked() == 1; }));
  logInAs("eve", "y");
  EXPECT_TRUE(clock.await([&] { return asked() == 2; }));
  WebDataSingleton::cancelLogIn();
  logIn();
  awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
  late.open();
  for (int i = 0; i < 3; ++i) awaitResponse([](auto done, auto) { WebDataSingleton::getChannelsWithCompletion(done); });
  EXPECT_EQ(completions, 0);
  EXPECT_EQ(shared()->myRentals()->count(), 3u);
}

TEST_F(Account, KeepsTheRentalsOfTheLatestRequest) {
  logIn();
  Gate late;
  catalogue.answerInstead("active-rentals", late.answer("{\"data\":[]}"));  // the list as it was before the purchase
  bool isDone = false;
  WebDataSingleton::getMyRentalsWithCompletion([&](auto&) { isDone = true; });
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("active-rentals").size() == 1; }));
  awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
  late.open();
  EXPECT_TRUE(clock.await([&] { return isDone; }));
  EXPECT_EQ(shared()->myRentals()->count(), 3u);
  for (auto refusal : {"{\"status\":-1}", ""}) {
    catalogue.answerInstead("active-rentals", [refusal](auto& e) { e.answer(200, refusal); });
    EXPECT_FALSE(awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); }));
    EXPECT_EQ(shared()->myRentals()->count(), 3u) << refusal;
  }
}

TEST_F(Account, LogsOutWhenTheCatalogueRejectsTheToken) {
  auto rentals = [](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); };
  auto renew = [](auto done, auto) { WebDataSingleton::postUpdateTokenWithCompletion(done); };
  for (int status : {500, 403, 401})
    for (auto& call : {std::function<void(Success, WebDataSingleton::Failure)>(rentals), {renew}}) {
      logIn();
      for (auto part : {"active-rentals", "update-token"})
        catalogue.answerInstead(
            part, [=](auto& exchange) { exchange.answer(status, "{}"); }, 0);
      EXPECT_FALSE(awaitResponse(call));
      EXPECT_EQ(bool(CatalogueSite::memberToken()), status != 401) << status;
    }
}

TEST_F(Account, RenewsAnExpiredTokenAndRepeatsTheRequest) {
  struct Case {
    int refusals;  // how often the rentals are refused
    int status;    // the response to the request for a new token, or 0 if it is granted
    bool staysLoggedIn;
    size_t rentals;
  };
  for (auto& [refusals, status, staysLoggedIn, rentals] : {Case{1, 408, true, 0},
                                                           {1, 0, true, 3},
                                                           {2, 0, false, 0},
                                                           {1, 200, false, 0},
                                                           {1, 422, false, 0},
                                                           {1, 503, true, 0}}) {
    logIn();
    catalogue.answerInstead(
        "active-rentals", [](auto& exchange) { exchange.answer(401, "{}"); }, refusals);
    if (status)
      catalogue.answerInstead("update-token", [status = status](auto& exchange) { exchange.answer(status, "{}"); });
    awaitResponse([](auto done, auto) { WebDataSingleton::getMyRentalsWithCompletion(done); });
    EXPECT_EQ(bool(CatalogueSite::memberToken()), staysLoggedIn) << refusals << " " << status;
    EXPECT_EQ(shared()->myRentals()->count(), rentals) << refusals << " " << status;
  }
  clock.step(6);
  EXPECT_TRUE(clock.await([] { return shared()->myRentals()->count() == 3; })) << "the catalogue responds again";
}

// All requests are refused at the same time.
TEST_F(Account, RenewsARejectedTokenOnceForAllRequests) {
  struct Case {
    int status;  // the response to the request for a new token
    const char* session;
    const char* token;  // the token with which the film is loaded, or null if it isn't
    bool staysLoggedIn;
  };
  for (auto& [status, session, token, staysLoggedIn] : {Case{200, "{\"token\":\"new\"}", "new", true},
                                                        {503, "{}", nullptr, true},
                                                        {401, "{}", "", false},
                                                        {403, "{}", "", false}}) {
    logIn();
    Gate renewal;
    catalogue.answerInstead("update-token", renewal.answer(session, status), 0);
    catalogue.answerInstead(
        "films/moth-season",
        [formerToken = CatalogueSite::memberToken()->utf8()](auto& exchange) {
          bool isRefused = exchange.request.header("uuid_user") == formerToken;
          exchange.answer(isRefused ? 401 : 200, isRefused ? "{\"detail\":\"Invalid token\"}" : "{\"slug\":\"a\"}",
                          "Content-Type: application/json\r\n");
        },
        0);
    auto renewals = catalogue.asked("update-token").size(), requests = catalogue.asked("films/moth-season").size();
    std::vector<bool> answers;
    auto film = Viewer::film("moth-season");
    auto described = [&](auto result) { answers.push_back(result == QVDWebService::Description::Received); };
    auto source = QVDWebService::describeMovieCompletionBlock(film, described);
    WebDataSingleton::getFilmWithSlugAndCompletionWithFailure(
        "moth-season", [&](auto&) { answers.push_back(true); }, [&](auto&) { answers.push_back(false); });
    EXPECT_TRUE(clock.await([&] { return catalogue.asked("films/moth-season").size() == requests + 2; }));
    renewal.open();
    EXPECT_TRUE(clock.await([&] { return answers.size() == 2; })) << status;
    EXPECT_EQ(answers, std::vector<bool>(2, token)) << status;
    if (token) {  // after a temporary failure, a later refusal requests a token again
      EXPECT_EQ(catalogue.asked("update-token").size(), renewals + 1) << status;
    }
    EXPECT_TRUE(!token || lastToken("films/moth-season") == token) << status;
    EXPECT_EQ(bool(CatalogueSite::memberToken()), staysLoggedIn) << status;
  }
}

// At the start, the rentals and a new token are requested at the same time. The previous token is refused as soon as
// there is a new one.
TEST_F(Account, RequestsRentalsAgainWithTheNewToken) {
  for (bool isRenewedFirst : {false, true}) {
    logIn();
    Gate renewal, refusal;
    (isRenewedFirst ? renewal : refusal).open();
    auto session = "{\"token\":\"" + CatalogueSite::memberToken()->utf8() + "\",\"status\":1}";
    NSUserDefaults::standardUserDefaults()->setObjectForKey(
        dictionaryOf({{"token", "former"}, {"username", Catalogue::member}}), "userInfo");
    catalogue.answerInstead("update-token", renewal.answer(session));
    catalogue.answerInstead("active-rentals", refusal.answer("{}", 401));
    bool hasRentals = false, hasNewToken = false;
    WebDataSingleton::postUpdateTokenWithCompletion([&](auto& answer) { hasNewToken = bool(answer); });
    WebDataSingleton::getMyRentalsWithCompletion([&](auto& answer) { hasRentals = bool(answer); });
    if (isRenewedFirst)
      EXPECT_TRUE(clock.await([&] { return hasNewToken; }));
    else
      EXPECT_TRUE(clock.await([&] { return log.has("requires a login"); }));
    renewal.open();
    refusal.open();
    EXPECT_TRUE(clock.await([&] { return hasRentals; })) << isRenewedFirst;
    EXPECT_EQ(shared()->myRentals()->count(), 3u);
    logOut();
  }
}

TEST_F(Account, ReplacesTheTokenOnlyByAValidOne) {
  logIn();
  auto renew = [&](const char* answer) {
    if (answer)
      catalogue.answerInstead("update-token",
                              [answer](auto& e) { e.answer(200, answer, "Content-Type: application/json\r\n"); });
    awaitResponse([](auto done, auto) { WebDataSingleton::postUpdateTokenWithCompletion(done); });
    return CatalogueSite::memberToken()->utf8();
  };
  auto formerToken = CatalogueSite::memberToken()->utf8();
  for (auto answer : {"[]", "{}", "{\"token\":null}", "{\"token\":7}", "no JSON"})
    EXPECT_EQ(renew(answer), formerToken) << answer;
  EXPECT_EQ(renew("{\"token\":\"new\",\"extra\":null}"), "new");
  auto info = as<NSDictionary>(NSUserDefaults::standardUserDefaults()->objectForKey("userInfo"));
  EXPECT_EQ(info["username"]->description()->utf8(), Catalogue::member);
}

TEST_F(Account, RequestsFilmsWithNamesOfAnyKind) {
  auto film = [&](const String& slug) {
    return awaitResponse(
        [&](auto done, auto failed) { WebDataSingleton::getFilmWithSlugAndCompletionWithFailure(slug, done, failed); });
  };
  auto movie = make<QVDMovie>(as<NSDictionary>(film("moth-season")));
  EXPECT_EQ(movie->title()->utf8(), "Moth Season");
  EXPECT_TRUE(movie->bigThumbnailURL()->url() && movie->trailer());
  EXPECT_TRUE(is<NSNumber>(film("a b/c?d")));
  EXPECT_EQ(catalogue.asked("films").back().path, "/api/v4/films/a%20b%2Fc%3Fd");
  catalogue.answerInstead("films", [](auto& exchange) { exchange.answer(200, "{\"status\":-1}"); });
  EXPECT_TRUE(is<NSNumber>(film("moth-season"))) << "refused";
  auto before = catalogue.asked().size();
  for (auto invalid : {".", ".."}) EXPECT_TRUE(is<NSNumber>(film(invalid)));
  EXPECT_EQ(catalogue.asked().size(), before);
}

TEST_F(Account, LetsDownloadsExpireWithTheirRentals) {
  auto date = [](const Object& end) {
    auto rental = make<NSMutableDictionary>();
    if (end) rental->setObjectForKey(end, "expiration_date");
    return WebDataSingleton::getExpirationDateForRental(rental)->timeIntervalSince1970();
  };
  EXPECT_EQ(date("2016-03-10T12:00:00Z"), 1457611200 - 172800);
  for (auto& end : {Object(), Object("soon"), Object(NSNull::null())}) EXPECT_EQ(date(end), clock.date());
  EXPECT_EQ(WebDataSingleton::getExpirationDateForRental(nullptr)->timeIntervalSince1970(), clock.date());
}

TEST_F(Account, OpensTheRentPageInTheFilmsLanguage) {
  logIn();
  auto window = make<UIWindow>(CGRectMake(0, 0, 320, 480));
  auto screen = make<UIViewController>();
  window->setRootViewController(screen);
  window->makeKeyAndVisible();
  WebDataSingleton::postMobileSessionForMovieSlugWithViewController("alpha beta", screen);
  auto navigation = as<UINavigationController>(screen->presentedViewController());
  ASSERT_TRUE(navigation);
  auto request = as<WebViewController>(navigation->topViewController())->request();
  auto site = catalogue.address("");
  EXPECT_EQ(request->URL()->absoluteString()->utf8(),
            site + "sessions/mobile-entry/?next=" + site + "film/alpha%20beta&from=zuvode://");
  EXPECT_TRUE(equal(request->valueForHTTPHeaderField("UUID_USER"), CatalogueSite::memberToken()));
  clock.step(1);
  EXPECT_EQ(observer->updates, "");
  window->setHidden(true);
  EXPECT_TRUE(clock.await([&] { return observer->updates == "3"; }))
      << "the viewer may have paid before closing the page";
}

}  // namespace
