// A language and region, which determine how dates and numbers are written.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSLocale : public NSObject {
  OBJECT(NSLocale, NSObject)
  void init() override { identifier_ = ""; }
  void init(const String& identifier) { identifier_ = identifier; }  // such as "en" or "fr_CA"

  String localeIdentifier() const { return identifier_; }

  // Both functions return the settings of `DeviceProfile`.
  static Ref<NSLocale> currentLocale();
  static Array preferredLanguages();  // in the order of preference: (fr, en-CA)

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return identifier_->hash(); }
  String description() const override { return identifier_; }
  Object copy() const override { return self(); }

 private:
  String identifier_;
};
