// Keeps an object alive until the end of the block. An object that calls its delegate or observers needs this, because
// they may release its last owner:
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
