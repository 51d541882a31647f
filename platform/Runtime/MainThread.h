// Views and screens end on the main thread, wherever their last owner lets go of them. The runtime does not know that
// thread: whoever runs it says here how to get there.
#pragma once

class NSObject;

struct MainThread {
  bool (*isCurrent)();
  void (*releaseLater)(NSObject* object);  // owns it until that thread has a turn
};
inline const MainThread* mainThread = nullptr;
