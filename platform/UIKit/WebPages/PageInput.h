// Sends touches, the wheel and keys to a web page, one after the other. Text typed after a tap waits until the page has
// handled the tap, so it reaches the right field even if the page is busy.
#pragma once
#include <deque>
#include <variant>

#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/WebPages/PageFields.h"
#include "platform/UIKit/WebPages/PageLists.h"

class PageInput : public WebPagePart {
  OBJECT(PageInput, WebPagePart)
  void init() override {}
  void init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner, const Ref<PageFields>& fields,
            const Ref<PageLists>& lists);

  using Fingers = std::vector<std::pair<int64_t, CGPoint>>;  // IDs and positions
  void touch(const std::string& kind, const Fingers& fingers, double time);
  void turnWheel(CGPoint place, CGPoint way);

  void press(const KeyInput& key);
  void compose(const String& text, NSRange selection);
  bool isComposing() const;
  void keepComposed();
  void endTyping();
  // Returns the number of the field that is typed in. It stays the same while text is being composed, even if the page
  // reports only then which field a tap has reached.
  int64_t fieldNumber() const { return isComposing() ? composedFor_ : fields_->currentNumber(); }

  void letGo();  // discards input that the page hasn't received, and cancels its touches

  void feelOn();
  OPERATION("feelOn", feelOn)

  void pageArrives() override { letGo(); }
  void hears(const std::string& event, const Dictionary& values) override;
  void pageGoes(const Ref<NSError>&) override { discardInput(); }

 private:
  struct Touch {
    std::string kind;
    Fingers fingers;
    double time = 0;   // in seconds since 1970
    CGPoint way = {};  // distance that the wheel has scrolled
  };
  struct Text {
    const char* command;
    Dictionary values;
  };
  using Deed = std::function<void()>;
  using Next = std::variant<Touch, Text, Deed>;
  void enqueue(Next next);
  void enqueue(Touch touch);
  template <class Then>
  auto whenAnswered(Then then);
  void sendNextInput();
  void discardInput();
  bool isSendingForm() const { return hasSentForm_ && window_->makesWay(); }

  void tell(const Touch& touch);
  void tell(const Text& text);
  void tell(const Deed& deed) { deed(); }
  void pressNow(const KeyInput& key);
  void paste();
  static Text insertion(const String& text);
  void insert(const String& text);
  void awaitKeys();

  std::deque<Next> coming_;  // input that the page hasn't received yet
  uint64_t awaited_ = 0,
           count_ = 0;  // `awaited_` is the number of the answer that must arrive before more input is sent, or 0

  double clock_ = 0;                // the browser's time at which the touches' clock was 0
  size_t touching_ = 0, felt_ = 0;  // number of fingers on the view, and of those that the page knows
  bool isMeasured_ = false;
  double zoom_ = 1;
  bool hasSentForm_ = false;  // whether the page's latest navigation sends a form

  Ref<PageFields> fields_;
  Ref<PageLists> lists_;
  String composed_ = "";
  int64_t composedFor_ = 0;
  std::optional<int64_t> composedIn_;  // the number of the field that has received the composed text
};
