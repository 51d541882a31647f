#include "platform/UIKit/WebPages/PageInput.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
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

void PageInput::enqueue(Input input) {
  if (!window_->hasPage()) return;
  queue_.push_back(std::move(input));
  sendWaitingInput();
}
template <class T>
T* PageInput::lastInput() {
  return queue_.empty() ? nullptr : std::get_if<T>(&queue_.back());
}
// Pauses the queue until the returned function is called, which calls `then` and sends the input that waits. The
// function does nothing if the page has gone meanwhile.
template <class Function>
auto PageInput::pauseUntilResponse(Function then) {
  pause_ = ++pauseCount_;
  return ifAlive(this, [pause = pause_, then](auto& input, auto&&... arguments) {
    if (input.pause_ != pause) return;
    input.pause_ = 0;
    then(arguments...);
    input.sendWaitingInput();
  });
}
auto PageInput::pauseUntilResponse() {
  return pauseUntilResponse([] {});
}

void PageInput::sendWaitingInput() {
  while (!pause_ && !queue_.empty()) {
    auto& next = queue_.front();
    auto touch = std::get_if<Touch>(&next);
    // Dragging with one finger doesn't change the zoom, so it needn't be measured again.
    bool isDrag = touch && touch->phase == TouchPhase::Move && touch->fingers.size() == 1 && fingersOnPage_ == 1;
    bool needsZoom = (touch && !isDrag) || std::holds_alternative<WheelTurn>(next);
    if (needsZoom && !std::exchange(isZoomMeasured_, true)) {
      window_->measureZoom(pauseUntilResponse([this](std::optional<double> zoom) { zoom_ = zoom.value_or(zoom_); }));
      continue;
    }
    // Text isn't sent to a page that is being replaced: the browser would wait for its answer, and the next page would
    // get no input. If the load ends and the page stays, it gets the text then.
    if (std::holds_alternative<Text>(next) && window_->isReplacingPage()) return;
    isZoomMeasured_ = false;
    auto input = std::move(next);
    queue_.pop_front();
    std::visit([this](auto& each) { sendToPage(each); }, input);
  }
}
void PageInput::endPause() {
  pause_ = 0;
  sendWaitingInput();
}
void PageInput::frameDidStopLoading(bool) { sendWaitingInput(); }

// Discards input that the page hasn't received, since it wasn't meant for the next page. Fingers that are still down
// touch the next page when they move.
void PageInput::discardInput() {
  queue_.clear();
  pause_ = 0;
  isZoomMeasured_ = false;
  composedText_ = "";
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "endPause", nullptr);
}
void PageInput::cancelInput() {
  discardInput();
  if (std::exchange(fingersOnPage_, 0)) window_->sendTouches(TouchPhase::Cancel, {}, now());
}

// ---- touches and the wheel

// The browser computes the speed of a flick from these times, so they must be right even if the event is sent late.
void PageInput::handleTouches(TouchPhase phase, const Fingers& fingers, double time) {
  window_->setUsed();
  if (!std::exchange(fingersOnView_, fingers.size())) touchClockStart_ = now() - time;
  if (phase != TouchPhase::Start && !fingers.empty()) phase = TouchPhase::Move;  // some fingers are still down
  Touch touch{phase, fingers, touchClockStart_ + time};
  auto last = lastInput<Touch>();
  bool replacesLast = last && phase == TouchPhase::Move && last->phase == phase && fingers.size() > 1 &&
                      last->fingers.size() == fingers.size();
  replacesLast ? void(*last = std::move(touch)) : enqueue(std::move(touch));
}
// After a move of two fingers, the queue waits for the browser's response, and then for the duration of two frames,
// since the page may change its zoom. After a tap, it waits until the page has handled the tap.
void PageInput::sendToPage(const Touch& touch) {
  // An impatient viewer who taps "Pay" again must not pay twice, so the page gets no new touches until the response.
  if (!fingersOnPage_ && loads_->isSendingForm()) return;
  fingersOnPage_ = touch.fingers.size();
  auto fingers = touch.fingers;
  for (auto& [finger, position] : fingers) position = {position.x / zoom_, position.y / zoom_};
  if (touch.phase == TouchPhase::End) {
    window_->sendTouches(touch.phase, fingers, touch.time, pauseUntilResponse());
  } else if (touch.phase == TouchPhase::Move && fingers.size() > 1) {
    window_->sendTouches(touch.phase, fingers, touch.time, pauseUntilResponse([this] {
                           constexpr double twoFrames = 1 / 30.0;
                           pause_ = ++pauseCount_;
                           performSelectorWithObjectAfterDelayInModes(this, "endPause", nullptr, twoFrames,
                                                                      arrayOf(NSRunLoopCommonModes));
                         }));
  } else {
    window_->sendTouches(touch.phase, fingers, touch.time);
  }
}

