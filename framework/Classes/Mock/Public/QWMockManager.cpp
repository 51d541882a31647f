#include "framework/Classes/Mock/Public/QWMockManager.h"

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/WorkInProgress.h"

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

static const bool hooked = exchange<QWObject, &QWObject::postInit>([](QWObject& object, auto& original) {
  struct Mocking {
    Dictionary values;
  };
  original();
  // Cached, because this runs for each new model object.
  static auto& manager = *new auto(QWMockManager::defaultManager());
  auto values = manager->dictionaryForClass(object.isa());
  // The values may contain an object of the same class. It only gets the values that are written there, otherwise
  // objects would be created inside each other without end.
  if (!values || WorkInProgress<Mocking>::find([&](auto& m) { return m.values == values; })) return;
  WorkInProgress<Mocking> now{{values}};
  transformToObject(values, &object);
});
