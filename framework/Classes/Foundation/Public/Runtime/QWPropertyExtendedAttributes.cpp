#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"

#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

QWPropertyExtendedAttributes& QWPropertyExtendedAttributes::extendedAttributesForObjectProperty(
    const Object& object, const QWClassPropertyDescriptor& property) {
  thread_local QWPropertyExtendedAttributes attributes;
  attributes = {};
  if (property.isCollection()) attributes.setCreatable(true);

  Open<void(NSObject&, QWPropertyExtendedAttributes&)> describe(property.extendedAttributesSelector().name());
  if (object) describe.ifAnswered(*object, attributes);
  return attributes;
}
