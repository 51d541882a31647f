// A page in the browser, in a window of its own: it loads, shows itself, is touched and typed in, and runs scripts.
#pragma once
#include <deque>
#include <memory>
#include <optional>

#include "platform/Foundation/Web/NSURLError.h"
#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/Graphics/CGImage.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Text/UITextInputTraits.h"

class Browser;
class UIColor;

// Why a page makes way for another.
enum UIWebViewNavigationType : int64_t {
  UIWebViewNavigationTypeLinkClicked,
  UIWebViewNavigationTypeFormSubmitted,
  UIWebViewNavigationTypeBackForward,
  UIWebViewNavigationTypeReload,
  UIWebViewNavigationTypeFormResubmitted,
  UIWebViewNavigationTypeOther
};

class WebPageOwner {
 public:
  // Before each step to another address, also where a server leads on. Whatever is answered, addresses that aren't
  // those of pages lead nowhere.
  virtual bool pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) = 0;
  virtual void pageBegins() = 0;                         // to load
  virtual void pageEnds(const Ref<NSError>& error) = 0;  // with none when it is there. Nothing is said of loads that
                                                         // others have replaced
  virtual void pageShows(const CGImageRef& picture) = 0;
  virtual void pageIsTypedIn() = 0;  // in another field, or at another place, or not any more

 protected:
  ~WebPageOwner() = default;
};

class WebPage : public NSObject {
  OBJECT(WebPage, NSObject)
  void init() override {}
  void init(WebPageOwner* owner) { owner_ = owner; }
  void close();  // the owner goes

  // All of them begin on the next turn of the run loop; the last one counts.
  void load(const Ref<NSURLRequest>& request);
  void load(const String& html, const Ref<NSURL>& address);  // what stands at that address, as far as it knows
  void reload();
  void moveInHistory(int64_t steps);
  bool canMoveInHistory(int64_t steps) const;
  bool isLoading() const { return isLoading_; }

  // What the script results in, as a text. Empty for one that fails or doesn't end; that one is stopped.
  String evaluate(const String& script);

  struct Look {
    CGSize size;
    double scale;         // of the pictures, from the first load on
    bool fits;            // pages that don't know small screens are shown smaller
    Ref<UIColor> ground;  // of a page that has none; nothing for white
    bool operator==(const Look&) const = default;
  };
  void setLook(const Look& look);
  void setShown(bool isShown);  // pictures come only while it is

  using Fingers = std::vector<std::pair<int64_t, CGPoint>>;  // by their numbers
  void touch(const std::string& kind, const Fingers& fingers);
  void turnWheel(CGPoint place, CGPoint way);

  // Its field that has the focus, if it takes texts.
  struct Field {
    int64_t number;  // one for each time that somebody begins to type
    KeyboardTraits traits;
    CGRect place;
  };
  const std::optional<Field>& field() const { return field_; }
  void press(const KeyInput& key);
  void compose(const String& text, NSRange selection);
  bool isComposing() const { return composed_->length(); }
  void keepComposed();
  void endTyping();

  void begin();
  void giveUp();
  void look();
  void feelOn();
  OPERATION("begin", begin)
  OPERATION("giveUp", giveUp)
  OPERATION("look", look)
  OPERATION("feelOn", feelOn)

 protected:
  void dealloc() override;

 private:
  struct Step {
    UIWebViewNavigationType type;
    Ref<NSURLRequest> request;
    String html = nullptr;
    const char* command = "Page.navigate";
    Dictionary values = nullptr;
  };
  static Ref<NSURLRequest> requestFor(const std::string& address);
  static bool isOfPage(const std::string& address);  // and not of another program
  void plan(Step step);
  void sendStep();
  void beginLoading();
  void end(const Ref<NSError>& error);
  void openWindow();
  void windowIsOpen(const std::string& session);
  void closeWindow();
  void browserHasGone();
  void freeFromScripts();
  void send(const char* command, const Dictionary& values);
  void showLook();
  void showPictures();
  void lookLater(bool mayLackPictures);
  void draw(const String& data);
  void measure(std::function<void(WebPage&)> then);
  void feel();
  void feelNext();
  void watchFields();
  void leavesField();
  bool exchangeWithPasteboard(char letter);
  void insert(const String& text);
  void awaitKeys();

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

  // What the browser tells.
  void hear(const std::string& event, const Dictionary& values);
  void wishes(const Dictionary& values);
  void leaves(const Dictionary& values);
  void asks(const Dictionary& values);
  void letThrough(const Dictionary& values, const Step& step);
  void leadsElsewhere(const Dictionary& values);
  void breaksOff(const Dictionary& values);
  void arrives(const Dictionary& values);
  void rests(const Dictionary& values);
  void crashes(const Dictionary& values);
  void opensWindow(const Dictionary& values);
  void draws(const Dictionary& values);
  void isTypedIn(const Dictionary& values);

  WebPageOwner* owner_ = nullptr;
  std::shared_ptr<Browser> browser_;
  std::string window_, session_;
  std::optional<Look> look_;
  bool isShown_ = false;  // on the screen
  bool isOpen_ = false, hasPage_ = false, isStuck_ = false;

  String latestPicture_, nextPicture_;  // they come as text
  double latestTime_ = 0;               // when the page looked like the latest one, in seconds since 1970
  uint64_t pictures_ = 0;
  int recentPictures_ = 0;  // since it rested
  bool mayLackPictures_ = false, isLooking_ = false, isDrawing_ = false;

  struct Touch {
    std::string kind;
    Fingers fingers;
  };
  std::deque<Touch> touches_;  // that it has yet to feel
  bool isFeeling_ = false;
  size_t felt_ = 0;  // fingers, latest
  double zoom_ = 1;  // by which two of them have spread it, or it was made to fit

  std::optional<Field> field_;
  int64_t fields_ = 0;
  String composed_ = "";

  Ref<NSURLRequest> latest_;     // of the application
  std::optional<Step> planned_;  // for the next turn
  std::optional<Step> sent_;     // to the browser, which hasn't begun with it
  std::optional<Step> first_;    // its first request has yet to come
  struct {
    std::string address, reason;
  } wish_;  // of the page itself
  UIWebViewNavigationType type_ = UIWebViewNavigationTypeOther;
  std::string load_, begun_, dropped_;  // the names of the latest load, of the one that has been told of, and of one
                                        // that is to break off
  Ref<NSError> error_;
  bool isLoading_ = false;
  std::vector<std::string> files_;  // that the application itself has opened
  int64_t goesTo_ = 0;              // the entry of the history that it is on its way to
};
