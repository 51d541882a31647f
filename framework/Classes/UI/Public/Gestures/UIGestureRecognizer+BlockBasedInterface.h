// Creates gesture recognizers that run a block.
//
//   view->addGestureRecognizer(gestureRecognizerWithBlock<UITapGestureRecognizer>([=](auto& tap) { ... }));
#pragma once
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

using QWGestureBlock = std::function<void(const Ref<UIGestureRecognizer>& recognizer)>;
using QWGestureShouldBeginBlock = std::function<bool(const Ref<UIGestureRecognizer>& recognizer)>;

inline constexpr Attached<QWGestureBlock> gestureBlock{"block"};

// The two setters replace the recognizer's delegate, so it can't have another one.
void setShouldBeginBlock(const Ref<UIGestureRecognizer>& recognizer, const QWGestureShouldBeginBlock& block);
void setAllowedSimultaneousRecognizers(const Ref<UIGestureRecognizer>& recognizer, const Array& others);
QWGestureShouldBeginBlock shouldBeginBlock(const UIGestureRecognizer& recognizer);
Array allowedSimultaneousRecognizers(const UIGestureRecognizer& recognizer);

void cancelGesture(UIGestureRecognizer& recognizer);  // cancels the gesture in progress

template <std::derived_from<UIGestureRecognizer> T>
Ref<T> gestureRecognizerWithBlock(const QWGestureBlock& block, const QWGestureShouldBeginBlock& shouldBegin = nullptr) {
  auto recognizer = make<T>();
  recognizer->addTargetAction(recognizer, "executeGesture:");
  gestureBlock.set(*recognizer, block);
  if (shouldBegin) setShouldBeginBlock(recognizer, shouldBegin);
  return recognizer;
}
