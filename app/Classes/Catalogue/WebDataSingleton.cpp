#include "app/Classes/Catalogue/WebDataSingleton.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "app/Classes/Framework/QVDObjectTableViewController.h"
#include "app/Classes/Framework/QVDWebRequest.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/Time/Clock.h"
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/Foundation/Web/NSURLResponse.h"
#include "platform/Foundation/Web/WebTransfer.h"
#include "platform/Runtime/Values/NSNull.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Dialogs/UIAlertController.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/WebPages/Browser.h"

IMPLEMENT(WebDataSingleton)

static constexpr char apiKeyHeader[] = "API_KEY";
static constexpr auto& tokenHeader = CatalogueSite::memberTokenHeader;
static HTTPClient::Headers keyAndToken(const String& token) {
  return {{apiKeyHeader, CatalogueSite::apiKey()}, {tokenHeader, token}};
}

Ref<WebDataSingleton> WebDataSingleton::sharedInstance() { return ::sharedInstance<WebDataSingleton>(); }
void WebDataSingleton::initWithManager() {
  setManager(make<HTTPClient>());
  setMyRentals(make<NSMutableDictionary>());
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "networkChanged:", kNetworkReachabilityChangedNotification,
      ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability());
}

static void postRentalsUpdate(const Object& rentals) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMyRentalsUpdateNotification, rentals);
}

// ---- addresses

String WebDataSingleton::constructSessionsURL() { return CatalogueSite::address(CatalogueSite::deviceLanguage()); }
String WebDataSingleton::constructURL() { return constructSessionsURL()->stringByAppendingString("api/v4/"); }

using MakeURL = std::function<Ref<NSURL>()>;  // called for each attempt, since the films' language is part of the URL

// Inserts a slug or a username into the path. The URL is null for "." and "..", which would lead to another path.
static MakeURL urlWithName(const char* pattern, const String& name) {
  if (!name || name->isEqualToString(".") || name->isEqualToString("..")) return [] { return nullptr; };
  return [=] {
    return NSURL::URLWithString(format(pattern, WebDataSingleton::constructURL(), CatalogueSite::percentEscaped(name),
                                       CatalogueSite::apiKey(), CatalogueSite::moviesLanguage()));
  };
}
static MakeURL listURL(const char* list, int64_t page) {
  return [=] {
    auto first = format("%@%s?api_key=%@&locale=%@&per_page=%i", WebDataSingleton::constructURL(), list,
                        CatalogueSite::apiKey(), CatalogueSite::moviesLanguage(), 100);
    return NSURL::URLWithString(page > 1 ? format("%@&page=%i", first, page) : first);
  };
}
static Ref<NSURL> sessionsURL(const char* path) {
  return NSURL::URLWithString(WebDataSingleton::constructSessionsURL()->stringByAppendingString(path));
}

static bool isNoLongerLoggedIn(const Ref<NSError>& error) {
  return error->code() == NSURLErrorUserAuthenticationRequired && equal(error->domain(), NSURLErrorDomain);
}

// ---- channels, partners and films

// Calls `failure` also if a successful response is empty or contains the service's own error code. If the films'
// language has changed before a successful response, the request is repeated in the new language.
static void get(const MakeURL& url, const WebDataSingleton::Completion& success,
                const WebDataSingleton::Failure& failure, const HTTPClient::Headers& headers = {}) {
  auto onSuccess = [=, language = CatalogueSite::moviesLanguage()](const Object& answer) {
    if (!equal(language, CatalogueSite::moviesLanguage())) return get(url, success, failure, headers);
    if (!answer || errorStatusIn(answer)) return failure(urlError(NSURLErrorBadServerResponse));
    if (success) success(answer);
  };
  WebDataSingleton::sharedInstance()->manager()->get(url(), onSuccess, failure, headers);
}

