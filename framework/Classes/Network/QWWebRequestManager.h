// Runs all requests of the class QWWebRequest, by default at most ten at the same time, and reacts when the network
// connection is lost. Use it on the main thread. The connections have a thread of their own.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/Text/NSPredicate.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"

class QWWebRequestManager : public NSObject, public UIAlertViewDelegate {
  OBJECT(QWWebRequestManager, NSObject)
  static Ref<QWWebRequestManager> sharedManager();
  void init() override;

  void scheduleRequest(const Ref<QWWebRequest>& request);
  void requestDidFinish(const Ref<QWWebRequest>& request);  // starts the next waiting request

  // Running requests are cancelled. Waiting requests are removed without calling their cancel blocks.
  void cancelAllRequests();
  void cancelRequestsMatchingToPredicate(const Ref<NSPredicate>& predicate);

  // Paused requests still count as running ones.
  void pauseAllRequests();
  void retryAllRequests();

  READONLY(Array, runningRequests)
  READONLY(Array, waitingRequests)
  READONLY(uint64_t, numberOfRunningRequest)
  READONLY(uint64_t, numberOfWaitingRequest)
  PROPERTY(uint64_t, maxCurrentRequest, setMaxCurrentRequest)
  const Ref<NSRunLoop>& runLoop() const { return runLoop_; }

  // Called if there is no network connection while requests are running. By default, it pauses them and shows an
  // alert.
  PROPERTY(std::function<void()>, disconnectBlock, setDisconnectBlock)
  PROPERTY(bool, handelingDisconnect, setHandelingDisconnect)  // if true, `disconnectBlock` isn't called
  PROPERTY(bool, alertDisplayed, setAlertDisplayed)
  const Ref<NetworkReachability>& reachability() const { return reachability_; }
  void reachabilityDidChange();
  OPERATION("reachabilityDidChange", reachabilityDidChange)
  void didHandleDisconnect() { setHandelingDisconnect(false); }
  void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) override;

 private:
  void startConnectionThread();
  void pauseAndShowAlert();

  Ref<DispatchQueue> requestQueue_;  // runs the run loop of the connections until the program ends
  Ref<NSRunLoop> runLoop_;
  Ref<NetworkReachability> reachability_;
  std::vector<Ref<QWWebRequest>> running_, waiting_;
  Weak<UIAlertView> alert_;  // dismissed automatically when the network is available again
};
