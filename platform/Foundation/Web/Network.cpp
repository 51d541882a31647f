#include "platform/Foundation/Web/Network.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <chrono>
#include <future>
#include <thread>

#include "platform/Foundation/Web/WebTransfer.h"

Network& Network::shared() {
  static auto& network = *new Network;
  return network;
}

Network::Network() {
  curl_global_init(CURL_GLOBAL_ALL);
  deleteCookies();
  std::thread([this] { runThread(); }).detach();
  atexit([] { shared().stopForExit(); });
}
// Stops the thread before the program ends, because the libraries for secure connections are shut down then and must
// not be used any more.
void Network::stopForExit() {
  auto isStopped = std::make_shared<std::promise<void>>();
  runOnNetworkThread([isStopped] {
    isStopped->set_value();
    for (;;) pause();
  });
  isStopped->get_future().wait_for(std::chrono::seconds(1));
}

std::shared_ptr<CURLSH> Network::cookies() {
  std::lock_guard guard(lock_);
  return cookies_;
}
void Network::deleteCookies() {
  std::shared_ptr<CURLSH> none(curl_share_init(), curl_share_cleanup);
  curl_share_setopt(none.get(), CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
  std::lock_guard guard(lock_);
  cookies_.swap(none);
}

CURLM* Network::transfers() {
  if (!transfers_) transfers_ = curl_multi_init();
  return transfers_;
}

void Network::runOnNetworkThread(std::function<void()> job) {
  {
    std::lock_guard guard(lock_);
    jobs_.push_back(std::move(job));
    if (jobs_.size() > 1) return;  // the thread has been woken already
  }
  if (int descriptor = wakeDescriptor_; descriptor >= 0) eventfd_write(descriptor, 1);
}

void Network::runThread() {
  for (;;) {
    if (wakeDescriptor_ < 0) wakeDescriptor_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    while (runQueuedJobs()) {
    }
    auto timeout = performTransfers();
    processCompletedTransfers();
    notifyTransferReaders();
    waitForActivity(timeout);
  }
}
// Lets libcurl work, and returns how many milliseconds it may then wait for activity. When one of its timers expires
// during a call, libcurl 7.88 also drops those that this call has set for the next millisecond. One of them may be
// needed to end an HTTP/2 response whose bytes have all been read, so libcurl is called again at once.
int Network::performTransfers() {
  using namespace std::chrono;
  constexpr int minute = 60'000, immediately = 1;
  long untilTimer = -1;  // in milliseconds; -1 if there is no timer, and 1 if less than a millisecond is left
  curl_multi_timeout(transfers(), &untilTimer);
  auto start = steady_clock::now();
  int running;
  curl_multi_perform(transfers(), &running);
  bool hasTimerExpired = untilTimer >= 0 && steady_clock::now() - start >= milliseconds(untilTimer - 1);
  return hasTimerExpired ? immediately : minute;
}
// Waits until a transfer or another thread needs attention. libcurl has its own event for waking the thread, but
// creates it only once. If that fails because no more files can be opened, the thread could never be woken.
void Network::waitForActivity(int milliseconds) {
  constexpr int retryDelay = 50;
  curl_waitfd wakeEvent{wakeDescriptor_, CURL_WAIT_POLLIN, 0};
  bool canBeWoken = wakeEvent.fd >= 0;
  if (curl_multi_poll(transfers(), &wakeEvent, canBeWoken,
                      canBeWoken ? milliseconds : std::min(milliseconds, retryDelay), nullptr) != CURLM_OK)
    std::this_thread::sleep_for(std::chrono::milliseconds(retryDelay));  // libcurl has failed without waiting
  eventfd_t count;
  eventfd_read(wakeEvent.fd, &count);
}
bool Network::runQueuedJobs() {
  std::vector<std::function<void()>> jobs;
  {
    std::lock_guard guard(lock_);
    jobs.swap(jobs_);
  }
  for (auto& job : jobs) job();
  return !jobs.empty();
}
void Network::processCompletedTransfers() {
  int left;
  while (auto message = curl_multi_info_read(transfers(), &left)) {
    if (message->msg != CURLMSG_DONE) continue;
    WebTransfer* transfer;
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
    transfer->finish(message->data.result);
  }
}
void Network::notifyTransferReaders() {
  for (auto& transfer : std::exchange(transfersToNotify_, {})) transfer->notifyReader();
}
