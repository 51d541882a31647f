// Checks an object's properties with the predicates that are declared for them.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"

class QWObjectValidationResults : public NSObject {
  OBJECT(QWObjectValidationResults, NSObject)
  void init() override { invalidProperties_ = make<NSMutableSet>(); }

  PROPERTY(Ref<NSSet>, invalidProperties, setInvalidProperties)  // a QWProperty for each invalid property
  bool isValid() const { return invalidProperties_->count() == 0; }
};

// Properties without a predicate are valid. Names of properties that don't exist are ignored.
Ref<QWObjectValidationResults> validate(const Object& object);
Ref<QWObjectValidationResults> validatePropertiesNamed(const Object& object, const Array& names);
