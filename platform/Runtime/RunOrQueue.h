// Runs work that may lead to more work of the same kind, such as filling a record that refers to the next one. Work
// that is nested too deeply is queued until the outermost work has ended, otherwise the stack would overflow:
//
//   runOrQueue<Record>([=] { fill(record); });  // which may call runOrQueue again
#pragma once
#include <deque>
#include <functional>

template <class Kind, class Work>
void runOrQueue(Work work) {
  constexpr int maxLevels = 100;
  static thread_local int levels = 0;
  static thread_local std::deque<std::function<void()>> queue;
  if (levels == maxLevels) return void(queue.emplace_back(std::move(work)));

  struct Level {
    Level() { ++levels; }
    ~Level() {
      if (--levels == 0) queue.clear();  // not empty if an exception has ended the work
    }
  } level;
  work();
  while (levels == 1 && !queue.empty()) {
    auto next = std::move(queue.front());
    queue.pop_front();
    next();
  }
}
