#include "platform/Foundation/Web/NetworkReachability.h"

#include <linux/rtnetlink.h>
#include <net/if.h>
#include <sys/socket.h>

#include <mutex>
#include <thread>

#include "platform/Foundation/Files/OpenFile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSThread.h"

IMPLEMENT(NetworkReachability)

namespace {

bool isMobile(int interface) {
  char text[IF_NAMESIZE] = "";
  std::string_view name = if_indextoname(unsigned(interface), text) ? text : "";
  return name.starts_with("wwan") || name.starts_with("ppp") || name.starts_with("rmnet");
}

// Returns how one of the kernel's routes reaches the internet, or `NotReachable` if it isn't a working default route.
NetworkStatus statusOf(const nlmsghdr* message) {
  auto route = static_cast<const rtmsg*>(NLMSG_DATA(message));
  if (route->rtm_dst_len || route->rtm_type != RTN_UNICAST || (route->rtm_flags & (RTNH_F_DEAD | RTNH_F_LINKDOWN)))
    return NotReachable;
  auto left = int(RTM_PAYLOAD(message));
  for (auto field = RTM_RTA(route); RTA_OK(field, left); field = RTA_NEXT(field, left))
    if (field->rta_type == RTA_OIF)
      return isMobile(*static_cast<int*>(RTA_DATA(field))) ? ReachableViaWWAN : ReachableViaWiFi;
  return ReachableViaWiFi;  // a route that uses several interfaces
}

NetworkStatus readKernelStatus() {
  struct {
    nlmsghdr head{sizeof *this, RTM_GETROUTE, NLM_F_REQUEST | NLM_F_DUMP, 1, 0};
    rtmsg route{};
  } request;
  OpenFile kernel(socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_ROUTE));
  // Assumes a connection if the kernel can't be asked.
  if (send(kernel.descriptor, &request, sizeof request, 0) < 0) return ReachableViaWiFi;
  alignas(nlmsghdr) char reply[1 << 15];
  auto best = NotReachable;
  for (;;) {
    auto length = recv(kernel.descriptor, reply, sizeof reply, 0);
    if (length <= 0) return best;
    auto left = unsigned(length);
    for (auto message = reinterpret_cast<nlmsghdr*>(reply); NLMSG_OK(message, left);
         message = NLMSG_NEXT(message, left)) {
      if (message->nlmsg_type == NLMSG_DONE || message->nlmsg_type == NLMSG_ERROR) return best;
      auto status = statusOf(message);
      if (best != ReachableViaWiFi && status != NotReachable) best = status;
    }
  }
}

// Updates the status whenever the kernel reports that a network or a route has changed.
class RouteMonitor {
 public:
  static RouteMonitor& shared() {
    static auto& route = *new RouteMonitor;
    return route;
  }
  std::atomic<NetworkStatus> status;
  std::function<void()> onChange;  // called on the main thread

 private:
  RouteMonitor() {
    sockaddr_nl address{AF_NETLINK, 0, 0, RTMGRP_LINK | RTMGRP_IPV4_ROUTE | RTMGRP_IPV6_ROUTE};
    bind(notifications_.descriptor, reinterpret_cast<sockaddr*>(&address), sizeof address);
    status = readKernelStatus();
    std::thread([this] { watchForChanges(); }).detach();
  }
  void watchForChanges() {
    char notification[1 << 13];
    while (recv(notifications_.descriptor, notification, sizeof notification, 0) > 0 || errno == ENOBUFS ||
           errno == EINTR)
      if (auto now = readKernelStatus(); status.exchange(now) != now)
        DispatchQueue::mainQueue()->async([this] {
          if (onChange) onChange();
        });
  }
  OpenFile notifications_{socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_ROUTE)};
};

constexpr int noOverride = -1;
std::atomic<int> overriddenStatus{noOverride};
std::atomic<bool> isServiceLocal{false};

// The monitors that have been started. They may be started on any thread, and are notified on the main thread.
class Monitors {
 public:
  static Monitors& shared() {
    static auto& monitors = *new Monitors;
    return monitors;
  }
  void add(NetworkReachability* monitor) {
    std::lock_guard guard(lock_);
    monitors_.push_back(monitor);
  }
  std::vector<Weak<NetworkReachability>> existing() {
    std::lock_guard guard(lock_);
    std::erase_if(monitors_, [](auto& each) { return !each; });
    return monitors_;
  }

 private:
  std::mutex lock_;
  std::vector<Weak<NetworkReachability>> monitors_;
};

}  // namespace

Ref<NetworkReachability> NetworkReachability::reachabilityForInternetConnection() {
  return make<NetworkReachability>();
}
NetworkStatus NetworkReachability::currentReachabilityStatus() const {
  if (int status = overriddenStatus; status != noOverride) return NetworkStatus(status);
  NetworkStatus status = RouteMonitor::shared().status;
  return status == NotReachable && isServiceLocal ? ReachableViaWiFi : status;
}

void NetworkReachability::startNotifier() {
  [[maybe_unused]] static const bool isObserving = (RouteMonitor::shared().onChange = postStatusChanges, true);
  lastPostedStatus_ = currentReachabilityStatus();
  Monitors::shared().add(this);
}
void NetworkReachability::postStatusChanges() {
  for (auto& weakMonitor : Monitors::shared().existing()) {
    auto monitor = weakMonitor.get();
    if (!monitor) continue;
    auto status = monitor->currentReachabilityStatus();
    if (std::exchange(monitor->lastPostedStatus_, status) == status) continue;
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(kNetworkReachabilityChangedNotification, monitor);
  }
}

void NetworkReachability::setServiceIsOnThisMachine(bool isLocal) {
  isServiceLocal = isLocal;
  postStatusChanges();
}
void NetworkReachability::setStatus(std::optional<NetworkStatus> status) {
  overriddenStatus = status ? int(*status) : noOverride;
  postStatusChanges();
}
