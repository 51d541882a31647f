// The browser process that renders web pages. All pages with the same scale share one. It starts for the first page,
// and ends when the last page that uses it is destroyed.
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
  // Returns the running browser for this scale. Starts a new one if there is none, if it has ended, or if the device or
  // the settings for servers have changed since it started.
  static std::shared_ptr<Browser> running(double scale = DeviceProfile::current().scale);
  ~Browser();

  // Commands and events are those of the browser's debugging protocol. `session` names the page that a command is for;
  // it is empty for commands to the browser itself. `answer` is called on the main thread with the command's result, or
  // with null if the command fails.
  using Answer = std::function<void(const Dictionary& result)>;
  void send(const char* command, const Dictionary& values, const std::string& session = "", Answer answer = nullptr);
  // Waits for the command's result, at most `patience` seconds. Returns no value after a timeout, and null if the
  // command fails.
  std::optional<Dictionary> ask(const char* command, const Dictionary& values, const std::string& session,
                                double patience,
                                bool isForPage = true);  // false for commands that the browser answers without the page
  // Calls `answer` instead of waiting. The result is null if the page is being replaced by another one, or waits for
  // the viewer to answer a dialog, since it can't respond then.
  void ask(const char* command, const Dictionary& values, const std::string& session, Answer answer);

  bool makesWay(const std::string& session);

  // Opens a window. The browser pauses each new window until it has been configured and gets the command
  // "Runtime.runIfWaitingForDebugger".
  void open(Answer answer);                          // the result has the window's name as "targetId"
  std::string sessionOf(const std::string& window);  // empty if the window has closed
  void close(const std::string& window);             // works even if the page hangs

  // Returns the contents of a downloaded file, and removes the file. `name` is the one that the browser has given it.
  // Downloads of more than `maxResponseSizeInMemory` bytes are cancelled.
  std::string takeDownload(const std::string& name) const;

  // A page's listener receives the page's events on the main thread. They include each window that the page opens, and
  // the end of its own window. When the browser ends, the listener receives a last event with an empty name.
  using Listener = std::function<void(const std::string& event, const Dictionary& values)>;
  void listen(const std::string& session, const std::string& window, Listener listener);
  void forget(const std::string& session);

  // While `mayAsk` is true, the listener is notified of the page's dialogs (`alert` and `confirm`), and the page waits
  // until `answer` is called. Otherwise dialogs are closed without asking the viewer, including one that is already
  // open.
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
    Answer answer;        // called on the reading thread
    std::string session;  // set if the command is cancelled as soon as this page can't respond
  };
  std::map<int, Waiting> answers_;
  struct Page {
    std::string window;
    std::shared_ptr<Listener> listener;
    std::string next = "";  // the browser's ID of the latest load that replaces this page
    bool makesWay = false, mayAsk = false;
    enum { None, Open, Answered } question = None;
  };
  std::map<std::string, Page> pages_;  // by session
  struct Window {
    std::string session, opener;  // `opener` is the window whose page has opened this one, or empty
    bool isClosing = false;       // until the browser reports that it has closed
  };
  std::map<std::string, Window> windows_;
  std::set<std::string> loggedIn_;  // IDs of the requests for which a proxy has already received its login
  int coming_ = 0;                  // number of windows that `open` has requested and that don't exist yet
  std::thread reader_;
};

// Returns the string under `key`, or an empty one if there is none.
std::string textIn(const Dictionary& values, const char* key);

// Returns whether the event starts a navigation to another document, and not one within the same document (such as to
// "#top").
bool leadsToAnotherPage(const std::string& event, const Dictionary& values);

// Returns an answer handler that calls `then` with `object` and the result. It does nothing if `object` has been
// destroyed meanwhile.
template <class T, class Then>
Browser::Answer toldTo(T* object, Then then) {
  return [weak = Weak<T>(object), then](auto& result) {
    if (auto told = weak.get()) then(*told, result);
  };
}