static WebDataSingleton::Failure withLogging(const WebDataSingleton::Failure& failure) {
  return [failure](auto& error) {
    NSLog("%@", error);
    if (failure) failure(error);
  };
}

static Array mergeBySlug(const Array& known, const Object& page) {
  std::set<std::string> slugs;
  auto all = make<NSMutableArray>();
  for (auto& list : {known, as<NSArray>(page)})
    for (auto& each : list ? list : make<NSArray>())
      if (auto slug = nameFrom(valueAt(each, {"slug"})); slug && slugs.insert(slug->utf8()).second)
        all->addObject(each);
  return all;
}
// Returns true if the catalogue was only busy or couldn't be reached. Any other error only marks the end of the list,
// because some catalogues respond with an error to a request for a page after the last one.
static bool mayHaveMorePages(const Ref<NSError>& error) {
  if (auto answer = as<NSHTTPURLResponse>(error->userInfo()[HTTPClientResponseKey]))
    return answer->statusCode() != 500 && !QVDWebRequest::isPermanentFailure(answer->statusCode());
  return equal(error->domain(), NSURLErrorDomain) && error->code() != NSURLErrorBadServerResponse;
}
// Fetches all pages of a list. The first page without new items ends it: the catalogue doesn't say how many there are.
static void getAll(const char* list, const WebDataSingleton::Completion& completion,
                   const WebDataSingleton::Failure& failure, const Array& known = make<NSArray>(), int64_t page = 1) {
  auto fetchNextPage = [=, language = CatalogueSite::moviesLanguage()](const Array& all) {
    bool isMixed = page > 1 && !equal(language, CatalogueSite::moviesLanguage());
    if (isMixed) return getAll(list, completion, failure);
    if (all->count() > known->count()) return getAll(list, completion, failure, all, page + 1);
    completion(dictionaryOf({{"data", all}}));
  };
  auto onSuccess = [=](const Object& answer) {
    auto items = valueAt(answer, {"data"});
    page > 1 || is<NSArray>(items) ? fetchNextPage(mergeBySlug(known, items)) : completion(answer);
  };
  auto onFailure = [=](const Ref<NSError>& error) {
    page > 1 && !mayHaveMorePages(error) ? fetchNextPage(known) : failure(error);
  };
  get(listURL(list, page), onSuccess, onFailure);
}
void WebDataSingleton::getChannelsWithCompletion(Completion completion, Failure failure) {
  getAll("channels", completion, withLogging(failure));
}
void WebDataSingleton::getPartnersWithCompletion(Completion completion, Failure failure) {
  getAll("partners", completion, withLogging(failure));
}
[[maybe_unused]] static const auto registered =
    QVDObjectTableViewController::getPartners = [](auto& completion, auto& failure) {
      WebDataSingleton::getPartnersWithCompletion(completion, [failure](auto&) { failure(); });
    };

static void getFilm(const String& slug, const WebDataSingleton::Completion& completion,
                    const WebDataSingleton::Failure& failure, bool isRepeated) {
  auto token = CatalogueSite::memberToken();
  auto onFailure = [=](const Ref<NSError>& error) {
    if (!token || isRepeated || !isNoLongerLoggedIn(error)) return failure(error);
    WebDataSingleton::replaceRejectedToken(
        token, [=](bool canRepeat) { canRepeat ? getFilm(slug, completion, failure, true) : failure(error); });
  };
  get(urlWithName("%@films/%s?api_key=%@&locale=%@", slug), completion, onFailure, {{tokenHeader, token}});
}
void WebDataSingleton::getFilmWithSlugAndCompletionWithFailure(const String& slug, Completion completion,
                                                               Failure failure) {
  getFilm(slug, completion, withLogging(failure), false);
}
void WebDataSingleton::getPartnerWithSlugAndCompletionAndFailure(const String& slug, Completion completion,
                                                                 Failure failure) {
  auto url = urlWithName("%@partners/%s?api_key=%@&locale=%@", slug);
  get(url, completion, [slug, failure](auto& error) {
    NSLog("Could not get partner with slug : %@ %@", slug, error);
    if (failure) failure(error);
  });
}

