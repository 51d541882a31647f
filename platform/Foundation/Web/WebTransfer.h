// One exchange with a server, carried by the thread that speaks to all of them. What arrives waits here until somebody
// takes it; when too much waits, the server has to wait too. Redirects, log-ins and patience are the caller's.
#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <optional>

#include "platform/Foundation/Files/Inflating.h"
#include "platform/Foundation/Web/NSURLCredential.h"
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/Foundation/Web/NSURLRequest.h"

class WebTransfer : public std::enable_shared_from_this<WebTransfer> {
 public:
  // Arrivals are told on another thread, once for all that waits.
  using ArrivalCallback = std::function<void(const std::shared_ptr<WebTransfer>&)>;
  static std::shared_ptr<WebTransfer> start(const Ref<NSURLRequest>& request, const Ref<NSURLCredential>& credential,
                                            ArrivalCallback arrived);
  // An answer that nobody has to be asked for.
  static std::shared_ptr<WebTransfer> startFromCache(const HeaderFields& fields, const Data& data,
                                                     const ArrivalCallback& arrived);
  void cancel();  // nothing more is told

  struct Head {
    int status = 0;
    HeaderFields fields;
  };
  struct Body {
    std::vector<Data> data;
    bool ended = false;
    Ref<NSError> error;  // of the end, where it came too soon
  };
  std::optional<Head> takeHead();
  Body takeBody();

  int64_t lastActivity() const { return lastActivity_; }  // of life, by the clock's uptime
  bool isWaitingForReader() const;                        // not taken yet

  // Servers show certificates that the system's authorities have signed, or these (as PEM).
  static void trustAuthorities(const std::string& certificates);
  static std::string trustedAuthorities();  // those
  // Hosts that are reached elsewhere, also by web pages: {"www.example.org", "localhost:8443"}.
  using HostOverrides = std::map<std::string, std::string>;
  static void setHostOverrides(const HostOverrides& detours);
  static HostOverrides hostOverrides();

 private:
  friend class Network;
  class Handle;

  size_t receiveHeadLine(std::string_view line);
  size_t receiveData(std::string_view bytes);
  void createHeadForFile();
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
  std::string lastPart_;    // the last of it, which may still grow
  size_t unreadBytes_ = 0;  // bytes
  bool hasNotified_ = false, paused_ = false, hasEnded_ = false;
  std::atomic<int64_t> lastActivity_{0};

  // For the network's thread alone.
  std::unique_ptr<Handle> handle_;
  Head incomingHead_;
  bool headIsComplete_ = false;
  std::unique_ptr<Inflating> decompressor_;  // where the answer comes packed
  bool mayBodyBeEmpty_ = true;
};
