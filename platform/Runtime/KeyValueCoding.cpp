#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/ASCIILetters.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSIndexSet.h"

// A key is the name of a declared property. If there is none, reading calls the operation with this name and without
// arguments, and writing calls set<Key>:.

Object NSObject::valueForKey(Key key) {
  if (auto p = isa().property(key)) return p->get(*this);
  if (auto m = operation(key); m && m->send && m->returnsValue) return m->send(*m, *this, {});
  return valueForUndefinedKey(key);
}

static std::string capitalized(Key key) {
  std::string name(key);
  if (!name.empty()) name[0] = uppercaseAscii(name[0]);
  return name;
}

// Observers are notified of a property that is set by its key even if the setter itself doesn't notify them.
void NSObject::setValueForKey(const Object& value, Key key) {
  if (auto p = isa().property(key); p && p->set) {
    auto set = [&] {
      if (p->set(*this, value)) return true;
      logLine(isa().name() + "." + p->name + " does not take " + (value ? value->isa().name() : "nil"));
      return false;
    };
    return observed_ & ByOthers ? tryChange(key, set, NSKeyValueChangeSetting) : void(set());
  }
  if (auto m = operation("set" + capitalized(key) + ":"); m && m->send) return void(m->send(*m, *this, {&value, 1}));
  setValueForUndefinedKey(value, key);
}
Object NSObject::valueForUndefinedKey(Key key) {
  throw NSException(NSUndefinedKeyException, isa().name() + " has no key " + std::string(key));
}
void NSObject::setValueForUndefinedKey(const Object&, Key key) {
  throw NSException(NSUndefinedKeyException, isa().name() + " can't set the key " + std::string(key));
}

Object NSObject::valueForKeyPath(Key path) {
  auto dot = path.find('.');
  if (dot == path.npos) return valueForKey(path);
  auto next = valueForKey(path.substr(0, dot));
  return next ? next->valueForKeyPath(path.substr(dot + 1)) : Object();
}
void NSObject::setValueForKeyPath(const Object& value, Key path) {
  auto dot = path.find('.');
  if (dot == path.npos) return setValueForKey(value, path);
  if (auto next = valueForKey(path.substr(0, dot))) next->setValueForKeyPath(value, path.substr(dot + 1));
}

namespace {

// A mutable view of the list that an object stores under a key. Observers are notified of each edit once, with all its
// indexes.
class KeyedArray : public NSMutableArray {
  OBJECT(KeyedArray, NSMutableArray)
  void init() override { init(make<NSMutableDictionary>(), "list"); }
  void init(Object owner, Key key) {
    owner_ = owner;
    key_ = key;
  }

  // The owner may create a new list each time. As long as the contents are the same, the previous list is returned, so
  // that a loop over it can continue.
  const std::vector<Object>& objects() const override {
    auto current = as<NSArray>(owner_->valueForKey(key_));
    if (!current || !list_ || current->objects() != list_->objects()) list_ = current ? current : arrayOf();
    return list_->objects();
  }
  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) override {
    editOwnersList(NSKeyValueChangeInsertion, indexes, "insert" + capitalized(key_) + ":atIndexes:", {objects, indexes},
                   [&](NSMutableArray& a) { a.insertObjectsAtIndexes(objects, indexes); });
  }
  void removeObjectsAtIndexes(const IndexSet& indexes) override {
    editOwnersList(NSKeyValueChangeRemoval, indexes, "remove" + capitalized(key_) + "AtIndexes:", {indexes},
                   [&](NSMutableArray& a) { a.removeObjectsAtIndexes(indexes); });
  }
  void replaceObjectsAtIndexesWithObjects(const IndexSet& indexes, const Array& objects) override {
    editOwnersList(NSKeyValueChangeReplacement, indexes,
                   "replace" + capitalized(key_) + "AtIndexes:with" + capitalized(key_) + ":", {indexes, objects},
                   [&](NSMutableArray& a) { a.replaceObjectsAtIndexesWithObjects(indexes, objects); });
  }

 protected:
  const std::vector<Object>& iteratedObjects() const override { return list_ ? list_->objects() : objects(); }

 private:
  // Edits the list with the owner's own operation, such as insertTitles:atIndexes:. If there is none, edits the list
  // itself, or sets an edited copy if the list is immutable.
  void editOwnersList(NSKeyValueChangeKind kind, const IndexSet& indexes, const std::string& name,
                      std::initializer_list<Object> arguments, FunctionRef<void(NSMutableArray&)> editArray) {
    owner_->change(key_,
                   [&] {
                     if (hasOperation(*owner_, name)) return void(send(*owner_, name, arguments));
                     if (auto editable = as<NSMutableArray>(owner_->valueForKey(key_))) return editArray(*editable);
                     auto changed = make<NSMutableArray>(objects());
                     editArray(*changed);
                     owner_->setValueForKey(changed, key_);
                   },
                   {kind, indexes});
  }
  Object owner_;
  std::string key_;
  mutable Array list_;
};
IMPLEMENT(KeyedArray)

}  // namespace

Ref<NSMutableArray> NSObject::mutableArrayValueForKey(Key key) { return make<KeyedArray>(Object(this), key); }
