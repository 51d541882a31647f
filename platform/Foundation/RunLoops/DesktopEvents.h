// The events of the desktop's windows, which the main run loop serves once the program has opened itself to them.
#pragma once
#include <cstdint>
#include <functional>

namespace DesktopEvents {

bool isEventThread();  // on the calling thread
void processPending();
// Serves the next ones, for which it sleeps so many nanoseconds at most.
void waitAndProcess(int64_t nanoseconds, const std::function<void()>& beforeSleep);
void wakeEventThread();  // from any thread, while the main one awaits events

}  // namespace DesktopEvents
