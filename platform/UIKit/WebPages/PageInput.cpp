#include "platform/UIKit/WebPages/PageInput.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Values/Letters.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"

IMPLEMENT(PageInput)

void PageInput::init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner, const Ref<PageFields>& fields,
                     const Ref<PageLists>& lists) {
  WebPagePart::init(window, owner);
  fields_ = fields;
  lists_ = lists;
}

// ---- one after the other

void PageInput::inTurn(Next next) {
  if (!window_->hasPage()) return;
  coming_.push_back(std::move(next));
  goOn();
}
// For whatever the page is asked: it is told nothing more until it has answered. One that has gone answers no more.
template <class Then>
auto PageInput::awaited(Then then) {
  return [weak = Weak<PageInput>(this), number = awaited_ = ++count_, then](auto&&... told) {
    auto input = weak.get();
    if (!input || input->awaited_ != number) return;
    input->awaited_ = 0;
    then(told...);
    input->goOn();
  };
}
static constexpr auto nothing = [](auto&...) {};

void PageInput::goOn() {
  while (!awaited_ && !coming_.empty()) {
    auto touch = std::get_if<Touch>(&coming_.front());
    // One finger that drags the page leaves it as large as it is.
    bool drags = touch && touch->kind == "touchMove" && touch->fingers.size() == 1 && felt_ == 1;
    if (touch && !drags && !std::exchange(isMeasured_, true)) {
      measure(awaited([this](auto zoom) { zoom_ = zoom.value_or(zoom_); }));
      continue;
    }
    if (std::holds_alternative<Text>(coming_.front()) && window_->makesWay()) return;
    isMeasured_ = false;
    auto next = std::move(coming_.front());
    coming_.pop_front();
    std::visit([this](auto& each) { tell(each); }, next);
  }
}
void PageInput::tell(const Text& text) { window_->send(text.command, text.values, awaited(nothing)); }
// A page that makes way for another gets no texts: the browser would wait for its answer, and the next page feel
// nothing at all. This one may stay after all.
void PageInput::hears(const std::string& event, const Dictionary& values) {
  if (event == "Page.frameRequestedNavigation" && window_->is(textIn(values, "frameId")))
    hasSentForm_ = textIn(values, "reason") == "formSubmissionPost";
  if (event == "Page.frameStoppedLoading") goOn();
}

// What a page hasn't felt goes with it, and is nothing that the next one should feel. Fingers that are still down touch
// that one when they come again.
void PageInput::forget() {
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
  forget();
  if (std::exchange(felt_, 0)) window_->send("Input.dispatchTouchEvent", touching("touchCancel", arrayOf(), now()));
}

// ---- fingers and the wheel

void PageInput::inTurn(Touch touch) {
  auto last = coming_.empty() ? nullptr : std::get_if<Touch>(&coming_.back());
  bool isQuick = touch.kind == "mouseWheel" || (touch.kind == "touchMove" && touch.fingers.size() > 1);
  bool goesOn = last && isQuick && last->kind == touch.kind && last->fingers.size() == touch.fingers.size();
  if (!goesOn) return inTurn(Next(std::move(touch)));
  touch.way = {last->way.x + touch.way.x, last->way.y + touch.way.y};
  *last = touch;
}
// The browser tells by the times how quick a flick was, also when it hears of it late.
void PageInput::touch(const std::string& kind, const Fingers& fingers, double time) {
  bool moves = kind != "touchStart" && !fingers.empty();  // others may have left
  window_->setUsed();
  if (!std::exchange(touching_, fingers.size())) clock_ = now() - time;
  inTurn(Touch{moves ? "touchMove" : kind, fingers, clock_ + time});
}
void PageInput::turnWheel(CGPoint place, CGPoint way) { inTurn(Touch{"mouseWheel", {{0, place}}, 0, way}); }

// Two fingers that move wait until the page has followed them, since it has another size then, and until the browser
// has seen that. Whatever comes after a tap waits until this one has reached something.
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
  if (isEnd) answer = awaited(nothing);
  if (touch.kind == "touchMove" && felt_ > 1)
    answer = awaited([this](auto&) {
      constexpr double twoFrames = 1 / 30.0;
      awaited_ = ++count_;
      performSelectorWithObjectAfterDelayInModes(this, "feelOn", nullptr, twoFrames, arrayOf(NSRunLoopCommonModes));
    });
  window_->send("Input.dispatchTouchEvent", touching(kind, make<NSArray>(std::move(points)), touch.time),
                std::move(answer));
}
void PageInput::feelOn() {
  awaited_ = 0;
  goOn();
}

// ---- keys

namespace {

struct BrowserKey {
  std::string name;
  int code;  // as Windows numbers them, which all browsers do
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
  if (key.key == KeyInput::Key::Return) modifiers = 0;  // a link would open in a window that nobody sees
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
  constexpr size_t most = 4;  // units that a key can type
  bool isText = key.key == KeyInput::Key::Text, isShortcut = isText && key.command;
  if (!isText || isShortcut) keepComposed();
  if (isShortcut && key.text == "v") return paste();
  if (isText && (isComposing() || String(key.text)->length() > most)) return insert(key.text);
  inTurn([=, this] { pressNow(key); });
}

// ---- texts that come as a whole

PageInput::Text PageInput::insertion(const String& text) {
  return {"Input.insertText", dictionaryOf({{"text", text}})};
}
void PageInput::paste() {
  auto text = UIPasteboard::generalPasteboard()->string();
  if (!text) return;
  awaitKeys();
  inTurn([=, this] {
    fields_->paste(text, awaited([=, this](bool isLeft) {
                     if (isLeft) coming_.push_front(insertion(text));
                   }));
  });
}
void PageInput::insert(const String& text) {
  if (!isComposing()) awaitKeys();
  composed_ = "";
  inTurn(insertion(text));
}
// Shows at the caret, until something else is inserted there or the page goes on elsewhere.
void PageInput::compose(const String& text, NSRange selection) {
  bool begins = !isComposing();
  if (begins && !text->length()) return;
  if (begins) {
    composedFor_ = fields_->currentNumber();
    composedIn_.reset();
    awaitKeys();
    inTurn([this] { composedIn_ = fields_->currentNumber(); });
  }
  composed_ = text;
  inTurn(Text{"Input.imeSetComposition", dictionaryOf({{"text", text},
                                                       {"selectionStart", box(int64_t(selection.location))},
                                                       {"selectionEnd", box(int64_t(selection.end()))}})});
}
bool PageInput::isComposing() const {
  return composed_->length() && composedIn_.value_or(fields_->currentNumber()) == fields_->currentNumber();
}
void PageInput::keepComposed() {
  if (isComposing()) insert(String(composed_));
}
// Texts would overtake keys. The page answers one once it has had it, and all before it.
void PageInput::awaitKeys() {
  inTurn([this] {
    window_->send("Input.dispatchKeyEvent",
                  dictionaryOf({{"type", "keyUp"}, {"key", "Control"}, {"windowsVirtualKeyCode", box(17)}}),
                  awaited(nothing));
  });
  // And has told what has come of them, such as another field.
  inTurn([this] { window_->ask("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), awaited(nothing)); });
}
void PageInput::endTyping() {
  inTurn([this] {
    window_->send("Runtime.evaluate", dictionaryOf({{"expression", "document.activeElement?.blur()"}}));
  });
}
