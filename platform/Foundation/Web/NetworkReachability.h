// Finds out whether and how the internet can be reached, and posts a notification when that changes.
#pragma once
#include <optional>

#include "platform/Runtime/Values/NSString.h"

enum NetworkStatus { NotReachable, ReachableViaWiFi, ReachableViaWWAN };  // wired networks count as WiFi

inline constexpr char kNetworkReachabilityChangedNotification[] = "kNetworkReachabilityChangedNotification";

class NetworkReachability : public NSObject {
  OBJECT(NetworkReachability, NSObject)
  static Ref<NetworkReachability> reachabilityForInternetConnection();
  NetworkStatus currentReachabilityStatus() const;
  void startNotifier();  // starts posting notifications on the main thread, with this object as the sender

  // Set this if the application uses a server on this machine, which can be reached without a network.
  static void setServiceIsOnThisMachine(bool isLocal);
  // Replaces the system's status, for example in tests, until it is called with no value.
  static void setStatus(std::optional<NetworkStatus> status);

 private:
  static void postStatusChanges();
  NetworkStatus lastPostedStatus_ = NotReachable;
};
