// One screen taking another's place. It ends once: when the movement has arrived, or when the next one begins.
#pragma once
#include <functional>
#include <memory>

class ScreenChange {
 public:
  using Step = std::function<void()>;
  void run(bool animated, const Step& movement, const Step& end);
  void finish();  // ends what is under way now
  bool isUnderWay() const { return end_ && *end_; }

  static constexpr double duration = 0.35;

 private:
  std::shared_ptr<Step> end_;
};
