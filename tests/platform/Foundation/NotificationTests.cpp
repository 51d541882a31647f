/*
 * Checks which observers the notification center reaches, also when observers and senders
 * disappear. The fixture registers with `observe` and sends with `post`; a Reader collects the
 * names it receives, and `take` returns and clears them, so each check sees only what came since
 * the last one. The tests share the default center, so a Reader must remove itself when it is
 * destroyed.
 */
#include <gtest/gtest.h>

#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"

namespace {

class Reader : public NSObject {
  OBJECT(Reader, NSObject)
  void receive(const Ref<NSNotification>& n) {
    text += n->name()->utf8() + " ";
    if (onNotification) onNotification();
  }
  OPERATION("receive:", receive)
  void dealloc() override { NSNotificationCenter::defaultCenter()->removeObserver(this); }

  std::string take() { return std::exchange(text, {}); }
  std::string text;
  // Runs in the middle of a delivery, so that a test can change the center at that moment.
  std::function<void()> onNotification;
};
IMPLEMENT(Reader)

struct Notifications : testing::Test {
  void observe(const Ref<Reader>& observer, const String& name, const Object& sender) {
    // A null name or sender matches every name or sender.
    center->addObserverSelectorNameObject(observer, "receive:", name, sender);
  }
  void post(const char* name, const Object& sender) { center->postNotificationNameObject(name, sender); }

  Ref<NSNotificationCenter> center = NSNotificationCenter::defaultCenter();
  Ref<Reader> observer = make<Reader>();
  // Tells a comparison by identity from one by equality, which would deliver the twin's
  // notifications as well.
  Object sender = make<NSMutableArray>(), twin = make<NSMutableArray>();  // equal, but not identical
};

TEST_F(Notifications, AreFilteredByNameAndSender) {
  observe(observer, "saved", sender);
  post("saved", sender);
  post("saved", twin);
  post("saved", nullptr);
  post("loaded", sender);
  EXPECT_EQ(observer->take(), "saved ");
  observe(observer, nullptr, twin);
  observe(observer, "loaded", nullptr);
  // Matches only the second registration, which has no name; the next post matches only the third,
  // which has no sender.
  post("saved", twin);
  post("loaded", nullptr);
  EXPECT_EQ(observer->take(), "saved loaded ");

  // Removes one registration of three. The one for `twin` without a name still delivers "loaded",
  // and only once.
  center->removeObserverNameObject(observer, "loaded", nullptr);
  post("loaded", twin);
  EXPECT_EQ(observer->take(), "loaded ");
  center->removeObserver(observer);
  post("loaded", twin);
  EXPECT_EQ(observer->take(), "");
}

TEST_F(Notifications, AreNotMatchedToADestroyedSender) {
  observe(observer, "saved", sender);
  // The fixture held the only reference, so this destroys the sender.
  sender = nullptr;
  for (int i = 0; i < 100; ++i) post("saved", make<NSMutableArray>());  // may reuse the deleted sender's address
  // The destroyed sender mustn't turn into null in the registration, which would then match this
  // or any sender.
  post("saved", nullptr);
  EXPECT_EQ(observer->take(), "");
}

TEST_F(Notifications, ReachObserversAfterOthersWereDestroyed) {
  observe(observer, "saved", nullptr);
  // Each array is destroyed as soon as it is registered, which leaves a thousand dead entries to
  // pass over.
  for (int i = 0; i < 1000; ++i) center->addObserverSelectorNameObject(make<NSArray>(), "receive:", "saved", nullptr);
  post("saved", nullptr);
  EXPECT_EQ(observer->take(), "saved ");
}

TEST_F(Notifications, MayAddAndRemoveObserversWhileBeingSent) {
  auto second = make<Reader>(), third = make<Reader>();
  observer->onNotification = [&] {
    // Destroys the second Reader, since the copies in the loop's list below are gone by the time
    // of the post. The third stays empty only because observers are called in the order of their
    // registration.
    second = nullptr;
    center->removeObserver(third);
    observe(observer, "late", nullptr);
  };
  for (auto& each : {observer, second, third}) observe(each, "news", nullptr);
  post("news", nullptr);
  EXPECT_EQ(observer->take(), "news ");
  EXPECT_EQ(third->take(), "");
}

TEST_F(Notifications, ReachABlockUntilItsTokenIsReleased) {
  int notifications = 0;
  auto token = center->addObserverForNameObjectUsingBlock("news", nullptr, [&](auto&) { ++notifications; });
  post("news", nullptr);
  post("other", nullptr);
  // The token owns the registration; releasing it is enough to end it.
  token = nullptr;
  post("news", nullptr);
  EXPECT_EQ(notifications, 1);
}

}  // namespace
