// One of the user's settings: read on any thread, replaced by the device profile and by tests.
#pragma once
#include <mutex>

#include "platform/Runtime/Reference.h"

template <class T>
class Setting {
 public:
  using First = Ref<T> (*)();  // makes the value that holds until one is set
  explicit Setting(First first) : first_(first) {}

  Ref<T> get() {
    std::lock_guard guard(lock_);
    if (!value_) value_ = first_();
    return value_;
  }
  void set(Ref<T> value) {  // with nothing, the first value is made anew
    std::lock_guard guard(lock_);
    std::swap(value_, value);
  }

 private:
  std::mutex lock_;
  Ref<T> value_;
  First first_;
};
