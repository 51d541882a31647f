// Creates objects from dictionaries, and has the default conversions for all classes.
#pragma once
#include "platform/Runtime/InTurn.h"
#include "platform/Runtime/UnderWay.h"
#include "platform/Runtime/Values/Values.h"

inline constexpr char QWSerializerClassTag[] = "@class";  // the key for the name of an object's class

// While an instance exists, its thread converts data that can't be trusted, such as a server's response. "@class" can
// then only select subclasses of a declared class, a dictionary without a declared class stays a dictionary, and
// "uniqueId" is ignored.
class QWUntrustedConversion {
 public:
  static bool isActive() {
    return WorkInProgress<QWUntrustedConversion*>::find([](auto) { return true; });
  }

 private:
  WorkInProgress<QWUntrustedConversion*> now_{this};
};

// Creates an object of the class that the dictionary names, or else of `expected`. On the main thread, returns the
// existing model object with the dictionary's "uniqueId" if there is one. If the named class doesn't fit `expected`,
// logs an error and returns null. A null `expected` allows any class.
Object objectNamedInDictionary(const Dictionary& source, Class* expected);

// Does the same, and sets the object's properties from the dictionary.
Object objectFromDictionary(Class& expected, const Dictionary& source);

// Runs `fill`, which sets the properties of an object and may create further objects. These are filled one after the
// other, not recursively, because stored objects can form chains of thousands. Data from outside is filled immediately,
// while it is still treated as such. The depth of its text is limited.
void fillWithoutRecursion(auto fill) {
  if (QWUntrustedConversion::isActive()) return fill();
  runOrQueue<QWUntrustedConversion>(std::move(fill));
}

// Converts the value with an operation that is found by its name. Returns null if there is none.
Object convertFromObject(Class& target, const Object& value);
