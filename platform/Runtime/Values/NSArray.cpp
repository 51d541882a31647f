#include "platform/Runtime/Values/NSArray.h"

#include <algorithm>

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSIndexSet.h"
#include "platform/Runtime/Values/NSNull.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/Runtime/Values/Nesting.h"

IMPLEMENT(NSArray)
IMPLEMENT(NSMutableArray)

static void throwIfNull(const Object& object) {
  if (!object) throw NSException(NSInvalidArgumentException, "a list can't contain null");
}
static void checkIndex(size_t index, size_t count) {
  if (index >= count)
    throw NSException(NSRangeException,
                      format("the index %lu is beyond the end of a list with %lu objects", index, count)->utf8());
}

void NSArray::init(std::vector<Object> objects) {
  for (auto& o : objects) throwIfNull(o);
  objects_ = std::move(objects);
}
Object NSArray::objectAtIndex(size_t index) const {
  auto& elements = objects();
  checkIndex(index, elements.size());
  return elements[index];
}
Array NSArray::copied() const { return make<NSArray>(objects()); }

Array NSArray::objectsAtIndexes(const IndexSet& indexes) const {
  std::vector<Object> found;
  found.reserve(indexes->count());
  auto& elements = objects();
  for (auto i : *indexes) {
    checkIndex(i, elements.size());
    found.push_back(elements[i]);
  }
  return make<NSArray>(std::move(found));
}
Array NSArray::subarrayWithRange(NSRange range) const { return objectsAtIndexes(make<NSIndexSet>(range)); }

uint64_t NSArray::indexOfObject(const Object& object) const {
  auto& elements = objects();
  auto i = std::find_if(elements.begin(), elements.end(), [&](auto& o) { return equal(o, object); });
  return i == elements.end() ? NSNotFound : uint64_t(i - elements.begin());
}
uint64_t NSArray::indexOfObjectIdenticalTo(const Object& object) const {
  auto& elements = objects();
  auto i = std::find(elements.begin(), elements.end(), object);
  return i == elements.end() ? NSNotFound : uint64_t(i - elements.begin());
}

Array NSArray::arrayByAddingObject(const Object& object) const {
  auto elements = objects();
  elements.push_back(object);
  return make<NSArray>(std::move(elements));
}
Array NSArray::arrayByAddingObjectsFromArray(const Array& more) const {
  auto elements = objects();
  elements.insert(elements.end(), more->begin(), more->end());
  return make<NSArray>(std::move(elements));
}
Array NSArray::sortedArrayUsingComparator(const Comparison& comparison) const {
  auto elements = objects();
  std::stable_sort(elements.begin(), elements.end(), [&](auto& a, auto& b) { return comparison(a, b) < 0; });
  return make<NSArray>(std::move(elements));
}
String NSArray::componentsJoinedByString(Key separator) const {
  std::string text;
  for (bool isFirst = true; auto& o : *this) {
    if (!std::exchange(isFirst, false)) text += separator;
    text += o->description()->utf8();
  }
  return text;
}

Object NSArray::valueForKey(Key key) {
  std::vector<Object> values;
  for (auto& object : copied()) {
    auto value = object->valueForKey(key);
    values.push_back(value ? value : NSNull::null());
  }
  return make<NSArray>(std::move(values));
}

bool NSArray::isEqual(const Object& other) const {
  auto a = peek<NSArray>(other);
  return a && haveEqualContents(*this, *a, [&] {
           return std::equal(begin(), end(), a->begin(), a->end(), [](auto& x, auto& y) { return equal(x, y); });
         });
}
size_t NSArray::hash() const {
  auto& elements = objects();
  HashedContents hashed(elements.size());
  auto hash = elements.size();
  for (size_t i = 0; i < hashed.size(); ++i) hash = hash * 31 + elements[i * elements.size() / hashed.size()]->hash();
  return hash;
}
String NSArray::description() const {
  return describeContents([&] {
    std::string text = "(";
    for (auto& o : *this) text += (text.size() > 1 ? ", " : "") + o->description()->utf8();
    return text + ")";
  });
}
Object NSArray::copy() const { return self(); }
Object NSArray::mutableCopy() const { return make<NSMutableArray>(objects()); }

