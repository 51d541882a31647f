// Keeps the descriptors of each class's properties: gathered when somebody first asks, they stay with the class.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

using QWClassPropertyDescriptors = std::vector<Ref<QWClassPropertyDescriptor>>;

class QWClassPropertyDescriptorManager : public NSObject {
  OBJECT(QWClassPropertyDescriptorManager, NSObject)
  static QWClassPropertyDescriptorManager& defaultManager();

  // The class's own properties come first, then those of its superclasses, then those described by hand.
  const QWClassPropertyDescriptors& allPropertiesForClass(Class& c) const;
  const Array& allPropertieNamesForClass(Class& c) const;
  const QWClassPropertyDescriptors& allViewsPropertyForClass(Class& c) const;  // those that hold a view
  QWClassPropertyDescriptor* propertyForClass(Key name, Class& c) const;       // null when there is none

  // Only for a class whose properties somebody has asked for. Lists that were handed out before stay as they are.
  void addPropertyDescriptorForClass(const Ref<QWClassPropertyDescriptor>& descriptor, Class& c);
};
