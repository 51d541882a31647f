#include "platform/Runtime/Values/NSDictionary.h"

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/Nesting.h"

IMPLEMENT(NSDictionary)
IMPLEMENT(NSMutableDictionary)

void NSDictionary::init(std::initializer_list<std::pair<Object, Object>> entries) {
  entries_.reserve(entries.size());
  for (auto& [key, value] : entries) {
    if (!key || !value) throw NSException(NSInvalidArgumentException, "a dictionary can't contain null");
    entries_.set(key->copy(), value);
  }
}
void NSDictionary::init(const Dictionary& other) {
  if (other) entries_ = other->entries();
}

Array NSDictionary::allKeys() const {
  std::vector<Object> keys;
  for (auto& e : *this) keys.push_back(e.key);
  return make<NSArray>(std::move(keys));
}

bool NSDictionary::isEqual(const Object& other) const {
  auto d = peek<NSDictionary>(other);
  return d && d->count() == count() && haveEqualContents(*this, *d, [&] {
           for (auto& e : *this)
             if (!equal(d->objectForKey(e.key), e.value)) return false;
           return true;
         });
}
size_t NSDictionary::hash() const {
  auto hash = count();
  HashedContents hashed(hash);
  // Equal dictionaries may have their entries in different orders. If there are too many to hash all of them, only
  // their number is hashed.
  if (hashed.size() < hash) return hash;
  for (auto& entry : *this) hash += entry.hash * 31 ^ entry.value->hash();
  return hash;
}
String NSDictionary::description() const {
  return describeContents([&] {
    std::string text = "{";
    for (auto& e : *this)
      text += (text.size() > 1 ? "; " : "") + e.key->description()->utf8() + " = " + e.value->description()->utf8();
    return text + "}";
  });
}
Object NSDictionary::copy() const { return self(); }
Object NSDictionary::mutableCopy() const { return make<NSMutableDictionary>(Dictionary::known(self().root())); }
Object NSMutableDictionary::copy() const { return make<NSDictionary>(Dictionary::known(self().root())); }

void NSMutableDictionary::setObjectForKey(const Object& object, const Object& key) {
  if (!key || !object) throw NSException(NSInvalidArgumentException, "a dictionary can't contain null");
  entries().set(key->copy(), object);
}
void NSMutableDictionary::removeAllObjects() { auto removed = std::exchange(entries(), {}); }
void NSMutableDictionary::addEntriesFromDictionary(const Dictionary& other) {
  if (other && other.root() != this)
    for (auto& e : *other) entries().set(e.key, e.value);
}
void NSMutableDictionary::setDictionary(const Dictionary& other) {
  auto next = make<NSDictionary>(other);
  removeAllObjects();
  addEntriesFromDictionary(next);
}
void NSMutableDictionary::setValueForKey(const Object& value, Key key) {
  change(key, [&] {
    if (value)
      entries().set(make<NSString>(key), value);
    else
      entries().remove(entries().find(key));
  });
}
