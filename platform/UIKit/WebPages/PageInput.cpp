#include "platform/UIKit/WebPages/PageInput.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Values/ASCIILetters.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"

IMPLEMENT(PageInput)

void PageInput::init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner, const Ref<PageFields>& fields,
                     const Ref<PageLists>& lists) {
  WebPagePart::init(window, owner);
  fields_ = fields;
  lists_ = lists;
}

// ---- the queue

void PageInput::enqueue(Next next) {
  if (!window_->hasPage()) return;
  coming_.push_back(std::move(next));
  sendNextInput();
}
// Returns an answer handler. No more input is sent until it has been called. It does nothing if the page has gone
// meanwhile.
template <class Then>
auto PageInput::whenAnswered(Then then) {
  return [weak = Weak<PageInput>(this), number = awaited_ = ++count_, then](auto&&... told) {
    auto input = weak.get();
    if (!input || input->awaited_ != number) return;
    input->awaited_ = 0;
    then(told...);
    input->sendNextInput();
  };
}
static constexpr auto nothing = [](auto&...) {};

void PageInput::sendNextInput() {
  while (!awaited_ && !coming_.empty()) {
    auto touch = std::get_if<Touch>(&coming_.front());
    // Dragging with one finger doesn't change the zoom, so it needn't be measured again.
    bool drags = touch && touch->kind == "touchMove" && touch->fingers.size() == 1 && felt_ == 1;
    if (touch && !drags && !std::exchange(isMeasured_, true)) {
      measure(whenAnswered([this](auto zoom) { zoom_ = zoom.value_or(zoom_); }));
      continue;
    }
    if (std::holds_alternative<Text>(coming_.front()) && window_->makesWay()) return;
    isMeasured_ = false;
    auto next = std::move(coming_.front());
    coming_.pop_front();
    std::visit([this](auto& each) { tell(each); }, next);
  }
}
void PageInput::tell(const Text& text) { window_->send(text.command, text.values, whenAnswered(nothing)); }
// Text isn't sent to a page that is being replaced: the browser would wait for its answer, and the next page would get
// no input. If the load ends and the page stays, it gets the text then.
void PageInput::hears(const std::string& event, const Dictionary& values) {
  if (event == "Page.frameRequestedNavigation" && window_->is(textIn(values, "frameId")))
    hasSentForm_ = textIn(values, "reason") == "formSubmissionPost";
  if (event == "Page.frameStoppedLoading") sendNextInput();
}

// Discards input that the page hasn't received, since it wasn't meant for the next page. Fingers that are still down
// touch the next page when they move.
void PageInput::discardInput() {
  coming_.clear();
  awaited_ = 0;
  isMeasured_ = false;
  composed_ = "";
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "feelOn", nullptr);
}
static Dictionary touching(const std::string& kind, Array points, double time) {
  return dictionaryOf({{"type", kind}, {"touchPoints", points}, {"timestamp", box(time)}});
}
void PageInput::letGo() {
  discardInput();
  if (std::exchange(felt_, 0)) window_->send("Input.dispatchTouchEvent", touching("touchCancel", arrayOf(), now()));
}

// ---- touches and the wheel

void PageInput::enqueue(Touch touch) {
  auto last = coming_.empty() ? nullptr : std::get_if<Touch>(&coming_.back());
  bool isQuick = touch.kind == "mouseWheel" || (touch.kind == "touchMove" && touch.fingers.size() > 1);
  bool goesOn = last && isQuick && last->kind == touch.kind && last->fingers.size() == touch.fingers.size();
  if (!goesOn) return enqueue(Next(std::move(touch)));
  touch.way = {last->way.x + touch.way.x, last->way.y + touch.way.y};
  *last = touch;
}
// The browser computes the speed of a flick from these times, so they must be right even if the event is sent late.
void PageInput::touch(const std::string& kind, const Fingers& fingers, double time) {
  bool moves = kind != "touchStart" && !fingers.empty();  // some fingers are still down
  window_->setUsed();
  if (!std::exchange(touching_, fingers.size())) clock_ = now() - time;
  enqueue(Touch{moves ? "touchMove" : kind, fingers, clock_ + time});
}
void PageInput::turnWheel(CGPoint place, CGPoint way) { enqueue(Touch{"mouseWheel", {{0, place}}, 0, way}); }

// After a move of two fingers, the queue waits until the page has changed its zoom and the browser has drawn it. After
// a tap, it waits until the page has handled the tap.
void PageInput::tell(const Touch& touch) {
  if (touch.kind == "mouseWheel") {
    auto at = touch.fingers.front().second;
    return window_->send("Input.dispatchMouseEvent", dictionaryOf({{"type", touch.kind},
                                                                   {"x", box(at.x / zoom_)},
                                                                   {"y", box(at.y / zoom_)},
                                                                   {"deltaX", box(-touch.way.x)},
                                                                   {"deltaY", box(-touch.way.y)}}));
  }
  felt_ = touch.fingers.size();
  std::vector<Object> points;
  for (auto& [finger, at] : touch.fingers)
    points.push_back(dictionaryOf({{"id", box(finger)}, {"x", box(at.x / zoom_)}, {"y", box(at.y / zoom_)}}));
  // A second tap would send a form again before its first response arrives, and the viewer might pay twice. A cancelled
  // touch still scrolls the page.
  bool isEnd = touch.kind == "touchEnd";
  auto kind = isEnd && isSendingForm() ? "touchCancel" : touch.kind;
  Browser::Answer answer;
  if (isEnd) answer = whenAnswered(nothing);
  if (touch.kind == "touchMove" && felt_ > 1)
    answer = whenAnswered([this](auto&) {
      constexpr double twoFrames = 1 / 30.0;
      awaited_ = ++count_;
      performSelectorWithObjectAfterDelayInModes(this, "feelOn", nullptr, twoFrames, arrayOf(NSRunLoopCommonModes));
    });
  window_->send("Input.dispatchTouchEvent", touching(kind, make<NSArray>(std::move(points)), touch.time),
                std::move(answer));
}
void PageInput::feelOn() {
  awaited_ = 0;
  sendNextInput();
}

