#include "framework/Classes/Mock/Public/QWMockManager.h"

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/UnderWay.h"

IMPLEMENT(QWMockManager)

Ref<QWMockManager> QWMockManager::defaultManager() {
  static auto& shared = *new auto(make<QWMockManager>());
  return shared;
}

void QWMockManager::loadContentOfFileNamed(const String& name) {
  loadContentOfFile(pathOfFileNamedOfType(name, "mock"));
}
bool QWMockManager::importContentOfFileNamed(const String& name) {
  return appendContentOfFile(pathOfFileNamedOfType(name, "mock"));
}

static const bool hooked = exchange<QWObject, &QWObject::postInit>([](QWObject& object, auto& former) {
  struct Mocking {
    Dictionary values;
  };
  former();
  static auto& manager = *new auto(QWMockManager::defaultManager());  // asked for each record
  auto values = manager->dictionaryForClass(object.isa());
  // An object among the values may be of the same class: it has what stands there, and no more of its own kind in it.
  if (!values || WorkInProgress<Mocking>::find([&](auto& m) { return m.values == values; })) return;
  WorkInProgress<Mocking> now{{values}};
  transformToObject(values, &object);
});
