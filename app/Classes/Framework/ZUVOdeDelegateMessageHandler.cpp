#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"

#include "framework/Classes/Network/QWWebRequestManager.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(ZUVOdeDelegateMessageHandler)

Ref<ZUVOdeDelegateMessageHandler> ZUVOdeDelegateMessageHandler::sharedMessageHandler() {
  static auto& one = *new Ref<ZUVOdeDelegateMessageHandler>(make<ZUVOdeDelegateMessageHandler>());
  return one;
}
void ZUVOdeDelegateMessageHandler::init() {
  setReachability(NetworkReachability::reachabilityForInternetConnection());
  reachability()->startNotifier();
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "networkChanged:", kNetworkReachabilityChangedNotification, reachability());
}
void ZUVOdeDelegateMessageHandler::networkChanged(const Object&) {
  if (reachability()->currentReachabilityStatus() != NotReachable)
    QWWebRequestManager::sharedManager()->retryAllRequests();
}
