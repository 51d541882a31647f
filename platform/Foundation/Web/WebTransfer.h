// A single request and its response, carried out by the network thread. Received data is stored here until the reader
// takes it, and the transfer pauses when there is too much of it. The caller handles redirects, logins and timeouts.
#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <optional>

#include "platform/Foundation/Files/Decompressor.h"
#include "platform/Foundation/Web/NSURLCredential.h"
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/Foundation/Web/NSURLRequest.h"

class WebTransfer : public std::enable_shared_from_this<WebTransfer> {
 public:
  // Called when there is something to read, usually on the network thread, and again only after the reader has called
  // `takeBody`.
  using ArrivalCallback = std::function<void(const std::shared_ptr<WebTransfer>&)>;
  using Cookies = std::shared_ptr<void>;
  static std::shared_ptr<WebTransfer> start(const Ref<NSURLRequest>& request, const Ref<NSURLCredential>& credential,
                                            ArrivalCallback onArrival, const Cookies& cookies = currentCookies());
  // Returns a transfer that has already finished, with a response from the cache.
  static std::shared_ptr<WebTransfer> startFromCache(const HeaderFields& fields, const Data& data,
                                                     const ArrivalCallback& onArrival);
  void cancel();  // the callback isn't called any more, unless a call is already on its way

  struct Head {
    int status = 0;
    HeaderFields fields;
  };
  struct Body {
    std::vector<Data> data;
    bool ended = false;
    Ref<NSError> error;  // set if the transfer has failed
  };
  std::optional<Head> takeHead();
  Body takeBody();

  // Returns when the server last sent or accepted data, by the clock's uptime.
  int64_t lastActivity() const { return lastActivity_; }
  // Returns whether the callback has been called and the reader hasn't called `takeBody` since.
  bool isWaitingForReader() const;

  // The cookies of all sites. They are kept in memory only. After `deleteCookies`, a late response to an earlier
  // request still changes the former cookies, so it can't bring them back. Web pages have their own: see
  // Browser::deleteCookies.
  static Cookies currentCookies();
  static void deleteCookies();

  // Accepts certificates that are signed by these authorities (in PEM format), besides those that the system trusts.
  static void trustAuthorities(const std::string& certificates);
  static std::string trustedAuthorities();
  // Requests to a host in this map are sent to another address: {"www.example.org", "localhost:8443"}. This also
  // applies to web pages.
  using HostOverrides = std::map<std::string, std::string>;
  static void setHostOverrides(const HostOverrides& overrides);
  static HostOverrides hostOverrides();

 private:
  friend class Network;
  class Handle;

  size_t receiveHeadLine(std::string_view line);
  size_t receiveData(std::string_view bytes);
  void createResponseHeadForFile();
  void prepareDecompression();
  bool isTruncated() const;
  void finish(int result);
  void finish(const Ref<NSError>& error);
  void notifyReader();
  void recordActivity();

  mutable std::mutex lock_;
  ArrivalCallback onArrival_;
  std::optional<Head> head_;
  Body body_;
  std::string lastPart_;  // the end of the data, not in `body_` yet because it may still grow
  size_t unreadBytes_ = 0;
  bool hasNotified_ = false, paused_ = false, hasEnded_ = false;
  std::atomic<int64_t> lastActivity_{0};

  // Only used by the network thread.
  std::unique_ptr<Handle> handle_;
  Head incomingHead_;
  bool headIsComplete_ = false;
  std::unique_ptr<Decompressor> decompressor_;  // null if the response isn't compressed
  bool mayBodyBeEmpty_ = true;
};
