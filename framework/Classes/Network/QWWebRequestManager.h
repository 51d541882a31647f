// Runs all web requests, ten at a time, and knows what to do when the network is lost. It belongs to the main thread;
// the connections have a thread of their own.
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
  void requestDidFinish(const Ref<QWWebRequest>& request);  // its place is free

  // Those that wait are dropped without a word, those that run are cancelled.
  void cancelAllRequests();
  void cancelRequestsMatchingToPredicate(const Ref<NSPredicate>& predicate);

  // Paused requests keep their places.
  void pauseAllRequests();
  void retryAllRequests();

  READONLY(Array, runningRequests)
  READONLY(Array, waitingRequests)
  READONLY(uint64_t, numberOfRunningRequest)
  READONLY(uint64_t, numberOfWaitingRequest)
  PROPERTY(uint64_t, maxCurrentRequest, setMaxCurrentRequest)
  const Ref<NSRunLoop>& runLoop() const { return runLoop_; }

  // Run when the network is found lost while requests run. Unless another one is set, it pauses them and asks.
  PROPERTY(std::function<void()>, disconnectBlock, setDisconnectBlock)
  PROPERTY(bool, handelingDisconnect, setHandelingDisconnect)  // the loss is known, and no reason to run it
  PROPERTY(bool, alertDisplayed, setAlertDisplayed)
  const Ref<NetworkReachability>& reachability() const { return reachability_; }
  void reachabilityDidChange();
  OPERATION("reachabilityDidChange", reachabilityDidChange)
  void didHandleDisconnect() { setHandelingDisconnect(false); }
  void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) override;

 private:
  void startConnectionThread();
  void pauseAndShowAlert();

  Ref<DispatchQueue> requestQueue_;  // busy with the run loop as long as the program runs
  Ref<NSRunLoop> runLoop_;
  Ref<NetworkReachability> reachability_;
  std::vector<Ref<QWWebRequest>> running_, waiting_;
  Weak<UIAlertView> alert_;  // goes by itself when the network is back
};