// ---- the member

static String memberUsername() {
  auto session = CatalogueSite::memberSession();
  return session ? as<NSString>(session["username"]) : nullptr;
}

// Removes the nulls of a JSON value, since user defaults can't store them.
static Object withoutNulls(const Object& value) {
  if (is<NSNull>(value)) return {};
  if (auto list = as<NSArray>(value)) {
    auto result = make<NSMutableArray>();
    for (auto& element : *list)
      if (auto converted = withoutNulls(element)) result->addObject(converted);
    return result;
  }
  auto dictionary = as<NSDictionary>(value);
  if (!dictionary) return value;
  auto result = make<NSMutableDictionary>();
  for (auto& entry : *dictionary)
    if (auto converted = withoutNulls(entry.value)) result->setObjectForKey(converted, entry.key);
  return result;
}
// Returns the session in a response to a log-in or a token renewal, or null if it has no valid token.
static Dictionary sessionIn(const Object& answer) {
  auto session = as<NSDictionary>(withoutNulls(answer));
  auto token = session ? as<NSString>(session["token"]) : nullptr;
  return token && token->length() && !errorStatusIn(session) ? session : nullptr;
}
// Adds the username if the response left it out, since the URL for rentals contains it.
static Dictionary withUsername(const Dictionary& session, const String& name) {
  auto known = as<NSString>(session["username"]);
  if ((known && known->length()) || !name) return session;
  auto result = make<NSMutableDictionary>();
  result->addEntriesFromDictionary(session);
  result->setObjectForKey(name, "username");
  return result;
}

// Called when the member logs in or out. Responses to requests of the previous member are ignored from now on.
void WebDataSingleton::resetMemberData() {
  ++memberNumber_;
  renewal_ = nullptr;
  rentalExpirations_.clear();
  justRented_.clear();
  setMyRentals(make<NSMutableDictionary>());
}

// Some servers reject a password with one of these statuses instead of 401. An HTML page comes from a proxy in front of
// the service, for example one that checks for robots, so it says nothing about the password.
static bool isRefusedPassword(const Ref<NSError>& error) {
  auto answer = as<NSHTTPURLResponse>(error->userInfo()[HTTPClientResponseKey]);
  if (!answer || answer->MIMEType()->isEqualToString("text/html")) return false;
  auto status = answer->statusCode();
  return status == 400 || status == 403 || status == 422;
}
void WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure(const String& username,
                                                                             const String& password, Completion success,
                                                                             Failure failure) {
  auto form = stringWithQueryDictionary(dictionaryOf({{"username", username}, {"password", password}}));
  auto isLatest = [number = ++sharedInstance()->logInNumber_] { return number == sharedInstance()->logInNumber_; };
  auto onFailure = [isLatest, failure](const Ref<NSError>& error) {
    if (isLatest() && failure)
      failure(isRefusedPassword(error) ? urlError(NSURLErrorUserAuthenticationRequired) : error);
  };
  auto onSuccess = [isLatest, onFailure, success, username](const Object& answer) {
    auto session = sessionIn(answer);
    if (!session)
      return onFailure(
          urlError(errorStatusIn(answer) ? NSURLErrorUserAuthenticationRequired : NSURLErrorBadServerResponse));
    if (!isLatest()) return;
    sharedInstance()->resetMemberData();
    Browser::deleteCookies();
    if (success) success(withUsername(session, username));
  };
  sharedInstance()->manager()->post(sessionsURL("sessions/"), form, onSuccess, onFailure,
                                    {{apiKeyHeader, CatalogueSite::apiKey()}});
}
void WebDataSingleton::cancelLogIn() { ++sharedInstance()->logInNumber_; }

