// Reads and writes property lists, which consist of strings, numbers, dates, data, lists, and dictionaries with strings
// as keys. Writes XML; reads XML or the pairs of a string table: "key" = "value";
#pragma once
#include "platform/Foundation/Files/NSData.h"

class NSPropertyListSerialization : public NSObject {
  OBJECT(NSPropertyListSerialization, NSObject)
  static Object propertyListWithData(const Data& data, Ref<NSError>* error = nullptr);
  static Data dataWithPropertyList(const Object& object, Ref<NSError>* error = nullptr);
};

// Reads a dictionary from a file. Returns null if the file can't be read or doesn't contain a dictionary.
Dictionary dictionaryWithContentsOfFile(const String& path, Ref<NSError>* error = nullptr);
