#include "app/Classes/Catalogue/WebDataSingleton.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "app/Classes/Framework/Answers.h"
#include "app/Classes/Framework/QVDObjectTableViewController.h"
#include "app/Classes/Framework/QVDWebRequest.h"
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
#include "platform/Runtime/Values/NSNull.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Dialogs/UIAlertController.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"

IMPLEMENT(WebDataSingleton)

static constexpr char keyHeader[] = "API_KEY";
static constexpr auto& tokenHeader = CatalogueSite::memberTokenHeader;

Ref<WebDataSingleton> WebDataSingleton::sharedInstance() { return ::sharedInstance<WebDataSingleton>(); }
void WebDataSingleton::initWithManager() {
  setManager(make<HTTPClient>());
  setMyRentals(make<NSMutableDictionary>());
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "networkChanged:", kNetworkReachabilityChangedNotification,
      ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability());
}

static void tellOfRentals(const Object& rentals) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMyRentalsUpdateNotification, rentals);
}

// ---- addresses

String WebDataSingleton::constructSessionsURL() { return CatalogueSite::address(CatalogueSite::interfaceLanguage()); }
String WebDataSingleton::constructURL() { return constructSessionsURL()->stringByAppendingString("api/v4/"); }

using Address = std::function<Ref<NSURL>()>;  // in the language that the films speak by then

// A name in the catalogue as the last part of a path. Empty for one that leads elsewhere.
static Address urlWithName(const char* pattern, const String& name) {
  if (!name || name->isEqualToString(".") || name->isEqualToString("..")) return [] { return nullptr; };
  return [=] {
    return NSURL::URLWithString(format(pattern, WebDataSingleton::constructURL(), CatalogueSite::escaped(name),
                                       CatalogueSite::apiKey(), CatalogueSite::moviesLanguage()));
  };
}
static Address listURL(const char* list, int64_t page) {
  return [=] {
    auto first = format("%@%s?api_key=%@&locale=%@&per_page=%i", WebDataSingleton::constructURL(), list,
                        CatalogueSite::apiKey(), CatalogueSite::moviesLanguage(), 100);
    return NSURL::URLWithString(page > 1 ? format("%@&page=%i", first, page) : first);
  };
}
static Ref<NSURL> sessionsURL(const char* path) {
  return NSURL::URLWithString(WebDataSingleton::constructSessionsURL()->stringByAppendingString(path));
}

// ---- what the catalogue offers

// The service may refuse in an answer that is none to the client, or say nothing at all. One that comes after the
// films' language has changed is asked for again in the new one.
static void get(const Address& url, const WebDataSingleton::Answer& success, const WebDataSingleton::Failure& failure) {
  auto take = [url, success, failure, language = CatalogueSite::moviesLanguage()](const Object& answer) {
    if (!equal(language, CatalogueSite::moviesLanguage())) return get(url, success, failure);
    if (!answer || refusalIn(answer)) return failure(urlError(NSURLErrorBadServerResponse));
    if (success) success(answer);
  };
  WebDataSingleton::sharedInstance()->manager()->get(url(), take, failure);
}

static WebDataSingleton::Failure logged(const WebDataSingleton::Failure& failure) {
  return [failure](auto& error) {
    NSLog("%@", error);
    if (failure) failure(error);
  };
}

