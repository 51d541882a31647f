#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"

#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

static constexpr struct {
  PropertyRules rule;
  void (QWPropertyExtendedAttributes::*set)(bool);
  bool value;
} declarations[] = {{Transient, &QWPropertyExtendedAttributes::setSerializable, false},
                    {Creatable, &QWPropertyExtendedAttributes::setCreatable, true},
                    {NotCreatable, &QWPropertyExtendedAttributes::setCreatable, false},
                    {DeepCopy, &QWPropertyExtendedAttributes::setDeepCopy, true},
                    {NotCopiable, &QWPropertyExtendedAttributes::setCopiable, false},
                    {NotComparable, &QWPropertyExtendedAttributes::setComparable, false},
                    {NotHashable, &QWPropertyExtendedAttributes::setHashable, false}};

QWPropertyExtendedAttributes& QWPropertyExtendedAttributes::extendedAttributesForObjectProperty(
    const Object& object, const QWClassPropertyDescriptor& property) {
  thread_local QWPropertyExtendedAttributes attributes;
  attributes = {};
  if (property.isCollection()) attributes.setCreatable(true);
  attributes.rules_ = property.rules();
  if (attributes.rules_ & ~(Copy | ReadOnly))
    for (auto& d : declarations)
      if (attributes.rules_ & d.rule) (attributes.*d.set)(d.value);
  attributes.setContentType(property.contentType());

  Open<void(NSObject&, QWPropertyExtendedAttributes&)> describe(property.extendedAttributesSelector());
  if (object) describe.callIfImplemented(*object, attributes);
  return attributes;
}

void QWPropertyExtendedAttributes::setEdited(const Object& value, Key key) {
  if (!attributes_) attributes_ = make<NSMutableDictionary>();
  attributes_->setValueForKey(value, key);
}
