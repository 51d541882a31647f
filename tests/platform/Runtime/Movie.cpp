#include "tests/platform/Runtime/Movie.h"

IMPLEMENT(Movie)
IMPLEMENT(ShortMovie)

String Movie::label() const { return format("%@ (%g)", title(), duration()); }
String Movie::greetLoudly(const String& whom) {
  return String(send(*this, "greetLoudly:", {whom})->description())->stringByAppendingString("!");
}
Object Movie::newShared(Class& receiver) {
  auto movie = as<Movie>(receiver.create());
  movie->setTitle("shared");
  return movie;
}
