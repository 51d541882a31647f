// The thread that speaks to all servers.
#pragma once
#include <curl/curl.h>

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

class WebTransfer;

class Network {
 public:
  static Network& shared();
  void run(std::function<void()> job);  // on its thread, in the order of the calls

  // For its own thread.
  CURLM* transfers();  // null until files can be opened
  CURLSH* cookies() const { return cookies_; }
  void hasNews(std::shared_ptr<WebTransfer> transfer) { news_.push_back(std::move(transfer)); }

 private:
  Network();
  [[noreturn]] void serve();
  void rest();
  int performTransfers();
  void awaitNews(int milliseconds);
  bool runJobs();
  void endTransfers();
  void tellNews();

  CURLM* transfers_ = nullptr;
  CURLSH* cookies_;
  std::vector<std::shared_ptr<WebTransfer>> news_;

  std::atomic<int> bell_{-1};  // a descriptor that wakes the thread. There is none while no more files can be opened
  std::mutex lock_;
  std::vector<std::function<void()>> jobs_;
};
