// Values that are found by their keys. Loops visit them in the order of their insertion. Keys are copied.
#pragma once
#include "platform/Runtime/Values/HashedList.h"
#include "platform/Runtime/Values/NSString.h"

class NSDictionary : public NSObject {
  OBJECT(NSDictionary, NSObject)
  void init() override {}
  void init(std::initializer_list<std::pair<Object, Object>> entries);
  void init(const Dictionary& other);
  // The keys aren't copied, so they must not change any more.
  void init(HashedList&& entries) { entries_ = std::move(entries); }

  size_t count() const { return entries().count(); }
  template <class K>
  Object objectForKey(const Ref<K>& key) const {
    return valueOf(entries().find(key));
  }
  Object objectForKey(Key key) const { return valueOf(entries().find(key)); }
  Object objectForKey(const char* key) const { return objectForKey(Key(key)); }
  template <class K>
  Object operator[](const K& key) const {
    return objectForKey(key);
  }
  Array allKeys() const;

  // A loop visits all entries: for (auto& entry : dictionary) uses entry.key and entry.value. The dictionary must not
  // change meanwhile.
  auto begin() const { return entries().begin(); }
  auto end() const { return entries().end(); }

  Object valueForKey(Key key) override { return objectForKey(key); }

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override;
  Object mutableCopy() const override;

 protected:
  static Object valueOf(const HashedList::Entry* e) { return e ? e->value : Object(); }

  // A subclass can load its entries when they are first needed. Its constructor sets `needsLoading_`, and its
  // `loadEntries` resets it.
  virtual void loadEntries() {}
  HashedList& entries() {
    if (needsLoading_.load(std::memory_order_acquire)) [[unlikely]]
      loadEntries();
    return entries_;
  }
  const HashedList& entries() const { return const_cast<NSDictionary*>(this)->entries(); }
  std::atomic<bool> needsLoading_{false};
  HashedList entries_;
};

class NSMutableDictionary : public NSDictionary {
  OBJECT(NSMutableDictionary, NSDictionary)
  void setObjectForKey(const Object& object, const Object& key);
  void removeObjectForKey(const Object& key) { entries().remove(entries().find(key)); }
  void removeObjectForKey(const char* key) { entries().remove(entries().find(Key(key))); }
  void removeAllObjects();
  void addEntriesFromDictionary(const Dictionary& other);
  void setDictionary(const Dictionary& other);

  void setValueForKey(const Object& value, Key key) override;  // a null value removes the key
  Object copy() const override;
};

using MutableDictionary = Ref<NSMutableDictionary>;

// Creates a dictionary from keys and values: dictionaryOf({{"title", "Alba"}, {"year", box(1960)}})
inline Dictionary dictionaryOf(std::initializer_list<std::pair<Object, Object>> entries) {
  return make<NSDictionary>(entries);
}
