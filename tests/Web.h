// What a test of the web needs: a server that answers as it is told, and somebody who writes down what arrives.
#pragma once
#include <gtest/gtest.h>

#include <map>

#include "catalogue/HTTPServer.h"
#include "platform/Foundation/Web/NSURLConnection.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "tests/SteppedClock.h"

// Answers each path as the test says. The routes stand before the first request comes.
class Routes {
 public:
  HTTPServer::Handler& operator[](const std::string& path) { return all_[path]; }
  void operator()(HTTPExchange& exchange) const {
    auto route = all_.find(exchange.request.path);
    if (route == all_.end()) return exchange.answer(404, "nothing here");
    route->second(exchange);
  }

 private:
  std::map<std::string, HTTPServer::Handler> all_;
};

// A server on this machine, and a network that reaches it.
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
  ~WebTests() override { clock.step(); }  // whoever was told of a start hears of the end
  SteppedClock clock;
};
