// Gives the runtime access to the main thread, where views and screens must be destroyed, whichever thread releases
// them last. `mainThread` is set by the code that runs this thread.
#pragma once

class NSObject;

struct MainThread {
  bool (*isCurrent)();
  void (*releaseLater)(NSObject* object);  // owns the object until the main thread can release it
};
inline const MainThread* mainThread = nullptr;
