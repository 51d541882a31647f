// Calls the catalogue's web service to log a member in and out, to fetch the member's rentals, and to fetch channels,
// partners and single films as JSON.
#pragma once
#include <map>
#include <set>

#include "app/Classes/Framework/GrowingPause.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/HTTPClient.h"

class UIViewController;

// Posted when the member's rentals have been fetched or changed. The object is `myRentals`, or null after a log-out or
// a failure. After a failure, and when the network returns, the rentals are fetched again automatically.
inline constexpr char QVDMyRentalsUpdateNotification[] = "QVDMyRentalsUpdateNotification";

class WebDataSingleton : public NSObject {
  OBJECT(WebDataSingleton, NSObject)
  using Completion = std::function<void(const Object& answer)>;
  using Failure = HTTPClient::Failure;

  static Ref<WebDataSingleton> sharedInstance();
  void init() override { initWithManager(); }
  void initWithManager();

  PROPERTY(Ref<HTTPClient>, manager, setManager)
  // The catalogue's description of each rental, by the film's slug. A rental is removed when it expires.
  PROPERTY(MutableDictionary, myRentals, setMyRentals)

  static void getChannelsWithCompletion(Completion completion, Failure failure = nullptr);
  static void getPartnersWithCompletion(Completion completion, Failure failure = nullptr);
  static void getFilmWithSlugAndCompletionWithFailure(const String& slug, Completion completion, Failure failure);
  static void getPartnerWithSlugAndCompletionAndFailure(const String& slug, Completion completion, Failure failure);

  // ---- the member, whose session is stored in CatalogueSite::memberSession

  // Calls `success` with the session, which the caller stores. Only the callbacks of the latest log-in are called.
  static void postLoginWithUsernameWithPasswordAndSuccessAndFailure(const String& username, const String& password,
                                                                    Completion success, Failure failure);
  static void cancelLogIn();  // the callbacks of a pending log-in won't be called
  // Asks for confirmation, then logs out on this device at once, even if the catalogue can't be reached. `failure` is
  // never called.
  static void postLogOutWithViewControllerAndCompletionAndFailure(const Ref<UIViewController>& controller,
                                                                  std::function<void()> completion, Failure failure);
  static void logOutHandlerCompletion(std::function<void()> completion);
  static void eraseUserTokenAndRentals();
  static void postUpdateTokenWithCompletion(Completion completion);  // with null after a failure
  // Call this when the catalogue has answered 401 to a request with the member's `token`. Renews that token, once for
  // all callers, or logs the member out if the catalogue refuses. Then calls `completion` with true if the request can
  // be repeated with the current memberToken, which is null after the log-out. After any other failure, the member
  // stays logged in, and `completion` is called with false.
  static void replaceRejectedToken(const String& token, std::function<void(bool canRepeat)> completion);

  // Logs the member out if the catalogue rejects the token and refuses to renew it.
  static void getMyRentals() { getMyRentalsWithCompletion(nullptr); }
  static void getMyRentalsWithCompletion(Completion completion);
  static Dictionary rentalOfFilm(const String& slug);  // null if the member hasn't rented the film
  // Makes rentalOfFilm return an empty dictionary until the rentals have been fetched again.
  static void markFilmAsRented(const String& slug);
  // Presents the page of the web site on which the film can be rented.
  static void postMobileSessionForMovieSlugWithViewController(const String& slug,
                                                              const Ref<UIViewController>& controller);
  // Returns the `downloadedDate` with which a downloaded film expires at the same time as its rental. Returns the
  // current date if the rental's end is unknown.
  static Date getExpirationDateForRental(const Dictionary& rental);

  static String constructURL();
  static String constructSessionsURL();

  void networkChanged(const Object& notification);
  void fetchRentalsIfOnline();
  void removeExpiredRentals();
  OPERATION("networkChanged:", networkChanged)
  OPERATION("fetchRentalsIfOnline", fetchRentalsIfOnline)
  OPERATION("removeExpiredRentals", removeExpiredRentals)

 private:
  using RenewalCallback = std::function<void(const Object& answer, bool isRefused)>;
  using Renewal = std::vector<RenewalCallback>;  // all callers that wait for the same new token

  void resetMemberData();
  void updateRentals(const Object& answer);
  void scheduleRetry();
  void renewToken(const RenewalCallback& callback);
  void fetchRentals(const Completion& completion, bool hasNewToken);
  void reportFailureAndRetryLater(const Completion& completion);
  static void endSession(const Completion& completion);

  // Responses to requests with an older number are ignored.
  int memberNumber_ = 0;  // increased by each log-in and log-out
  int logInNumber_ = 0;
  int rentalsRequestNumber_ = 0, oldestValidRentalsRequest_ = 0;

  std::set<std::string> justRented_;                 // slugs of rented films that `myRentals` doesn't contain yet
  GrowingPause retryPause_;                          // before the rentals are fetched again after a failure
  std::map<std::string, double> rentalExpirations_;  // by slug, in seconds since the device was started
  std::shared_ptr<Renewal> renewal_;                 // null unless a new token has been requested
};
