#include "platform/UIKit/Lists/ChoosingGestureRecognizer.h"

#include "platform/UIKit/Gestures/Touches.h"

IMPLEMENT(ChoosingGestureRecognizer)

bool ChoosingGestureRecognizer::gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) {
  auto list = this->listView();
  return list && (touch->view() == list || list->cellForTouchedView(touch->view()));
}

// In a list that can scroll, the touched item is highlighted only after the finger has rested briefly, because it may
// be about to scroll. If two fingers touch the list within 0.3 seconds, nothing is selected. A finger that has rested
// there for longer, such as the thumb that holds the device, doesn't prevent another one from selecting an item.
void ChoosingGestureRecognizer::touchesBegan() {
  constexpr double highlightDelay = 0.1, simultaneous = 0.3;
  if (numberOfTouches() > 1 && eventTime() - touchTime_ < simultaneous) return cancelSelection();
  reset();
  touchTime_ = eventTime();
  touch_ = touchesDown().back();
  cell_ = listView()->cellForTouchedView(touch_->view());
  listView()->scrollingRecognizer() ? startTimer(highlightDelay) : timerFired();
}
void ChoosingGestureRecognizer::timerFired() {
  if (auto cell = cell_.get()) listView()->setHighlightedCell(cell);
}
void ChoosingGestureRecognizer::touchesMoved() {
  if (farthestMovement() > Touches::dragThreshold) cancelSelection();
}
void ChoosingGestureRecognizer::cancelSelection() {
  reset();  // removes the highlight immediately
  fail();
}
void ChoosingGestureRecognizer::touchesEnded() {
  if (touch_->isDown()) return;  // another finger was lifted
  if (auto list = this->listView()) list->selectTappedCell(cell_.get());
  fail();
}
void ChoosingGestureRecognizer::reset() {
  touch_ = nullptr;
  cell_ = nullptr;
  if (auto list = this->listView()) list->setHighlightedCell(nullptr);
}
