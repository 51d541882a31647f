#include "platform/Foundation/Services/NetServiceLookup.h"

#include <avahi-client/client.h>
#include <avahi-client/lookup.h>
#include <avahi-common/thread-watch.h>
#include <netinet/in.h>

#include "platform/Foundation/RunLoops/NSRunLoop.h"

struct NetServiceQuery {
  explicit NetServiceQuery(NetServiceLookup::Callback a)
      : answer(std::make_shared<NetServiceLookup::Callback>(std::move(a))) {
    poll = avahi_threaded_poll_new();
    if (poll)
      client = avahi_client_new(avahi_threaded_poll_get(poll), AvahiClientFlags(0), &clientChanged, this, nullptr);
  }
  ~NetServiceQuery() {
    if (started) avahi_threaded_poll_stop(poll);
    if (client) avahi_client_free(client);  // with its browsers and resolvers
    if (poll) avahi_threaded_poll_free(poll);
  }
  bool start() { return started = !avahi_threaded_poll_start(poll); }

  // Called on the daemon's thread.
  void tell(NetServiceLookup::Found found) {
    std::weak_ptr<NetServiceLookup::Callback> whoAsked = answer;
    loop->performBlock([whoAsked, found = std::move(found)] {
      if (auto asked = whoAsked.lock()) (*asked)(found);
    });
  }
  static void clientChanged(AvahiClient*, AvahiClientState state, void* question) {
    if (state == AVAHI_CLIENT_FAILURE)  // the daemon has gone
      static_cast<NetServiceQuery*>(question)->tell({NetServiceLookup::Found::Failed, "", "", ""});
  }

  std::shared_ptr<NetServiceLookup::Callback> answer;
  Ref<NSRunLoop> loop = NSRunLoop::currentRunLoop();
  std::map<std::string, int> announced;  // a service comes and goes on each network and protocol of its own
  AvahiThreadedPoll* poll = nullptr;
  AvahiClient* client = nullptr;
  bool started = false;
};

namespace {

const char* orNone(const String& text) { return text && text->length() ? text->utf8().c_str() : nullptr; }

void serviceChanged(AvahiServiceBrowser*, AvahiIfIndex, AvahiProtocol, AvahiBrowserEvent event, const char* name,
                    const char*, const char*, AvahiLookupResultFlags, void* question) {
  auto& asked = *static_cast<NetServiceQuery*>(question);
  if (event == AVAHI_BROWSER_NEW && !asked.announced[name]++)
    asked.tell({NetServiceLookup::Found::Appeared, name, "", ""});
  if (event == AVAHI_BROWSER_REMOVE && !--asked.announced[name])
    asked.tell({NetServiceLookup::Found::Disappeared, name, "", ""});
  if (event == AVAHI_BROWSER_FAILURE) asked.tell({NetServiceLookup::Found::Failed, "", "", ""});
}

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
                     AvahiStringList*, AvahiLookupResultFlags, void* question) {
  auto& asked = *static_cast<NetServiceQuery*>(question);
  if (event == AVAHI_RESOLVER_FOUND && address)
    asked.tell({NetServiceLookup::Found::Resolved, name, host ? host : "", socketAddress(*address, port)});
  else
    asked.tell({NetServiceLookup::Found::Failed, "", "", ""});
}

}  // namespace

NetServiceLookup::NetServiceLookup(std::unique_ptr<NetServiceQuery> question) : query_(std::move(question)) {}
NetServiceLookup::~NetServiceLookup() = default;

std::unique_ptr<NetServiceLookup> NetServiceLookup::services(const String& type, const String& domain,
                                                             Callback answer) {
  auto q = std::make_unique<NetServiceQuery>(std::move(answer));
  if (!q->client || !avahi_service_browser_new(q->client, AVAHI_IF_UNSPEC, AVAHI_PROTO_UNSPEC, type->utf8().c_str(),
                                               orNone(domain), AvahiLookupFlags(0), serviceChanged, q.get()))
    return nullptr;
  return q->start() ? std::unique_ptr<NetServiceLookup>(new NetServiceLookup(std::move(q))) : nullptr;
}
std::unique_ptr<NetServiceLookup> NetServiceLookup::addresses(const NSNetService& service, Callback answer) {
  auto q = std::make_unique<NetServiceQuery>(std::move(answer));
  for (auto kind : {AVAHI_PROTO_INET, AVAHI_PROTO_INET6})
    if (!q->client || !avahi_service_resolver_new(q->client, AVAHI_IF_UNSPEC, kind, service.name()->utf8().c_str(),
                                                  service.type()->utf8().c_str(), orNone(service.domain()), kind,
                                                  AvahiLookupFlags(0), serviceResolved, q.get()))
      return nullptr;
  return q->start() ? std::unique_ptr<NetServiceLookup>(new NetServiceLookup(std::move(q))) : nullptr;
}
