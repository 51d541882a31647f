// Writes the value behind a key path of one object into a key path of another one, at once and after every change.
#pragma once
#include "framework/Classes/Bindings/Private/QWTargetBinding.h"

class QWDataBinder : public QWTargetBinding {
  OBJECT(QWDataBinder, QWTargetBinding)
  PROPERTY(String, keyPath1, setKeyPath1)
  PROPERTY(String, keyPath2, setKeyPath2)
  Object instance1() const { return instance(); }
  void setInstance1(const Object& source) { setInstance(source); }
  Object instance2() const { return target(); }
  void setInstance2(const Object& destination) { setTarget(destination); }

  void reset() override;
  String description() const override;
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 protected:
  bool watch(const Object& instance) override;
  void ignore(const Object& instance) override;
  void execute(const Object& value) override;
};
