// A web server whose responses a test defines, and a fixture for tests that use it.
#pragma once
#include <gtest/gtest.h>

#include <map>

#include "catalogue/HTTPServer.h"
#include "platform/Foundation/Web/NSURLConnection.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "tests/SteppedClock.h"

// Calls the handler that the test has set for the path of a request. Set all handlers before the first request.
class Routes {
 public:
  HTTPServer::Handler& operator[](const std::string& path) { return handlers_[path]; }
  void operator()(HTTPExchange& exchange) const {
    auto route = handlers_.find(exchange.request.path);
    if (route == handlers_.end()) return exchange.answer(404, "nothing here");
    route->second(exchange);
  }

 private:
  std::map<std::string, HTTPServer::Handler> handlers_;
};

// A local server. The network counts as reachable through Wi-Fi while it exists.
class WebServer {
 public:
  WebServer() { NetworkReachability::setStatus(ReachableViaWiFi); }
  ~WebServer() { NetworkReachability::setStatus({}); }

  static Ref<NSURL> url(const std::string& text) { return NSURL::URLWithString(text); }
  Ref<NSURL> at(const std::string& path) const { return url(server.address(path)); }

  Routes routes;
  HTTPServer server{[this](auto& exchange) { routes(exchange); }};
};

class WebTests : public testing::Test, protected WebServer {
 protected:
  ~WebTests() override { clock.step(); }  // delivers pending notifications, so observers of a start also get the end
  SteppedClock clock;
};
