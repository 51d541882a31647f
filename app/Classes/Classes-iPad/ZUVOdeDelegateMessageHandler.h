// Watches the network for the whole application.
#pragma once
#include "platform/Foundation/Web/NetworkReachability.h"

class ZUVOdeDelegateMessageHandler : public NSObject {
  OBJECT(ZUVOdeDelegateMessageHandler, NSObject)
  static Ref<ZUVOdeDelegateMessageHandler> sharedMessageHandler();
  void init() override;

  PROPERTY(Ref<NetworkReachability>, reachability, setReachability)
};