void WebDataSingleton::postLogOutWithViewControllerAndCompletionAndFailure(const Ref<UIViewController>& controller,
                                                                           std::function<void()> completion, Failure) {
  auto title = QWLocalizedStringWithString("Log Out?");
  auto message = QWLocalizedStringWithString("You won't have access to purchase rentals.");
  auto cancel = QWLocalizedStringWithString("Cancel"), logOut = QWLocalizedStringWithString("Log Out");
  if (QWOSVersion()->intValue() < 8) {  // the controller handles the buttons, as the alert's delegate
    auto delegate = as<UIAlertViewDelegate>(controller);
    return make<UIAlertView>(title, message, delegate, cancel, arrayOf(logOut))->show();
  }
  auto alert =
      UIAlertController::alertControllerWithTitleMessagePreferredStyle(title, message, UIAlertControllerStyleAlert);
  alert->addAction(UIAlertAction::actionWithTitleStyleHandler(cancel, UIAlertActionStyleCancel, nullptr));
  alert->addAction(UIAlertAction::actionWithTitleStyleHandler(
      logOut, UIAlertActionStyleDefault, [completion](auto&) { logOutHandlerCompletion(completion); }));
  alert->view()->setTintColor(UIColor::blackColor());
  controller->presentViewControllerAnimatedCompletion(alert, true, nullptr);
}

void WebDataSingleton::logOutHandlerCompletion(std::function<void()> completion) {
  auto onFailure = [](auto& error) { NSLog("Failed to logout: %@ [UserInfo erased anyway]", error); };
  sharedInstance()->manager()->post(sessionsURL("sessions/logout/"), nullptr, nullptr, onFailure,
                                    keyAndToken(CatalogueSite::memberToken()));
  eraseUserTokenAndRentals();
  Browser::deleteCookies();
  if (completion) completion();
}
void WebDataSingleton::eraseUserTokenAndRentals() {
  CatalogueSite::setMemberSession(nullptr);
  WebTransfer::deleteCookies();  // the catalogue may recognise the member by them, too
  Browser::closeToNewPages();    // open pages keep their cookies, because the member may still be paying on one
  sharedInstance()->resetMemberData();
  postRentalsUpdate(nullptr);
}

// Returns true if the catalogue has rejected the request. After other errors, a later attempt may succeed.
static bool isRefusal(const Ref<NSError>& error) {
  auto answer = as<NSHTTPURLResponse>(error->userInfo()[HTTPClientResponseKey]);
  return answer && QVDWebRequest::isPermanentFailure(answer->statusCode());
}
void WebDataSingleton::postUpdateTokenWithCompletion(Completion completion) {
  if (!CatalogueSite::memberToken()) return completion(nullptr);
  sharedInstance()->renewToken([completion](auto& answer, bool) { completion(answer); });
}
// Calls `callback` with the response, or with null after a failure. `isRefused` is false if a later attempt may
// succeed. It is true if the catalogue won't renew the token, but also if the member has logged out or changed
// meanwhile. So callers must check that the same token is still in use before they log the member out.
void WebDataSingleton::renewToken(const RenewalCallback& callback) {
  if (renewal_) return renewal_->push_back(callback);
  auto token = CatalogueSite::memberToken();
  auto shared = Ref<WebDataSingleton>(this);
  auto renewal = renewal_ = std::make_shared<Renewal>(1, callback);
  auto isSameMember = [shared, renewal, token] {
    return renewal == shared->renewal_ && equal(token, CatalogueSite::memberToken());
  };
  auto finish = [shared, renewal](const Object& answer, bool isRefused) {
    if (renewal == shared->renewal_) shared->renewal_ = nullptr;
    for (auto& callback : *renewal) callback(answer, isRefused);
  };
  auto onSuccess = [isSameMember, finish](const Object& answer) {
    auto session = isSameMember() ? sessionIn(answer) : nullptr;
    if (session) CatalogueSite::setMemberSession(withUsername(session, memberUsername()));
    finish(session ? answer : nullptr, !session);
  };
  auto onFailure = [isSameMember, finish](const Ref<NSError>& error) {
    NSLog("Could not update token : %@", error);
    if (isSameMember() && isNoLongerLoggedIn(error)) eraseUserTokenAndRentals();
    finish(nullptr, isRefusal(error));
  };
  manager()->post(sessionsURL("sessions/update-token/"), nullptr, onSuccess, onFailure, keyAndToken(token));
}
void WebDataSingleton::replaceRejectedToken(const String& token, std::function<void(bool canRepeat)> completion) {
  auto isReplaced = [token] { return !equal(token, CatalogueSite::memberToken()); };
  if (isReplaced()) return completion(true);
  sharedInstance()->renewToken([isReplaced, completion](auto& session, bool isRefused) {
    if (isRefused && !isReplaced()) eraseUserTokenAndRentals();
    completion(session || isReplaced());
  });
}

