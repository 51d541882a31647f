// Property lists: texts, numbers, dates, data, lists, and dictionaries with texts as keys. Written as XML; read as XML
// or as the plain pairs of a string table: "key" = "value";
#pragma once
#include "platform/Foundation/Files/NSData.h"

class NSPropertyListSerialization : public NSObject {
  OBJECT(NSPropertyListSerialization, NSObject)
  static Object propertyListWithData(const Data& data, Ref<NSError>* error = nullptr);
  static Data dataWithPropertyList(const Object& object, Ref<NSError>* error = nullptr);
};

// A file's dictionary; empty when it can't be read or holds something else.
Dictionary dictionaryWithContentsOfFile(const String& path, Ref<NSError>* error = nullptr);
