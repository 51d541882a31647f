#include "platform/UIKit/WebPages/PageFields.h"

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageFields)

// This script reports the field that has the focus. The browser draws a light yellow background behind text that is
// being composed, so light letters get a dark edge.
static constexpr char reporter[] = "reportField", watcher[] = R"js(
  let field = null;
  {
    let entered = null, latest = '{}';
    const follow = () => {
      const to = entered?.matches?.(':read-write') ? entered : null;
      const told = JSON.stringify(to ? {type: to.type ?? '', mode: to.inputMode ?? ''} : {});
      if (field == to && latest == told) return;
      field = to;
      reportField(latest = told);
    };
    // Some open, or become secret, only once they have the focus.
    const changes = new MutationObserver(follow);
    const enter = element => {
      entered = element;
      changes.disconnect();
      const attributeFilter = ['readonly', 'disabled', 'type', 'inputmode', 'contenteditable'];
      if (element) changes.observe(element, {attributeFilter});
      follow();
    };
    const focus = event => {
      enter(event.composedPath()[0]);
      // Steps from one field of a component to the next are heard only there.
      for (let root = entered.getRootNode(); root.host; root = root.host.getRootNode())
        root.addEventListener('focusin', focus, true);
    };
    addEventListener('focusin', focus, true);
    addEventListener('focusout', event => event.relatedTarget || enter(null), true);
    addEventListener('pagehide', () => enter(null));

    let edge = null;
    addEventListener('compositionstart', event => {
      const letters = event.composedPath()[0];
      const [red, green, blue] = getComputedStyle(letters).color.match(/[\d.]+/g);
      if (red * 0.3 + green * 0.6 + blue * 0.1 < 128) return;
      const textShadow = '0 0 2px #000, '.repeat(5) + '0 0 1px #000';
      edge = letters.animate({textShadow: [textShadow, textShadow]}, {duration: Infinity});
    }, true);
    addEventListener('compositionend', () => edge?.cancel(), true);
  }
  function paste(text) {
    const clipboardData = new DataTransfer;
    clipboardData.setData('text/plain', text);
    return field.dispatchEvent(
        new ClipboardEvent('paste', {clipboardData, bubbles: true, cancelable: true, composed: true}));
  })js";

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
  if (event == "Page.screencastFrame")
    return updateFieldPlace();  // the field may have moved whenever the page looks different
  auto told = reportIn(event, values, reporter);
  if (!told) return;
  told["type"] ? setCurrentField(told, values["executionContextId"]) : clearCurrentField();
}
void PageFields::setCurrentField(const Dictionary& field, const Object& document) {
  current_.emplace(Field{++count_, traitsOf(textIn(field, "type"), textIn(field, "mode")), {}});
  element_ = nullptr;
  document_ = document;
  window_->send("Runtime.releaseObjectGroup", dictionaryOf({{"objectGroup", reporter}}));
  askDocument("field", toldTo(this, [number = count_](auto& fields, auto& found) {
                if (fields.currentNumber() != number || !found) return;
                fields.element_ = as<NSDictionary>(found["result"])["objectId"];
                fields.updateFieldPlace();
              }));
  if (auto owner = owner_.get()) owner->pageIsTypedIn();
}
void PageFields::askDocument(const std::string& script, Browser::Answer answer) {
  window_->ask("Runtime.evaluate",
               dictionaryOf({{"expression", script}, {"contextId", document_}, {"objectGroup", reporter}}), answer);
}

void PageFields::paste(const String& text, std::function<void(bool isLeft)> then) {
  if (!current_) return then(true);
  askDocument("paste(" + NSJSONSerialization::quoted(text->utf8()) + ")", [then](auto& answer) {
    auto result = answer ? as<NSDictionary>(answer["result"]) : nullptr;
    auto goesOn = result ? as<NSNumber>(result["value"]) : nullptr;
    then(!goesOn || goesOn->boolValue());
  });
}

void PageFields::updateFieldPlace() {
  if (!element_) return;
  locate(element_, [this, element = element_](CGRect place) {
    if (element_ != element || std::exchange(current_->place, place) == place) return;
    if (auto owner = owner_.get()) owner->pageIsTypedIn();
  });
}
void PageFields::clearCurrentField() {
  if (!current_) return;
  current_.reset();
  element_ = nullptr;
  if (auto owner = owner_.get()) owner->pageIsTypedIn();
}
