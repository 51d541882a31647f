/*
 * Checks the run-time side of classes: finding properties and operations by name, extending a
 * class from outside, reporting mistakes in declarations, and exchanging operations. Shape and the
 * classes derived from it serve the exchanges, while Movie and ShortMovie serve the rest and the
 * exchange by name. Extensions and exchanges change a class for the whole process, so a later test
 * can see what an earlier one did. For this reason several are made in a static constant, which
 * keeps them from being made twice when a test is repeated, and some expected strings are computed
 * instead of written out.
 */
#include <gtest/gtest.h>

#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/Values/NSString.h"
#include "tests/Log.h"
#include "tests/platform/Runtime/Movie.h"

namespace {

// A small class hierarchy whose operations can be exchanged.
class Shape : public NSObject {
  OBJECT(Shape, NSObject)
  virtual std::string touch(int at);
  OPERATION("touch:", touch)
};
class Knob : public Shape {
  OBJECT(Knob, Shape)
  std::string touch(int at) override;
};
class Dial : public Knob {
  OBJECT(Dial, Knob)
};
class Dot : public Shape {
  OBJECT(Dot, Shape)
};
class Arc : public Shape {
  OBJECT(Arc, Shape)
};

}  // namespace
// These lines stand outside the unnamed namespace, which is closed before them and opened again
// after them, and ahead of the functions that use the same pointers with exchangeable.
EXCHANGEABLE(&Shape::touch)
EXCHANGEABLE(&Knob::touch)
namespace {

// The lambda holds the original body. exchangeable runs it directly or hands it as original to the
// functions exchanged for the class of this object.
std::string Shape::touch(int at) {
  return exchangeable<&Shape::touch>(
      *this, [&](int at) { return "shape" + std::to_string(at); }, at);
}
std::string Knob::touch(int at) {
  // The qualified call to Shape::touch isn't virtual, but it passes through the exchange point of
  // Shape, so exchanges made there show up inside the result of a Knob.
  return exchangeable<&Knob::touch>(
      *this, [&](int at) { return "knob+" + Shape::touch(at); }, at);
}
IMPLEMENT(Shape)
IMPLEMENT(Knob)
IMPLEMENT(Dial)
IMPLEMENT(Dot)
IMPLEMENT(Arc)

constexpr Open<std::string(Shape&, int)> framedTouch{"framedTouch:"};
// Once the two operations are exchanged, this call runs the original touch. Without the exchange
// it would call itself without end.
std::string framed(Dot& dot, int at) { return "[" + framedTouch(dot, at) + "]"; }

constexpr Open<Object(Class&)> newShared{"newShared"};
constexpr Open<String(NSObject&)> kind{"kind"};
String movieKind(Movie&) { return "movie"; }
// callSuper starts above ShortMovie and so finds the function of Movie, which gives "movie,
// short".
String shortMovieKind(ShortMovie& m) { return kind.callSuper<ShortMovie>(m)->stringByAppendingString(", short"); }
constexpr Attached<String, Copy> nickname{"nickname"};
constexpr Attached<String> motto{"motto"};
// Initialising this constant extends both classes before the tests run. motto is left out, because
// a test adds it later.
const bool isExtended = Movie::theClass().extend({kind.implementedBy<movieKind>(), property<nickname>()}) &&
                        ShortMovie::theClass().extend({kind.implementedBy<shortMovieKind>()});

TEST(Classes, ListTheirOwnPropertiesAndFindInheritedOnes) {
  auto& shorts = ShortMovie::theClass();
  EXPECT_TRUE(shorts.ownProperties().empty());
  // T gives the type, C, & and W say how the value is held, R marks a read-only property and V
  // names the variable that stores it. label has no V part.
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

TEST(Classes, CallOperationsByName) {
  EXPECT_EQ(newShared(ShortMovie::theClass())->isa().name(), "ShortMovie");
  auto movie = make<ShortMovie>();
  movie->setTitle("Alba");
  EXPECT_TRUE(equal(send(*movie, "greet:", {"Eva"}), "Alba greets Eva"));
  EXPECT_TRUE(equal(send(*movie, "title"), "Alba"));
  send(*movie, "setTitle:", {"Notte"});
  EXPECT_TRUE(equal(movie->title(), "Notte"));
  // label is read-only in Movie, so there is no operation to set it.
  EXPECT_FALSE(hasOperation(*movie, "setLabel:"));
  // An operation that doesn't exist gives null here, while calling an Open one without an
  // implementation throws, as the next test shows.
  EXPECT_EQ(send(*movie, "nothing"), nullptr);
}

TEST(Classes, CanBeExtendedFromOutside) {
  auto movie = make<ShortMovie>();
  EXPECT_TRUE(equal(kind(*movie), "movie, short"));
  EXPECT_FALSE(kind.isImplementedBy(*make<Shape>()));
  EXPECT_THROW(kind(*make<Shape>()), NSException);
  // Has the name of kind but returns an int. The call must be refused, since the implementation
  // returns a String.
  constexpr Open<int(NSObject&)> wrong{"kind"};
  EXPECT_THROW(wrong(*movie), NSException);
  movie->setValueForKey("Albina", "nickname");
  EXPECT_TRUE(equal(nickname(*movie), "Albina"));
  // The value belongs to the one object it was set on, so a new movie has none.
  EXPECT_FALSE(nickname(*make<Movie>()));

  movie->isa().property("motto");  // this failed lookup must not hide the property that is added next
  Movie::theClass().extend({property<motto>()});
  EXPECT_TRUE(movie->isa().property("motto"));
}

// A class whose objects are unusable before their init, and a class with every mistake that can only be detected at run
// time. The second one is registered when the test asks for it.
class Begun : public Movie {
  OBJECT(Begun, Movie)
  Begun() { awaitsInit_ = true; }
  // Clears the mark that the constructor sets. An init further down that doesn't call this one
  // leaves it set, which is how the omission in Forgetful can be noticed.
  void init() override { awaitsInit_ = false; }
  virtual void genreChanged() {}
  OPERATION("genreChanged", genreChanged)
  void play() {}
  void stop() {}
  OPERATION("stop", stop)
};
IMPLEMENT(Begun)
class Forgetful : public Begun {
  OBJECT(Forgetful, Begun)
  void init() override {}
  // Wrong in two ways: ageChanged below has no OPERATION line, and the test later attaches
  // otherAge under the same name.
  PROPERTY(int, age, setAge)
  PROPERTY(double, duration, setDuration)
  PROPERTY(String, label, setLabel)  // allowed: a stored property may replace a read-only one
  void ageChanged() {}
  PROPERTY(bool, play, setPlay)

 private:
  void titleChanged() {}
  // The stop of Begun isn't virtual, so this function only hides it and a call through Begun would
  // not reach it.
  void stop() {}
  void genreChanged() override {}  // allowed: the overridden function is virtual
};
constexpr Attached<int> otherAge{"age"};
String firstKind(Forgetful&) { return "one"; }
String secondKind(Forgetful&) { return "another"; }
// Written out in place of an IMPLEMENT line, so that the class is declared by the first call of
// theClass, while the test is recording the log.
Class& Forgetful::isa() const { return theClass(); }
Class& Forgetful::theClass() {
  static Class& c = Class::declare<Forgetful>("Forgetful");
  return c;
}
TEST(Classes, ReportMistakesInTheirDeclaration) {
  static const auto reports = [] {  // mistakes are only reported once per process
    Log log;
    make<Begun>();
    EXPECT_TRUE(log.lines.empty());
    // Making the first object brings six of the eight reports. The conflict over age and the
    // second implementation of kind follow from the two extensions below.
    make<Forgetful>();
    Forgetful::theClass().extend({property<otherAge>(), kind.implementedBy<firstKind>()});
    Forgetful::theClass().extend({kind.implementedBy<secondKind>()});
    return log.lines;
  }();
  for (auto line : {"ageChanged without an OPERATION line", "titleChanged without an OPERATION line",
                    "Forgetful.duration conflicts with the property of the same name that Movie declares",
                    "Forgetful.play hides the operation of the same name",
                    "Forgetful has a function for stop that only hides the one of Begun",
                    "Forgetful: its init does not call the one of its base class",
                    "Forgetful.age conflicts with the property of the same name that Forgetful declares",
                    "Forgetful has two implementations of kind"})
    EXPECT_TRUE(std::any_of(reports.begin(), reports.end(), [&](auto& t) { return t.find(line) != t.npos; })) << line;
  // The exact number shows that nothing else was reported, such as the two cases marked as
  // allowed.
  EXPECT_EQ(reports.size(), 8u);
}

TEST(Exchange, AppliesToEachClassSeparately) {
  static const bool isExchanged =
      exchange<Shape, &Shape::touch>([](Shape&, auto& original, int at) { return "drag(" + original(at) + ")"; }) &&
      exchange<Knob, &Knob::touch>([](Knob&, auto& original, int at) { return "tracked(" + original(at + 1) + ")"; }) &&
      exchange<Dial, &Knob::touch>([](Dial&, auto& original, int at) { return "dial(" + original(at) + ")"; });
  ASSERT_TRUE(isExchanged);
  EXPECT_EQ(make<Shape>()->touch(1), "drag(shape1)");
  // The exchange for Knob passes on 1 + 1 = 2, so the body of Knob calls Shape::touch(2), whose
  // own exchange returns "drag(shape2)".
  EXPECT_EQ(make<Knob>()->touch(1), "tracked(knob+drag(shape2))");
  // Dial has no touch of its own. Its exchange wraps the inherited one, including the exchange
  // made for Knob, and leaves Knob itself unchanged.
  EXPECT_EQ(make<Dial>()->touch(1), "dial(tracked(knob+drag(shape2)))");
}

TEST(Exchange, RunsTheHighestPriorityOutermost) {
  auto wrapIn = [](std::string name) {
    return [name](Arc&, auto& original, int at) { return name + "(" + original(at) + ")"; };
  };
  static const bool isExchanged =
      exchange<Arc, &Shape::touch>(wrapIn("outer"), 2) && exchange<Arc, &Shape::touch>(wrapIn("inner"), 1);
  ASSERT_TRUE(isExchanged);
  // Only the beginning is compared, because the rest depends on whether the test above has already
  // exchanged the operation of Shape.
  EXPECT_TRUE(make<Arc>()->touch(1).starts_with("outer(inner("));
  Log log;
  // Two files using the same priority for one class leave the order open, which is logged. The
  // second pair has different priorities and must add no line.
  checkOrder({&Arc::theClass(), 1, "a.cpp"}, {&Arc::theClass(), 1, "b.cpp"});
  checkOrder({&Arc::theClass(), 1, "a.cpp"}, {&Arc::theClass(), 2, "b.cpp"});
  EXPECT_EQ(log.lines.size(), 1u);
}

TEST(Exchange, OfTwoOperationsAffectsDirectCallsButNotTheSuperclass) {
  // The extension has to come first, since the exchange needs framedTouch: to exist in Dot. The
  // comma makes the whole expression true after the exchange.
  static const bool isExchanged = Dot::theClass().extend({framedTouch.implementedBy<framed>()}) &&
                                  (exchangeOperations(Dot::theClass(), "touch:", "framedTouch:"), true);
  ASSERT_TRUE(isExchanged);
  Log log;
  exchangeOperations(Dot::theClass(), "touch:", "framedTouch:");  // a second exchange would recurse for ever
  EXPECT_TRUE(log.has("Dot.touch: is exchanged with framedTouch: already"));
  auto dot = make<Dot>();
  // Taken from a real Shape, so it is right whether or not another test has exchanged its touch:
  // either "shape3" or "drag(shape3)".
  auto plain = make<Shape>()->touch(3);
  EXPECT_EQ(dot->touch(3), "[" + plain + "]");
  EXPECT_EQ(framedTouch(*dot, 3), plain);  // runs the original `touch`, even if called directly
  EXPECT_EQ(dot->touch(3), "[" + plain + "]");
}

TEST(Exchange, OfOperationsWithoutAnExchangePointAffectsCallsByNameOnly) {
  Log log;
  exchangeOperations(ShortMovie::theClass(), "greet:", "greetLoudly:");
  EXPECT_TRUE(log.has("only calls by name run greetLoudly:"));
  auto movie = make<ShortMovie>(), other = make<ShortMovie>();
  movie->setTitle("Alba");
  EXPECT_TRUE(equal(send(*movie, "greet:", {"Eva"}), "Alba greets Eva!"));
  // Movie still greets without the exclamation mark, so the exchange stays within ShortMovie.
  auto plain = make<Movie>();
  plain->setTitle("Notte");
  EXPECT_TRUE(equal(send(*plain, "greet:", {"Eva"}), "Notte greets Eva"));
  // Exchanging the two once more puts them back, so other tests find greet: as it was.
  exchangeOperations(ShortMovie::theClass(), "greet:", "greetLoudly:");
}

}  // namespace
