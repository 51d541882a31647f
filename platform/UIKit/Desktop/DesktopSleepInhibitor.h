// Prevents the desktop from turning off the screen or suspending the computer, for example while a film plays.
#pragma once
#include <functional>
#include <vector>

class DesktopSleepInhibitor {
 public:
  // Has no effect until the connection to the desktop's services is established, so it should be called repeatedly.
  void setActive(bool on);

 private:
  bool isActive_ = false;
  std::vector<std::function<void()>> endRequests_;  // each ends the request to one service
};
