// A window of the browser, which shows one page after the other. The parts of a web page observe it as listeners, and
// send their commands to the page through it.
#pragma once
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/UIKit/WebPages/Browser.h"

class BrowserWindow : public NSObject {
  OBJECT(BrowserWindow, NSObject)
  void init() override {}

  class Listener {
   public:
    virtual void windowOpens() {}   // still without a page: settings made now apply to all its pages
    virtual void windowIsOpen() {}  // ready to load the first page
    virtual void pageArrives() {}   // a new page has replaced the previous one
    virtual void pageGoes(const Ref<NSError>&) {
    }  // no page is left; the error is set if the page or the browser has failed
    virtual void hears(const std::string&, const Dictionary&) {}  // an event of the browser's protocol

   protected:
    ~Listener() = default;
  };
  void tell(const Ref<Listener>& listener) { listeners_.push_back(listener); }

  void setScale(double scale) { scale_ = scale; }  // of the rendered images; applies from the next call of `open` on
  void open();
  // `opened` is the event that reports a window opened by a page. That window is paused until one of these functions is
  // called.
  void take(const Dictionary& opened, const BrowserWindow& opener);
  void closeOpened(const Dictionary& opened);
  void refuse(const Dictionary& opened);  // closes the window before the script that has opened it continues
  void close() { close(nullptr); }
  bool opens() const { return bool(browser_); }  // true from `open` until `close`
  bool isOpen() const { return isOpen_; }
  bool hasPage() const { return hasPage_; }
  bool isBlank() const { return isBlank_; }  // shows "about:blank", and no script has written to it
  // The window has shown nothing but what its opener has written into it, such as "Loading...". A page that the viewer
  // has used is neither a placeholder nor blank.
  bool isPlaceholder() const { return isPlaceholder_; }
  void setUsed() { isBlank_ = isPlaceholder_ = false; }
  const Dictionary& hints() const {
    return hints_;
  }  // the request headers that describe the browser, such as "sec-ch-ua"
  bool makesWay() const {
    return browser_ && browser_->makesWay(session_);
  }  // whether another page is replacing the current one
  bool is(const std::string& frame) const { return frame == name_; }  // false for a frame within the page

  // Sends a command of the browser's protocol to the page. Does nothing if there is no window.
  void send(const char* command, const Dictionary& values = nullptr, Browser::Answer answer = nullptr);
  void ask(const char* command, const Dictionary& values, Browser::Answer answer);
  std::optional<Dictionary> ask(const char* command, const Dictionary& values, double patience);
  std::optional<Dictionary> history(double patience);  // also works while the page is being replaced
  // Sends a command to the browser itself, which handles the requests and downloads of all windows.
  void sendToBrowser(const char* command, const Dictionary& values, Browser::Answer answer = nullptr);
  std::string takeDownload(const std::string& name) { return browser_ ? browser_->takeDownload(name) : ""; }

  // While `mayAsk` is false, the page's dialogs are closed without asking the viewer, including one that is already
  // open.
  void letAsk(bool mayAsk);
  void answer(bool agrees);

  // Returns the script's result as a string. Returns an empty string if the script fails, or takes too long and is
  // stopped.
  String evaluate(const String& script);
  // Evaluates the script without waiting for the page, and without a time limit. `completion` is called on a later pass
  // of the run loop, unless the page crashes.
  void evaluate(const String& script, std::function<void(const String& result)> completion);
  void freeFromScripts();

 protected:
  void dealloc() override;

 private:
  void attachToWindow(const std::string& name, const std::string& session);
  void resumeWindow();
  void overrideClientHints(const Dictionary& browser);
  void handleEvent(const std::string& event, const Dictionary& values);
  void handleNewPage(const Dictionary& frame);
  void browserHasGone();
  void close(const Ref<NSError>& why);
  void reportLostPage(const Ref<NSError>& why);
  void notifyListeners(const std::function<void(Listener&)>& tell);

  std::vector<Weak<Listener>> listeners_;
  std::shared_ptr<Browser> browser_;
  double scale_ = 1;
  std::string name_, session_;
  Dictionary hints_;
  bool isOpen_ = false, hasPage_ = false, isBlank_ = false, isPlaceholder_ = false, isStuck_ = false, mayAsk_ = false;
};