// ---- rentals

static double secondsSinceBoot() { return Clock::current().secondsSinceBoot(); }

void WebDataSingleton::updateRentals(const Object& answer) {
  auto rentals = make<NSMutableDictionary>();
  rentalExpirations_.clear();
  justRented_.clear();
  retryPause_.reset();
  if (auto all = as<NSArray>(valueAt(answer, {"data"})))
    for (auto& rental : *all) {
      auto film = nameFrom(valueAt(rental, {"film_slug"}));
      if (!film) continue;
      rentals->setObjectForKey(rental, film);
      auto end = dateFrom(valueAt(rental, {"expiration_date"}));
      auto left = end ? end->timeIntervalSinceNow() : 0;
      // If an active rental seems to have ended, this device's clock is wrong, so only the catalogue can end it.
      if (left > 0) rentalExpirations_[film->utf8()] = secondsSinceBoot() + left;
    }
  setMyRentals(rentals);
  postRentalsUpdate(rentals);
  removeExpiredRentals();
}
// Uses this device's clock, since the catalogue may be out of reach when a rental expires.
void WebDataSingleton::removeExpiredRentals() {
  constexpr double longestDelay = 60;  // delayed calls don't count the time that the device sleeps, so one may be late
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "removeExpiredRentals", nullptr);
  auto now = secondsSinceBoot(), next = now + longestDelay;
  auto hasEnded = [&](auto& rental) { return rental.second <= now; };
  bool anyEnded = std::any_of(rentalExpirations_.begin(), rentalExpirations_.end(), hasEnded);
  for (auto& [film, end] : rentalExpirations_)
    end <= now ? myRentals()->removeObjectForKey(film) : void(next = std::min(next, end));
  std::erase_if(rentalExpirations_, hasEnded);
  constexpr double shortestDelay = 0.01;  // avoids a busy loop when only a rounding error is left
  if (!rentalExpirations_.empty())
    performSelectorWithObjectAfterDelay(this, "removeExpiredRentals", nullptr, std::max(next - now, shortestDelay));
  if (anyEnded) postRentalsUpdate(myRentals());
}
void WebDataSingleton::scheduleRetry() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "fetchRentalsIfOnline", nullptr);
  performSelectorWithObjectAfterDelay(this, "fetchRentalsIfOnline", nullptr, retryPause_.nextDelay());
}
void WebDataSingleton::networkChanged(const Object&) {
  retryPause_.reset();
  fetchRentalsIfOnline();
}
void WebDataSingleton::fetchRentalsIfOnline() {
  if (ZUVOdeDelegateMessageHandler::isOnline()) getMyRentals();
}

