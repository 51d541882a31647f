// Whatever the servers respond and the viewer does meanwhile, every request that was started must end exactly once.
#include <random>

#include "framework/Classes/Network/QWWebRequestManager.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "tests/Folder.h"
#include "tests/Packed.h"
#include "tests/Web.h"

namespace {

// A valid JSON body and its header, shared by the good answer and by most of the broken ones.
const std::string list = "[1, 2, 3]", json = "Content-Type: application/json\r\n";

// The index of a handler is also its path. They range from a proper answer over wrong types, an
// impossible range and cut or stalled bodies to silence. The redirect takes its target from the
// length of the query modulo 10, so it stays below its own index 10: "/10" has no query and leads
// to "/0?x".
const HTTPServer::Handler handlers[] = {
    [](auto& e) { e.answer(200, list, json); },
    [](auto& e) { e.answer(200, "<html>log in</html>", "Content-Type: text/html\r\n"); },
    [](auto& e) { e.answer(200, "no picture", "Content-Type: image/png\r\n"); },
    [](auto& e) { e.answer(500, "{}", json); },
    [](auto& e) { e.answer(206, list, json + "Content-Range: bytes 7-9/4\r\n"); },
    [](auto& e) { e.answer(200, packed(list).substr(0, 12), json + "Content-Encoding: gzip\r\n"); },
    [](auto& e) { e.head(200, json + "Content-Length: 100\r\n"), e.send(list), e.breakOff(); },
    [](auto& e) { e.head(200, json + "Content-Length: 100\r\n"), e.send(list), e.reset(); },
    [](auto& e) { e.head(200, json + "Content-Length: 100\r\n"), e.send(list), e.stall(); },
    [](auto& e) { e.head(200, json + "Transfer-Encoding: chunked\r\n"), e.send("3\r\n[1,\r\nzz"), e.breakOff(); },
    [](auto& e) { e.redirect("/" + std::to_string(e.request.query.size() % 10) + "?" + e.request.query + "x"); },
    [](auto& e) { e.breakOff(); },
    [](auto& e) { e.stall(); },
};

class Storm : public WebTests {
 protected:
  Storm() {
    for (size_t i = 0; i < std::size(handlers); ++i) routes["/" + std::to_string(i)] = handlers[i];
    // The manager is shared, so the destructor must put the previous block back. This one pauses
    // the requests, and they stay paused until setNetwork retries them.
    manager->setDisconnectBlock([this] { manager->pauseAllRequests(); });
  }
  ~Storm() override { manager->setDisconnectBlock(previousDisconnectBlock_); }

  size_t randomBelow(size_t count) { return random_() % count; }
  Ref<NSURL> randomURL() { return at("/" + std::to_string(randomBelow(std::size(handlers)))); }

  // Starts a request for data or for a file, and counts how often it ends.
  void startRequest() {
    // The counter is shared with the blocks, so it remains valid when the vector grows and when
    // the request itself is released before it ends.
    auto endCount = endCounts_.emplace_back(std::make_shared<int>(0));
    // Takes any arguments and so serves as completion and as cancel block. A request that reports
    // both ways is counted twice and fails the test.
    auto countEnd = [endCount](auto&&...) { ++*endCount; };
    // The counter was added just before, so the files are named from "1" upwards and no two
    // downloads share one.
    auto file = folder.at(format("%lu", endCounts_.size()));
    requests_.push_back(randomBelow(2)
                            ? make<QWWebRequest>(randomURL(), QWWebRequestCompletion(countEnd))
                            : make<QWWebRequest>(randomURL(), nullptr, file, QWWebRequestCompletion(countEnd)));
    requests_.back()->setCancelBlock(countEnd);
    requests_.back()->start();
  }
  void startPage() {
    sources_.push_back(make<QWWebSource>());
    sources_.back()->setRequestBlock([this](NSRange) { return make<QWWebRequest>(randomURL(), Dictionary()); });
    sources_.back()->fetchRange({0, 3});
  }
  template <class T>
  void releaseRandomElement(std::vector<T>& all) {
    if (!all.empty()) all.erase(all.begin() + long(randomBelow(all.size())));
  }
  void waitForOtherThreads() {
    // The block on the other thread writes to this local flag, so the function has to wait until
    // it has run.
    std::atomic<bool> isDone{false};
    DispatchQueue::globalQueue(DispatchQueuePriorityBackground)->async([&] { isDone = true; });
    clock.await([&] { return isDone.load(); });
  }
  void setNetwork(NetworkStatus status) {
    NetworkReachability::setStatus(status);
    // Lets the change of status arrive before the requests are retried.
    clock.step();
    if (status != NotReachable) manager->retryAllRequests();
  }

  Folder folder;
  Ref<QWWebRequestManager> manager = QWWebRequestManager::sharedManager();
  std::vector<std::shared_ptr<int>> endCounts_;
  std::vector<Ref<QWWebRequest>> requests_;
  std::vector<Ref<QWWebSource>> sources_;

 private:
  // Read while the members are initialized, which is before the constructor body installs its own
  // block.
  std::function<void()> previousDisconnectBlock_ = manager->disconnectBlock();
  // The fixed seed gives the same sequence of random numbers in each run.
  std::mt19937 random_{1};
};

TEST_F(Storm, EndsEveryRequestOnce) {
  // Cases 7 to 9 fall to the default, so about three steps in ten start a request.
  for (int i = 0; i < 400; ++i) switch (randomBelow(10)) {
      case 0: startPage(); break;
      // Dropping a reference does not end a request; its counter remains in endCounts_ and must
      // still reach 1.
      case 1: releaseRandomElement(requests_), releaseRandomElement(sources_); break;
      // The chosen request may have ended long ago, and then cancelling it must not count again.
      case 2: requests_.empty() ? void() : requests_[randomBelow(requests_.size())]->cancel(); break;
      case 3: sources_.empty() ? void() : sources_[randomBelow(sources_.size())]->reset(); break;
      case 4: setNetwork(randomBelow(2) ? NotReachable : ReachableViaWiFi); break;
      case 5: clock.step(double(randomBelow(70))); break;
      case 6: waitForOtherThreads(); break;
      default: startRequest();
    }
  // Wakes the paused requests. The loop then moves the clock on by a second at a time, so that
  // stalled requests can time out, and gives up after 10000 rounds.
  setNetwork(ReachableViaWiFi);
  for (int i = 0; i < 10000 && manager->numberOfRunningRequest(); ++i) {
    waitForOtherThreads();
    clock.step(1);
  }
  EXPECT_EQ(manager->numberOfRunningRequest(), 0u);
  EXPECT_EQ(manager->numberOfWaitingRequest(), 0u);
  for (auto& endCount : endCounts_) EXPECT_EQ(*endCount, 1);
  for (auto& source : sources_) EXPECT_FALSE(source->isFetching());
}

}  // namespace
