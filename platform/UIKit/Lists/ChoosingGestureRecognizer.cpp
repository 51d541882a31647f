#include "platform/UIKit/Lists/ChoosingGestureRecognizer.h"

IMPLEMENT(ChoosingGestureRecognizer)

bool ChoosingGestureRecognizer::gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) {
  auto list = this->list();
  return list && !list->isTooFastToTouch() && (touch->view() == list || list->cellTouchedIn(touch->view()));
}

// An item lights up once the finger rests: before, it may be on its way to scroll.
void ChoosingGestureRecognizer::touchesBegan() {
  constexpr double rest = 0.1;
  if (numberOfTouches() > 1) return fail();
  cell_ = list()->cellTouchedIn(touchesDown()[0]->view());
  list()->scrollingRecognizer() ? wait(rest) : timeIsUp();
}
void ChoosingGestureRecognizer::timeIsUp() {
  if (auto cell = cell_.get()) list()->highlight(cell);
}
void ChoosingGestureRecognizer::touchesMoved() {
  auto cell = cell_.get();
  bool hasLeft = cell && !CGRectContainsPoint(cell->bounds(), locationInView(cell));
  if (!hasLeft && touchesDown()[0]->mayBeTap()) return;
  reset();  // its light goes out at once
  fail();
}
void ChoosingGestureRecognizer::touchesEnded() {
  if (auto list = this->list()) list->choose(cell_.get());
  fail();
}
void ChoosingGestureRecognizer::reset() {
  cell_ = nullptr;
  if (auto list = this->list()) list->highlight(nullptr);
}
