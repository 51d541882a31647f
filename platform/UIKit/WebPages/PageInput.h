// Sends touches, the wheel and keys to a web page, one after the other. Text typed after a tap waits until the page has
// handled the tap, so it reaches the right field even if the page is busy.
#pragma once
#include <deque>
#include <variant>

#include "platform/UIKit/WebPages/PageFields.h"
#include "platform/UIKit/WebPages/PageLists.h"
#include "platform/UIKit/WebPages/PageLoads.h"

class PageInput : public WebPagePart {
  OBJECT(PageInput, WebPagePart)
  void init() override {}
  void init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner, const Ref<PageFields>& fields,
            const Ref<PageLists>& lists);
  void setLoads(const Ref<PageLoads>& loads) { loads_ = loads; }

  using TouchPhase = BrowserWindow::TouchPhase;
  using Fingers = BrowserWindow::Fingers;
  // `fingers` are those that are still on the view. `time` may start at any moment, but must be in seconds.
  void handleTouches(TouchPhase phase, const Fingers& fingers, double time);
  void scrollByWheel(CGPoint position, CGPoint distance);
  void cancelInput();  // discards input that the page hasn't received, and cancels its touches

  void pressKey(const KeyInput& key);
  void setComposedText(const String& text, NSRange selection);
  void commitComposedText();
  bool isComposing() const;
  void removeFocus();
  // Returns the number of the field that is typed in. It stays the same while text is being composed, even if the page
  // reports only then which field a tap has reached.
  int64_t fieldNumber() const { return isComposing() ? fieldBeforeComposing_ : fields_->currentNumber(); }

  void endPause();
  OPERATION("endPause", endPause)

  void pageDidChange() override { cancelInput(); }
  void pageDidEnd(const Ref<NSError>&) override { discardInput(); }
  void frameDidStopLoading(bool isMainFrame) override;

 private:
  struct Touch {
    TouchPhase phase;
    Fingers fingers;
    double time;  // in seconds since 1970
  };
  struct WheelTurn {
    CGPoint position, distance;
  };
  struct Text {
    String text;
    std::optional<NSRange> selection = {};  // set if the text is being composed
  };
  using Action = std::function<void()>;
  using Input = std::variant<Touch, WheelTurn, Text, Action>;

  // The queue.
  void enqueue(Input input);
  template <class T>
  T* lastInput();
  void sendWaitingInput();
  void discardInput();
  template <class Function>
  auto pauseUntilResponse(Function then);
  auto pauseUntilResponse();

  void sendToPage(const Touch& touch);
  void sendToPage(const WheelTurn& turn);
  void sendToPage(const Text& text);
  void sendToPage(const Action& action) { action(); }

  void pasteText();
  void insertText(const String& text);
  void pauseUntilKeysAreHandled();

  std::deque<Input> queue_;  // input that the page hasn't received yet
  uint64_t pause_ = 0;       // the number of the current pause, or 0. No input is sent meanwhile
  uint64_t pauseCount_ = 0;

  double touchClockStart_ = 0;                    // the time in seconds since 1970 at which the touches' clock was 0
  size_t fingersOnView_ = 0, fingersOnPage_ = 0;  // the page may not have received the latest touches yet
  bool isZoomMeasured_ = false;                   // for the next touch
  double zoom_ = 1;

  Ref<PageFields> fields_;
  Ref<PageLists> lists_;
  Ref<PageLoads> loads_;
  String composedText_ = "";
  int64_t fieldBeforeComposing_ = 0;       // the number of the field that had the focus when composing began
  std::optional<int64_t> composingField_;  // the number of the field that shows the composed text, once it is known
};
