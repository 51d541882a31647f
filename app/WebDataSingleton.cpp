#include "app/WebDataSingleton.h"

#include "app/Classes/Answers.h"
#include "app/Classes/CatalogueSite.h"
#include "app/Classes/Classes-iPad/ZUVOdeearance.h"
#include "app/WebViewController.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/Runtime/Values/NSNull.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Dialogs/UIAlertController.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"

IMPLEMENT(WebDataSingleton)

static constexpr char member[] = "userInfo", tokenHeader[] = "UUID_USER", keyHeader[] = "API_KEY";

Ref<WebDataSingleton> WebDataSingleton::sharedInstance() { return ::sharedInstance<WebDataSingleton>(); }
void WebDataSingleton::initWithManager() {
  setManager(make<HTTPClient>());
  setMyRentals(make<NSMutableDictionary>());
}

// ---- addresses

String WebDataSingleton::constructSessionsURL() { return CatalogueSite::address(CatalogueSite::interfaceLanguage()); }
String WebDataSingleton::constructURL() { return constructSessionsURL()->stringByAppendingString("api/v4/"); }

// A name in the catalogue as the last part of a path. Empty for one that leads elsewhere.
static Ref<NSURL> urlWithName(const char* pattern, const String& name) {
  if (!name || name->isEqualToString(".") || name->isEqualToString("..")) return {};
  return NSURL::URLWithString(format(pattern, WebDataSingleton::constructURL(), CatalogueSite::escaped(name),
                                     CatalogueSite::apiKey(), CatalogueSite::moviesLanguage()));
}
static Ref<NSURL> listURL(const char* list) {
  return NSURL::URLWithString(format("%@%s?api_key=%@&locale=%@&per_page=%i", WebDataSingleton::constructURL(), list,
                                     CatalogueSite::apiKey(), CatalogueSite::moviesLanguage(), 100));
}
static Ref<NSURL> sessionsURL(const char* path) {
  return NSURL::URLWithString(WebDataSingleton::constructSessionsURL()->stringByAppendingString(path));
}

// ---- what the catalogue offers

static void getList(const char* list, WebDataSingleton::Answer completion) {
  auto url = listURL(list);
  WebDataSingleton::sharedInstance()->manager()->get(url, std::move(completion),
                                                     [](auto& error) { NSLog("%@", error); });
}
void WebDataSingleton::getChannelsWithCompletion(Answer completion) { getList("channels", std::move(completion)); }
void WebDataSingleton::getPartnersWithCompletion(Answer completion) { getList("partners", std::move(completion)); }

void WebDataSingleton::getFilmWithSlugAndCompletionWithFailure(const String& slug, Answer completion, Failure failure) {
  auto manager = sharedInstance()->manager();
  manager->setValueForHTTPHeaderField(CatalogueSite::memberToken(), tokenHeader);
  manager->get(urlWithName("%@films/%s?api_key=%@", slug), std::move(completion), [failure](auto& error) {
    NSLog("%@", error);
    if (failure) failure(error);
  });
}
void WebDataSingleton::getPartnerWithSlugAndCompletionAndFailure(const String& slug, Answer completion,
                                                                 Failure failure) {
  auto url = urlWithName("%@partners/%s?api_key=%@&locale=%@", slug);
  sharedInstance()->manager()->get(url, std::move(completion), [slug, failure](auto& error) {
    NSLog("Could not get partner with slug : %@ %@", slug, error);
    if (failure) failure(error);
  });
}

// ---- the member

static Dictionary memberInfo() {
  return as<NSDictionary>(NSUserDefaults::standardUserDefaults()->objectForKey(member));
}
static void setMemberInfo(const Dictionary& info) {
  NSUserDefaults::standardUserDefaults()->setObjectForKey(info, member);
  NSUserDefaults::standardUserDefaults()->synchronize();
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
  return session && is<NSString>(session["token"]) ? session : nullptr;
}

void WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure(const String& username,
                                                                             const String& password, Answer success,
                                                                             Failure failure) {
  auto form = stringWithQueryDictionary(dictionaryOf({{"username", username}, {"password", password}}));
  sharedInstance()->manager()->setValueForHTTPHeaderField(CatalogueSite::apiKey(), keyHeader);
  auto take = [success, failure](const Object& answer) {
    if (auto session = sessionIn(answer)) {
      ++sharedInstance()->members_;
      sharedInstance()->setMyRentals(make<NSMutableDictionary>());  // the member before may not be logged out yet
      if (success) success(session);
    } else if (failure) {
      failure(urlError(NSURLErrorBadServerResponse));
    }
  };
  sharedInstance()->manager()->post(sessionsURL("sessions/"), form, take, failure);
}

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
  auto end = [completion, member = sharedInstance()->members_] {
    if (member == sharedInstance()->members_) eraseUserTokenAndRentals();  // the next one may have logged in since
    if (completion) completion();
  };
  manager->post(
      sessionsURL("sessions/logout/"), nullptr, [end](auto&) { end(); },
      [end](auto& error) {
        NSLog("Failed to logout: %@ [UserInfo erased anyway]", error);
        end();
      });
}
void WebDataSingleton::eraseUserTokenAndRentals() {
  auto shared = sharedInstance();
  ++shared->members_;
  shared->manager()->setHeaders(nullptr);
  setMemberInfo(nullptr);
  shared->setMyRentals(make<NSMutableDictionary>());
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMyRentalsUpdateNotification, nullptr);
}

// An answer that renews the token need not repeat the member's name.
static Dictionary renewedInfo(const Object& answer) {
  auto fresh = sessionIn(answer);
  if (!fresh) return {};
  auto info = make<NSMutableDictionary>();
  if (auto known = memberInfo()) info->setValueForKey(known["username"], "username");
  info->addEntriesFromDictionary(fresh);
  return info;
}
void WebDataSingleton::postUpdateTokenWithCompletion(Answer completion) {
  auto token = CatalogueSite::memberToken();
  if (!token) return completion(nullptr);
  auto shared = sharedInstance();
  shared->manager()->setValueForHTTPHeaderField(CatalogueSite::apiKey(), keyHeader);
  shared->manager()->setValueForHTTPHeaderField(token, tokenHeader);
  auto renew = [completion, shared, member = shared->members_](const Object& answer) {
    auto info = member == shared->members_ ? renewedInfo(answer) : nullptr;
    if (info) setMemberInfo(info);
    completion(info ? answer : nullptr);
  };
  shared->manager()->post(sessionsURL("sessions/update-token/"), nullptr, renew, [completion](auto& error) {
    NSLog("Could not update token : %@", error);
    completion(nullptr);
  });
}

// ---- rentals

void WebDataSingleton::takeRentals(const Object& answer) {
  auto rentals = make<NSMutableDictionary>();
  if (auto all = as<NSArray>(valueAt(answer, {"data"})))
    for (auto& rental : *all)
      if (auto film = as<NSString>(valueAt(rental, {"film_slug"}))) rentals->setObjectForKey(rental, film);
  setMyRentals(rentals);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMyRentalsUpdateNotification, rentals);
}
void WebDataSingleton::getMyRentalsWithCompletion(Answer completion) {
  auto tell = [completion](const Object& answer) {
    if (completion) completion(answer);
  };
  auto token = CatalogueSite::memberToken();
  if (!token) return tell(nullptr);
  auto shared = sharedInstance();
  shared->manager()->setHeaders(dictionaryOf({{tokenHeader, token}}));
  auto isSame = [shared, member = shared->members_] { return member == shared->members_; };
  auto take = [shared, tell, isSame](const Object& answer) {
    if (!isSame()) return tell(nullptr);
    shared->takeRentals(answer);
    tell(answer);
  };
  auto url = urlWithName("%@accounts/%s/active-rentals?api_key=%@", as<NSString>(memberInfo()["username"]));
  shared->manager()->get(url, take, [tell, isSame](auto& error) {
    if (isSame())
      NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMyRentalsUpdateNotification, nullptr);
    NSLog("%@", error);
    tell(nullptr);
  });
}

Dictionary WebDataSingleton::rentalOfFilm(const String& slug) {
  auto rentals = sharedInstance()->myRentals();
  return rentals && slug ? as<NSDictionary>(rentals[slug]) : nullptr;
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
  page->setRequest(request);
  controller->presentViewControllerAnimatedCompletion(make<UINavigationController>(page), true, nullptr);
}
