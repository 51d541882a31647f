// Loads web pages: those that the application requests, and those to which a page itself leads.
#pragma once
#include <set>

#include "platform/UIKit/WebPages/WebPagePart.h"

class PageLoads : public WebPagePart {
  OBJECT(PageLoads, WebPagePart)

  // These functions start their load on the next pass of the run loop. If several are called before, the last one
  // counts.
  void load(const Ref<NSURLRequest>& request);
  void load(const String& html, const Ref<NSURL>& address);  // the page sees `address` as its own
  void reload();
  void moveInHistory(int64_t steps);
  bool canMoveInHistory(int64_t steps) const;
  bool isLoading() const { return isLoading_; }

  // These two functions are for a new window.
  void beginsWith(const std::string& address);                     // the address that its opener loads there
  void show(const std::string& html, const std::string& address);  // replaces the document that the window shows

  static bool isOfPage(const std::string& address);  // false for addresses that other programs open, such as "mailto:"
  void leaveTo(const std::string& address, UIWebViewNavigationType type,
               bool isMeant);       // opens such an address if the viewer has asked for it (`isMeant`)
  void setCovered(bool isCovered);  // while another page covers this one, `leaveTo` is delayed

  void begin();
  void giveUp();
  void leave();
  OPERATION("begin", begin)
  OPERATION("giveUp", giveUp)
  OPERATION("leave", leave)

  void windowIsOpen() override;
  void pageArrives() override;
  void pageGoes(const Ref<NSError>& why) override;
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  // A load that the application requests.
  struct Step {
    UIWebViewNavigationType type;
    Ref<NSURLRequest> request;
    String html = nullptr;
    const char* command = "Page.navigate";
    Dictionary values = nullptr;
    int64_t entry = 0;       // ID of the history entry, or 0
    bool isAllowed = false;  // the owner isn't asked again
  };
  static Ref<NSURLRequest> requestFor(const std::string& address);
  void plan(Step step);
  void sendStep();
  bool mayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) const;
  void beginLoading();
  void end(const Ref<NSError>& error);

  // The browser's latest attempt to replace the page, started by a step or by the page itself. When it fails, the
  // viewer keeps the previous page, unless the application has requested another address.
  struct Load {
    enum State {
      Starting,  // its first request is still paused
      Loading,
      Refused,  // cancelled on purpose, which is no failure
      Failed
    };
    std::string name;  // the browser's ID of the load
    UIWebViewNavigationType type = UIWebViewNavigationTypeOther;
    int64_t entry = 0;  // ID of the history entry to which a step leads, or 0
    State state = Starting;
    bool keepsPage = true;     // whether the previous page stays if the load fails
    std::optional<Step> step;  // the application's step, until its first request is allowed
    Ref<NSError> error;        // set once it has failed
  };
  void fail(const Ref<NSError>& error);

  struct History {
    struct Entry {
      int64_t number;
      std::string address;
    };
    std::vector<Entry> entries;
    int64_t at = -1;
    bool has(int64_t index) const;
  };
  History history() const;
  int64_t destination() const;  // ID of the history entry to which the latest step leads, or 0

  // Handlers for the browser's events.
  void handleRequestedNavigation(const Dictionary& values);
  void handleStartedNavigation(const Dictionary& values);
  void handlePausedRequest(const Dictionary& values);
  void allowRequest(const Dictionary& values, const Step& step);
  void handleFailedResponse(const Dictionary& values);
  void handleForeignAddress(const Dictionary& values);
  void handleFailedLoad(const Dictionary& values);
  void handleStoppedLoading(const Dictionary& values);

  struct WayOut {
    std::string address;
    UIWebViewNavigationType type;
    bool isMeant;
  };
  std::optional<WayOut> wayOut_;  // delayed until the page isn't covered any more
  bool isCovered_ = false;
  Ref<NSURLRequest> latest_;     // the application's latest request
  std::optional<Step> planned_;  // starts on the next pass of the run loop
  std::optional<Step> sent_;     // sent to the browser, which hasn't started it yet
  struct {
    std::string address, reason;
  } wish_;  // the navigation that the page itself has requested
  Load load_;
  std::set<std::string> loads_;     // the IDs of all loads; downloads aren't among them
  bool isLoading_ = false;          // as last reported to the owner
  std::vector<std::string> files_;  // local files that the application itself has opened
  std::set<int64_t> unreachable_;   // IDs of history entries that have failed since this page arrived
};
