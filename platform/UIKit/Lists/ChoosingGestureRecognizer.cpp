#include "platform/UIKit/Lists/ChoosingGestureRecognizer.h"

IMPLEMENT(ChoosingGestureRecognizer)

bool ChoosingGestureRecognizer::gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) {
  auto list = this->list();
  return list && !list->isTooFastToTouch() && (touch->view() == list || list->cellForTouchedView(touch->view()));
}

// An item lights up once the finger rests: before, it may be on its way to scroll. Fingers that come down together
// choose nothing, but beside one that rests, such as the thumb that holds the device, another one does.
void ChoosingGestureRecognizer::touchesBegan() {
  constexpr double rest = 0.1, together = 0.3;
  if (numberOfTouches() > 1 && eventTime() - touchTime_ < together) return cancelSelection();
  reset();
  touchTime_ = eventTime();
  touch_ = touchesDown().back();
  cell_ = list()->cellForTouchedView(touch_->view());
  list()->scrollingRecognizer() ? startTimer(rest) : timerFired();
}
void ChoosingGestureRecognizer::timerFired() {
  if (auto cell = cell_.get()) list()->setHighlightedCell(cell);
}
void ChoosingGestureRecognizer::touchesMoved() {
  if (!mayBeTap()) cancelSelection();
}
void ChoosingGestureRecognizer::cancelSelection() {
  reset();  // the item's light goes out at once
  fail();
}
void ChoosingGestureRecognizer::touchesEnded() {
  if (touch_->isDown()) return;  // another one has rested beside it
  if (auto list = this->list()) list->selectTappedCell(cell_.get());
  fail();
}
void ChoosingGestureRecognizer::reset() {
  touch_ = nullptr;
  cell_ = nullptr;
  if (auto list = this->list()) list->setHighlightedCell(nullptr);
}
