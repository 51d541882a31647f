// Tells how the internet is reached at present, and when that changes.
#pragma once
#include <optional>

#include "platform/Runtime/Values/NSString.h"

enum NetworkStatus { NotReachable, ReachableViaWiFi, ReachableViaWWAN };  // cables count as wifi

inline constexpr char kNetworkReachabilityChangedNotification[] = "kNetworkReachabilityChangedNotification";

class NetworkReachability : public NSObject {
  OBJECT(NetworkReachability, NSObject)
  static Ref<NetworkReachability> reachabilityForInternetConnection();
  NetworkStatus currentReachabilityStatus() const;
  void startNotifier();  // the notification comes on the main thread, with the monitor as its object

  // A service on this machine is reached without any route. Whoever speaks to one says so.
  static void setServiceIsOnThisMachine(bool isHere);
  // Takes the place of what the system says, until it is given nothing.
  static void setStatus(std::optional<NetworkStatus> status);

 private:
  static void postStatusChanges();
  NetworkStatus lastPostedStatus_ = NotReachable;
};