static Array withNewOnes(const Array& known, const Object& page) {
  std::set<std::string> names;
  auto all = make<NSMutableArray>();
  for (auto& list : {known, as<NSArray>(page)})
    for (auto& each : list ? list : make<NSArray>())
      if (auto name = nameFrom(valueAt(each, {"slug"})); name && names.insert(name->utf8()).second)
        all->addObject(each);
  return all;
}
// Behind its last page a catalogue may answer anything. Only one that is busy or can't be reached may have more to
// give.
static bool mayHaveMore(const Ref<NSError>& error) {
  if (auto answer = as<NSHTTPURLResponse>(error->userInfo()[HTTPClientResponseKey]))
    return answer->statusCode() != 500 && !QVDWebRequest::isRefusal(answer->statusCode());
  return equal(error->domain(), NSURLErrorDomain) && error->code() != NSURLErrorBadServerResponse;
}
// All of a list, however many the catalogue gives at once: its last page is the one that brings nothing new.
static void getAll(const char* list, const WebDataSingleton::Answer& completion,
                   const WebDataSingleton::Failure& failure, const Array& known = make<NSArray>(), int64_t page = 1) {
  auto goOn = [=, language = CatalogueSite::moviesLanguage()](const Array& all) {
    bool isMixed = page > 1 && !equal(language, CatalogueSite::moviesLanguage());
    if (isMixed) return getAll(list, completion, failure);
    if (all->count() > known->count()) return getAll(list, completion, failure, all, page + 1);
    completion(dictionaryOf({{"data", all}}));
  };
  auto take = [=](const Object& answer) {
    auto some = valueAt(answer, {"data"});
    page > 1 || is<NSArray>(some) ? goOn(withNewOnes(known, some)) : completion(answer);
  };
  auto fail = [=](const Ref<NSError>& error) { page > 1 && !mayHaveMore(error) ? goOn(known) : failure(error); };
  get(listURL(list, page), take, fail);
}
void WebDataSingleton::getChannelsWithCompletion(Answer completion, Failure failure) {
  getAll("channels", completion, logged(failure));
}
void WebDataSingleton::getPartnersWithCompletion(Answer completion, Failure failure) {
  getAll("partners", completion, logged(failure));
}
[[maybe_unused]] static const auto asked =
    QVDObjectTableViewController::getPartners = [](auto& completion, auto& failure) {
      WebDataSingleton::getPartnersWithCompletion(completion, [failure](auto&) { failure(); });
    };

void WebDataSingleton::getFilmWithSlugAndCompletionWithFailure(const String& slug, Answer completion, Failure failure) {
  sharedInstance()->manager()->setValueForHTTPHeaderField(CatalogueSite::memberToken(), tokenHeader);
  get(urlWithName("%@films/%s?api_key=%@&locale=%@", slug), completion, logged(failure));
}
void WebDataSingleton::getPartnerWithSlugAndCompletionAndFailure(const String& slug, Answer completion,
                                                                 Failure failure) {
  auto url = urlWithName("%@partners/%s?api_key=%@&locale=%@", slug);
  get(url, completion, [slug, failure](auto& error) {
    NSLog("Could not get partner with slug : %@ %@", slug, error);
    if (failure) failure(error);
  });
}

// ---- the member

static String memberName() {
  auto session = CatalogueSite::member();
  return session ? as<NSString>(session["username"]) : nullptr;
}

// Settings can hold all that an answer may, except its nulls.
static Object withoutNulls(const Object& value) {
  if (is<NSNull>(value)) return {};
  if (auto list = as<NSArray>(value)) {
    auto result = make<NSMutableArray>();
    for (auto& element : *list)
      if (auto kept = withoutNulls(element)) result->addObject(kept);
    return result;
  }
  auto dictionary = as<NSDictionary>(value);
  if (!dictionary) return value;
  auto result = make<NSMutableDictionary>();
  for (auto& entry : *dictionary)
    if (auto kept = withoutNulls(entry.value)) result->setObjectForKey(kept, entry.key);
  return result;
}
// What an answer says of the member, to be kept in the settings; empty for one that doesn't log anybody in.
static Dictionary sessionIn(const Object& answer) {
  auto session = as<NSDictionary>(withoutNulls(answer));
  auto token = session ? as<NSString>(session["token"]) : nullptr;
  return token && token->length() && !refusalIn(session) ? session : nullptr;
}
// Rentals are asked for by the member's name, which the answer may leave out.
static Dictionary withName(const Dictionary& session, const String& name) {
  auto known = as<NSString>(session["username"]);
  if ((known && known->length()) || !name) return session;
  auto named = make<NSMutableDictionary>();
  named->addEntriesFromDictionary(session);
  named->setObjectForKey(name, "username");
  return named;
}

