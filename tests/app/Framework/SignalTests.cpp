#include <gtest/gtest.h>

#include "app/Classes/Framework/QVDSignal.h"
#include "tests/Log.h"

namespace {

class Listener : public NSObject {
  OBJECT(Listener, NSObject)
  void init() override {}
  void init(std::string* calls, const char* name) { calls_ = calls, name_ = name; }
  void receive(const Ref<NSNumber>& page) { *calls_ += name_ + std::to_string(page->intValue()) + " "; }
  void pair(const Object&, const Object&) {}
  OPERATION("receive:", receive)
  OPERATION("pair:with:", pair)

 private:
  std::string* calls_ = nullptr;
  std::string name_;
};
IMPLEMENT(Listener)

TEST(Signals, CallAllReceiversInOrder) {
  std::string calls;
  auto signal = QVDSignal::signalWithTypes<const Ref<NSNumber>&>();
  auto a = make<Listener>(&calls, "a"), b = make<Listener>(&calls, "b");
  {
    auto released = make<Listener>(&calls, "gone");
    signal->addSlotSelector(released, "receive:");
  }
  signal->addSlotSelector(a, "receive:");
  signal->addSlotArrayObject(QVDSlot::slotWithSelP(b, "receive:", 9));
  signal->addSlotSelector(a, "receive:");
  signal->send(arrayOf(1));
  signal->setDisable(true);
  signal->send(arrayOf(2));
  signal->setDisable(false);
  EXPECT_EQ(std::exchange(calls, ""), "a1 b1 a1 ");

  EXPECT_TRUE(signal->removeSlotSelector(a, "receive:"));
  signal->send(arrayOf(3));
  EXPECT_EQ(calls, "b3 a3 ");
  EXPECT_TRUE(signal->removeSlotSelector(a, "receive:"));
  EXPECT_FALSE(signal->removeSlotSelector(a, "receive:"));
}

TEST(Signals, RejectReceiversWithOtherParameters) {
  Log log;
  auto signal = QVDSignal::signalWithTypes<const Ref<NSNumber>&>();
  std::string calls;
  auto listener = make<Listener>(&calls, "");
  EXPECT_FALSE(signal->addSlotSelector(listener, "pair:with:"));
  EXPECT_TRUE(log.has("invalid signature when trying to insert slot!"));
  EXPECT_FALSE(signal->addSlotArrayObject(listener));
  EXPECT_TRUE(log.has("not a slot"));
  EXPECT_TRUE(make<QVDSignal>()->addSlotSelector(listener, "pair:with:"))
      << "a signal without types accepts any receiver";
}

}  // namespace
