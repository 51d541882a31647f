// A set of characters, used to trim, split and check strings.
#pragma once
#include "platform/Runtime/Values/NSString.h"

using CharacterSet = Ref<NSCharacterSet>;

class NSCharacterSet : public NSObject {
  OBJECT(NSCharacterSet, NSObject)
  void init(std::u16string pattern);  // an ICU set pattern, such as [\p{Nd}]

  static CharacterSet whitespaceCharacterSet();  // spaces and tabs
  static CharacterSet newlineCharacterSet();
  static CharacterSet whitespaceAndNewlineCharacterSet();
  static CharacterSet decimalDigitCharacterSet();
  static CharacterSet characterSetWithCharactersInString(const String& characters);

  bool characterIsMember(char32_t character) const;
  CharacterSet invertedSet() const;
  CharacterSet united(const CharacterSet& other) const;

 protected:
  ~NSCharacterSet() override;

 private:
  void* set_ = nullptr;
};
