#include "platform/Runtime/NSSet.h"

#include "platform/Runtime/Comparing.h"
#include "platform/Runtime/NSArray.h"
#include "platform/Runtime/NSString.h"
#include "platform/Runtime/Peek.h"

IMPLEMENT(NSSet)
IMPLEMENT(NSMutableSet)

void NSSet::init(const Array& objects) {
  auto former = std::exchange(entries_, {});
  if (objects)
    for (auto& o : *objects) entries_.set(o, {});
}
Object NSSet::member(const Object& object) const {
  auto e = entries_.find(object);
  return e ? e->key : Object();
}
Array NSSet::allObjects() const {
  std::vector<Object> all;
  for (auto& o : *this) all.push_back(o);
  return make<NSArray>(std::move(all));
}
bool NSSet::isEqual(const Object& other) const {
  auto s = peek<NSSet>(other);
  Comparing level;
  if (!s || s->count() != count() || level.isTooDeep()) return false;
  for (auto& o : *this)
    if (!s->containsObject(o)) return false;
  return true;
}
String NSSet::description() const {
  std::string text = "{(";
  for (auto& o : *this) text += (text.size() > 2 ? ", " : "") + o->description()->utf8();
  return text + ")}";
}
Object NSSet::copy() const { return self(); }
Object NSSet::mutableCopy() const { return make<NSMutableSet>(allObjects()); }
Object NSMutableSet::copy() const { return make<NSSet>(allObjects()); }

void NSMutableSet::addObject(const Object& object) {
  if (!object) throw NSException(NSInvalidArgumentException, "a set can't hold nothing");
  if (!entries_.find(object)) entries_.set(object, {});
}
void NSMutableSet::addObjectsFromArray(const Array& objects) {
  for (auto& o : *objects) addObject(o);
}
