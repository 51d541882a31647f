// Small classes that several tests of the runtime use.
#pragma once
#include "platform/Runtime/Values/Values.h"

enum class Genre : int32_t { None, Drama, Comedy };
struct Size {
  double width = 0, height = 0;
};
STRUCTURE(Size, "{CGSize=dd}")

class Channel;

class Movie : public NSObject {
  OBJECT(Movie, NSObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(double, duration, setDuration)
  PROPERTY(Genre, genre, setGenre)
  PROPERTY(Size, posterSize, setPosterSize)
  PROPERTY(Ref<Channel>, channel, setChannel)
  PROPERTY(Weak<Movie>, sequel, setSequel)
  PROPERTY(Array, actors, setActors, Copy)
  PROPERTY(std::function<void()>, whenPlayed, setWhenPlayed)
  PROPERTY(Selector, action, setAction)
  READONLY(String, label)

  virtual String greet(const String& whom) { return format("%@ greets %@", title(), whom); }
  OPERATION("greet:", greet)
  String greetLoudly(const String& whom);  // one test exchanges it with `greet`
  OPERATION("greetLoudly:", greetLoudly)

  static Object newShared(Class& receiver);
  OPERATION("newShared", newShared)
};
class ShortMovie : public Movie {
  OBJECT(ShortMovie, Movie)
};
