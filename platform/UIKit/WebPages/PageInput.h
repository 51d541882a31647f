// What a web page feels: fingers, the wheel and keys, one after the other.
#pragma once
#include <deque>

#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/WebPages/PageFields.h"

class PageInput : public WebPagePart {
  OBJECT(PageInput, WebPagePart)
  void init() override {}
  void init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner, const Ref<PageFields>& fields) {
    WebPagePart::init(window, owner);
    fields_ = fields;
  }

  using Fingers = std::vector<std::pair<int64_t, CGPoint>>;  // by their numbers
  void touch(const std::string& kind, const Fingers& fingers);
  void turnWheel(CGPoint place, CGPoint way);

  void press(const KeyInput& key);
  void compose(const String& text, NSRange selection);
  bool isComposing() const { return composed_->length() && composedIn_ == fields_->currentNumber(); }
  void keepComposed();
  void endTyping();

  void feelOn();
  OPERATION("feelOn", feelOn)

  void pageGoes(const Ref<NSError>&) override;

 private:
  void measure(std::function<void(PageInput&)> then);
  void feel();
  void feelNext();
  bool exchangeWithPasteboard(char letter);
  void insert(const String& text);
  void awaitKeys();

  struct Touch {
    std::string kind;
    Fingers fingers;
  };
  std::deque<Touch> touches_;  // that the page has yet to feel
  bool isFeeling_ = false;
  size_t felt_ = 0;  // fingers, latest
  double zoom_ = 1;  // by which two of them have spread the page, or it was made to fit

  Ref<PageFields> fields_;
  String composed_ = "";
  int64_t composedIn_ = 0;  // the number of its field, which keeps it
};
