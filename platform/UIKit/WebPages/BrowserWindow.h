// A window in the browser, in which one page after the other shows. Whatever a page needs listens to it, and speaks to
// the page through it.
#pragma once
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/UIKit/WebPages/Browser.h"

class BrowserWindow : public NSObject {
  OBJECT(BrowserWindow, NSObject)
  void init() override {}

  class Listener {
   public:
    virtual void windowOpens() {}                  // and is empty: what is said to it now holds for all its pages
    virtual void windowIsOpen() {}                 // the first page may come
    virtual void pageArrives() {}                  // and the former one has gone
    virtual void pageGoes(const Ref<NSError>&) {}  // without another one: with an error where it ends by itself
    virtual void hears(const std::string&, const Dictionary&) {}  // an event of the browser's protocol

   protected:
    ~Listener() = default;
  };
  void tell(const Ref<Listener>& listener) { listeners_.push_back(listener); }

  void setScale(double scale) { scale_ = scale; }  // of the pictures, from the next time on that it opens
  void open();
  // A window that its page opens, as the event tells of it, waits until one of these functions is called.
  void take(const Dictionary& opened, const BrowserWindow& opener);
  void closeOpened(const Dictionary& opened);
  void refuse(const Dictionary& opened);  // closes it before the script that opens it goes on
  void close() { close(nullptr); }
  bool opens() const { return bool(browser_); }  // or has done so
  bool isOpen() const { return isOpen_; }
  bool hasPage() const { return hasPage_; }
  bool isBlank() const { return isBlank_; }  // that page, which nobody has written to
  // The window has shown nothing but what its opener has written into it, such as "Loading...". A page that the viewer
  // has used is neither a placeholder nor blank.
  bool isPlaceholder() const { return isPlaceholder_; }
  void setUsed() { isBlank_ = isPlaceholder_ = false; }
  const Dictionary& hints() const { return hints_; }  // fields of its requests that tell servers what it is
  bool makesWay() const { return browser_ && browser_->makesWay(session_); }  // its page, for another
  bool is(const std::string& frame) const { return frame == name_; }          // and not one within its page

  // Commands of the browser's protocol, to the page. Nothing comes of them without a window.
  void send(const char* command, const Dictionary& values = nullptr, Browser::Answer answer = nullptr);
  void ask(const char* command, const Dictionary& values, Browser::Answer answer);
  std::optional<Dictionary> ask(const char* command, const Dictionary& values, double patience);
  std::optional<Dictionary> history(double patience);  // also while the page makes way
  // To the browser, which asks for all windows itself.
  void sendToBrowser(const char* command, const Dictionary& values, Browser::Answer answer = nullptr);
  std::string takeDownload(const std::string& name) { return browser_ ? browser_->takeDownload(name) : ""; }

  // Whether the page may ask the viewer. Otherwise the answer is no, also to a question that is open.
  void letAsk(bool mayAsk);
  void answer(bool agrees);

  // What the script results in, as a text. Empty for one that fails or doesn't end; that one is stopped.
  String evaluate(const String& script);
  // The same without waiting for the page or stopping the script. `completion` is called on a later pass, unless the
  // page breaks down.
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
