// Whatever servers respond and viewers do meanwhile, every request that was started must end exactly once.
#include <random>

#include "framework/Classes/Network/QWWebRequestManager.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "tests/Folder.h"
#include "tests/Packed.h"
#include "tests/Web.h"

namespace {

const std::string list = "[1, 2, 3]", json = "Content-Type: application/json\r\n";

const HTTPServer::Handler answers[] = {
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
    for (size_t i = 0; i < std::size(answers); ++i) routes["/" + std::to_string(i)] = answers[i];
    manager->setDisconnectBlock([this] { manager->pauseAllRequests(); });
  }
  ~Storm() override { manager->setDisconnectBlock(former_); }

  size_t any(size_t count) { return random_() % count; }
  Ref<NSURL> somewhere() { return at("/" + std::to_string(any(std::size(answers)))); }

  // Starts a request for data or for a file, and counts how often it ends.
  void begin() {
    auto ends = ends_.emplace_back(std::make_shared<int>(0));
    auto told = [ends](auto&&...) { ++*ends; };
    auto file = folder.at(format("%lu", ends_.size()));
    requests_.push_back(any(2) ? make<QWWebRequest>(somewhere(), QWWebRequestCompletion(told))
                               : make<QWWebRequest>(somewhere(), nullptr, file, QWWebRequestCompletion(told)));
    requests_.back()->setCancelBlock(told);
    requests_.back()->start();
  }
  void beginPage() {
    sources_.push_back(make<QWWebSource>());
    sources_.back()->setRequestBlock([this](NSRange) { return make<QWWebRequest>(somewhere(), Dictionary()); });
    sources_.back()->fetchRange({0, 3});
  }
  template <class T>
  void letGoOfOne(std::vector<T>& all) {
    if (!all.empty()) all.erase(all.begin() + long(any(all.size())));
  }
  void letOthersWork() {
    std::atomic<bool> worked{false};
    DispatchQueue::globalQueue(DispatchQueuePriorityBackground)->async([&] { worked = true; });
    clock.await([&] { return worked.load(); });
  }
  void setNetwork(NetworkStatus status) {
    NetworkReachability::setStatus(status);
    clock.step();
    if (status != NotReachable) manager->retryAllRequests();
  }

  Folder folder;
  Ref<QWWebRequestManager> manager = QWWebRequestManager::sharedManager();
  std::vector<std::shared_ptr<int>> ends_;
  std::vector<Ref<QWWebRequest>> requests_;
  std::vector<Ref<QWWebSource>> sources_;

 private:
  std::function<void()> former_ = manager->disconnectBlock();
  std::mt19937 random_{1};
};

TEST_F(Storm, LeavesNothingOpen) {
  for (int i = 0; i < 400; ++i) switch (any(10)) {
      case 0: beginPage(); break;
      case 1: letGoOfOne(requests_), letGoOfOne(sources_); break;
      case 2: requests_.empty() ? void() : requests_[any(requests_.size())]->cancel(); break;
      case 3: sources_.empty() ? void() : sources_[any(sources_.size())]->reset(); break;
      case 4: setNetwork(any(2) ? NotReachable : ReachableViaWiFi); break;
      case 5: clock.step(double(any(70))); break;
      case 6: letOthersWork(); break;
      default: begin();
    }
  setNetwork(ReachableViaWiFi);
  for (int i = 0; i < 10000 && manager->numberOfRunningRequest(); ++i) {
    letOthersWork();
    clock.step(1);
  }
  EXPECT_EQ(manager->numberOfRunningRequest(), 0u);
  EXPECT_EQ(manager->numberOfWaitingRequest(), 0u);
  for (auto& ends : ends_) EXPECT_EQ(*ends, 1);
  for (auto& source : sources_) EXPECT_FALSE(source->isFetching());
}

}  // namespace
