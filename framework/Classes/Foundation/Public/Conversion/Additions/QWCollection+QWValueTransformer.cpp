#include "framework/Classes/Foundation/Public/Conversion/Additions/NSArray+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"

static Ref<QWCollection> createCollection(Class& receiver, const Array& objects) {
  auto collection = QWCollection::collectionOfClass(receiver);
  collection->addObjectsFromArray(objects);
  return collection;
}
static Ref<QWCollection> collectionWithContent(Class& receiver, const Array& list, const String& contentClassName) {
  return createCollection(receiver, convertFromNSArrayWithContentClassName(list, contentClassName));
}
static Ref<QWCollection> collectionFromList(Class& receiver, const Array& list) {
  return createCollection(receiver, convertFromNSArray(list));
}
static Ref<QWCollection> collectionFromDictionary(Class& receiver, const Dictionary& dictionary) {
  return createCollection(receiver, convertFromNSDictionary(dictionary));
}

[[maybe_unused]] static const bool extended = QWCollection::theClass().extend({
    operation<collectionWithContent>("convertFromNSArray:withContentClassName:"),
    operation<collectionFromList>("convertFromNSArray:"),
    operation<collectionFromDictionary>("convertFromNSDictionary:"),
});
