// Registers work on this thread for as long as it runs, so that functions that it calls can find it. A copy that leads
// back to its original is found like this:
//
//   struct Copying { const NSObject* original; Object copy; };
//   auto isOfOriginal = [&](auto& outer) { return outer.original == original; };
//   if (auto outer = WorkInProgress<Copying>::find(isOfOriginal)) return outer->copy;
//   WorkInProgress<Copying> now{{original, copy}};
#pragma once
#include <utility>

template <class Work>
class WorkInProgress {
 public:
  WorkInProgress(Work work) : work_(std::move(work)), outer_(std::exchange(innermost, this)) {}
  ~WorkInProgress() { innermost = outer_; }
  WorkInProgress(const WorkInProgress&) = delete;
  const Work* operator->() const { return &work_; }

  static const Work* find(auto&& matches) {
    for (auto u = innermost; u; u = u->outer_)
      if (matches(u->work_)) return &u->work_;
    return nullptr;
  }
  // Calls `visit` for all registered work on this thread, starting with the outermost.
  static void each(auto&& visit) { each(innermost, visit); }

 private:
  static void each(WorkInProgress* last, auto& visit) {
    if (!last) return;
    each(last->outer_, visit);
    visit(last->work_);
  }

  static inline thread_local WorkInProgress* innermost = nullptr;
  Work work_;
  WorkInProgress* outer_;
};
