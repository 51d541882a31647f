#include "platform/UIKit/WebPages/PageInput.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Values/Letters.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"

IMPLEMENT(PageInput)

// ---- fingers and the wheel

// The browser counts places in the page's own points. Pictures tell too late how large these are: two fingers would
// spread a page more and more.
void PageInput::measure(std::function<void(PageInput&)> then) {
  window_->ask("Page.getLayoutMetrics", dictionaryOf({}), toldTo(this, [then](auto& input, auto& told) {
                 auto shown = told ? as<NSDictionary>(told["cssVisualViewport"]) : nullptr;
                 auto zoom = shown ? as<NSNumber>(shown["scale"]) : nullptr;
                 if (zoom && zoom->doubleValue() > 0) input.zoom_ = zoom->doubleValue();
                 then(input);
               }));
}

void PageInput::touch(const std::string& kind, const Fingers& fingers) {
  if (!window_->hasPage()) return;
  bool moves = kind != "touchStart" && !fingers.empty();  // others may have left
  Touch touch{moves ? "touchMove" : kind, fingers};
  bool goesOn = moves && !touches_.empty() && touches_.back().kind == touch.kind &&
                touches_.back().fingers.size() == fingers.size();  // what two have spread stays when one leaves
  goesOn ? void(touches_.back() = touch) : touches_.push_back(touch);
  feel();
}
// One after the other. Two fingers that move wait until the page has followed them, since it has another size then, and
// until the browser has seen that; one that drags it leaves it as large as it is.
void PageInput::feel() {
  if (isFeeling_ || touches_.empty()) return;
  isFeeling_ = true;
  auto& next = touches_.front();
  bool drags = next.kind == "touchMove" && next.fingers.size() == 1 && felt_ == 1;
  drags ? feelNext() : measure([](auto& input) { input.feelNext(); });
}
void PageInput::feelNext() {
  if (touches_.empty()) return;  // its window has closed
  auto [kind, fingers] = touches_.front();
  touches_.pop_front();
  felt_ = fingers.size();
  std::vector<Object> points;
  for (auto& [finger, at] : fingers)
    points.push_back(dictionaryOf({{"id", box(finger)}, {"x", box(at.x / zoom_)}, {"y", box(at.y / zoom_)}}));
  auto followed = [](auto& input, auto&) {
    constexpr double twoFrames = 1 / 30.0;
    performSelectorWithObjectAfterDelayInModes(&input, "feelOn", nullptr, twoFrames, arrayOf(NSRunLoopCommonModes));
  };
  bool mayZoom = kind == "touchMove" && fingers.size() > 1;
  window_->send("Input.dispatchTouchEvent",
                dictionaryOf({{"type", kind}, {"touchPoints", make<NSArray>(std::move(points))}}),
                mayZoom ? toldTo(this, followed) : nullptr);
  if (!mayZoom) feelOn();
}
void PageInput::feelOn() {
  isFeeling_ = false;
  feel();
}
void PageInput::turnWheel(CGPoint place, CGPoint way) {
  measure([=](auto& input) {
    input.window_->send("Input.dispatchMouseEvent", dictionaryOf({{"type", "mouseWheel"},
                                                                  {"x", box(place.x / input.zoom_)},
                                                                  {"y", box(place.y / input.zoom_)},
                                                                  {"deltaX", box(-way.x)},
                                                                  {"deltaY", box(-way.y)}}));
  });
}
void PageInput::pageGoes(const Ref<NSError>&) {
  touches_.clear();  // it answers none
  isFeeling_ = false;
}

// ---- keys

namespace {

struct BrowserKey {
  const char* name;
  int code;  // as Windows numbers them, which all browsers do
  const char* text = "";
};

}  // namespace

static BrowserKey keyOf(KeyInput::Key key) {
  using Key = KeyInput::Key;
  switch (key) {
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
    case Key::Escape: return {"Escape", 27};
    case Key::Text: break;
  }
  return {"", 0};
}

void PageInput::press(const KeyInput& key) {
  auto known = keyOf(key.key);
  std::string name = known.name, text = known.text;
  int code = known.code;
  if (key.key != KeyInput::Key::Text || key.command) keepComposed();
  if (key.key == KeyInput::Key::Text) {
    constexpr size_t most = 4;  // units that a key can type
    char letter = key.text.size() == 1 ? key.text[0] : 0;
    if (key.command && exchangeWithPasteboard(letter)) return;
    if (isComposing() || String(key.text)->length() > most) return insert(key.text);
    name = key.text;
    code = letter == ' ' || isalnum(uint8_t(letter)) ? capitalLetter(letter) : 0;
    if (!key.command) text = key.text;
  }
  constexpr int control = 2, shift = 8;
  int modifiers = (key.command ? control : 0) | (key.shift ? shift : 0);
  if (key.key == KeyInput::Key::Return) modifiers = 0;  // a link would open in a window that nobody sees
  for (bool isDown : {true, false})
    window_->send("Input.dispatchKeyEvent", dictionaryOf({{"type", isDown ? "keyDown" : "keyUp"},
                                                          {"key", name},
                                                          {"windowsVirtualKeyCode", box(code)},
                                                          {"modifiers", box(modifiers)},
                                                          {"text", isDown ? text : ""}}));
}
// The browser's own is one that nobody else sees. True where nothing is left to do.
bool PageInput::exchangeWithPasteboard(char letter) {
  auto pasteboard = UIPasteboard::generalPasteboard();
  if (letter == 'c' || letter == 'x') {
    awaitKeys();
    auto selected = window_->evaluate("document.activeElement?.type == 'password' ? '' : getSelection().toString()");
    if (selected->length()) pasteboard->setString(selected);
  }
  if (letter != 'v') return false;
  if (auto text = pasteboard->string()) insert(text);
  return true;
}
void PageInput::insert(const String& text) {
  if (!isComposing()) awaitKeys();
  composed_ = "";
  window_->send("Input.insertText", dictionaryOf({{"text", text}}));
}
// Shows at the caret, until something else is inserted there or the page goes on elsewhere.
void PageInput::compose(const String& text, NSRange selection) {
  if (!isComposing() && !text->length()) return;
  if (!isComposing()) awaitKeys();
  composed_ = text;
  composedIn_ = fields_->currentNumber();
  window_->send("Input.imeSetComposition", dictionaryOf({{"text", text},
                                                         {"selectionStart", box(int64_t(selection.location))},
                                                         {"selectionEnd", box(int64_t(selection.end()))}}));
}
void PageInput::keepComposed() {
  if (isComposing()) insert(String(composed_));
}
// The browser answers a key once the page has had it, and all before it.
void PageInput::awaitKeys() {
  constexpr double patience = 0.5;
  window_->ask("Input.dispatchKeyEvent",
               dictionaryOf({{"type", "keyUp"}, {"key", "Control"}, {"windowsVirtualKeyCode", box(17)}}), patience);
}
void PageInput::endTyping() {
  window_->send("Runtime.evaluate", dictionaryOf({{"expression", "document.activeElement?.blur()"}}));
}
