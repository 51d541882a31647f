// Reads values from the catalogue's JSON responses. A value that can't be converted counts as absent.
#pragma once
#include <optional>

#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Runtime/Values/Values.h"

// Looks up the keys in nested dictionaries, for example valueAt(film, {"trailer", "480p", "url"}). Returns null if one
// is missing.
Object valueAt(const Object& answer, std::initializer_list<Key> path);

// Returns null for "file" URLs, so that a response can't make the application read files of this device.
Ref<NSURL> urlFrom(const Object& text);
String textFrom(const Object& textOrNumber);  // accepts numbers, because a title may be 1917
// Convert HTML to the text that a web page would show: a title in a single line, a story with a line for each
// paragraph. Text without HTML is returned as it is.
String titleFrom(const Object& textOrNumber);
String storyFrom(const Object& textOrNumber);
String nameFrom(const Object& textOrNumber);  // trimmed; null if the text is blank
std::optional<int64_t> numberFrom(const Object& numberOrDigits);
std::optional<bool> flagFrom(const Object& booleanOr01);  // also accepts "true", "no" and the like
// Parses 2016-03-10T12:00:00, optionally with a fraction and a time zone (Z, +02:00). Without a zone, the time is in
// the device's time zone.
Date dateFrom(const Object& text);

// Returns the negative status of a response like {"status": -2}, or 0. The service reports some errors this way, even
// if the HTTP request succeeds.
int64_t errorStatusIn(const Object& answer);

// Creates a record (a channel or a partner) from each dictionary of the list. Records without a slug are left out,
// because their films can't be requested.
template <class T>
Array recordsFrom(const Object& list) {
  auto records = make<NSMutableArray>();
  for (auto& each : as<NSArray>(list) ? as<NSArray>(list) : make<NSArray>())
    if (auto description = as<NSDictionary>(each))
      if (auto record = make<T>(description); record->slug()) records->addObject(record);
  return records;
}
