#include "framework/Classes/Foundation/Public/NSObject+QWValidation.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Text/NSPredicate.h"

IMPLEMENT(QWObjectValidationResults)

static bool isValid(const Ref<QWProperty>& property) {
  auto attributes = property->extendedAttributes();
  auto predicate = attributes ? attributes->validationPredicate() : Ref<NSPredicate>();
  return !predicate || predicate->evaluateWithObject(property->value());
}

Ref<QWObjectValidationResults> validate(const Object& object) {
  return validatePropertiesNamed(object, allPropertyNames(object));
}

Ref<QWObjectValidationResults> validatePropertiesNamed(const Object& object, const Array& names) {
  auto invalid = make<NSMutableSet>();
  for (auto& name : *names)
    if (auto property = make<QWProperty>(object, as<NSString>(name)); !isValid(property)) invalid->addObject(property);
  auto results = make<QWObjectValidationResults>();
  results->setInvalidProperties(invalid);
  return results;
}
