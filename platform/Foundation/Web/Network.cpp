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
  cookies_ = curl_share_init();
  curl_share_setopt(cookies_, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
  std::thread([this] { runThread(); }).detach();
  atexit([] { shared().stopForExit(); });
}
// When the program ends, what secure connections stand on goes first, and nobody may use it meanwhile.
void Network::stopForExit() {
  auto rests = std::make_shared<std::promise<void>>();
  runOnNetworkThread([rests] {
    rests->set_value();
    for (;;) pause();
  });
  rests->get_future().wait_for(std::chrono::seconds(1));
}

CURLM* Network::transfers() {
  if (!transfers_) transfers_ = curl_multi_init();
  return transfers_;
}

void Network::runOnNetworkThread(std::function<void()> job) {
  {
    std::lock_guard guard(lock_);
    jobs_.push_back(std::move(job));
    if (jobs_.size() > 1) return;  // awake already
  }
  if (int bell = wakeDescriptor_; bell >= 0) eventfd_write(bell, 1);
}

void Network::runThread() {
  for (;;) {
    if (wakeDescriptor_ < 0) wakeDescriptor_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    while (runJobs()) {
    }
    auto wait = performTransfers();
    finishCompletedTransfers();
    notifyReaders();
    waitForActivity(wait);
  }
}
// Lets libcurl work, and returns how many milliseconds it may then wait for news. When one of its timers expires during
// a call, libcurl 7.88 also drops those that this call has set for the next millisecond. One of them may be needed to
// end an HTTP/2 response whose bytes have all been read, so libcurl is called again at once.
int Network::performTransfers() {
  using namespace std::chrono;
  constexpr int minute = 60'000, atOnce = 1;
  long untilTimer = -1;  // in milliseconds; -1 without a timer, and 1 also for less than that
  curl_multi_timeout(transfers(), &untilTimer);
  auto start = steady_clock::now();
  int running;
  curl_multi_perform(transfers(), &running);
  bool hasTimerExpired = untilTimer >= 0 && steady_clock::now() - start >= milliseconds(untilTimer - 1);
  return hasTimerExpired ? atOnce : minute;
}
// libcurl has a bell of its own, but looks for it only once: without, nobody could ever wake it.
void Network::waitForActivity(int milliseconds) {
  constexpr int soon = 50;
  curl_waitfd bell{wakeDescriptor_, CURL_WAIT_POLLIN, 0};
  bool canRing = bell.fd >= 0;
  if (curl_multi_poll(transfers(), &bell, canRing, canRing ? milliseconds : std::min(milliseconds, soon), nullptr) !=
      CURLM_OK)
    std::this_thread::sleep_for(std::chrono::milliseconds(soon));  // it didn't wait
  eventfd_t rung;
  eventfd_read(bell.fd, &rung);
}
bool Network::runJobs() {
  std::vector<std::function<void()>> due;
  {
    std::lock_guard guard(lock_);
    due.swap(jobs_);
  }
  for (auto& job : due) job();
  return !due.empty();
}
void Network::finishCompletedTransfers() {
  int left;
  while (auto message = curl_multi_info_read(transfers(), &left)) {
    if (message->msg != CURLMSG_DONE) continue;
    WebTransfer* transfer;
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
    transfer->finish(message->data.result);
  }
}
void Network::notifyReaders() {
  for (auto& transfer : std::exchange(transfersToNotify_, {})) transfer->notifyReader();
}
