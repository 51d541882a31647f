// Work that leads to more of its kind: filling a record that leads to the next one, and so on. The stack has an end, so
// what would lie too deep inside waits, and is done when the outermost work is:
//
//   inTurn<Record>([=] { fill(record); });  // which may call this again
#pragma once
#include <deque>
#include <functional>

template <class Kind, class Work>
void inTurn(Work work) {
  constexpr int deepest = 100;
  static thread_local int levels = 0;
  static thread_local std::deque<std::function<void()>> waiting;
  if (levels == deepest) return void(waiting.emplace_back(std::move(work)));

  struct Level {
    Level() { ++levels; }
    ~Level() {
      if (--levels == 0) waiting.clear();  // some are left when the work was broken off
    }
  } level;
  work();
  while (levels == 1 && !waiting.empty()) {
    auto next = std::move(waiting.front());
    waiting.pop_front();
    next();
  }
}
