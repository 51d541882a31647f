// Whoever tells others about itself may lose its last owner meanwhile. This holds it until the end of the block:
//
//   KeepAlive alive(this);
//   if (auto listener = delegate()) listener->soundDidEnd(this);
//   setPlaying(false);
#pragma once
#include "platform/Runtime/NSObject.h"

class [[nodiscard]] KeepAlive {
 public:
  explicit KeepAlive(Object object) : object_(std::move(object)) {}
  KeepAlive(const KeepAlive&) = delete;

 private:
  Object object_;
};
