// Loads web pages: those that the application requests, and those to which a page itself leads.
#pragma once
#include <set>

#include "platform/UIKit/WebPages/WebPagePart.h"

class PageLoads : public WebPagePart {
  OBJECT(PageLoads, WebPagePart)

  // These functions start their load on the next pass of the run loop. If several are called before, the last one
  // counts.
  void load(const Ref<NSURLRequest>& request);
  void load(const String& html, const Ref<NSURL>& url);  // the page sees `url` as its own address
  void reload();
  void moveInHistory(int64_t steps);
  bool canMoveInHistory(int64_t steps) const;
  bool isLoading() const { return isLoading_; }
  bool isSendingForm() const;  // whether the page has sent a form by POST and waits for the response
  // Returns whether the viewer or the application has requested the latest load, not the page by itself.
  bool isLoadWanted() const { return load_.isWanted; }

  void expectLink(const std::string& url);  // in a new window: the address that its opener loads there
  void showDocument(const std::string& html, const std::string& url);  // replaces the current page at once

  // Other programs open addresses such as "mailto:", if the viewer has asked for it. While another page covers this
  // one, that is delayed.
  static bool isPageURL(const std::string& url);  // false for such addresses
  void openInOtherProgram(const std::string& url, UIWebViewNavigationType type, bool isMeant);
  void setCovered(bool isCovered);

  void startScheduledLoad();
  void endAfterTimeout();
  void openDelayedURL();
  OPERATION("startScheduledLoad", startScheduledLoad)
  OPERATION("endAfterTimeout", endAfterTimeout)
  OPERATION("openDelayedURL", openDelayedURL)

  void windowDidOpen() override;
  void pageDidChange() override;
  void pageDidEnd(const Ref<NSError>& error) override;
  void pageDidRequestNavigation(const PageNavigation& navigation) override;
  void navigationDidStart(const StartedNavigation& navigation) override;
  void requestDidPause(const PausedRequest& request) override;
  void responseDidPause(const PausedResponse& response) override;
  void requestWillBeSent(const SentRequest& request) override;
  void requestDidFail(const std::string& id, const Ref<NSError>& error) override;
  void frameDidStopLoading(bool isMainFrame) override;

 private:
  // A load that the application requests. It is scheduled, then sent to the browser, and becomes part of a `Load` when
  // the browser starts it.
  struct RequestedLoad {
    UIWebViewNavigationType type;
    Ref<NSURLRequest> request;
    std::string url = "";
    String html = nullptr;   // shown instead of the server's response, unless it is null
    int64_t entry = 0;       // ID of the history entry to which the load leads, or 0
    bool isAllowed = false;  // the owner isn't asked again
  };
  static Ref<NSURLRequest> requestFor(const std::string& url);
  void scheduleLoad(RequestedLoad load);
  void sendLoadToBrowser();
  bool mayLoad(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) const;
  void reportLoadStart();
  void reportLoadEnd(const Ref<NSError>& error);

  // The browser's latest attempt to replace the page, requested by the application or by the page itself. When it
  // fails, the viewer keeps the previous page, unless the application has requested another address.
  struct Load {
    enum State {
      Starting,  // its first request hasn't been allowed yet
      Loading,
      Refused,  // cancelled on purpose, which is no failure
      Failed
    };
    std::string id;
    UIWebViewNavigationType type = UIWebViewNavigationTypeOther;
    int64_t entry = 0;  // as in `RequestedLoad`
    State state = Starting;
    bool isForm = false;                     // the page has sent a form by POST, and is still there
    bool isWanted = false;                   // as for `isLoadWanted`
    bool keepsPage = true;                   // whether the previous page stays if the load fails
    std::optional<RequestedLoad> requested;  // the application's request, until its first request is allowed
    Ref<NSError> error;                      // set once it has failed
  };
  void setLoadError(const Ref<NSError>& error);
  void continueRequest(const PausedRequest& paused, const RequestedLoad& load);
  void handleFailedResponse(const PausedResponse& response);

  using History = BrowserWindow::History;
  History historyWithoutFailedPages() const;
  int64_t destinationEntry() const;  // ID of the history entry to which the latest requested load leads, or 0

  struct DelayedURL {
    std::string url;
    UIWebViewNavigationType type;
    bool isMeant;
  };
  std::optional<DelayedURL> delayedURL_;  // opened once the page isn't covered any more
  bool isCovered_ = false;
  int64_t frameURLInput_ = 0;               // the window's `inputCount` when a frame's address was last opened
  Ref<NSURLRequest> latestRequest_;         // the application's
  std::optional<RequestedLoad> scheduled_;  // starts on the next pass of the run loop
  std::optional<RequestedLoad> sent_;       // the browser hasn't started it yet
  int64_t sentCount_ = 0;
  PageNavigation pageNavigation_;  // the page's latest, until it starts
  Load load_;
  std::set<std::string> loadIDs_;   // of all loads; downloads aren't among them
  bool isLoading_ = false;          // as last reported to the owner
  std::vector<std::string> files_;  // paths of local files that the application itself has opened
  std::set<int64_t> unreachable_;   // IDs of history entries that have failed since this page arrived
};
