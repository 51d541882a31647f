#include "app/Classes/Classes-iPad/ZUVOdeDelegateMessageHandler.h"

IMPLEMENT(ZUVOdeDelegateMessageHandler)

Ref<ZUVOdeDelegateMessageHandler> ZUVOdeDelegateMessageHandler::sharedMessageHandler() {
  static auto& one = *new Ref<ZUVOdeDelegateMessageHandler>(make<ZUVOdeDelegateMessageHandler>());
  return one;
}
void ZUVOdeDelegateMessageHandler::init() {
  setReachability(NetworkReachability::reachabilityForInternetConnection());
  reachability()->startNotifier();
}
