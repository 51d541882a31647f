// A window of the browser, which shows one page after the other. The parts of a web page observe it as listeners, and
// send their commands to the page through it.
#pragma once
#include "platform/UIKit/WebPages/BrowserCommands.h"

class BrowserWindow : public BrowserCommands {
  OBJECT(BrowserWindow, BrowserCommands)
  void init() override {}

  // Listeners are notified in the order in which they were added. The window doesn't retain them.
  void addListener(const Ref<BrowserListener>& listener) { listeners_.push_back(listener); }

  // Opens the window. `windowDidOpen` follows once it can load a page, or `pageDidEnd` if the browser can't be started.
  void open();
  void close() { close(nullptr); }
  void setScale(double scale) { scale_ = scale; }  // of the rendered images; applies from the next call of `open` on
  bool isOpeningOrOpen() const { return bool(browser_); }
  bool isOpen() const { return isOpen_; }

  // A window that the page has opened is paused until one of these functions is called.
  void showOpenedWindow(const OpenedWindow& opened, const BrowserWindow& opener);  // from now on this object is it
  void closeOpenedWindow(const OpenedWindow& opened);
  void refuseOpenedWindow(const OpenedWindow& opened);  // closes it; its opener sees it as closed at once

  bool hasPage() const { return hasPage_; }
  bool isReplacingPage() const { return browser_ && browser_->isReplacingPage(session_); }
  bool isBlank() const { return isBlank_; }  // shows "about:blank", and no script has written to it
  // Returns whether the window shows nothing but what its opener has written into it, such as "Loading...". A page that
  // the viewer has used is neither a placeholder nor blank.
  bool isPlaceholder() const { return isPlaceholder_; }
  void setUsed() { isBlank_ = isPlaceholder_ = false; }
  // Returns the request headers that describe the browser, such as "sec-ch-ua".
  const HeaderFields& clientHints() const { return clientHints_; }

  // While dialogs aren't allowed, the page's dialogs are closed without asking the viewer, including one that is
  // already open.
  void setAllowsDialogs(bool allowsDialogs);
  void answerDialog(bool accepts);

  // Returns the script's result as a string. Returns an empty string if the script fails, or takes too long and is
  // stopped.
  String evaluate(const String& script);
  // Evaluates the script without waiting for the page, and without a time limit. `completion` is called on a later pass
  // of the run loop.
  void evaluate(const String& script, std::function<void(const String& result)> completion);
  // Closes the page's dialog and stops a script that never ends, since both would keep the next page from loading. If
  // the page still doesn't respond, its window is closed.
  void stopScripts();

 protected:
  void dealloc() override;

 private:
  void attachToWindow(const std::string& name, const std::string& session);
  void resumeWindow();
  void overrideClientHints(const Dictionary& version);
  void handleEvent(const std::string& event, const Dictionary& parameters);
  void handleNewPage(const Dictionary& frame);
  void handleBrowserEnd();
  void close(const Ref<NSError>& error);
  void reportPageEnd(const Ref<NSError>& error);
  void notifyListeners(const BrowserEvent& event);

  std::vector<Weak<BrowserListener>> listeners_;
  double scale_ = 1;
  HeaderFields clientHints_;
  bool isOpen_ = false, hasPage_ = false, isBlank_ = false, isPlaceholder_ = false, allowsDialogs_ = false;
  bool isUnresponsive_ = false;  // a script has timed out, and the page hasn't responded since
};