// ---- keys

namespace {

struct BrowserKey {
  std::string name;
  int code;  // the key codes of Windows, which all browsers use
  std::string text = "";
};

}  // namespace

static BrowserKey keyOf(const KeyInput& key) {
  using Key = KeyInput::Key;
  switch (key.key) {
    case Key::Return: return {"Enter", 13, "\r"};
    case Key::Tab: return {"Tab", 9};
    case Key::Backspace: return {"Backspace", 8};
    case Key::Delete: return {"Delete", 46};
    case Key::Left: return {"ArrowLeft", 37};
    case Key::Up: return {"ArrowUp", 38};
    case Key::Right: return {"ArrowRight", 39};
    case Key::Down: return {"ArrowDown", 40};
    case Key::Home: return {"Home", 36};
    case Key::End: return {"End", 35};
    case Key::PageUp: return {"PageUp", 33};
    case Key::PageDown: return {"PageDown", 34};
    case Key::Escape: return {"Escape", 27};
    case Key::Text: break;
  }
  char letter = key.text.size() == 1 ? key.text[0] : 0;
  int code = letter == ' ' || isalnum(uint8_t(letter)) ? uppercaseAscii(letter) : 0;
  return {key.text, code, key.command ? "" : key.text};
}
void PageInput::pressNow(const KeyInput& key) {
  if (lists_->press(key)) return;
  constexpr int control = 2, shift = 8;
  int modifiers = (key.command ? control : 0) | (key.shift ? shift : 0);
  if (key.key == KeyInput::Key::Return)
    modifiers = 0;  // with Control or Shift, a link would open in an invisible window
  auto [name, code, text] = keyOf(key);
  for (bool isDown : {true, false})
    window_->send("Input.dispatchKeyEvent", dictionaryOf({{"type", isDown ? "keyDown" : "keyUp"},
                                                          {"key", name},
                                                          {"windowsVirtualKeyCode", box(code)},
                                                          {"modifiers", box(modifiers)},
                                                          {"text", isDown ? text : ""}}));
}

void PageInput::press(const KeyInput& key) {
  if (key.key == KeyInput::Key::Return && isSendingForm()) return;
  window_->setUsed();
  constexpr size_t most = 4;  // length of the longest text that a single key types
  bool isText = key.key == KeyInput::Key::Text, isShortcut = isText && key.command;
  if (!isText || isShortcut) keepComposed();
  if (isShortcut && key.text == "v") return paste();
  if (isText && (isComposing() || String(key.text)->length() > most)) return insert(key.text);
  enqueue([=, this] { pressNow(key); });
}

// ---- inserted text

PageInput::Text PageInput::insertion(const String& text) {
  return {"Input.insertText", dictionaryOf({{"text", text}})};
}
void PageInput::paste() {
  auto text = UIPasteboard::generalPasteboard()->string();
  if (!text) return;
  awaitKeys();
  enqueue([=, this] {
    fields_->paste(text, whenAnswered([=, this](bool isLeft) {
                     if (isLeft) coming_.push_front(insertion(text));
                   }));
  });
}
void PageInput::insert(const String& text) {
  if (!isComposing()) awaitKeys();
  composed_ = "";
  enqueue(insertion(text));
}
// Shows `text` at the caret as being composed, until other text replaces it or the focus moves to another field.
void PageInput::compose(const String& text, NSRange selection) {
  bool begins = !isComposing();
  if (begins && !text->length()) return;
  if (begins) {
    composedFor_ = fields_->currentNumber();
    composedIn_.reset();
    awaitKeys();
    enqueue([this] { composedIn_ = fields_->currentNumber(); });
  }
  composed_ = text;
  enqueue(Text{"Input.imeSetComposition", dictionaryOf({{"text", text},
                                                        {"selectionStart", box(int64_t(selection.location))},
                                                        {"selectionEnd", box(int64_t(selection.end()))}})});
}
bool PageInput::isComposing() const {
  return composed_->length() && composedIn_.value_or(fields_->currentNumber()) == fields_->currentNumber();
}
void PageInput::keepComposed() {
  if (isComposing()) insert(String(composed_));
}
// Text would overtake keys that were sent before. The page answers this key only after it has handled all earlier ones.
void PageInput::awaitKeys() {
  enqueue([this] {
    window_->send("Input.dispatchKeyEvent",
                  dictionaryOf({{"type", "keyUp"}, {"key", "Control"}, {"windowsVirtualKeyCode", box(17)}}),
                  whenAnswered(nothing));
  });
  // The answer to this script arrives after the events that those keys have caused, such as a change of the field.
  enqueue([this] { window_->ask("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), whenAnswered(nothing)); });
}
void PageInput::endTyping() {
  enqueue([this] {
    window_->send("Runtime.evaluate", dictionaryOf({{"expression", "document.activeElement?.blur()"}}));
  });
}