// Nothing that is still on its way belongs to the next member, or to none.
void WebDataSingleton::beginSession() {
  ++members_;
  renewal_ = nullptr;
  ends_.clear();
  justRented_.clear();
  setMyRentals(make<NSMutableDictionary>());
}

// Sites refuse a password with 401 or with one of these. A page comes from somebody who stands before the site, and
// wants to know whether a person asks, say.
static bool isRefusedPassword(const Ref<NSError>& error) {
  auto answer = as<NSHTTPURLResponse>(error->userInfo()[HTTPClientResponseKey]);
  if (!answer || answer->MIMEType()->isEqualToString("text/html")) return false;
  auto status = answer->statusCode();
  return status == 400 || status == 403 || status == 422;
}
void WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure(const String& username,
                                                                             const String& password, Answer success,
                                                                             Failure failure) {
  auto form = stringWithQueryDictionary(dictionaryOf({{"username", username}, {"password", password}}));
  sharedInstance()->manager()->setValueForHTTPHeaderField(CatalogueSite::apiKey(), keyHeader);
  auto isLast = [turn = ++sharedInstance()->logIns_] { return turn == sharedInstance()->logIns_; };
  auto refuse = [isLast, failure](const Ref<NSError>& error) {
    if (isLast() && failure) failure(isRefusedPassword(error) ? urlError(NSURLErrorUserAuthenticationRequired) : error);
  };
  auto take = [isLast, refuse, success, username](const Object& answer) {
    auto session = sessionIn(answer);
    if (!session)
      return refuse(urlError(refusalIn(answer) ? NSURLErrorUserAuthenticationRequired : NSURLErrorBadServerResponse));
    if (!isLast()) return;
    sharedInstance()->beginSession();
    if (success) success(withName(session, username));
  };
  sharedInstance()->manager()->post(sessionsURL("sessions/"), form, take, refuse);
}
void WebDataSingleton::withdrawLogIn() { ++sharedInstance()->logIns_; }

