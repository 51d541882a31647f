// A language and region, whose habits texts, dates and numbers follow.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSLocale : public NSObject {
  OBJECT(NSLocale, NSObject)
  void init() override { identifier_ = ""; }
  void init(const String& identifier) { identifier_ = identifier; }  // en, fr_CA

  String localeIdentifier() const { return identifier_; }

  // Those of the device profile.
  static Ref<NSLocale> currentLocale();
  static Array preferredLanguages();  // the best one first: (fr, en-CA)

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return identifier_->hash(); }
  String description() const override { return identifier_; }
  Object copy() const override { return self(); }

 private:
  String identifier_;
};
