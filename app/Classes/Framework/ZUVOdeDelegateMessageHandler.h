// Watches the network for the whole application. What was paused when it went goes on once it is back, also where the
// viewer didn't want to try again at once: paused requests keep others from their places.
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
