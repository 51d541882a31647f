#include "platform/Foundation/Web/Network.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <future>
#include <thread>

#include "platform/Foundation/Web/WebTransfer.h"

Network& Network::shared() {
  static auto& network = *new Network;
  return network;
}

Network::Network() {
  curl_global_init(CURL_GLOBAL_ALL);
  transfers_ = curl_multi_init();
  cookies_ = curl_share_init();
  curl_share_setopt(cookies_, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
  std::thread([this] { serve(); }).detach();
  atexit([] { shared().rest(); });
}
// When the program ends, what secure connections stand on goes first, and nobody may use it meanwhile.
void Network::rest() {
  auto rests = std::make_shared<std::promise<void>>();
  run([rests] {
    rests->set_value();
    for (;;) pause();
  });
  rests->get_future().wait_for(std::chrono::seconds(1));
}

void Network::run(std::function<void()> job) {
  {
    std::lock_guard guard(lock_);
    jobs_.push_back(std::move(job));
    if (jobs_.size() > 1) return;  // awake already
  }
  if (int bell = bell_; bell >= 0) eventfd_write(bell, 1);
}

void Network::serve() {
  for (int running;;) {
    if (bell_ < 0) bell_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    while (runJobs()) {
    }
    curl_multi_perform(transfers_, &running);
    endTransfers();
    tellNews();
    awaitNews();
  }
}
// libcurl has a bell of its own, but looks for it only once: without, nobody could ever wake it.
void Network::awaitNews() {
  constexpr int minute = 60'000, soon = 50;
  curl_waitfd bell{bell_, CURL_WAIT_POLLIN, 0};
  if (bell.fd < 0) return void(curl_multi_poll(transfers_, nullptr, 0, soon, nullptr));
  curl_multi_poll(transfers_, &bell, 1, minute, nullptr);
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
void Network::endTransfers() {
  int left;
  while (auto message = curl_multi_info_read(transfers_, &left)) {
    if (message->msg != CURLMSG_DONE) continue;
    WebTransfer* transfer;
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
    transfer->end(message->data.result);
  }
}
void Network::tellNews() {
  for (auto& transfer : std::exchange(news_, {})) transfer->tell();
}
