// Caches the property descriptors of each class. They are created at the first request and never destroyed.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

using QWClassPropertyDescriptors = std::vector<Ref<QWClassPropertyDescriptor>>;

class QWClassPropertyDescriptorManager : public NSObject {
  OBJECT(QWClassPropertyDescriptorManager, NSObject)
  static QWClassPropertyDescriptorManager& defaultManager();

  // The class's own properties come first, then those of its superclasses, then those that the runtime doesn't list.
  const QWClassPropertyDescriptors& allPropertiesForClass(Class& c) const;
  const Array& allPropertieNamesForClass(Class& c) const;
  const QWClassPropertyDescriptors& allViewsPropertyForClass(Class& c) const;  // properties that hold a view
  QWClassPropertyDescriptor* propertyForClass(Key name, Class& c) const;       // null if there is none

  // Adds a property to a class whose properties have been requested before; otherwise an assertion fails. Lists that
  // were returned earlier don't change.
  void addPropertyDescriptorForClass(const Ref<QWClassPropertyDescriptor>& descriptor, Class& c);
};
