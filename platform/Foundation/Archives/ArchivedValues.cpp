#include "platform/Foundation/Archives/ArchivedValues.h"

#include <cstdlib>

#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Time/NSDate.h"

using Items = ArchivedValues::Items;

// A text or number among the items; anything else means that the archive is damaged.
template <class T>
static Ref<T> item(const Items& items, size_t index) {
  auto found = index < items.size() ? as<T>(items[index]) : nullptr;
  if (!found) throw NSException(NSInvalidArgumentException, "a value has unfit items");
  return found;
}

// ---- lists, sets and dictionaries; what came back as nothing is left out

static Items elements(NSObject& list) { return static_cast<NSArray&>(list).objects(); }
static void fillList(NSObject& list, Items items) {
  std::erase(items, nullptr);
  static_cast<NSArray&>(list).init(std::move(items));
}
static Items members(NSObject& set) { return static_cast<NSSet&>(set).allObjects()->objects(); }
static void fillSet(NSObject& set, Items items) {
  std::erase(items, nullptr);
  static_cast<NSSet&>(set).init(make<NSArray>(std::move(items)));
}
static Items entries(NSObject& dictionary) {
  Items items;
  for (auto& entry : static_cast<NSDictionary&>(dictionary)) items.insert(items.end(), {entry.key, entry.value});
  return items;
}
static void fillDictionary(NSObject& dictionary, Items items) {
  HashedList all;
  for (size_t i = 0; i + 1 < items.size(); i += 2)
    if (items[i] && items[i + 1]) all.set(items[i], items[i + 1]);
  static_cast<NSDictionary&>(dictionary).init(std::move(all));
}

// ---- single values

static Items content(NSObject& text) { return {make<NSString>(static_cast<NSString&>(text).utf8())}; }
static void fillText(NSObject& text, Items items) {
  static_cast<NSString&>(text).init(item<NSString>(items, 0)->utf8());
}
static Items bytes(NSObject& data) { return {encodeBase64(static_cast<NSData&>(data).string())}; }
static void fillData(NSObject& data, Items items) {
  static_cast<NSData&>(data).init(decodeBase64(item<NSString>(items, 0)->utf8()));
}
static Items seconds(NSObject& date) { return {box(static_cast<NSDate&>(date).timeIntervalSince1970())}; }
static void fillDate(NSObject& date, Items items) {
  static_cast<NSDate&>(date).init(item<NSNumber>(items, 0)->doubleValue());
}

static Items letterAndDigits(NSObject& number) {  // only for numbers that JSON has no form for
  return {static_cast<NSNumber&>(number).encoding(), static_cast<NSNumber&>(number).stringValue()};
}
static void fillNumber(NSObject& number, Items items) {
  auto letter = item<NSString>(items, 0)->utf8();
  auto& digits = item<NSString>(items, 1)->utf8();
  double value = letter == "f" ? strtof(digits.c_str(), nullptr) : strtod(digits.c_str(), nullptr);
  static_cast<NSNumber&>(number).init(value, letter == "f" ? "f" : "d");
}

static Items encodingAndBytes(NSObject& value) {
  auto& boxed = static_cast<NSValue&>(value);
  return {boxed.encoding(), encodeBase64(boxed.bytes())};
}
static void fillValue(NSObject& value, Items items) {
  auto encoding = item<NSString>(items, 0);
  auto bytes = decodeBase64(item<NSString>(items, 1)->utf8());
  if (encoding->utf8().find_first_of("^*@#:") != std::string::npos)
    throw NSException(NSInvalidArgumentException, "addresses can't be archived");
  static_cast<NSValue&>(value).init(bytes.data(), bytes.size(), Selector(encoding).name());  // a text that stays
}

const ArchivedValues* ArchivedValues::forClass(const Class& c) {
  static const ArchivedValues all[] = {
      // subclasses first
      {NSMutableArray::theClass(), elements, fillList},
      {NSArray::theClass(), elements, fillList},
      {NSMutableDictionary::theClass(), entries, fillDictionary},
      {NSDictionary::theClass(), entries, fillDictionary},
      {NSMutableSet::theClass(), members, fillSet},
      {NSSet::theClass(), members, fillSet},
      {NSMutableString::theClass(), content, fillText},
      {NSMutableData::theClass(), bytes, fillData},
      {NSData::theClass(), bytes, fillData},
      {NSDate::theClass(), seconds, fillDate},
      {NSNumber::theClass(), letterAndDigits, fillNumber},
      {NSValue::theClass(), encodingAndBytes, fillValue},
  };
  for (auto& values : all)
    if (c.isKindOf(values.valueClass)) return &values;
  return nullptr;
}
