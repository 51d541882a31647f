// Keeps the desktop's screen on, and the computer awake, while somebody watches and touches nothing.
#pragma once
#include <functional>
#include <vector>

class DesktopLight {
 public:
  void setKeptOn(bool on);  // told again and again: the desktop may take its time to be there

 private:
  bool isKeptOn_ = false;
  std::vector<std::function<void()>> endRequests_;  // of what the desktop's services were asked for
};
