// The browser process that renders web pages. All pages with the same scale share one. The process ends when the
// last owner releases this object.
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
  // Returns the running browser for this scale. Starts a new one if there is none, if it has ended or is closed to new
  // pages, or if the device or the settings for servers have changed since it started.
  static std::shared_ptr<Browser> running(double scale = DeviceProfile::current().scale);
  ~Browser();
  // Pages that open from now on get a new browser. So they can't find cookies or anything else that sites have stored,
  // nor what a late response may still store. Open pages keep their browser.
  static void closeToNewPages();
  static void deleteCookies();  // also deletes those of open pages
  static void stopAll();        // ends the reading threads, even if pages still own their browser

  // A page can't respond while another one is replacing it, or while it waits for the viewer to answer a dialog. With
  // `Fail`, a command to such a page fails at once. A command that was sent earlier fails as soon as the page gets busy
  // or opens a window, since the page's scripts wait for that window.
  enum class IfPageIsBusy { Wait, Fail };

  // Sends a command of the browser's debugging protocol. `session` names the page that the command is for; it is empty
  // for commands to the browser itself. `completion` is called on the main thread with the command's result, or with
  // null if the command fails.
  using Completion = std::function<void(const Dictionary& result)>;
  void send(const char* command, const Dictionary& parameters, const std::string& session = "",
            Completion completion = nullptr, IfPageIsBusy ifBusy = IfPageIsBusy::Wait);
  // Waits for the command's result. Returns no value after the timeout (in seconds), and null if the command fails.
  std::optional<Dictionary> sendAndWait(const char* command, const Dictionary& parameters, const std::string& session,
                                        double timeout, IfPageIsBusy ifBusy = IfPageIsBusy::Fail);

  // Opens an empty window. `completion` is called with its name, or with an empty string if it can't be opened. The
  // browser pauses each new window until it has been configured and gets the command "Runtime.runIfWaitingForDebugger".
  void openWindow(std::function<void(const std::string& window)> completion);
  void closeWindow(const std::string& window);             // works even if the page hangs
  std::string sessionOf(const std::string& window) const;  // empty if the window has closed

  // Registers the page that a window shows. `handler` receives the page's events on the main thread. It is also
  // notified when the page opens a window, and when the page's own window closes. When the browser ends, it receives a
  // last event with an empty name.
  using EventHandler = std::function<void(const std::string& event, const Dictionary& parameters)>;
  void addPage(const std::string& session, const std::string& window, EventHandler handler);
  void removePage(const std::string& session);
  bool isReplacingPage(const std::string& session) const;  // whether another page is replacing this one

  // While a page is allowed to show dialogs (`alert` and `confirm`), its handler is notified of each, and the page
  // waits until `answerDialog` is called. Otherwise dialogs are closed without asking the viewer, including one that is
  // already open.
  void setAllowsDialogs(const std::string& session, bool allowsDialogs);
  void answerDialog(const std::string& session, bool accepts);

  // Returns the contents of a downloaded file, and removes the file. `name` is the one that the browser has given it.
  // Returns an empty string for a file of more than `maxResponseSizeInMemory` bytes.
  std::string extractDownload(const std::string& name) const;

 private:
  Browser(const BrowserProcess::Servers& servers, const BrowserProcess::Device& device, double scale);
  void submit(const char* command, const Dictionary& parameters, const std::string& session, Completion completion,
              IfPageIsBusy ifBusy = IfPageIsBusy::Wait);
  void cancelCommands(const std::string& session);
  void readMessages();
  void stopReading();
  void handleMessage(const Dictionary& message);
  bool handleUrgentEvent(const std::string& event, const Dictionary& parameters, const std::string& session);
  void trackPageReplacement(const std::string& event, const Dictionary& parameters, const std::string& session);
  bool trackDialog(const std::string& event, const Dictionary& parameters, const std::string& session);
  bool handleWindowEvent(const std::string& event, const Dictionary& parameters);
  void repeatClosing(const std::string& window);
  void handlePausedRequest(const Dictionary& parameters);
  void limitDownload(const Dictionary& parameters);
  Dictionary responseToChallenge(const Dictionary& parameters);
  void notifyPage(const std::string& session, const std::string& event, const Dictionary& parameters);
  bool hasPage(const std::string& session) const;

  const BrowserProcess::Servers servers_;
  const BrowserProcess::Device device_;
  const double scale_;
  bool isClosedToNewPages_ = false;
  BrowserProcess process_;
  mutable std::mutex lock_;
  bool hasEnded_ = false;
  int latestCommand_ = 0;
  struct PendingCommand {
    Completion completion;  // called on the reading thread
    std::string session;    // set if the command fails as soon as this page can't respond
  };
  std::map<int, PendingCommand> pendingCommands_;
  struct Page {
    std::string window;
    std::shared_ptr<EventHandler> handler;
    std::string nextLoad = "";  // the browser's ID of the latest load that replaces this page
    bool isBeingReplaced = false, allowsDialogs = false;
    enum { None, Open, Answered } dialog = None;
  };
  std::map<std::string, Page> pages_;  // by session
  struct Window {
    std::string session, opener;  // `opener` is the window whose page has opened this one, or empty
    bool isClosing = false;       // until the browser reports that it has closed
  };
  std::map<std::string, Window> windows_;
  int requestedWindows_ = 0;              // number of windows that `openWindow` has requested and that don't exist yet
  std::set<std::string> sentProxyLogin_;  // IDs of the requests for which a proxy has already received its login
  std::thread reader_;
};

// Returns the string under `key`, or an empty one if there is none.
std::string textIn(const Dictionary& values, const char* key);

// Returns whether a started navigation stays in the same document, such as one to "#top".
bool staysInDocument(const Dictionary& navigation);
