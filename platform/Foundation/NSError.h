// An error: a domain, a code within that domain, and details.
#pragma once
#include "platform/Runtime/Values/Values.h"

inline constexpr char NSLocalizedDescriptionKey[] = "NSLocalizedDescription";
inline constexpr char NSPOSIXErrorDomain[] = "NSPOSIXErrorDomain";    // its codes are those of errno
inline constexpr char NSFormatErrorDomain[] = "NSFormatErrorDomain";  // data that can't be parsed or written

class NSError : public NSObject {
  OBJECT(NSError, NSObject)
  void init() override { init("", 0); }
  void init(const String& domain, int64_t code, const Dictionary& userInfo = {});

  const String& domain() const { return domain_; }
  int64_t code() const { return code_; }
  const Dictionary& userInfo() const { return userInfo_; }  // not copied
  String localizedDescription() const;
  // Returns whether the same operation may succeed later, because the system has caused the error.
  bool isSystemError() const { return equal(domain_, NSPOSIXErrorDomain); }

  String description() const override;
  Object copy() const override { return self(); }

  // Stores a new error in `*error`, unless `error` is null, and returns null:
  //
  //   return NSError::report(error, domain, code, "...");
  static std::nullptr_t report(Ref<NSError>* error, const String& domain, int64_t code, const String& description);
  // Stores an error about a file, with a code from errno, and returns false.
  static bool reportFileError(Ref<NSError>* error, int code, const String& path);

 private:
  String domain_;
  int64_t code_ = 0;
  Dictionary userInfo_;
};
