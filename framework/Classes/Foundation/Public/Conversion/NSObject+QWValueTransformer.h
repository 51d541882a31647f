// Creates objects from dictionaries, and defines the default conversions for all classes.
#pragma once
#include "platform/Runtime/RunOrQueue.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/Runtime/WorkInProgress.h"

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

// Creates an object of the class that the dictionary names under "@class", or of `expected` if it names none. If the
// named class doesn't exist or isn't a kind of `expected`, logs an error and returns null. A null `expected` allows any
// class.
//
// If a model object of that class with the dictionary's "uniqueId" exists already, it is returned instead. This only
// happens on the main thread, and never during a QWUntrustedConversion.
Object objectNamedInDictionary(const Dictionary& source, Class* expected);

// Gets an object from objectNamedInDictionary(), and sets its properties from the dictionary.
Object objectFromDictionary(Class& expected, const Dictionary& source);

// Runs `fill`, which sets the properties of an object and may create further objects. These are filled one after the
// other, not recursively, because stored objects can form chains of thousands. Untrusted data is filled immediately,
// while the conversion is still marked as untrusted.
void fillWithoutRecursion(auto fill) {
  if (QWUntrustedConversion::isActive()) return fill();
  runOrQueue<QWUntrustedConversion>(std::move(fill));
}

// Converts the value with the converter for the two classes, which is found by its name. Returns null if there is none.
Object convertFromObject(Class& target, const Object& value);
