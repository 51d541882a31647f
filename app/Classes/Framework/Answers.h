// Reads what the catalogue answered. A value counts only where its kind fits; otherwise it is absent.
#pragma once
#include <optional>

#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Runtime/Values/Values.h"

// What stands at the end of the way through dictionaries: valueAt(film, {"trailer", "480p", "url"})
Object valueAt(const Object& answer, std::initializer_list<Key> path);

// Never the address of a file: nobody outside may choose what is read on this device.
Ref<NSURL> urlFrom(const Object& text);
String textFrom(const Object& textOrNumber);  // 1917 is a title, too
// As a page of the site would show them: a title in one line, a story with one for each paragraph.
String titleFrom(const Object& textOrNumber);
String storyFrom(const Object& textOrNumber);
String nameFrom(const Object& textOrNumber);  // by which something is asked for; a blank text is none
std::optional<int64_t> numberFrom(const Object& numberOrDigits);
std::optional<bool> flagFrom(const Object& booleanOr01);  // or "true", "no" and the like
// 2016-03-10T12:00:00, perhaps with a fraction and a zone (Z, +02:00). Without a zone it is meant in the device's.
Date dateFrom(const Object& text);

// The service says no in its own way, also where the response is a good one: {"status": -2}. 0 where it doesn't.
int64_t errorStatusIn(const Object& answer);

// The channels or partners of a list that can be asked for.
template <class T>
Array recordsFrom(const Object& list) {
  auto records = make<NSMutableArray>();
  for (auto& each : as<NSArray>(list) ? as<NSArray>(list) : make<NSArray>())
    if (auto description = as<NSDictionary>(each))
      if (auto record = make<T>(description); record->slug()) records->addObject(record);
  return records;
}
