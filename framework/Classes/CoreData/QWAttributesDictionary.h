// The attributes of an item as a dictionary. They are read from the store when the dictionary is first used.
#pragma once
#include "framework/Classes/CoreData/QWItem.h"
#include "platform/Foundation/NSValueTransformer.h"
#include "platform/Runtime/Values/NSDictionary.h"

class QWAttributesDictionary : public NSDictionary {
  OBJECT(QWAttributesDictionary, NSDictionary)
  void init(const Ref<QWItem>& item);

 protected:
  void loadEntries() override;

 private:
  Ref<QWItem> item_;
};

// Converts attributes to a dictionary of their values by name. References become a list. Each element is the referenced
// object if that is in memory, otherwise a dictionary of its stored attributes.
class QWDictionaryFromAttributesTransformer : public NSValueTransformer {
  OBJECT(QWDictionaryFromAttributesTransformer, NSValueTransformer)
  Object transformedValue(const Object& attributes) const override;
  Class& transformedValueClass() const override { return NSDictionary::theClass(); }
};
