#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/NSArray.h"

namespace {
class BlockGestureDelegate : public NSObject, public UIGestureRecognizerDelegate {
  OBJECT(BlockGestureDelegate, NSObject)
  bool gestureRecognizerShouldBegin(Recognizer recognizer) override {
    auto asked = shouldBegin;  // it may set another one
    return !asked || asked(recognizer);
  }
  bool gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(Recognizer, Recognizer other) override {
    return allowed && allowed->indexOfObjectIdenticalTo(other) != NSNotFound;
  }
  QWGestureShouldBeginBlock shouldBegin;
  Array allowed;
};
IMPLEMENT(BlockGestureDelegate)
constexpr Attached<Ref<BlockGestureDelegate>> answering{"blockGestureDelegate"};
}  // namespace

// The recognizer's own one, which answers for it from now on.
static BlockGestureDelegate& answeringFor(const Ref<UIGestureRecognizer>& recognizer) {
  if (!answering(*recognizer)) answering.set(*recognizer, make<BlockGestureDelegate>());
  auto own = answering(*recognizer);
  auto present = Object(recognizer->delegate());
  if (present && present != own) assertionFailure("We need to be our own delegate to manage this property");
  recognizer->setDelegate(own);
  return *own;
}
void setShouldBeginBlock(const Ref<UIGestureRecognizer>& recognizer, const QWGestureShouldBeginBlock& block) {
  answeringFor(recognizer).shouldBegin = block;
}
void setAllowedSimultaneousRecognizers(const Ref<UIGestureRecognizer>& recognizer, const Array& others) {
  answeringFor(recognizer).allowed = others;
}
QWGestureShouldBeginBlock shouldBeginBlock(const UIGestureRecognizer& recognizer) {
  auto own = answering(recognizer);
  return own ? own->shouldBegin : nullptr;
}
Array allowedSimultaneousRecognizers(const UIGestureRecognizer& recognizer) {
  auto own = answering(recognizer);
  return own ? own->allowed : Array();
}

void cancelGesture(UIGestureRecognizer& recognizer) {
  recognizer.setEnabled(false);
  recognizer.setEnabled(true);
}

static void execute(UIGestureRecognizer& receiver, const Ref<UIGestureRecognizer>& recognizer) {
  if (auto block = gestureBlock(receiver)) block(recognizer);
}
[[maybe_unused]] static const bool extended = UIGestureRecognizer::theClass().extend(
    {operation<execute>("executeGesture:"), operation<cancelGesture>("cancel"), property<gestureBlock>()});
