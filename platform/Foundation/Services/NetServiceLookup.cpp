/*
 * Runs each query on an Avahi poll thread of its own and brings the answers back to the run loop
 * of the thread that asked. The Avahi callbacks only translate events and post them as blocks; the
 * caller's callback never runs on the poll thread. Browsers and resolvers are created before that
 * thread starts, because using the client afterwards would need the poll's lock. Destroying the
 * lookup stops the thread and makes blocks that are still queued do nothing.
 */
#include "platform/Foundation/Services/NetServiceLookup.h"

#include <avahi-client/client.h>
#include <avahi-client/lookup.h>
#include <avahi-common/thread-watch.h>
#include <netinet/in.h>

#include <algorithm>
#include <map>

#include "platform/Foundation/RunLoops/NSRunLoop.h"

struct NetServiceQuery {
  explicit NetServiceQuery(NetServiceLookup::Callback callback)
      : onAnswer(std::make_shared<NetServiceLookup::Callback>(std::move(callback))) {
    // Either step may fail and leave `client` null, which the functions that create queries check.
    // Avahi calls `clientChanged` for the first time within `avahi_client_new`, so `onAnswer` and
    // `loop` must be set by then.
    poll = avahi_threaded_poll_new();
    if (poll)
      client = avahi_client_new(avahi_threaded_poll_get(poll), AvahiClientFlags(0), &clientChanged, this, nullptr);
  }
  ~NetServiceQuery() {
    // The order matters: once the thread has stopped, no callback can use this object, and the
    // client must go before the poll it uses.
    if (started) avahi_threaded_poll_stop(poll);
    if (client) avahi_client_free(client);  // also frees its browsers and resolvers
    if (poll) avahi_threaded_poll_free(poll);
  }
  // Avahi returns 0 on success.
  bool start() { return started = !avahi_threaded_poll_start(poll); }

  // Called on the lookup's own thread.
  void report(NetServiceLookup::Found found) {
    // The block may run after the query is gone, and then the pointer has expired. While the
    // callback runs, the locked pointer keeps it alive, even if it destroys its own lookup.
    std::weak_ptr<NetServiceLookup::Callback> weakCallback = onAnswer;
    loop->performBlock([weakCallback, found = std::move(found)] {
      if (auto callback = weakCallback.lock()) (*callback)(found);
    });
  }
  static void clientChanged(AvahiClient*, AvahiClientState state, void* context) {
    if (state == AVAHI_CLIENT_FAILURE)  // the daemon has stopped
      static_cast<NetServiceQuery*>(context)->report({NetServiceLookup::Found::Failed, "", "", ""});
  }

  std::shared_ptr<NetServiceLookup::Callback> onAnswer;
  // Must be fetched while the query is constructed, because on the poll thread this would be a
  // different loop.
  Ref<NSRunLoop> loop = NSRunLoop::currentRunLoop();
  // The number of announcements of each service, because every network and protocol has its own.
  std::map<std::string, int> announcements;
  AvahiThreadedPoll* poll = nullptr;
  AvahiClient* client = nullptr;
  bool started = false;
};

