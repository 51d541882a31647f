#include <gtest/gtest.h>

#include "tests/Log.h"
#include "tests/platform/Runtime/Movie.h"

namespace {

class Listener {  // an interface, as for delegates
 public:
  virtual int answer() = 0;

 protected:
  ~Listener() = default;
};
class Radio : public NSObject, public Listener {
  OBJECT(Radio, NSObject)
  int answer() override { return 7; }
};
IMPLEMENT(Radio)

class Screen : public NSObject {  // releases itself while one of its operations is running
  OBJECT(Screen, NSObject)
  Screen() { defersDestruction_ = true; }
  void close(Ref<Screen>& owner) {
    owner = nullptr;
    isOpen = false;
  }
  bool isOpen = true;
  bool* wasDestroyed = nullptr;

 protected:
  ~Screen() override { *wasDestroyed = true; }
};
IMPLEMENT(Screen)

TEST(References, WeakOnesAreEmptyWhileTheirObjectIsStillComplete) {
  auto movie = make<Movie>();
  movie->setTitle("Alba");
  Weak<Movie> weak = movie;
  std::string seenByCallback;
  auto callback = whenDestroyed(*movie, [&](NSObject& o) {
    Object retained(&o);  // retaining a dying object has no effect
    seenByCallback = o.valueForKey("title")->description()->utf8() + (weak ? " reachable" : " gone") +
                     (weak.pointsTo(&o) ? ", still known" : "") + (Weak<NSObject>(&o).get() ? "" : ", never again");
  });
  auto cancelledCallback = whenDestroyed(*movie, [&](NSObject&) { seenByCallback = "called off"; });
  cancelledCallback = nullptr;
  movie = nullptr;
  EXPECT_EQ(seenByCallback, "Alba gone, still known, never again");
  EXPECT_FALSE(weak);
}

TEST(References, WorkWithInterfaces) {
  Ref<Listener> owner = make<Radio>();
  Weak<Listener> weak = owner;
  EXPECT_EQ(weak.get()->answer(), 7);
  EXPECT_EQ(as<Listener>(Object(owner)), owner);
  EXPECT_FALSE(as<Listener>(Object(make<Movie>())));
  owner = nullptr;
  EXPECT_FALSE(weak);

  class Neighbour : public Listener {
    int answer() override { return 0; }
  } neighbour;
  Log log;
  weak = &neighbour;
  EXPECT_TRUE(log.has("Neighbour doesn't derive from NSObject"));
}

TEST(References, KeepAnObjectThatReleasesItselfUntilThePassEnds) {
  bool wasDestroyed = false;
  {
    Turn turn;
    auto screen = make<Screen>();
    screen->wasDestroyed = &wasDestroyed;
    screen->close(screen);
    EXPECT_FALSE(wasDestroyed);
  }
  EXPECT_TRUE(wasDestroyed);
}

}  // namespace
