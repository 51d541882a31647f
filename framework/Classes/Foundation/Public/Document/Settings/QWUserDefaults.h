// A model object whose properties are the user's settings. It starts with the stored values, and stores each change
// immediately. Defaults come from a property list of the application that is named after the class.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"

class QWUserDefaults : public QWObject {
  OBJECT(QWUserDefaults, QWObject)
  void init() override;
  void dealloc() override;

  void initFromPlist();
  void initFromUserDefaults();

  // Both functions do nothing, because observeAllProperties() observes all stored properties, not only those with an
  // operation for changes.
  void initializeKVO() override {}
  void uninitializeKVO() override {}
  void observeAllProperties();
  void unobserveAllProperties();
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  void storeProperty(const String& name);
  String storedKey(const String& name) const;

  // The names of the observed properties. Empty if the settings were read from an archive.
  std::vector<String> observedNames_;
};
