// The browser that shows web pages: one for all whose pictures have the same scale. It starts for the first page, and
// ends with the last one that holds it.
#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <thread>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/UIKit/WebPages/BrowserProcess.h"

class Browser {
 public:
  // Another one once it has gone, or when it was started for another device, or knows other servers.
  static std::shared_ptr<Browser> running(double scale = DeviceProfile::current().scale);
  ~Browser();

  // Commands and events are those of the browser's protocol. A page is named by its session, the browser itself by an
  // empty text. The answer comes on the main thread: what the command results in, or nothing where it fails.
  using Answer = std::function<void(const Dictionary& result)>;
  void send(const char* command, const Dictionary& values, const std::string& session = "", Answer answer = nullptr);
  // Waits for the answer. Nothing at all: it has not come after so many seconds.
  std::optional<Dictionary> ask(const char* command, const Dictionary& values, const std::string& session,
                                double patience, bool isForPage = true);  // or else the browser knows it itself
  // The same without waiting. Pages answer nothing while they make way for another, or wait for the viewer.
  void ask(const char* command, const Dictionary& values, const std::string& session, Answer answer);

  bool makesWay(const std::string& session);

  // Each new window waits until it is prepared, and told to go on.
  void open(Answer answer);                          // with its name
  std::string sessionOf(const std::string& window);  // nothing once it has closed
  void close(const std::string& window);             // certainly, whatever its page is doing

  // Returns what a page has downloaded, by the name that the browser gives it, and removes the file. Files longer than
  // longestAnswerInMemory are cancelled.
  std::string takeDownload(const std::string& name) const;

  // Events of a page come on the main thread. It is told of each window that it opens, and of the end of its own. When
  // the browser goes, its last one is an empty text.
  using Listener = std::function<void(const std::string& event, const Dictionary& values)>;
  void listen(const std::string& session, const std::string& window, Listener listener);
  void forget(const std::string& session);

  // While a page may ask the viewer, its listener hears of each question, and the page waits for the answer. Otherwise
  // it is no, also to a question that is open.
  void letAsk(const std::string& session, bool mayAsk);
  void answer(const std::string& session, bool agrees);

 private:
  Browser(const BrowserProcess::Servers& servers, const BrowserProcess::Device& device, double scale);
  void submit(const char* command, const Dictionary& values, const std::string& session, Answer answer,
              bool isForPage = false);
  void serve();
  void handleMessage(const Dictionary& message);
  void trackNavigation(const std::string& event, const Dictionary& values, const std::string& session);
  bool trackDialog(const std::string& event, const Dictionary& values, const std::string& session);
  void cancelCommands(const std::string& session);
  Dictionary responseToChallenge(const Dictionary& values);
  bool handleUrgentEvent(const std::string& event, const Dictionary& values, const std::string& session);
  void closeAgain(const std::string& window);
  bool handleWindowEvent(const std::string& event, const Dictionary& values);
  void limitDownload(const Dictionary& values);
  bool passToPage(const std::string& window, const std::string& event, const Dictionary& values);
  std::string listeningSessionOf(const std::string& window);
  void notifyPage(const std::string& session, const std::string& event, const Dictionary& values);
  void stopReading();

  const BrowserProcess::Servers servers_;
  const BrowserProcess::Device device_;
  const double scale_;
  BrowserProcess process_;
  std::mutex lock_;
  bool hasGone_ = false;
  int commands_ = 0;
  struct Waiting {
    Answer answer;        // comes on the reading thread
    std::string session;  // of a page that won't answer while it makes way for another
  };
  std::map<int, Waiting> answers_;
  struct Page {
    std::string window;
    std::shared_ptr<Listener> listener;
    std::string next = "";  // the name of the load for which it makes way, or did so
    bool makesWay = false, mayAsk = false;
    enum { None, Open, Answered } question = None;
  };
  std::map<std::string, Page> pages_;  // by their sessions
  struct Window {
    std::string session, opener;  // the window whose page has opened it, if any
    bool isClosing = false;       // until the browser reports that it has closed
  };
  std::map<std::string, Window> windows_;
  std::set<std::string> loggedIn_;  // requests for which a proxy has got its login, by their names
  int coming_ = 0;                  // windows that the application has asked for
  std::thread reader_;
};

// What a message holds under a key: an empty text where there is none.
std::string textIn(const Dictionary& values, const char* key);

// Whether an event tells of the first step to another page, and not within the same one.
bool leadsToAnotherPage(const std::string& event, const Dictionary& values);

// For an answer that means nothing once that object has gone.
template <class T, class Then>
Browser::Answer toldTo(T* object, Then then) {
  return [weak = Weak<T>(object), then](auto& result) {
    if (auto told = weak.get()) then(*told, result);
  };
}
