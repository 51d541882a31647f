// Watches the network for the whole application. When the network returns, paused requests are sent again, otherwise
// they would keep other requests waiting.
#pragma once
#include "platform/Foundation/Web/NetworkReachability.h"

class ZUVOdeDelegateMessageHandler : public NSObject {
  OBJECT(ZUVOdeDelegateMessageHandler, NSObject)
  static Ref<ZUVOdeDelegateMessageHandler> sharedMessageHandler();
  void init() override;

  PROPERTY(Ref<NetworkReachability>, reachability, setReachability)
  static bool isOnline() { return sharedMessageHandler()->reachability()->currentReachabilityStatus() != NotReachable; }
  void networkChanged(const Object& notification);
  OPERATION("networkChanged:", networkChanged)
};
