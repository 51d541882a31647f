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

// The way that one of the kernel's routes leads to the internet, if it does.
NetworkStatus statusOf(const nlmsghdr* message) {
  auto route = static_cast<const rtmsg*>(NLMSG_DATA(message));
  if (route->rtm_dst_len || route->rtm_type != RTN_UNICAST || (route->rtm_flags & (RTNH_F_DEAD | RTNH_F_LINKDOWN)))
    return NotReachable;
  auto left = int(RTM_PAYLOAD(message));
  for (auto field = RTM_RTA(route); RTA_OK(field, left); field = RTA_NEXT(field, left))
    if (field->rta_type == RTA_OIF)
      return isMobile(*static_cast<int*>(RTA_DATA(field))) ? ReachableViaWWAN : ReachableViaWiFi;
  return ReachableViaWiFi;  // over several at once
}

NetworkStatus askKernel() {
  struct {
    nlmsghdr head{sizeof *this, RTM_GETROUTE, NLM_F_REQUEST | NLM_F_DUMP, 1, 0};
    rtmsg route{};
  } question;
  OpenFile kernel(socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_ROUTE));
  if (send(kernel.descriptor, &question, sizeof question, 0) < 0) return ReachableViaWiFi;  // nobody knows better
  alignas(nlmsghdr) char answer[1 << 15];
  auto best = NotReachable;
  for (;;) {
    auto length = recv(kernel.descriptor, answer, sizeof answer, 0);
    if (length <= 0) return best;
    auto left = unsigned(length);
    for (auto message = reinterpret_cast<nlmsghdr*>(answer); NLMSG_OK(message, left);
         message = NLMSG_NEXT(message, left)) {
      if (message->nlmsg_type == NLMSG_DONE || message->nlmsg_type == NLMSG_ERROR) return best;
      auto status = statusOf(message);
      if (best != ReachableViaWiFi && status != NotReachable) best = status;
    }
  }
}

// Keeps the status up to date from the kernel's notices.
class Route {
 public:
  static Route& shared() {
    static auto& route = *new Route;
    return route;
  }
  std::atomic<NetworkStatus> status;
  std::function<void()> changed;  // set before anybody can hear of a change

 private:
  Route() {
    sockaddr_nl address{AF_NETLINK, 0, 0, RTMGRP_LINK | RTMGRP_IPV4_ROUTE | RTMGRP_IPV6_ROUTE};
    bind(notices_.descriptor, reinterpret_cast<sockaddr*>(&address), sizeof address);
    status = askKernel();
    std::thread([this] { watch(); }).detach();
  }
  void watch() {
    char notice[1 << 13];
    while (recv(notices_.descriptor, notice, sizeof notice, 0) > 0 || errno == ENOBUFS || errno == EINTR)
      if (auto now = askKernel(); status.exchange(now) != now)
        DispatchQueue::mainQueue()->async([this] {
          if (changed) changed();
        });
  }
  OpenFile notices_{socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_ROUTE)};
};

constexpr int unset = -1;
std::atomic<int> replacement{unset};
std::atomic<bool> serviceIsHere{false};

// Started on any thread, told on the main one.
class Monitors {
 public:
  static Monitors& shared() {
    static auto& monitors = *new Monitors;
    return monitors;
  }
  void add(NetworkReachability* monitor) {
    std::lock_guard guard(lock_);
    all_.push_back(monitor);
  }
  std::vector<Weak<NetworkReachability>> alive() {
    std::lock_guard guard(lock_);
    std::erase_if(all_, [](auto& each) { return !each; });
    return all_;
  }

 private:
  std::mutex lock_;
  std::vector<Weak<NetworkReachability>> all_;
};

}  // namespace

Ref<NetworkReachability> NetworkReachability::reachabilityForInternetConnection() {
  return make<NetworkReachability>();
}
NetworkStatus NetworkReachability::currentReachabilityStatus() const {
  if (int status = replacement; status != unset) return NetworkStatus(status);
  NetworkStatus status = Route::shared().status;
  return status == NotReachable && serviceIsHere ? ReachableViaWiFi : status;
}

void NetworkReachability::startNotifier() {
  [[maybe_unused]] static const bool isFollowed = (Route::shared().changed = postStatusChanges, true);
  lastPostedStatus_ = currentReachabilityStatus();
  Monitors::shared().add(this);
}
void NetworkReachability::postStatusChanges() {
  for (auto& each : Monitors::shared().alive()) {
    auto monitor = each.get();
    if (!monitor) continue;
    auto now = monitor->currentReachabilityStatus();
    if (std::exchange(monitor->lastPostedStatus_, now) == now) continue;
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(kNetworkReachabilityChangedNotification, monitor);
  }
}

void NetworkReachability::setServiceIsOnThisMachine(bool isHere) {
  serviceIsHere = isHere;
  postStatusChanges();
}
void NetworkReachability::setStatus(std::optional<NetworkStatus> status) {
  replacement = status ? int(*status) : unset;
  postStatusChanges();
}
