#include <gtest/gtest.h>

#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/NSString.h"
#include "tests/Log.h"
#include "tests/platform/Runtime/Movie.h"

namespace {

// A small hierarchy with exchangeable bodies.
class Shape : public NSObject {
  OBJECT(Shape, NSObject)
  virtual std::string touch(int at) {
    return exchangeable<&Shape::touch>(
        *this, [&](int at) { return "shape" + std::to_string(at); }, at);
  }
  OPERATION("touch:", touch)
};
class Knob : public Shape {  // touches reach its own body first
  OBJECT(Knob, Shape)
  std::string touch(int at) override {
    return exchangeable<&Knob::touch>(
        *this, [&](int at) { return "knob+" + Shape::touch(at); }, at);
  }
};
class Dial : public Knob {
  OBJECT(Dial, Knob)
};
class Dot : public Shape {
  OBJECT(Dot, Shape)
};
IMPLEMENT(Shape)
IMPLEMENT(Knob)
IMPLEMENT(Dial)
IMPLEMENT(Dot)

constexpr Open<std::string(Shape&, int)> framedTouch{"framedTouch:"};
std::string framed(Dot& dot, int at) { return "[" + framedTouch(dot, at) + "]"; }

constexpr Open<Object(Class&)> newShared{"newShared"};
constexpr Open<String(NSObject&)> kind{"kind"};
String movieKind(Movie&) { return "movie"; }
String shortMovieKind(ShortMovie& m) { return kind.above<ShortMovie>(m)->stringByAppendingString(", short"); }
constexpr Attached<String, Copy> nickname{"nickname"};
const bool extended = Movie::theClass().extend({kind.by<movieKind>(), property<nickname>()}) &&
                      ShortMovie::theClass().extend({kind.by<shortMovieKind>()});

TEST(Classes, KnowWhatTheyDeclareAndInheritTheRest) {
  auto& shorts = ShortMovie::theClass();
  EXPECT_TRUE(shorts.ownProperties().empty());
  EXPECT_EQ(Movie::theClass().ownProperties()[0]->attributes(), "T@\"NSString\",C,N,V_title");
  EXPECT_EQ(Movie::theClass().property("label")->attributes(), "T@\"NSString\",R,&,N");
  EXPECT_EQ(Movie::theClass().property("sequel")->attributes(), "T@\"Movie\",W,N,V_sequel");
  EXPECT_EQ(Movie::theClass().property("posterSize")->attributes(), "T{CGSize=dd},N,V_posterSize");
  EXPECT_TRUE(shorts.property("title"));
  EXPECT_EQ(Class::named("ShortMovie")->create()->isa().superclass(), &Movie::theClass());
  EXPECT_EQ(Class::named("Nobody"), nullptr);
  EXPECT_TRUE(shorts.isKindOf(NSObject::theClass()));
  EXPECT_FALSE(Movie::theClass().isKindOf(shorts));
}

TEST(Classes, AnswerOperationsByName) {
  EXPECT_EQ(newShared(ShortMovie::theClass())->isa().name(), "ShortMovie");
  auto movie = make<ShortMovie>();
  movie->setTitle("Alba");
  EXPECT_TRUE(equal(send(*movie, "greet:", {"Eva"}), "Alba greets Eva"));
  EXPECT_TRUE(equal(send(*movie, "title"), "Alba"));
  send(*movie, "setTitle:", {"Notte"});
  EXPECT_TRUE(equal(movie->title(), "Notte"));
  EXPECT_FALSE(answers(*movie, "setLabel:"));
  EXPECT_EQ(send(*movie, "nothing"), nullptr);
}

TEST(Classes, AreExtendedFromOutside) {
  auto movie = make<ShortMovie>();
  EXPECT_TRUE(equal(kind(*movie), "movie, short"));
  EXPECT_FALSE(kind.answeredBy(*make<Shape>()));
  EXPECT_THROW(kind(*make<Shape>()), NSException);
  constexpr Open<void(NSObject&, int)> wrong{"kind"};
  EXPECT_THROW(wrong(*movie, 1), NSException);
  movie->setValueForKey("Albina", "nickname");
  EXPECT_TRUE(equal(nickname(*movie), "Albina"));
  EXPECT_FALSE(nickname(*make<Movie>()));
}

class Forgetful : public NSObject {  // the hook below would never be called
  OBJECT(Forgetful, NSObject)
  PROPERTY(int, age, setAge)
  void ageChanged() {}
};
Class& Forgetful::isa() const { return theClass(); }
Class& Forgetful::theClass() {
  static Class& c = Class::declare<Forgetful>("Forgetful");
  return c;
}
TEST(Classes, AHookWithoutItsLineIsReported) {
  Log log;
  Forgetful::theClass();
  EXPECT_TRUE(log.has("ageChanged without an OPERATION line"));
}

TEST(Exchange, EachLevelAndEachHeirAlone) {
  static const bool once =
      exchange<Shape, &Shape::touch>([](Shape&, auto& former, int at) { return "drag(" + former(at) + ")"; }) &&
      exchange<Knob, &Knob::touch>([](Knob&, auto& former, int at) { return "tracked(" + former(at + 1) + ")"; }) &&
      exchange<Dial, &Knob::touch>([](Dial&, auto& former, int at) { return "dial(" + former(at) + ")"; });
  ASSERT_TRUE(once);
  EXPECT_EQ(make<Shape>()->touch(1), "drag(shape1)");
  EXPECT_EQ(make<Knob>()->touch(1), "tracked(knob+drag(shape2))");
  EXPECT_EQ(make<Dial>()->touch(1), "dial(tracked(knob+drag(shape2)))");
}

TEST(Exchange, ByTwoNamesReachesDirectCallsAndLeavesTheSuperclassAlone) {
  Dot::theClass().extend({framedTouch.by<framed>()});
  exchangeOperations(Dot::theClass(), "touch:", "framedTouch:");
  auto dot = make<Dot>();
  auto plain = make<Shape>()->touch(3);
  EXPECT_EQ(dot->touch(3), "[" + plain + "]");
  EXPECT_EQ(framedTouch(*dot, 3), plain);  // from outside, the former body too
  EXPECT_EQ(dot->touch(3), "[" + plain + "]");
}

TEST(Exchange, OperationsKnownByNameOnlyChangePlaces) {
  exchangeOperations(ShortMovie::theClass(), "greet:", "greetLoudly:");
  auto movie = make<ShortMovie>(), other = make<ShortMovie>();
  movie->setTitle("Alba");
  EXPECT_TRUE(equal(send(*movie, "greet:", {"Eva"}), "Alba greets Eva!"));
  auto plain = make<Movie>();
  plain->setTitle("Notte");
  EXPECT_TRUE(equal(send(*plain, "greet:", {"Eva"}), "Notte greets Eva"));
  exchangeOperations(ShortMovie::theClass(), "greet:", "greetLoudly:");
}

}  // namespace
