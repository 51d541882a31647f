// Processes the events of the desktop's windows as part of the main thread's run loop.
#pragma once
#include <cstdint>
#include <functional>

namespace DesktopEvents {

bool isEventThread();  // false before the application object exists
void processPending();
// Waits for events and processes them, for at most the given time. Calls `beforeSleep` each time before the thread
// sleeps.
void waitAndProcess(int64_t nanoseconds, const std::function<void()>& beforeSleep);
void wakeEventThread();  // ends `waitAndProcess` early; callable from any thread

}  // namespace DesktopEvents
