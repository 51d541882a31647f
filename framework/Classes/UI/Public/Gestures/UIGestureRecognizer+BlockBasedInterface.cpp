/*
 * Lets blocks take the place of a gesture recognizer's delegate and target. Both setters store
 * their value in one delegate object that is attached to the recognizer, while the getters only
 * look it up and never create it. The action runs the block that is attached at the time of the
 * gesture, through methods that are added to the recognizer class during static initialization.
 */
#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/NSArray.h"

namespace {
class BlockGestureDelegate : public NSObject, public UIGestureRecognizerDelegate {
  OBJECT(BlockGestureDelegate, NSObject)
  bool gestureRecognizerShouldBegin(Recognizer recognizer) override {
    auto block = shouldBegin;  // a copy, because the block may be replaced while it runs
    // A recognizer that only has a list of simultaneous recognizers gets here without a block, and
    // may begin.
    return !block || block(recognizer);
  }
  bool gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(Recognizer, Recognizer other) override {
    return simultaneousRecognizers && simultaneousRecognizers->indexOfObjectIdenticalTo(other) != NSNotFound;
  }
  QWGestureShouldBeginBlock shouldBegin;
  Array simultaneousRecognizers;
};
IMPLEMENT(BlockGestureDelegate)
constexpr Attached<Ref<BlockGestureDelegate>> blockDelegate{"blockGestureDelegate"};
}  // namespace

// Returns the delegate that runs a recognizer's blocks, and sets it as the recognizer's delegate.
static BlockGestureDelegate& blockDelegateOf(const Ref<UIGestureRecognizer>& recognizer) {
  // Created once per recognizer, so that the block and the list end up in the same object.
  if (!blockDelegate(*recognizer)) blockDelegate.set(*recognizer, make<BlockGestureDelegate>());
  auto existingDelegate = blockDelegate(*recognizer);
  // This check must precede setDelegate, after which another delegate could no longer be noticed.
  auto currentDelegate = Object(recognizer->delegate());
  if (currentDelegate && currentDelegate != existingDelegate)
    assertionFailure("We need to be our own delegate to manage this property");
  recognizer->setDelegate(existingDelegate);
  return *existingDelegate;
}
void setShouldBeginBlock(const Ref<UIGestureRecognizer>& recognizer, const QWGestureShouldBeginBlock& block) {
  blockDelegateOf(recognizer).shouldBegin = block;
}
void setAllowedSimultaneousRecognizers(const Ref<UIGestureRecognizer>& recognizer, const Array& others) {
  blockDelegateOf(recognizer).simultaneousRecognizers = others;
}
QWGestureShouldBeginBlock shouldBeginBlock(const UIGestureRecognizer& recognizer) {
  auto existingDelegate = blockDelegate(recognizer);
  return existingDelegate ? existingDelegate->shouldBegin : nullptr;
}
Array allowedSimultaneousRecognizers(const UIGestureRecognizer& recognizer) {
  auto existingDelegate = blockDelegate(recognizer);
  return existingDelegate ? existingDelegate->simultaneousRecognizers : Array();
}

void cancelGesture(UIGestureRecognizer& recognizer) {
  // Disabling a recognizer makes UIKit cancel its current gesture, and enabling it again lets it
  // recognize the next one.
  recognizer.setEnabled(false);
  recognizer.setEnabled(true);
}

static void runGestureBlock(UIGestureRecognizer& receiver, const Ref<UIGestureRecognizer>& recognizer) {
  if (auto block = gestureBlock(receiver)) block(recognizer);
}
// "executeGesture:" must match the action name that gestureRecognizerWithBlock registers.
[[maybe_unused]] static const bool extended = UIGestureRecognizer::theClass().extend(
    {operation<runGestureBlock>("executeGesture:"), operation<cancelGesture>("cancel"), property<gestureBlock>()});
