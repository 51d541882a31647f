#include "platform/UIKit/Lists/ChoosingGestureRecognizer.h"

IMPLEMENT(ChoosingGestureRecognizer)

bool ChoosingGestureRecognizer::gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) {
  auto list = this->list();
  return list && !list->isTooFastToTouch() && (touch->view() == list || list->cellTouchedIn(touch->view()));
}

// An item lights up once the finger rests: before, it may be on its way to scroll. Fingers that come down together
// choose nothing, but beside one that rests, such as the thumb that holds the device, another one does.
void ChoosingGestureRecognizer::touchesBegan() {
  constexpr double rest = 0.1, together = 0.3;
  if (numberOfTouches() > 1 && now() - time_ < together) return giveUp();
  reset();
  time_ = now();
  finger_ = touchesDown().back();
  cell_ = list()->cellTouchedIn(finger_->view());
  list()->scrollingRecognizer() ? wait(rest) : timeIsUp();
}
void ChoosingGestureRecognizer::timeIsUp() {
  if (auto cell = cell_.get()) list()->highlight(cell);
}
void ChoosingGestureRecognizer::touchesMoved() {
  if (!mayBeTap()) giveUp();
}
void ChoosingGestureRecognizer::giveUp() {
  reset();  // the item's light goes out at once
  fail();
}
void ChoosingGestureRecognizer::touchesEnded() {
  if (finger_->isDown()) return;  // another one has rested beside it
  if (auto list = this->list()) list->choose(cell_.get());
  fail();
}
void ChoosingGestureRecognizer::reset() {
  finger_ = nullptr;
  cell_ = nullptr;
  if (auto list = this->list()) list->highlight(nullptr);
}
