// Copies the value at a key path of one object to a key path of another object, immediately and after every change.
#pragma once
#include "framework/Classes/Bindings/Private/QWDataBlockBinder.h"

class QWDataBinder : public QWDataBlockBinder {
  OBJECT(QWDataBinder, QWDataBlockBinder)
  String keyPath1() const { return keyPath(); }
  void setKeyPath1(const String& keyPath) { setKeyPath(keyPath); }
  PROPERTY(String, keyPath2, setKeyPath2)
  Object instance1() const { return instance(); }
  void setInstance1(const Object& source) { setInstance(source); }
  Object instance2() const { return target(); }
  void setInstance2(const Object& destination) { setTarget(destination); }

  void reset() override;
  String description() const override;

 protected:
  bool startObserving(const Object& instance) override;
  void execute(const Object& value) override;
  bool copiesProperty() const override { return true; }
  Object observedValue() const override;
};
