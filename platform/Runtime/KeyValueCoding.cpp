#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Letters.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSIndexSet.h"

// A key is a declared property; else, to read, an operation without arguments, and to write, one called set<Key>:.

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

// Observers hear of what is written by name also where the setter itself tells nobody.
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

// The list behind a key, seen as one that can be edited. Every edit is one change with its indexes.
class KeyedArray : public NSMutableArray {
  OBJECT(KeyedArray, NSMutableArray)
  void init() override { init(make<NSMutableDictionary>(), "list"); }
  void init(Object owner, Key key) {
    owner_ = owner;
    key_ = key;
  }

  // The owner may gather its list anew for each who asks. Whoever walks the former one can go on with it.
  const std::vector<Object>& objects() const override {
    auto now = as<NSArray>(owner_->valueForKey(key_));
    if (!now || !now_ || now->objects() != now_->objects()) now_ = now ? now : arrayOf();
    return now_->objects();
  }
  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) override {
    edit(NSKeyValueChangeInsertion, indexes, "insert" + capitalized(key_) + ":atIndexes:", {objects, indexes},
         [&](NSMutableArray& a) { a.insertObjectsAtIndexes(objects, indexes); });
  }
  void removeObjectsAtIndexes(const IndexSet& indexes) override {
    edit(NSKeyValueChangeRemoval, indexes, "remove" + capitalized(key_) + "AtIndexes:", {indexes},
         [&](NSMutableArray& a) { a.removeObjectsAtIndexes(indexes); });
  }
  void replaceObjectsAtIndexesWithObjects(const IndexSet& indexes, const Array& objects) override {
    edit(NSKeyValueChangeReplacement, indexes,
         "replace" + capitalized(key_) + "AtIndexes:with" + capitalized(key_) + ":", {indexes, objects},
         [&](NSMutableArray& a) { a.replaceObjectsAtIndexesWithObjects(indexes, objects); });
  }

 protected:
  const std::vector<Object>& iteratedObjects() const override { return now_ ? now_->objects() : objects(); }

 private:
  // Through the owner's own operation, in place, or by setting a changed copy.
  void edit(NSKeyValueChangeKind kind, const IndexSet& indexes, const std::string& name,
            std::initializer_list<Object> arguments, Passing<void(NSMutableArray&)> onArray) {
    owner_->change(key_,
                   [&] {
                     if (answers(*owner_, name)) return void(send(*owner_, name, arguments));
                     if (auto open = as<NSMutableArray>(owner_->valueForKey(key_))) return onArray(*open);
                     auto changed = make<NSMutableArray>(objects());
                     onArray(*changed);
                     owner_->setValueForKey(changed, key_);
                   },
                   {kind, indexes});
  }
  Object owner_;
  std::string key_;
  mutable Array now_;
};
IMPLEMENT(KeyedArray)

}  // namespace

Ref<NSMutableArray> NSObject::mutableArrayValueForKey(Key key) { return make<KeyedArray>(Object(this), key); }
