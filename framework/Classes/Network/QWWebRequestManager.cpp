/*
 * Keeps a list of running and a list of waiting requests, and lets a request run when a place is
 * free. A request that ends calls requestDidFinish(), which starts the oldest waiting one. The
 * connections share one run loop on its own thread, while the lists have no lock and belong to the
 * main thread. When the network is lost, the default reaction pauses the running requests without
 * removing them from their list, and the alert's Retry button or the returning network starts them
 * again.
 */
#include "framework/Classes/Network/QWWebRequestManager.h"

#include <algorithm>
#include <future>

#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QWWebRequestManager)

Ref<QWWebRequestManager> QWWebRequestManager::sharedManager() {
  static auto& manager = *new Ref<QWWebRequestManager>(make<QWWebRequestManager>());
  return manager;
}

void QWWebRequestManager::init() {
  maxCurrentRequest_ = 10;
  disconnectBlock_ = [this] { pauseAndShowAlert(); };
  startConnectionThread();
  reachability_ = NetworkReachability::reachabilityForInternetConnection();
  reachability_->startNotifier();
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "reachabilityDidChange", kNetworkReachabilityChangedNotification, reachability_);
}
void QWWebRequestManager::startConnectionThread() {
  requestQueue_ = make<DispatchQueue>("com.duskwren.QWWebRequestManager");
  auto loop = std::make_shared<std::promise<Ref<NSRunLoop>>>();
  requestQueue_->async([loop] {
    loop->set_value(NSRunLoop::currentRunLoop());
    NSRunLoop::currentRunLoop()->run();
  });
  // Waits until the new thread has published its loop, so runLoop_ is set before a request can be
  // scheduled.
  runLoop_ = loop->get_future().get();
}

// ---- running and waiting requests

static Array listOf(const std::vector<Ref<QWWebRequest>>& requests) {
  return make<NSArray>(std::vector<Object>(requests.begin(), requests.end()));
}
Array QWWebRequestManager::runningRequests() const { return listOf(running_); }
Array QWWebRequestManager::waitingRequests() const { return listOf(waiting_); }
uint64_t QWWebRequestManager::numberOfRunningRequest() const { return running_.size(); }
uint64_t QWWebRequestManager::numberOfWaitingRequest() const { return waiting_.size(); }

static bool contains(const std::vector<Ref<QWWebRequest>>& requests, const Ref<QWWebRequest>& request) {
  return std::find(requests.begin(), requests.end(), request) != requests.end();
}

void QWWebRequestManager::scheduleRequest(const Ref<QWWebRequest>& request) {
  request->setManager(this);
  if (contains(waiting_, request)) return;
  bool isRunning = contains(running_, request);
  if (!isRunning && running_.size() >= maxCurrentRequest_) {
    waiting_.push_back(request);
    request->resetBeforeStart();
  } else {
    if (!isRunning) running_.push_back(request);
    request->startOnRunLoop(runLoop_);
  }
  // If the network is already gone, no change would be notified, so the state is checked here as
  // well.
  reachabilityDidChange();
}
void QWWebRequestManager::requestDidFinish(const Ref<QWWebRequest>& request) {
  std::erase(waiting_, request);
  // A waiting request that is cancelled frees no place, so nothing else starts then.
  if (!std::erase(running_, request) || waiting_.empty()) return;
  auto next = waiting_.front();
  waiting_.erase(waiting_.begin());
  running_.push_back(next);
  next->startOnRunLoop(runLoop_);
  reachabilityDidChange();
}

void QWWebRequestManager::cancelAllRequests() {
  cancelRequestsMatchingToPredicate(NSPredicate::predicateWithValue(true));
}
void QWWebRequestManager::cancelRequestsMatchingToPredicate(const Ref<NSPredicate>& predicate) {
  auto matches = [&](auto& request) { return predicate->evaluateWithObject(request); };
  // Waiting requests are removed first, otherwise they would start as soon as the running ones are cancelled.
  std::vector<Ref<QWWebRequest>> dropped;
  for (auto& request : std::vector(waiting_))
    if (matches(request)) dropped.push_back(request);
  std::erase_if(waiting_, [&](auto& request) { return contains(dropped, request); });
  // cancel() calls requestDidFinish(), which changes running_, so the loop needs a copy. If A runs
  // and matches, and B waits and doesn't match, cancelling A starts B, which the copy doesn't
  // contain.
  for (auto& request : std::vector(running_))
    if (matches(request)) request->cancel();
  // Called last, when both lists are up to date, because a block may schedule new requests.
  for (auto& request : dropped) request->notifyAbandoned();
}

void QWWebRequestManager::pauseAllRequests() {
  for (auto& request : running_) request->pause();
}
void QWWebRequestManager::retryAllRequests() {
  for (auto& request : std::vector(running_))
    if (request->isPaused()) request->startOnRunLoop(runLoop_);
  reachabilityDidChange();
}

// ---- loss of the network connection

static constexpr int64_t dismiss = 0, retry = 1;  // the indexes of the alert's buttons

void QWWebRequestManager::reachabilityDidChange() {
  bool isLost = reachability_->currentReachabilityStatus() == NotReachable;
  // Acts as if Retry had been pressed, so the dismissal leads to retryAllRequests().
  if (auto alert = alert_.get(); alert && !isLost) return alert->dismissWithClickedButtonIndexAnimated(retry, true);
  if (handelingDisconnect_ || running_.empty() || !isLost) return;
  if (auto block = disconnectBlock()) block();
}
void QWWebRequestManager::pauseAndShowAlert() {
  // Comes before the check, so requests that were started while the alert is visible are paused
  // too.
  pauseAllRequests();
  if (alertDisplayed()) return;
  auto alert = make<UIAlertView>(
      QWLocalizedStringWithString("No Internet Connection"),
      QWLocalizedStringWithString("You don't seems to have Internet access right now, do you want to try again?"), this,
      QWLocalizedStringWithString("Dismiss"), arrayOf(QWLocalizedStringWithString("Retry")));
  setAlertDisplayed(true);
  alert_ = alert;
  alert->show();
}
void QWWebRequestManager::alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>&, int64_t index) {
  // Both flags are cleared before the retry, because it checks the network again and must be able
  // to show another alert.
  setAlertDisplayed(false);
  didHandleDisconnect();
  if (index != dismiss) retryAllRequests();
}
