#include "platform/Runtime/Values/NSSet.h"

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/Runtime/Values/Nesting.h"

IMPLEMENT(NSSet)
IMPLEMENT(NSMutableSet)

void NSSet::init(const Array& objects) {
  auto previousEntries = std::exchange(entries_, {});
  if (objects)
    for (auto& o : *objects) entries_.set(o, {});
}
Object NSSet::member(const Object& object) const {
  auto e = entries_.find(object);
  return e ? e->key : Object();
}
Array NSSet::allObjects() const {
  std::vector<Object> objects;
  for (auto& o : *this) objects.push_back(o);
  return make<NSArray>(std::move(objects));
}
bool NSSet::isEqual(const Object& other) const {
  auto s = peek<NSSet>(other);
  return s && s->count() == count() && haveEqualContents(*this, *s, [&] {
           for (auto& o : *this)
             if (!s->containsObject(o)) return false;
           return true;
         });
}
size_t NSSet::hash() const {
  auto hash = count();
  // Equal sets may have their objects in different orders. If there are too many to hash all of them, only their number
  // is hashed.
  if (HashedContents(hash).size() < hash) return hash;
  for (auto& entry : entries_) hash += entry.hash;
  return hash;
}
String NSSet::description() const {
  return describeContents([&] {
    std::string text = "{(";
    for (auto& o : *this) text += (text.size() > 2 ? ", " : "") + o->description()->utf8();
    return text + ")}";
  });
}
Object NSSet::copy() const { return self(); }
Object NSSet::mutableCopy() const { return make<NSMutableSet>(allObjects()); }
Object NSMutableSet::copy() const { return make<NSSet>(allObjects()); }

void NSMutableSet::addObject(const Object& object) {
  if (!object) throw NSException(NSInvalidArgumentException, "a set can't contain null");
  if (!entries_.find(object)) entries_.set(object, {});
}
void NSMutableSet::addObjectsFromArray(const Array& objects) {
  for (auto& o : *objects) addObject(o);
}
