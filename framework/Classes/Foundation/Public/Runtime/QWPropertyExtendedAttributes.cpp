#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"

#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

IMPLEMENT(QWPropertyExtendedAttributes)

QWPropertyExtendedAttributes& QWPropertyExtendedAttributes::extendedAttributesForObjectProperty(
    const Object& object, const QWClassPropertyDescriptor& property) {
  thread_local auto attributes = make<QWPropertyExtendedAttributes>();
  attributes->reset();
  if (property.isCollection()) attributes->setCreatable(true);

  Open<void(NSObject&, QWPropertyExtendedAttributes&)> describe(property.extendedAttributesSelector().name());
  if (object) describe.ifAnswered(*object, *attributes);
  return *attributes;
}

void QWPropertyExtendedAttributes::reset() {
  if (attributes_->count()) attributes_->removeAllObjects();
}
