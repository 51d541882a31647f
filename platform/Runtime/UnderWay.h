// Work that may lead back to itself is noted on its thread for as long as it lasts, and found there:
//
//   struct Copying { const NSObject* original; Object copy; };
//   UnderWay<Copying> now{{original, copy}};
//   if (auto outer = UnderWay<Copying>::find([&](auto& c) { return c.original == original; })) return outer->copy;
#pragma once
#include <utility>

template <class Work>
class UnderWay {
 public:
  UnderWay(Work work) : work_(std::move(work)), outer_(std::exchange(innermost, this)) {}
  ~UnderWay() { innermost = outer_; }
  UnderWay(const UnderWay&) = delete;
  const Work* operator->() const { return &work_; }

  static const Work* find(auto&& isIt) {
    for (auto u = innermost; u; u = u->outer_)
      if (isIt(u->work_)) return &u->work_;
    return nullptr;
  }
  // The outermost first. Whatever a visit itself sets under way has ended when it returns.
  static void each(auto&& visit) { each(innermost, visit); }

 private:
  static void each(UnderWay* last, auto& visit) {
    if (!last) return;
    each(last->outer_, visit);
    visit(last->work_);
  }

  static inline thread_local UnderWay* innermost = nullptr;
  Work work_;
  UnderWay* outer_;
};
