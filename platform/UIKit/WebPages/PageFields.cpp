#include "platform/UIKit/WebPages/PageFields.h"

#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageFields)

// Tells where somebody can type now, and again whenever that may have moved. Places are those on the page's screen,
// also while it is zoomed.
static constexpr char reporter[] = "reportField", watcher[] = R"js((() => {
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
  const tell = begins => reportField(JSON.stringify(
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
void PageFields::windowOpens() { watchPages(reporter, watcher); }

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
void PageFields::hears(const std::string& event, const Dictionary& values) {
  auto told = reportIn(event, values, reporter);
  if (!told) return;
  auto place = as<NSArray>(told["place"]);
  if (!place) return leave();
  auto number = [&](size_t i) {
    auto length = as<NSNumber>(place[i]);  // none where a page makes it endless
    return length ? length->doubleValue() : 0;
  };
  if (!current_ || as<NSNumber>(told["begins"])->boolValue())
    current_.emplace(Field{++count_, traitsOf(textIn(told, "type"), textIn(told, "mode")), {}});
  current_->place = {{number(0), number(1)}, {number(2), number(3)}};
  if (auto owner = owner_.get()) owner->pageIsTypedIn();
}
void PageFields::leave() {
  if (!current_) return;
  current_.reset();
  if (auto owner = owner_.get()) owner->pageIsTypedIn();
}