void WebDataSingleton::getMyRentalsWithCompletion(Completion completion) {
  auto callIfSet = [completion](const Object& answer) {
    if (completion) completion(answer);
  };
  CatalogueSite::memberToken() ? sharedInstance()->fetchRentals(callIfSet, false) : callIfSet(nullptr);
}
void WebDataSingleton::fetchRentals(const Completion& completion, bool hasNewToken) {
  auto shared = Ref<WebDataSingleton>(this);
  auto token = CatalogueSite::memberToken();
  auto isSameMember = [shared, number = memberNumber_] { return number == shared->memberNumber_; };
  auto onSuccess = [shared, completion, isSameMember, request = ++rentalsRequestNumber_](const Object& answer) {
    if (!isSameMember() || request < shared->oldestValidRentalsRequest_) return completion(nullptr);
    shared->oldestValidRentalsRequest_ = request;
    shared->updateRentals(answer);
    completion(answer);
  };
  auto onFailure = [shared, completion, isSameMember, token, hasNewToken](const Ref<NSError>& error) {
    NSLog("%@", error);
    if (!isSameMember()) return completion(nullptr);
    if (!isNoLongerLoggedIn(error)) return shared->reportFailureAndRetryLater(completion);
    bool isLatest = equal(token, CatalogueSite::memberToken());  // false if it has been renewed since the request
    if (isLatest && hasNewToken) return endSession(completion);
    replaceRejectedToken(token, [shared, completion, isSameMember](bool canRepeat) {
      if (!isSameMember()) return completion(nullptr);
      canRepeat ? shared->fetchRentals(completion, true) : shared->reportFailureAndRetryLater(completion);
    });
  };
  get(urlWithName("%@accounts/%s/active-rentals?api_key=%@&locale=%@", memberUsername()), onSuccess, onFailure,
      {{tokenHeader, token}});
}
void WebDataSingleton::reportFailureAndRetryLater(const Completion& completion) {
  scheduleRetry();
  postRentalsUpdate(nullptr);
  completion(nullptr);
}
void WebDataSingleton::endSession(const Completion& completion) {
  eraseUserTokenAndRentals();
  completion(nullptr);
}

Dictionary WebDataSingleton::rentalOfFilm(const String& slug) {
  auto shared = sharedInstance();
  auto known = shared->myRentals() && slug ? as<NSDictionary>(shared->myRentals()[slug]) : nullptr;
  bool isJustRented = !known && slug && shared->justRented_.contains(slug->utf8());
  return isJustRented ? make<NSDictionary>() : known;
}
void WebDataSingleton::markFilmAsRented(const String& slug) {
  auto shared = sharedInstance();
  shared->justRented_.insert(slug->utf8());
  // The response to an earlier request may lack the new rental, so it is ignored.
  shared->oldestValidRentalsRequest_ = shared->rentalsRequestNumber_ + 1;
  postRentalsUpdate(shared->myRentals());
}
Date WebDataSingleton::getExpirationDateForRental(const Dictionary& rental) {
  auto end = rental ? dateFrom(rental["expiration_date"]) : nullptr;
  return end ? end->dateByAddingTimeInterval(-ZUVOdeearance::movieExpirationDuration()) : NSDate::date();
}

void WebDataSingleton::postMobileSessionForMovieSlugWithViewController(const String& slug,
                                                                       const Ref<UIViewController>& controller) {
  auto site = CatalogueSite::address(CatalogueSite::moviesLanguage());
  auto text =
      format("%@sessions/mobile-entry/?next=%@film/%s&from=zuvode://", site, site, CatalogueSite::percentEscaped(slug));
  auto token = CatalogueSite::memberToken();
  auto request = make<NSMutableURLRequest>(NSURL::URLWithString(text), NSURLRequestReturnCacheDataElseLoad, 60);
  request->setValueForHTTPHeaderField("text/html", "Content-Type");
  request->setValueForHTTPHeaderField(CatalogueSite::apiKey(), apiKeyHeader);
  request->setValueForHTTPHeaderField(token, tokenHeader);
  auto page = make<WebViewController>();
  page->setToken(token);
  page->setFilm(slug);
  page->setRequest(request);
  controller->presentViewControllerAnimatedCompletion(make<UINavigationController>(page), true, nullptr);
}
