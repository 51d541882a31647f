// The attributes of an item as a dictionary, read when somebody first looks into it.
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

// Makes a dictionary of attributes: texts, and lists of what references lead to. That is the living object that was
// stored there, or else the item's own attributes.
class QWDictionaryFromAttributesTransformer : public NSValueTransformer {
  OBJECT(QWDictionaryFromAttributesTransformer, NSValueTransformer)
  Object transformedValue(const Object& attributes) const override;
  Class& transformedValueClass() const override { return NSDictionary::theClass(); }
};
