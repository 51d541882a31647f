#include <gtest/gtest.h>

#include "app/Classes/Framework/QVDSignal.h"
#include "tests/Log.h"

namespace {

class Listener : public NSObject {
  OBJECT(Listener, NSObject)
  void init() override {}
  void init(std::string* told, const char* name) { told_ = told, name_ = name; }
  void hear(const Ref<NSNumber>& page) { *told_ += name_ + std::to_string(page->intValue()) + " "; }
  void pair(const Object&, const Object&) {}
  OPERATION("hear:", hear)
  OPERATION("pair:with:", pair)

 private:
  std::string* told_ = nullptr;
  std::string name_;
};
IMPLEMENT(Listener)

TEST(Signals, CallAllReceiversInTheirOrder) {
  std::string told;
  auto signal = QVDSignal::signalWithTypes<const Ref<NSNumber>&>();
  auto a = make<Listener>(&told, "a"), b = make<Listener>(&told, "b");
  {
    auto gone = make<Listener>(&told, "gone");
    signal->addSlotSelector(gone, "hear:");
  }
  signal->addSlotSelector(a, "hear:");
  signal->addSlotArrayObject(QVDSlot::slotWithSelP(b, "hear:", 9));
  signal->addSlotSelector(a, "hear:");
  signal->send(arrayOf(1));
  signal->setDisable(true);
  signal->send(arrayOf(2));
  signal->setDisable(false);
  EXPECT_EQ(std::exchange(told, ""), "a1 b1 a1 ");

  EXPECT_TRUE(signal->removeSlotSelector(a, "hear:"));
  signal->send(arrayOf(3));
  EXPECT_EQ(told, "b3 a3 ");
  EXPECT_TRUE(signal->removeSlotSelector(a, "hear:"));
  EXPECT_FALSE(signal->removeSlotSelector(a, "hear:"));
}

TEST(Signals, RefuseReceiversThatTakeSomethingElse) {
  Log log;
  auto signal = QVDSignal::signalWithTypes<const Ref<NSNumber>&>();
  std::string told;
  auto listener = make<Listener>(&told, "");
  EXPECT_FALSE(signal->addSlotSelector(listener, "pair:with:"));
  EXPECT_TRUE(log.has("invalid signature when trying to insert slot!"));
  EXPECT_FALSE(signal->addSlotArrayObject(listener));
  EXPECT_TRUE(log.has("not a slot"));
  EXPECT_TRUE(make<QVDSignal>()->addSlotSelector(listener, "pair:with:")) << "one without types takes any";
}

}  // namespace
