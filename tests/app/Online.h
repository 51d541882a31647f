// Configures the application for a catalogue that belongs to the test.
#pragma once
#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "catalogue/Catalogue.h"
#include "framework/Classes/Network/QWWebRequestManager.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "tests/app/Viewer.h"

class Online : public Viewer {
 protected:
  Online() {
    catalogue.writeBundle("resources", bundle.path->utf8());
    NSBundle::setMainBundle(NSBundle::bundleWithPath(bundle.path));
    CatalogueSite::prepare();
    setSharedInstance(WebDataSingleton::theClass(), make<WebDataSingleton>());
    settings()->setMoviesLanguage("en");
    settings()->setNewsLetterPopupHasBeenDisplayed(true);  // prevents the newsletter's offer
  }
  ~Online() override {
    QWWebRequestManager::sharedManager()->cancelAllRequests();
    clock.step();
    WebDataSingleton::sharedInstance()->setManager(nullptr);  // also ends its pending requests
    setSharedInstance(WebDataSingleton::theClass(), nullptr);
    NSBundle::setMainBundle(previousBundle_);
    NetworkReachability::setServiceIsOnThisMachine(false);
    EXPECT_FALSE(log.has("doesn't settle")) << "a screen is laid out without end";
  }

  // Returns the query parameters of the last request whose path contains the text.
  std::map<std::string, std::string> lastQuery(const std::string& part) {
    auto all = catalogue.asked(part);
    return all.empty() ? std::map<std::string, std::string>() : parametersOf(all.back().query);
  }

  // Waits for a condition while time passes. The clock runs fast at first, for animations. Then it runs no faster than
  // real time, otherwise requests would time out on a busy machine.
  bool comes(const std::function<bool()>& condition) {
    using namespace std::chrono;
    for (int round = 0; !condition(); ++round, clock.step(0.1)) {
      if (round == 2000) return false;
      auto next = steady_clock::now() + milliseconds(round < 200 ? 10 : 100);
      clock.await([&] { return steady_clock::now() > next; });
    }
    return true;
  }

  Catalogue catalogue;
  Folder bundle;

 private:
  Ref<NSBundle> previousBundle_ = NSBundle::mainBundle();
};

// Delays responses until it is opened. Its destructor opens it, so no response is left waiting.
class Gate {
 public:
  ~Gate() { open(); }
  void open() { *isOpen_ = true; }
  auto answer(std::string text, int status = 200, const std::string& type = "application/json") const {
    return [isOpen = isOpen_, text, status, type](auto& exchange) {
      while (!*isOpen) std::this_thread::yield();
      exchange.answer(status, text, "Content-Type: " + type + "\r\n");
    };
  }

 private:
  std::shared_ptr<std::atomic<bool>> isOpen_ = std::make_shared<std::atomic<bool>>(false);
};