void PageInput::scrollByWheel(CGPoint position, CGPoint distance) {
  auto last = lastInput<WheelTurn>();
  if (!last) return enqueue(WheelTurn{position, distance});
  *last = {position, {last->distance.x + distance.x, last->distance.y + distance.y}};
}
void PageInput::sendToPage(const WheelTurn& turn) {
  window_->scrollByWheel({turn.position.x / zoom_, turn.position.y / zoom_}, turn.distance);
}

// ---- keys and text

void PageInput::pressKey(const KeyInput& key) {
  window_->setUsed();
  constexpr size_t maxLength = 4;  // of the text that a single key types; longer texts come from an input method
  bool isText = key.key == KeyInput::Key::Text, isShortcut = isText && key.command;
  if (!isText || isShortcut) commitComposedText();
  if (isShortcut && key.text == "v") return pasteText();
  if (isText && (isComposing() || String(key.text)->length() > maxLength)) return insertText(key.text);
  enqueue([=, this] {
    if (!loads_->isSendingForm() && !lists_->handleKey(key)) window_->pressKey(key);
  });
}
void PageInput::sendToPage(const Text& text) {
  text.selection ? window_->setComposedText(text.text, *text.selection, pauseUntilResponse())
                 : window_->insertText(text.text, pauseUntilResponse());
}
void PageInput::pasteText() {
  auto text = UIPasteboard::generalPasteboard()->string();
  if (!text) return;
  pauseUntilKeysAreHandled();
  enqueue([=, this] {
    fields_->paste(text, pauseUntilResponse([=, this](bool mustInsert) {
                     if (mustInsert) queue_.push_front(Text{text});
                   }));
  });
}
void PageInput::insertText(const String& text) {
  if (!isComposing()) pauseUntilKeysAreHandled();
  composedText_ = "";
  enqueue(Text{text});
}
// Shows `text` at the caret as being composed, until other text replaces it or the focus moves to another field.
void PageInput::setComposedText(const String& text, NSRange selection) {
  bool isStart = !isComposing();
  if (isStart && !text->length()) return;
  if (isStart) {
    fieldBeforeComposing_ = fields_->currentNumber();
    composingField_.reset();
    pauseUntilKeysAreHandled();
    enqueue([this] { composingField_ = fields_->currentNumber(); });
  }
  composedText_ = text;
  enqueue(Text{text, selection});
}
bool PageInput::isComposing() const {
  auto currentField = fields_->currentNumber();
  return composedText_->length() && composingField_.value_or(currentField) == currentField;
}
void PageInput::commitComposedText() {
  if (isComposing()) insertText(String(composedText_));
}
// Pauses the queue until the page has handled all earlier keys, since inserted text would overtake them, and until it
// has reported the events that they have caused, such as a change of the field.
void PageInput::pauseUntilKeysAreHandled() {
  enqueue([this] { window_->waitForKeys(pauseUntilResponse()); });
  enqueue([this] { window_->waitForPage(pauseUntilResponse(), BrowserWindow::IfPageIsBusy::Fail); });
}
void PageInput::removeFocus() {
  enqueue([this] { window_->runScript("document.activeElement?.blur()"); });
}
