#include "platform/Foundation/Archives/ArchivedValues.h"

#include <cstdlib>

#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Time/NSDate.h"

using Items = ArchivedValues::Items;

// Returns an item as an object of class `T`. Raises an exception if it is missing or has another class, because the
// archive is damaged then.
template <class T>
static Ref<T> itemAt(const Items& items, size_t index) {
  auto found = index < items.size() ? as<T>(items[index]) : nullptr;
  if (!found) throw NSException(NSInvalidArgumentException, "a value has missing or invalid items");
  return found;
}

// ---- lists, sets and dictionaries; elements that couldn't be unarchived are left out

static Items elements(NSObject& list) { return static_cast<NSArray&>(list).objects(); }
static void initList(NSObject& list, Items items) {
  std::erase(items, nullptr);
  static_cast<NSArray&>(list).init(std::move(items));
}
static Items members(NSObject& set) { return static_cast<NSSet&>(set).allObjects()->objects(); }
static void initSet(NSObject& set, Items items) {
  std::erase(items, nullptr);
  static_cast<NSSet&>(set).init(make<NSArray>(std::move(items)));
}
static Items entries(NSObject& dictionary) {
  Items items;
  for (auto& entry : static_cast<NSDictionary&>(dictionary)) items.insert(items.end(), {entry.key, entry.value});
  return items;
}
static void initDictionary(NSObject& dictionary, Items items) {
  HashedList list;
  for (size_t i = 0; i + 1 < items.size(); i += 2)
    if (items[i] && items[i + 1]) list.set(items[i], items[i + 1]);
  static_cast<NSDictionary&>(dictionary).init(std::move(list));
}

// ---- single values

static Items content(NSObject& text) { return {make<NSString>(static_cast<NSString&>(text).utf8())}; }
static void initString(NSObject& text, Items items) {
  static_cast<NSString&>(text).init(itemAt<NSString>(items, 0)->utf8());
}
static Items bytes(NSObject& data) { return {encodeBase64(static_cast<NSData&>(data).string())}; }
static void initData(NSObject& data, Items items) {
  static_cast<NSData&>(data).init(decodeBase64(itemAt<NSString>(items, 0)->utf8()));
}
static Items seconds(NSObject& date) { return {box(static_cast<NSDate&>(date).timeIntervalSince1970())}; }
static void initDate(NSObject& date, Items items) {
  static_cast<NSDate&>(date).init(itemAt<NSNumber>(items, 0)->doubleValue());
}

static Items typeAndDigits(NSObject& number) {  // only for `float`, infinity and NaN, which JSON can't express
  return {static_cast<NSNumber&>(number).encoding(), static_cast<NSNumber&>(number).stringValue()};
}
static void initNumber(NSObject& number, Items items) {
  auto type = itemAt<NSString>(items, 0)->utf8();
  auto& digits = itemAt<NSString>(items, 1)->utf8();
  double value = type == "f" ? strtof(digits.c_str(), nullptr) : strtod(digits.c_str(), nullptr);
  static_cast<NSNumber&>(number).init(value, type == "f" ? "f" : "d");
}

static Items encodingAndBytes(NSObject& value) {
  auto& boxed = static_cast<NSValue&>(value);
  return {boxed.encoding(), encodeBase64(boxed.bytes())};
}
static void initValue(NSObject& value, Items items) {
  auto encoding = itemAt<NSString>(items, 0);
  auto bytes = decodeBase64(itemAt<NSString>(items, 1)->utf8());
  if (encoding->utf8().find_first_of("^*@#:") != std::string::npos)
    throw NSException(NSInvalidArgumentException, "addresses can't be archived");
  // The value doesn't copy its encoding. The name of a selector can be used for it, because it is never freed.
  static_cast<NSValue&>(value).init(bytes.data(), bytes.size(), Selector(encoding).name());
}

const ArchivedValues* ArchivedValues::forClass(const Class& c) {
  static const ArchivedValues supportedClasses[] = {
      // subclasses precede their superclasses, because the first match is used
      {NSMutableArray::theClass(), elements, initList},
      {NSArray::theClass(), elements, initList},
      {NSMutableDictionary::theClass(), entries, initDictionary},
      {NSDictionary::theClass(), entries, initDictionary},
      {NSMutableSet::theClass(), members, initSet},
      {NSSet::theClass(), members, initSet},
      {NSMutableString::theClass(), content, initString},
      {NSMutableData::theClass(), bytes, initData},
      {NSData::theClass(), bytes, initData},
      {NSDate::theClass(), seconds, initDate},
      {NSNumber::theClass(), typeAndDigits, initNumber},
      {NSValue::theClass(), encodingAndBytes, initValue},
  };
  for (auto& values : supportedClasses)
    if (c.isKindOf(values.valueClass)) return &values;
  return nullptr;
}