namespace {

// For a null domain, Avahi uses its default one.
const char* orNull(const String& text) { return text && text->length() ? text->utf8().c_str() : nullptr; }

void serviceChanged(AvahiServiceBrowser*, AvahiIfIndex, AvahiProtocol, AvahiBrowserEvent event, const char* name,
                    const char*, const char*, AvahiLookupResultFlags, void* context) {
  auto& query = *static_cast<NetServiceQuery*>(context);
  // A service announced over IPv4 and IPv6 counts up to 2 but is reported once. The first removal
  // leaves 1 and is silent, and the second one reports that it has disappeared. The event is
  // checked first, because `name` is null for events such as a failure.
  if (event == AVAHI_BROWSER_NEW && !query.announcements[name]++)
    query.report({NetServiceLookup::Found::Appeared, name, "", ""});
  if (event == AVAHI_BROWSER_REMOVE && !--query.announcements[name])
    query.report({NetServiceLookup::Found::Disappeared, name, "", ""});
  if (event == AVAHI_BROWSER_FAILURE) query.report({NetServiceLookup::Found::Failed, "", "", ""});
}

// Returns the raw bytes of a socket address. Avahi gives the port in host byte order, so it is
// converted, while the address is in network order already.
std::string socketAddress(const AvahiAddress& address, uint16_t port) {
  if (address.proto == AVAHI_PROTO_INET) {
    sockaddr_in v4{};
    v4.sin_family = AF_INET;
    v4.sin_port = htons(port);
    v4.sin_addr.s_addr = address.data.ipv4.address;
    return std::string(reinterpret_cast<const char*>(&v4), sizeof v4);
  }
  sockaddr_in6 v6{};
  v6.sin6_family = AF_INET6;
  v6.sin6_port = htons(port);
  std::copy_n(address.data.ipv6.address, 16, v6.sin6_addr.s6_addr);
  return std::string(reinterpret_cast<const char*>(&v6), sizeof v6);
}
void serviceResolved(AvahiServiceResolver*, AvahiIfIndex, AvahiProtocol, AvahiResolverEvent event, const char* name,
                     const char*, const char*, const char* host, const AvahiAddress* address, uint16_t port,
                     AvahiStringList*, AvahiLookupResultFlags, void* context) {
  auto& query = *static_cast<NetServiceQuery*>(context);
  // Each outcome gives an answer, because `NSNetService` counts them to know when both protocols
  // are done.
  if (event == AVAHI_RESOLVER_FOUND && address)
    query.report({NetServiceLookup::Found::Resolved, name, host ? host : "", socketAddress(*address, port)});
  else
    query.report({NetServiceLookup::Found::Failed, "", "", ""});
}

}  // namespace

NetServiceLookup::NetServiceLookup(std::unique_ptr<NetServiceQuery> query) : query_(std::move(query)) {}
NetServiceLookup::~NetServiceLookup() = default;

std::unique_ptr<NetServiceLookup> NetServiceLookup::searchServices(const String& type, const String& domain,
                                                                   Callback onAnswer) {
  auto q = std::make_unique<NetServiceQuery>(std::move(onAnswer));
  // The search covers all interfaces and protocols, hence several announcements of one service. On
  // an early return, `q` frees what has been created so far.
  if (!q->client || !avahi_service_browser_new(q->client, AVAHI_IF_UNSPEC, AVAHI_PROTO_UNSPEC, type->utf8().c_str(),
                                               orNull(domain), AvahiLookupFlags(0), serviceChanged, q.get()))
    return nullptr;
  // Moving `q` leaves the query at its address, which Avahi holds as the context.
  return q->start() ? std::unique_ptr<NetServiceLookup>(new NetServiceLookup(std::move(q))) : nullptr;
}
std::unique_ptr<NetServiceLookup> NetServiceLookup::resolveAddresses(const NSNetService& service, Callback onAnswer) {
  auto q = std::make_unique<NetServiceQuery>(std::move(onAnswer));
  // The protocol is passed twice, for the query's transport and for the wanted address, so each
  // resolver answers for one kind. If the second can't be created, the first is freed with `q` and
  // no answer arrives.
  for (auto kind : {AVAHI_PROTO_INET, AVAHI_PROTO_INET6})
    if (!q->client || !avahi_service_resolver_new(q->client, AVAHI_IF_UNSPEC, kind, service.name()->utf8().c_str(),
                                                  service.type()->utf8().c_str(), orNull(service.domain()), kind,
                                                  AvahiLookupFlags(0), serviceResolved, q.get()))
      return nullptr;
  return q->start() ? std::unique_ptr<NetServiceLookup>(new NetServiceLookup(std::move(q))) : nullptr;
}
