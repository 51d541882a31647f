// What a web page feels: fingers, the wheel and keys, one after the other. What is typed after a tap is meant for the
// field that this one reaches, however busy the page is.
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

  using Fingers = std::vector<std::pair<int64_t, CGPoint>>;  // by their numbers
  void touch(const std::string& kind, const Fingers& fingers, double time);
  void turnWheel(CGPoint place, CGPoint way);

  void press(const KeyInput& key);
  void compose(const String& text, NSRange selection);
  bool isComposing() const;
  void keepComposed();
  void endTyping();
  // The field of whoever types. It stays the same while something is composed, though the page may tell only then which
  // one a tap has reached.
  int64_t fieldNumber() const { return isComposing() ? composedFor_ : fields_->currentNumber(); }

  void letGo();  // whatever it has yet to feel was meant for what shows from now on

  void feelOn();
  OPERATION("feelOn", feelOn)

  void pageArrives() override { letGo(); }
  void hears(const std::string& event, const Dictionary& values) override;
  void pageGoes(const Ref<NSError>&) override { forget(); }

 private:
  struct Touch {
    std::string kind;
    Fingers fingers;
    double time = 0;   // in seconds since 1970
    CGPoint way = {};  // of the wheel
  };
  struct Text {
    const char* command;
    Dictionary values;
  };
  using Deed = std::function<void()>;
  using Next = std::variant<Touch, Text, Deed>;
  void inTurn(Next next);
  void inTurn(Touch touch);
  template <class Then>
  auto awaited(Then then);
  void goOn();
  void forget();
  bool isSendingForm() const { return hasSentForm_ && window_->makesWay(); }

  void tell(const Touch& touch);
  void tell(const Text& text);
  void tell(const Deed& deed) { deed(); }
  void pressNow(const KeyInput& key);
  void paste();
  static Text insertion(const String& text);
  void insert(const String& text);
  void awaitKeys();

  std::deque<Next> coming_;           // what the page has yet to be told
  uint64_t awaited_ = 0, count_ = 0;  // the number of the answer without which it is told nothing more

  double clock_ = 0;                // the browser's, when that of the fingers began
  size_t touching_ = 0, felt_ = 0;  // fingers, latest: on the view, and as the page knows
  bool isMeasured_ = false;
  double zoom_ = 1;
  bool hasSentForm_ = false;  // the page's latest step to another one

  Ref<PageFields> fields_;
  Ref<PageLists> lists_;
  String composed_ = "";
  int64_t composedFor_ = 0;
  std::optional<int64_t> composedIn_;  // the number of its field, which keeps it, once the page has it
};
