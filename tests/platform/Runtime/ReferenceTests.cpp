#include <gtest/gtest.h>

#include "tests/Log.h"
#include "tests/platform/Runtime/Movie.h"

namespace {

class Listener {  // an interface, as for delegates
 public:
  virtual int heard() = 0;

 protected:
  ~Listener() = default;
};
class Radio : public NSObject, public Listener {
  OBJECT(Radio, NSObject)
  int heard() override { return 7; }
};
IMPLEMENT(Radio)

class Screen : public NSObject {  // releases itself while one of its operations is running
  OBJECT(Screen, NSObject)
  Screen() { defersDestruction_ = true; }
  void close(Ref<Screen>& owner) {
    owner = nullptr;
    open = false;
  }
  bool open = true;
  bool* gone = nullptr;

 protected:
  ~Screen() override { *gone = true; }
};
IMPLEMENT(Screen)

TEST(References, AWeakOneReadsEmptyAndTheDyingObjectIsStillWhole) {
  auto movie = make<Movie>();
  movie->setTitle("Alba");
  Weak<Movie> weak = movie;
  std::string atTheEnd;
  auto farewell = whenDestroyed(*movie, [&](NSObject& o) {
    Object kept(&o);  // retaining a dying object has no effect
    atTheEnd = o.valueForKey("title")->description()->utf8() + (weak ? " reachable" : " gone") +
               (weak.pointsTo(&o) ? ", still known" : "") + (Weak<NSObject>(&o).get() ? "" : ", never again");
  });
  auto calledOff = whenDestroyed(*movie, [&](NSObject&) { atTheEnd = "called off"; });
  calledOff = nullptr;
  movie = nullptr;
  EXPECT_EQ(atTheEnd, "Alba gone, still known, never again");
  EXPECT_FALSE(weak);
}

TEST(References, AnInterfaceIsOwnedAndHeldWeakly) {
  Ref<Listener> owner = make<Radio>();
  Weak<Listener> weak = owner;
  EXPECT_EQ(weak.get()->heard(), 7);
  EXPECT_EQ(as<Listener>(Object(owner)), owner);
  EXPECT_FALSE(as<Listener>(Object(make<Movie>())));
  owner = nullptr;
  EXPECT_FALSE(weak);

  class Neighbour : public Listener {
    int heard() override { return 0; }
  } neighbour;
  Log log;
  weak = &neighbour;
  EXPECT_TRUE(log.has("Neighbour doesn't derive from NSObject"));
}

TEST(References, AScreenThatClosesItselfEndsWithTheTurn) {
  bool gone = false;
  {
    Turn turn;
    auto screen = make<Screen>();
    screen->gone = &gone;
    screen->close(screen);
    EXPECT_FALSE(gone);
  }
  EXPECT_TRUE(gone);
}

}  // namespace
