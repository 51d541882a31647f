// The events of the desktop's windows, which the main run loop serves once the program has opened itself to them.
#pragma once
#include <cstdint>
#include <functional>

namespace DesktopEvents {

bool arriveHere();  // on the calling thread
void serve();
// Serves the next ones, for which it sleeps so many nanoseconds at most.
void await(int64_t nanoseconds, const std::function<void()>& beforeSleep);
void wake();  // from any thread, while the main one awaits events

}  // namespace DesktopEvents
