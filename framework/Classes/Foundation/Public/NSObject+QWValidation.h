// Checks an object's properties with the predicates that it declares for them.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"

class QWObjectValidationResults : public NSObject {
  OBJECT(QWObjectValidationResults, NSObject)
  void init() override { invalidProperties_ = make<NSMutableSet>(); }

  PROPERTY(Ref<NSSet>, invalidProperties, setInvalidProperties)  // a QWProperty for each one that failed
  bool isValid() const { return invalidProperties_->count() == 0; }
};

// Properties without a predicate are valid, names without a property are skipped.
Ref<QWObjectValidationResults> validate(const Object& object);
Ref<QWObjectValidationResults> validatePropertiesNamed(const Object& object, const Array& names);
