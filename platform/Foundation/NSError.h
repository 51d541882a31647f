// What went wrong: a domain, a code in it, and what else there is to know.
#pragma once
#include "platform/Runtime/Values/Values.h"

inline constexpr char NSLocalizedDescriptionKey[] = "NSLocalizedDescription";
inline constexpr char NSPOSIXErrorDomain[] = "NSPOSIXErrorDomain";    // codes of errno
inline constexpr char NSFormatErrorDomain[] = "NSFormatErrorDomain";  // data that can't be read or written

class NSError : public NSObject {
  OBJECT(NSError, NSObject)
  void init() override { init("", 0); }
  void init(const String& domain, int64_t code, const Dictionary& userInfo = {});

  const String& domain() const { return domain_; }
  int64_t code() const { return code_; }
  const Dictionary& userInfo() const { return userInfo_; }  // kept as given, not copied
  String localizedDescription() const;
  bool isSystemError() const { return equal(domain_, NSPOSIXErrorDomain); }  // which may be able to later

  String description() const override;
  Object copy() const override { return self(); }

  // Hands an error to a caller that asked for one: return NSError::report(error, domain, code, "...");
  static std::nullptr_t report(Ref<NSError>* error, const String& domain, int64_t code, const String& description);
  // The same from errno, for a file. Answers false, so that it can be returned.
  static bool reportFileError(Ref<NSError>* error, int code, const String& path);

 private:
  String domain_;
  int64_t code_ = 0;
  Dictionary userInfo_;
};