void WebDataSingleton::postLogOutWithViewControllerAndCompletionAndFailure(const Ref<UIViewController>& controller,
                                                                           std::function<void()> completion, Failure) {
  auto title = QWLocalizedStringWithString("Log Out?");
  auto message = QWLocalizedStringWithString("You won't have access to purchase rentals.");
  auto cancel = QWLocalizedStringWithString("Cancel"), logOut = QWLocalizedStringWithString("Log Out");
  if (QWOSVersion()->intValue() < 8) {  // the controller answers the choice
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
  auto manager = sharedInstance()->manager();
  manager->setHeaders(dictionaryOf({{keyHeader, CatalogueSite::apiKey()}}));
  manager->setValueForHTTPHeaderField(CatalogueSite::memberToken(), tokenHeader);
  manager->post(sessionsURL("sessions/logout/"), nullptr, nullptr,
                [](auto& error) { NSLog("Failed to logout: %@ [UserInfo erased anyway]", error); });
  eraseUserTokenAndRentals();
  if (completion) completion();
}
void WebDataSingleton::eraseUserTokenAndRentals() {
  CatalogueSite::setMember(nullptr);
  sharedInstance()->manager()->setHeaders(nullptr);
  sharedInstance()->beginSession();
  tellOfRentals(nullptr);
}

static bool isNoLongerLoggedIn(const Ref<NSError>& error) {
  return error->code() == NSURLErrorUserAuthenticationRequired && equal(error->domain(), NSURLErrorDomain);
}
// Or else a new token may still be had later.
static bool isRefusal(const Ref<NSError>& error) {
  auto answer = as<NSHTTPURLResponse>(error->userInfo()[HTTPClientResponseKey]);
  return answer && QVDWebRequest::isRefusal(answer->statusCode());
}
void WebDataSingleton::postUpdateTokenWithCompletion(Answer completion) {
  if (!CatalogueSite::memberToken()) return completion(nullptr);
  sharedInstance()->renewToken([completion](auto& answer, bool) { completion(answer); });
}
void WebDataSingleton::renewToken(const Renewed& renewed) {
  if (renewal_) return renewal_->push_back(renewed);
  auto token = CatalogueSite::memberToken();
  auto shared = Ref<WebDataSingleton>(this);
  auto renewal = renewal_ = std::make_shared<Renewal>(1, renewed);
  auto isSame = [shared, renewal, token] {  // or else it was for the member before
    return renewal == shared->renewal_ && equal(token, CatalogueSite::memberToken());
  };
  auto end = [shared, renewal](const Object& answer, bool isRefused) {
    if (renewal == shared->renewal_) shared->renewal_ = nullptr;
    for (auto& tell : *renewal) tell(answer, isRefused);
  };
  auto take = [isSame, end](const Object& answer) {
    auto session = isSame() ? sessionIn(answer) : nullptr;
    if (session) CatalogueSite::setMember(withName(session, memberName()));
    end(session ? answer : nullptr, !session);
  };
  auto fail = [isSame, end](const Ref<NSError>& error) {
    NSLog("Could not update token : %@", error);
    if (isSame() && isNoLongerLoggedIn(error)) eraseUserTokenAndRentals();
    end(nullptr, isRefusal(error));
  };
  manager()->setValueForHTTPHeaderField(CatalogueSite::apiKey(), keyHeader);
  manager()->setValueForHTTPHeaderField(token, tokenHeader);
  manager()->post(sessionsURL("sessions/update-token/"), nullptr, take, fail);
}

// ---- rentals

static double sinceBoot() { return Clock::current().secondsSinceBoot(); }

void WebDataSingleton::takeRentals(const Object& answer) {
  auto rentals = make<NSMutableDictionary>();
  ends_.clear();
  justRented_.clear();
  pause_.beginAnew();
  if (auto all = as<NSArray>(valueAt(answer, {"data"})))
    for (auto& rental : *all) {
      auto film = nameFrom(valueAt(rental, {"film_slug"}));
      if (!film) continue;
      rentals->setObjectForKey(rental, film);
      auto end = dateFrom(valueAt(rental, {"expiration_date"}));
      auto left = end ? end->timeIntervalSinceNow() : 0;  // one that has none runs on another clock than this device's
      if (left > 0) ends_[film->utf8()] = sinceBoot() + left;
    }
  setMyRentals(rentals);
  tellOfRentals(rentals);
  endRentals();
}
// Also where the catalogue can't be asked.
void WebDataSingleton::endRentals() {
  constexpr double sleep = 60;  // during which nothing is sent: the device may do so
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "endRentals", nullptr);
  auto now = sinceBoot(), next = now + sleep;
  auto isOver = [&](auto& rental) { return rental.second <= now; };
  bool any = std::any_of(ends_.begin(), ends_.end(), isOver);
  for (auto& [film, end] : ends_) end <= now ? myRentals()->removeObjectForKey(film) : void(next = std::min(next, end));
  std::erase_if(ends_, isOver);
  constexpr double atLeast = 0.01;  // what is left may be no more than a rounding error
  if (!ends_.empty()) performSelectorWithObjectAfterDelay(this, "endRentals", nullptr, std::max(next - now, atLeast));
  if (any) tellOfRentals(myRentals());
}
void WebDataSingleton::askLater() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "askAgain", nullptr);
  performSelectorWithObjectAfterDelay(this, "askAgain", nullptr, pause_.next());
}
void WebDataSingleton::networkChanged(const Object&) {
  pause_.beginAnew();
  askAgain();
}
void WebDataSingleton::askAgain() {
  if (ZUVOdeDelegateMessageHandler::isOnline()) getMyRentals();
}

