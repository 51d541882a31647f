#include "platform/UIKit/WebPages/PageFields.h"

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageFields)

// This script reports the field that has the focus. The browser draws a light yellow background behind text that is
// being composed, so light letters get a dark edge.
static constexpr char reporter[] = "reportField", script[] = R"js(
  let field = null;
  {
    let focused = null, latestReport = '{}';
    const report = () => {
      const editable = focused?.matches?.(':read-write') ? focused : null;
      const values = JSON.stringify(editable ? {type: editable.type ?? '', mode: editable.inputMode ?? ''} : {});
      if (field == editable && latestReport == values) return;
      field = editable;
      reportField(latestReport = values);
    };
    // Some fields become editable, or turn into password fields, only when they get the focus.
    const changes = new MutationObserver(report);
    const setFocused = element => {
      focused = element;
      changes.disconnect();
      const attributeFilter = ['readonly', 'disabled', 'type', 'inputmode', 'contenteditable'];
      if (element) changes.observe(element, {attributeFilter});
      report();
    };
    const handleFocus = event => {
      setFocused(event.composedPath()[0]);
      // The document isn't notified when the focus moves between two fields of the same component.
      for (let root = focused.getRootNode(); root.host; root = root.host.getRootNode())
        root.addEventListener('focusin', handleFocus, true);
    };
    addEventListener('focusin', handleFocus, true);
    addEventListener('focusout', event => event.relatedTarget || setFocused(null), true);
    addEventListener('pagehide', () => setFocused(null));

    let edge = null;
    addEventListener('compositionstart', event => {
      const element = event.composedPath()[0];
      const [red, green, blue] = getComputedStyle(element).color.match(/[\d.]+/g);
      if (red * 0.3 + green * 0.6 + blue * 0.1 < 128) return;
      const textShadow = '0 0 2px #000, '.repeat(5) + '0 0 1px #000';
      edge = element.animate({textShadow: [textShadow, textShadow]}, {duration: Infinity});
    }, true);
    addEventListener('compositionend', () => edge?.cancel(), true);
  }
  function paste(text) {
    const clipboardData = new DataTransfer;
    clipboardData.setData('text/plain', text);
    return field.dispatchEvent(
        new ClipboardEvent('paste', {clipboardData, bubbles: true, cancelable: true, composed: true}));
  })js";

void PageFields::windowWillOpen() { window_->addReportingScript(reporter, script); }

static KeyboardTraits traitsOf(const std::string& type, const std::string& mode) {
  static constexpr std::pair<std::string_view, UIKeyboardType> keyboards[] = {
      {"email", UIKeyboardTypeEmailAddress}, {"url", UIKeyboardTypeURL},
      {"tel", UIKeyboardTypePhonePad},       {"numeric", UIKeyboardTypeNumberPad},
      {"decimal", UIKeyboardTypeDecimalPad}, {"number", UIKeyboardTypeDecimalPad}};
  KeyboardTraits traits;
  for (auto& [name, keyboard] : keyboards)
    if (name == (mode.empty() ? type : mode)) traits.keyboardType = keyboard;
  traits.secureTextEntry = type == "password";
  return traits;
}
void PageFields::scriptDidReport(const ScriptReport& report) {
  if (report.function != reporter) return;
  if (!report.values["type"]) return clearCurrentField();
  document_ = report.document;
  setCurrentField(report.values);
}
void PageFields::setCurrentField(const Dictionary& field) {
  current_.emplace(Field{++fieldCount_, traitsOf(textIn(field, "type"), textIn(field, "mode")), {}});
  element_ = "";
  window_->releaseElements("field");
  window_->findElement(document_, "field",
                       ifAlive(this, [number = fieldCount_](auto& fields, const std::string& element) {
                         if (fields.currentNumber() != number) return;
                         fields.element_ = element;
                         fields.updateFieldFrame();
                       }));
  if (auto owner = owner_.get()) owner->pageFieldDidChange();
}
void PageFields::updateFieldFrame() {
  if (element_.empty()) return;
  window_->locateElement(element_, ifAlive(this, [element = element_](auto& fields, CGRect frame) {
                           if (fields.element_ != element) return;
                           if (std::exchange(fields.current_->frame, frame) == frame) return;
                           if (auto owner = fields.owner_.get()) owner->pageFieldDidChange();
                         }));
}
void PageFields::clearCurrentField() {
  if (!current_) return;
  current_.reset();
  element_ = "";
  if (auto owner = owner_.get()) owner->pageFieldDidChange();
}

void PageFields::paste(const String& text, std::function<void(bool mustInsert)> completion) {
  if (!current_) return completion(true);
  window_->evaluateIn(document_, "paste(" + NSJSONSerialization::quoted(text->utf8()) + ")",
                      [completion](auto& result) { completion(result->utf8() != "false"); });
}
