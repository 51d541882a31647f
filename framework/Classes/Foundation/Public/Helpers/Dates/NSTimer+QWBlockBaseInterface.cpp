#include "framework/Classes/Foundation/Public/Helpers/Dates/NSTimer+QWBlockBaseInterface.h"

namespace {

class NSTimerBlockPerformer : public NSObject {
  OBJECT(NSTimerBlockPerformer, NSObject)
  void init(NSTimerBlock block) { setBlock(std::move(block)); }
  void execute(const Ref<NSTimer>& timer) {
    if (block_) block_(timer);
  }
  OPERATION("execute:", execute)
  PROPERTY(NSTimerBlock, block, setBlock)
};
IMPLEMENT(NSTimerBlockPerformer)

}  // namespace

Ref<NSTimer> timerWithTimeIntervalRepeatsBlock(NSTimeInterval interval, bool repeats, NSTimerBlock block) {
  auto performer = make<NSTimerBlockPerformer>(std::move(block));
  return NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(interval, performer, "execute:", nullptr, repeats);
}
Ref<NSTimer> scheduledTimerWithTimeIntervalRepeatsBlock(NSTimeInterval interval, bool repeats, NSTimerBlock block) {
  auto timer = timerWithTimeIntervalRepeatsBlock(interval, repeats, std::move(block));
  NSRunLoop::currentRunLoop()->addTimerForMode(timer, NSDefaultRunLoopMode);
  return timer;
}