void WebDataSingleton::getMyRentalsWithCompletion(Answer completion) {
  auto tell = [completion](const Object& answer) {
    if (completion) completion(answer);
  };
  CatalogueSite::memberToken() ? sharedInstance()->askForRentals(tell, false) : tell(nullptr);
}
void WebDataSingleton::askForRentals(const Answer& tell, bool hasNewToken) {
  auto shared = Ref<WebDataSingleton>(this);
  auto token = CatalogueSite::memberToken();
  auto isSame = [shared, member = members_] { return member == shared->members_; };
  auto take = [shared, tell, isSame, turn = ++rentalsAsked_](const Object& answer) {
    if (!isSame() || turn < shared->rentalsTaken_) return tell(nullptr);
    shared->rentalsTaken_ = turn;
    shared->takeRentals(answer);
    tell(answer);
  };
  auto fail = [shared, tell, isSame, token, hasNewToken](const Ref<NSError>& error) {
    NSLog("%@", error);
    if (!isSame()) return tell(nullptr);
    if (!isNoLongerLoggedIn(error)) return shared->askForRentalsLater(tell);
    bool isLatest = equal(token, CatalogueSite::memberToken());  // or else it has been renewed meanwhile
    if (!isLatest) return shared->askForRentals(tell, true);
    hasNewToken ? endSession(tell) : shared->askForRentalsWithNewToken(tell);
  };
  manager()->setHeaders(dictionaryOf({{tokenHeader, token}}));
  get(urlWithName("%@accounts/%s/active-rentals?api_key=%@&locale=%@", memberName()), take, fail);
}
void WebDataSingleton::askForRentalsWithNewToken(const Answer& tell) {
  auto goOn = [tell, shared = Ref<WebDataSingleton>(this), member = members_](const Object& session, bool isRefused) {
    if (member != shared->members_) return tell(nullptr);
    if (session) return shared->askForRentals(tell, true);
    isRefused ? endSession(tell) : shared->askForRentalsLater(tell);
  };
  renewToken(goOn);
}
void WebDataSingleton::askForRentalsLater(const Answer& tell) {
  askLater();
  tellOfRentals(nullptr);
  tell(nullptr);
}
void WebDataSingleton::endSession(const Answer& tell) {
  eraseUserTokenAndRentals();
  tell(nullptr);
}

Dictionary WebDataSingleton::rentalOfFilm(const String& slug) {
  auto shared = sharedInstance();
  auto known = shared->myRentals() && slug ? as<NSDictionary>(shared->myRentals()[slug]) : nullptr;
  bool isNew = !known && slug && shared->justRented_.contains(slug->utf8());
  return isNew ? make<NSDictionary>() : known;
}
void WebDataSingleton::filmHasBeenRented(const String& slug) {
  auto shared = sharedInstance();
  shared->justRented_.insert(slug->utf8());
  shared->rentalsTaken_ = shared->rentalsAsked_ + 1;  // who has been asked before doesn't know of it
  tellOfRentals(shared->myRentals());
}
Date WebDataSingleton::getExpirationDateForRental(const Dictionary& rental) {
  auto end = rental ? dateFrom(rental["expiration_date"]) : nullptr;
  return end ? end->dateByAddingTimeInterval(-ZUVOdeearance::movieExpirationDuration()) : NSDate::date();
}

void WebDataSingleton::postMobileSessionForMovieSlugWithViewController(const String& slug,
                                                                       const Ref<UIViewController>& controller) {
  auto site = CatalogueSite::address(CatalogueSite::moviesLanguage());
  auto text =
      format("%@sessions/mobile-entry/?next=%@film/%s&from=zuvode://", site, site, CatalogueSite::escaped(slug));
  auto token = CatalogueSite::memberToken();
  auto request = make<NSMutableURLRequest>(NSURL::URLWithString(text), NSURLRequestReturnCacheDataElseLoad, 60);
  request->setValueForHTTPHeaderField("text/html", "Content-Type");
  request->setValueForHTTPHeaderField(CatalogueSite::apiKey(), keyHeader);
  request->setValueForHTTPHeaderField(token, tokenHeader);
  auto page = make<WebViewController>();
  page->setToken(token);
  page->setFilm(slug);
  page->setRequest(request);
  controller->presentViewControllerAnimatedCompletion(make<UINavigationController>(page), true, nullptr);
}
