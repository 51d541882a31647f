// A record whose properties are the user's settings: it begins with what was stored, and stores every change at once.
// Its first values come from a property list of the application that is named after the class.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"

class QWUserDefaults : public QWObject {
  OBJECT(QWUserDefaults, QWObject)
  void init() override;
  void dealloc() override;

  void initFromPlist();
  void initFromUserDefaults();

  // In place of what records do: here every stored property is observed.
  void initializeKVO() override {}
  void uninitializeKVO() override {}
  void observeAllProperties();
  void unobserveAllProperties();
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  void storeProperty(const String& name);
  String storedKey(const String& name) const;

  std::vector<String> observedNames_;  // none in settings that come out of an archive
};