// ---- editing

void NSMutableArray::insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) {
  if (objects.get() == this) return insertObjectsAtIndexes(copied(), indexes);
  auto& added = objects->objects();
  if (added.size() != indexes->count())
    throw NSException(NSInvalidArgumentException, "inserting needs as many objects as indexes");
  if (added.empty()) return;
  checkIndex(indexes->lastIndex(), objects_.size() + added.size());
  if (indexes->rangeCount() == 1)
    return void(objects_.insert(objects_.begin() + long(indexes->firstIndex()), added.begin(), added.end()));
  std::vector<Object> merged;
  merged.reserve(objects_.size() + added.size());
  auto old = objects_.begin();
  size_t next = 0;
  for (auto i : *indexes) {
    while (merged.size() < i) merged.push_back(std::move(*old++));
    merged.push_back(added[next++]);
  }
  std::move(old, objects_.end(), std::back_inserter(merged));
  objects_ = std::move(merged);
}
void NSMutableArray::removeObjectsAtIndexes(const IndexSet& indexes) {
  if (!indexes->rangeCount()) return;
  checkIndex(indexes->lastIndex(), objects_.size());
  std::vector<Object> removed;  // destroyed only after the list is complete again
  removed.reserve(indexes->count());
  auto to = objects_.begin() + long(indexes->firstIndex());
  for (size_t r = 0; r < indexes->rangeCount(); ++r) {
    auto& run = indexes->rangeAt(r);
    auto from = objects_.begin() + long(run.location), end = from + long(run.length);
    std::move(from, end, std::back_inserter(removed));
    auto next =
        r + 1 < indexes->rangeCount() ? objects_.begin() + long(indexes->rangeAt(r + 1).location) : objects_.end();
    to = std::move(end, next, to);
  }
  objects_.erase(to, objects_.end());
}
void NSMutableArray::replaceObjectsAtIndexesWithObjects(const IndexSet& indexes, const Array& objects) {
  if (objects->count() != indexes->count())
    throw NSException(NSInvalidArgumentException, "replacing needs as many objects as indexes");
  if (indexes->rangeCount()) checkIndex(indexes->lastIndex(), objects_.size());
  auto next = objects->copied();
  size_t n = 0;
  for (auto i : *indexes) objects_[i] = next->objects()[n++];
}

void NSMutableArray::addObject(const Object& object) { insertObjectAtIndex(object, count()); }
void NSMutableArray::addObjectsFromArray(const Array& objects) {
  if (objects && objects->count())
    insertObjectsAtIndexes(objects, make<NSIndexSet>(NSRange{count(), objects->count()}));
}
void NSMutableArray::insertObjectAtIndex(const Object& object, size_t index) {
  throwIfNull(object);
  if (!isExactlyMutableArray()) return insertObjectsAtIndexes(arrayOf(object), make<NSIndexSet>(index));
  checkIndex(index, objects_.size() + 1);
  objects_.insert(objects_.begin() + long(index), object);
}
void NSMutableArray::replaceObjectAtIndexWithObject(size_t index, const Object& object) {
  throwIfNull(object);
  replaceObjectsAtIndexesWithObjects(make<NSIndexSet>(index), arrayOf(object));
}
void NSMutableArray::removeObjectAtIndex(size_t index) { removeObjectsAtIndexes(make<NSIndexSet>(index)); }
void NSMutableArray::removeLastObject() {
  if (count()) removeObjectAtIndex(count() - 1);
}
void NSMutableArray::removeAllObjects() {
  if (count()) removeObjectsAtIndexes(make<NSIndexSet>(NSRange{0, count()}));
}
void NSMutableArray::removeObject(const Object& object) {
  for (uint64_t i; (i = indexOfObject(object)) != NSNotFound;) removeObjectAtIndex(i);
}
void NSMutableArray::removeObjectIdenticalTo(const Object& object) {
  for (uint64_t i; (i = indexOfObjectIdenticalTo(object)) != NSNotFound;) removeObjectAtIndex(i);
}
void NSMutableArray::setArray(const Array& objects) {
  auto next = objects->copied();
  removeAllObjects();
  addObjectsFromArray(next);
}
Object NSMutableArray::copy() const { return copied(); }
