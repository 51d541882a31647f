// The thread that carries out all network transfers.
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
  // Adds a job for the network thread. Callable from any thread. Jobs run in the order in which they were added.
  void runOnNetworkThread(std::function<void()> job);

  // Callable from any thread, too. Transfers that have the former cookies keep them after `deleteCookies`.
  std::shared_ptr<CURLSH> cookies();
  void deleteCookies();

  // Only the network thread may call the following functions.
  CURLM* transfers();  // null if libcurl can't create its handle
  void notifyReaderLater(std::shared_ptr<WebTransfer> transfer) { transfersToNotify_.push_back(std::move(transfer)); }

 private:
  Network();
  [[noreturn]] void runThread();
  void stopForExit();
  int performTransfers();
  void waitForActivity(int milliseconds);
  bool runQueuedJobs();
  void processCompletedTransfers();
  void notifyTransferReaders();

  CURLM* transfers_ = nullptr;
  std::vector<std::shared_ptr<WebTransfer>> transfersToNotify_;

  std::atomic<int> wakeDescriptor_{-1};  // an eventfd that wakes the thread; -1 while no more files can be opened
  std::mutex lock_;
  std::shared_ptr<CURLSH> cookies_;
  std::vector<std::function<void()>> jobs_;
};
