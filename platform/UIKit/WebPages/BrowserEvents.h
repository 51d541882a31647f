// The events of a browser window, and the interface of the objects that observe it. `decodeEvent` translates them from
// the browser's protocol.
#pragma once
#include <functional>
#include <optional>

#include "platform/Foundation/Web/HeaderFields.h"
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/UIKit/WebPages/UIWebViewNavigationType.h"

// The main frame shows the window's page. All other frames are parts of that page. `load` is the ID that the browser
// gives to a load.

// A navigation that the page itself has requested, for example by a link or a script.
struct PageNavigation {
  std::string url;
  UIWebViewNavigationType type = UIWebViewNavigationTypeOther;
  bool replacesPage = true;  // false if another window will show the new page
};

struct StartedNavigation {
  bool isMainFrame;
  std::string load, url;
  bool staysInDocument;  // such as a navigation to "#top"
  bool isHistoryStep, isReload;
};

struct SentRequest {
  bool isMainFrame;
  std::string id, url;
  bool isDocument, isMedia;  // `isMedia` means a film or sound
  bool hasUserGesture, isRedirect;
};

// A request for a document that the browser has paused. It waits until one of the functions of `BrowserCommands`
// continues, answers or cancels it.
struct PausedRequest {
  std::string id, load;
  std::string url, method;
  HeaderFields headers;
};

// The request is paused for a second time when its response arrives, or when it fails.
struct PausedResponse : PausedRequest {
  std::optional<int64_t> status;
  HeaderFields responseHeaders;
  Ref<NSError> error;  // set if the request has failed
};

struct DocumentResponse {
  bool isMainFrame;
  std::string url, mimeType;
};

struct StartedDownload {
  std::string name;  // the name that the browser gives the file
  std::string url, suggestedName;
};

struct PageDialog {
  std::string url;  // the address of the page or frame that shows the dialog
  std::string message;
  bool isQuestion;  // true for `confirm`, false for `alert`
};

// A window that the page has opened. It is paused until one of the functions of `BrowserWindow` shows or closes it.
struct OpenedWindow {
  std::string name, session;
};

struct PageImage {
  String jpeg;                 // as Base64
  std::optional<double> time;  // when it was made, in seconds since 1970
};

// A call from a script that `BrowserCommands::addReportingScript` has added.
struct ScriptReport {
  std::string function;
  Dictionary values;
  int64_t document;  // the browser's ID of the document in which the script runs
};

class BrowserListener {
 public:
  virtual void windowWillOpen() {}  // the window has no page yet, so settings made now apply to all its pages
  virtual void windowDidOpen() {}   // the window is ready to load its first page
  virtual void windowDidClose() {}  // the window has closed by itself, for example because a script has called close()

  virtual void pageDidChange() {}                  // a new page has replaced the previous one
  virtual void pageDidEnd(const Ref<NSError>&) {}  // no page is left. The error is set if the page or the browser
                                                   // has failed
  virtual void pageDidPaint() {}  // the page has painted something for the first time, or has loaded almost everything
  virtual void imageDidArrive(const PageImage&) {}  // after changes of the page, while `setSendsImages` is on
  virtual void scriptDidReport(const ScriptReport&) {}

  // A navigation to another page causes these events in this order. The first one is left out if the page hasn't
  // requested the navigation itself.
  virtual void pageDidRequestNavigation(const PageNavigation&) {}
  virtual void navigationDidStart(const StartedNavigation&) {}
  virtual void requestDidPause(const PausedRequest&) {}
  virtual void responseDidPause(const PausedResponse&) {}
  virtual void frameDidStopLoading(bool /*isMainFrame*/) {}  // the load has succeeded, or has ended without a new page

  virtual void requestWillBeSent(const SentRequest&) {}
  virtual void requestDidFail(const std::string& /*id*/, const Ref<NSError>&) {}
  virtual void documentDidRespond(const DocumentResponse&) {}
  virtual void statusDidArrive(const std::string& /*request*/, int64_t /*status*/) {}
  virtual void downloadDidStart(const StartedDownload&) {}
  virtual void downloadDidEnd(const std::string& /*name*/, bool /*isComplete*/) {}

  virtual void dialogDidOpen(const PageDialog&) {}
  virtual void dialogDidClose() {}
  virtual void pageWillOpenWindow(const std::string& /*url*/, bool /*hasUserGesture*/) {}
  virtual void pageDidOpenWindow(const OpenedWindow&) {}

 protected:
  ~BrowserListener() = default;
};

// Returns a function that notifies a listener of the event, or null if listeners aren't notified of it. `window` is the
// name of the window that reports the event.
using BrowserEvent = std::function<void(BrowserListener&)>;
BrowserEvent decodeEvent(const std::string& name, const Dictionary& parameters, const std::string& window);

// Returns the error for content that the browser can't show as a page.
Ref<NSError> unsupportedContentError();
