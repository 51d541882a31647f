// The way from one web page to the next: what the application opens, and where a page itself leads.
#pragma once
#include <set>

#include "platform/UIKit/WebPages/WebPagePart.h"

class PageLoads : public WebPagePart {
  OBJECT(PageLoads, WebPagePart)

  // All of them begin on the next turn of the run loop; the last one counts.
  void load(const Ref<NSURLRequest>& request);
  void load(const String& html, const Ref<NSURL>& address);  // what stands at that address, as far as the page knows
  void reload();
  void moveInHistory(int64_t steps);
  bool canMoveInHistory(int64_t steps) const;
  bool isLoading() const { return isLoading_; }

  // In a new window.
  void beginsWith(const std::string& address);                     // to which its opener leads
  void show(const std::string& html, const std::string& address);  // in place of what stands there

  static bool isOfPage(const std::string& address);                                      // and not of another program
  void leaveTo(const std::string& address, UIWebViewNavigationType type, bool isMeant);  // one that isn't
  void setCovered(bool isCovered);  // by another page, which the viewer may go on reading before this one leaves so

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
  // A step that the application asks for.
  struct Step {
    UIWebViewNavigationType type;
    Ref<NSURLRequest> request;
    String html = nullptr;
    const char* command = "Page.navigate";
    Dictionary values = nullptr;
    int64_t entry = 0;       // of the history
    bool isAllowed = false;  // already
  };
  static Ref<NSURLRequest> requestFor(const std::string& address);
  void plan(Step step);
  void sendStep();
  bool mayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) const;
  void beginLoading();
  void end(const Ref<NSError>& error);

  // The browser's latest attempt to replace the page, begun by a step or by the page itself. When it fails, the viewer
  // keeps the page that was there, unless the application has asked for another address.
  struct Load {
    enum State {
      Starting,  // its first request waits to be let through
      Loading,
      Refused,  // it ends without a page on purpose, which is no failure
      Failed
    };
    std::string name;  // in the browser
    UIWebViewNavigationType type = UIWebViewNavigationTypeOther;
    int64_t entry = 0;  // of the history, if a step leads there
    State state = Starting;
    bool keepsPage = true;     // when it fails
    std::optional<Step> step;  // while it is starting, if it is one of the application
    Ref<NSError> error;        // once it has failed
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
  int64_t destination() const;  // the entry of the history to which the latest step leads, if any

  // What the browser tells.
  void wishes(const Dictionary& values);
  void leaves(const Dictionary& values);
  void asks(const Dictionary& values);
  void letThrough(const Dictionary& values, const Step& step);
  void failsToAnswer(const Dictionary& values);
  void leadsElsewhere(const Dictionary& values);
  void breaksOff(const Dictionary& values);
  void rests(const Dictionary& values);

  struct WayOut {
    std::string address;
    UIWebViewNavigationType type;
    bool isMeant;
  };
  std::optional<WayOut> wayOut_;  // that waits for the end of what covers the page
  bool isCovered_ = false;
  Ref<NSURLRequest> latest_;     // of the application
  std::optional<Step> planned_;  // for the next turn
  std::optional<Step> sent_;     // to the browser, which hasn't begun with it
  struct {
    std::string address, reason;
  } wish_;  // of the page itself
  Load load_;
  std::set<std::string> loads_;     // the names of all of them. What is offered for keeping is none
  bool isLoading_ = false;          // as far as the owner knows
  std::vector<std::string> files_;  // that the application itself has opened
  std::set<int64_t> unreachable_;   // entries of the history that have failed since this page arrived
};
