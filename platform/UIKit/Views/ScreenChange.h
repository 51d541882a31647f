// One screen taking another's place. It ends once: when the movement has arrived, or when the next one begins.
#pragma once
#include <functional>
#include <memory>
#include <vector>

class ScreenChange {
 public:
  using Step = std::function<void()>;
  // Screens are told that they come and go while a change begins or ends. Another one that they ask for waits until
  // then.
  void runInTurn(const Step& change);
  void animate(bool animated, const Step& movement, const Step& end);
  void runTransition(const std::function<void(const Step& arrived)>& transition,
                     const Step& end);  // it tells when it arrives
  void finish();                        // ends what is under way now
  bool isUnderWay() const { return end_ && *end_; }

  static constexpr double duration = 0.35;

 private:
  struct StepQueue {
    void run(const Step& step);
    std::vector<Step> waiting;
    bool areTaken = false;
  };
  std::shared_ptr<StepQueue> queue_ = std::make_shared<StepQueue>();
  std::shared_ptr<Step> end_;
};
