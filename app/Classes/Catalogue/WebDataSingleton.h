// The member's side of the catalogue: logging in and out, rented films; and single films, partners and channels as the
// catalogue describes them.
#pragma once
#include <map>
#include <set>

#include "app/Classes/Framework/GrowingPause.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/HTTPClient.h"

class UIViewController;

// The member's rentals have changed. The object holds them by their films; there is none after a log-out or a failure.
// They are asked for again by themselves after a failure, and when the network returns.
inline constexpr char QVDMyRentalsUpdateNotification[] = "QVDMyRentalsUpdateNotification";

class WebDataSingleton : public NSObject {
  OBJECT(WebDataSingleton, NSObject)
  using Answer = std::function<void(const Object& answer)>;
  using Failure = HTTPClient::Failure;

  static Ref<WebDataSingleton> sharedInstance();
  void init() override { initWithManager(); }
  void initWithManager();

  PROPERTY(Ref<HTTPClient>, manager, setManager)
  // By their films, as the catalogue describes them. They go when their time is up.
  PROPERTY(MutableDictionary, myRentals, setMyRentals)

  static void getChannelsWithCompletion(Answer completion, Failure failure = nullptr);
  static void getPartnersWithCompletion(Answer completion, Failure failure = nullptr);
  static void getFilmWithSlugAndCompletionWithFailure(const String& slug, Answer completion, Failure failure);
  static void getPartnerWithSlugAndCompletionAndFailure(const String& slug, Answer completion, Failure failure);

  // ---- the member, whose token and name stand in the user defaults under "userInfo"

  // The answer is what the caller keeps there. Only the log-in that was asked for last is told of.
  static void postLoginWithUsernameWithPasswordAndSuccessAndFailure(const String& username, const String& password,
                                                                    Answer success, Failure failure);
  static void withdrawLogIn();  // the one under way, whatever it is answered
  // Asks the viewer first. The failure is never told: who logs out is logged out at once, whatever the catalogue says.
  static void postLogOutWithViewControllerAndCompletionAndFailure(const Ref<UIViewController>& controller,
                                                                  std::function<void()> completion, Failure failure);
  static void logOutHandlerCompletion(std::function<void()> completion);
  static void eraseUserTokenAndRentals();
  static void postUpdateTokenWithCompletion(Answer completion);  // nothing for a failure

  // A session that the catalogue has ended, and doesn't renew, ends on this device too.
  static void getMyRentals() { getMyRentalsWithCompletion(nullptr); }
  static void getMyRentalsWithCompletion(Answer completion);
  static Dictionary rentalOfFilm(const String& slug);  // empty where the member hasn't rented it
  static void filmHasBeenRented(const String& slug);   // just now: the catalogue has yet to tell more of it
  // Shows the page where the film is rented.
  static void postMobileSessionForMovieSlugWithViewController(const String& slug,
                                                              const Ref<UIViewController>& controller);
  // The date that a downloaded film needs to expire together with its rental; now, where the rental's end is unknown.
  static Date getExpirationDateForRental(const Dictionary& rental);

  static String constructURL();
  static String constructSessionsURL();

  void networkChanged(const Object& notification);
  void askAgain();
  void endRentals();
  OPERATION("networkChanged:", networkChanged)
  OPERATION("askAgain", askAgain)
  OPERATION("endRentals", endRentals)

 private:
  using Renewed = std::function<void(const Object& answer, bool isRefused)>;
  using Renewal = std::vector<Renewed>;  // who waits for the new token

  void beginSession();
  void takeRentals(const Object& answer);
  void askLater();
  void renewToken(const Renewed& renewed);
  void askForRentals(const Answer& tell, bool hasNewToken);
  void askForRentalsWithNewToken(const Answer& tell);
  void askForRentalsLater(const Answer& tell);
  static void endSession(const Answer& tell);

  int members_ = 0;  // whose answers still count: each log-in and log-out ends those of the member before
  int logIns_ = 0;
  int rentalsAsked_ = 0, rentalsTaken_ = 0;  // an answer gives way to those to later questions
  std::set<std::string> justRented_;         // that no answer has told of yet
  GrowingPause pause_;                       // after a failure
  std::map<std::string, double> ends_;       // of rentals, in seconds since the device was started
  std::shared_ptr<Renewal> renewal_;         // under way
};
