// How a page is typed in.
#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Runtime/Values/Letters.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "platform/UIKit/WebPages/WebPage.h"

// ---- its fields

// Runs in each document and its frames, in a world of its own that their scripts don't see. It tells where somebody can
// type now, and again whenever that may have moved. Places are those on the page's screen, also while it is zoomed.
static constexpr char watcher[] = R"js((() => {
  let field = null;
  const place = () => {
    let {x, y, width, height} = field.getBoundingClientRect();
    let view = window;
    for (; view.frameElement; view = view.parent) {
      const frame = view.frameElement.getBoundingClientRect();
      x += frame.x;
      y += frame.y;
    }
    const {scale, offsetLeft, offsetTop} = view.visualViewport;
    return [(x - offsetLeft) * scale, (y - offsetTop) * scale, width * scale, height * scale];
  };
  const tell = begins => typedIn(JSON.stringify(
      field ? {begins, type: field.type ?? '', mode: field.inputMode ?? '', place: place()} : {}));
  const follow = to => {
    if (!to?.matches?.(':read-write')) to = null;
    if (!field && !to) return;
    field = to;
    tell(true);
  };
  addEventListener('focusin', event => follow(event.composedPath()[0]), true);
  addEventListener('focusout', event => event.relatedTarget || follow(null), true);
  addEventListener('pagehide', () => follow(null));
  for (const event of ['input', 'scroll', 'resize']) addEventListener(event, () => field && tell(false), true);
})())js";

void WebPage::watchFields() {
  constexpr char world[] = "fields";
  send("Runtime.enable", dictionaryOf({}));  // without which later documents don't get the binding
  send("Runtime.addBinding", dictionaryOf({{"name", "typedIn"}, {"executionContextName", world}}));
  send("Page.addScriptToEvaluateOnNewDocument", dictionaryOf({{"source", watcher}, {"worldName", world}}));
}

static KeyboardTraits traitsOf(const std::string& type, const std::string& mode) {
  static constexpr std::pair<std::string_view, UIKeyboardType> kinds[] = {
      {"email", UIKeyboardTypeEmailAddress}, {"url", UIKeyboardTypeURL},
      {"tel", UIKeyboardTypePhonePad},       {"numeric", UIKeyboardTypeNumberPad},
      {"decimal", UIKeyboardTypeDecimalPad}, {"number", UIKeyboardTypeDecimalPad}};
  KeyboardTraits traits;
  for (auto& [name, kind] : kinds)
    if (name == (mode.empty() ? type : mode)) traits.keyboardType = kind;
  traits.secureTextEntry = type == "password";
  return traits;
}
void WebPage::isTypedIn(const Dictionary& values) {
  auto told = as<NSDictionary>(NSJSONSerialization::JSONObjectWithData(make<NSData>(textIn(values, "payload"))));
  auto place = told ? as<NSArray>(told["place"]) : nullptr;
  if (!place) return leavesField();
  auto number = [&](size_t i) {
    auto length = as<NSNumber>(place[i]);  // none where a page makes it endless
    return length ? length->doubleValue() : 0;
  };
  if (!field_ || as<NSNumber>(told["begins"])->boolValue()) {
    field_.emplace(Field{++fields_, traitsOf(textIn(told, "type"), textIn(told, "mode")), {}});
    composed_ = "";
  }
  field_->place = {{number(0), number(1)}, {number(2), number(3)}};
  if (owner_) owner_->pageIsTypedIn();
}
void WebPage::leavesField() {
  if (!field_) return;
  field_.reset();
  composed_ = "";
  if (owner_) owner_->pageIsTypedIn();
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

void WebPage::press(const KeyInput& key) {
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
    send("Input.dispatchKeyEvent", dictionaryOf({{"type", isDown ? "keyDown" : "keyUp"},
                                                 {"key", name},
                                                 {"windowsVirtualKeyCode", box(code)},
                                                 {"modifiers", box(modifiers)},
                                                 {"text", isDown ? text : ""}}));
}
// The browser's own is one that nobody else sees. True where nothing is left to do.
bool WebPage::exchangeWithPasteboard(char letter) {
  auto pasteboard = UIPasteboard::generalPasteboard();
  if (letter == 'c' || letter == 'x') {
    awaitKeys();
    auto selected = evaluate("document.activeElement?.type == 'password' ? '' : getSelection().toString()");
    if (selected->length()) pasteboard->setString(selected);
  }
  if (letter != 'v') return false;
  if (auto text = pasteboard->string()) insert(text);
  return true;
}
void WebPage::insert(const String& text) {
  if (!isComposing()) awaitKeys();
  composed_ = "";
  send("Input.insertText", dictionaryOf({{"text", text}}));
}
// Shows at the caret, until something else is inserted there or the page goes on elsewhere.
void WebPage::compose(const String& text, NSRange selection) {
  if (!isComposing() && !text->length()) return;
  if (!isComposing()) awaitKeys();
  composed_ = text;
  send("Input.imeSetComposition", dictionaryOf({{"text", text},
                                                {"selectionStart", box(int64_t(selection.location))},
                                                {"selectionEnd", box(int64_t(selection.end()))}}));
}
void WebPage::keepComposed() {
  if (isComposing()) insert(String(composed_));
}
// The browser answers a key once the page has had it, and all before it.
void WebPage::awaitKeys() {
  constexpr double patience = 0.5;
  if (!session_.empty())
    browser_->ask("Input.dispatchKeyEvent",
                  dictionaryOf({{"type", "keyUp"}, {"key", "Control"}, {"windowsVirtualKeyCode", box(17)}}), session_,
                  patience);
}
void WebPage::endTyping() {
  send("Runtime.evaluate", dictionaryOf({{"expression", "document.activeElement?.blur()"}}));
}
