// Objects made from dictionaries, and what every class converts when it has no better way.
#pragma once
#include "platform/Runtime/InTurn.h"
#include "platform/Runtime/UnderWay.h"
#include "platform/Runtime/Values/Values.h"

inline constexpr char QWSerializerClassTag[] = "@class";  // the key of the class to make an object of

// While one lives, what its thread converts counts as an answer from outside. "@class" then chooses only among the
// subclasses of a declared class, and where none is declared a dictionary stays one; "uniqueId" means nothing.
class QWConversionFromOutside {
 public:
  static bool isUnderWay() {
    return UnderWay<QWConversionFromOutside*>::find([](auto) { return true; });
  }

 private:
  UnderWay<QWConversionFromOutside*> now_{this};
};

// A new object of the class that the dictionary names, or of the given one. On the main thread, a model object of that
// class that is alive under the dictionary's "uniqueId" is answered itself. Empty, with a log line, when it would be no
// object of the expected class; none expected allows any.
Object objectNamedInDictionary(const Dictionary& source, Class* expected);

// The same, filled from the dictionary.
Object objectFromDictionary(Class& expected, const Dictionary& source);

// Fills an object that may lead to the next one, and so on: stored records do so by the thousand. Those that come from
// outside are filled at once, while they count as such; their text has limits of its own.
void fillInTurn(auto fill) {
  if (QWConversionFromOutside::isUnderWay()) return fill();
  inTurn<QWConversionFromOutside>(std::move(fill));
}

// What a converter that is found by its name makes of the value; empty when there is none.
Object convertFromObject(Class& target, const Object& value);
