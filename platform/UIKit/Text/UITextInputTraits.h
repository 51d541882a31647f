// How the keyboard serves a text control.
#pragma once
#include "platform/Runtime/Runtime.h"

enum UITextAutocapitalizationType : int64_t {
  UITextAutocapitalizationTypeNone,
  UITextAutocapitalizationTypeWords,
  UITextAutocapitalizationTypeSentences,
  UITextAutocapitalizationTypeAllCharacters
};
enum UITextAutocorrectionType : int64_t {
  UITextAutocorrectionTypeDefault,
  UITextAutocorrectionTypeNo,
  UITextAutocorrectionTypeYes
};
enum UIKeyboardType : int64_t {
  UIKeyboardTypeDefault,
  UIKeyboardTypeASCIICapable,
  UIKeyboardTypeNumbersAndPunctuation,
  UIKeyboardTypeURL,
  UIKeyboardTypeNumberPad,
  UIKeyboardTypePhonePad,
  UIKeyboardTypeNamePhonePad,
  UIKeyboardTypeEmailAddress,
  UIKeyboardTypeDecimalPad,
  UIKeyboardTypeAlphabet = UIKeyboardTypeASCIICapable
};
enum UIKeyboardAppearance : int64_t { UIKeyboardAppearanceDefault, UIKeyboardAppearanceAlert };
enum UIReturnKeyType : int64_t {
  UIReturnKeyDefault,
  UIReturnKeyGo,
  UIReturnKeyJoin = 3,
  UIReturnKeyNext,
  UIReturnKeyRoute,
  UIReturnKeySearch,
  UIReturnKeySend,
  UIReturnKeyDone = 9,
  UIReturnKeyEmergencyCall
};

inline constexpr Protocol UITextInputTraits{
    "UITextInputTraits",
    {"autocapitalizationType", "autocorrectionType", "keyboardType", "keyboardAppearance", "returnKeyType",
     "enablesReturnKeyAutomatically", "secureTextEntry"}};

// The traits of one control, which has the same properties and keeps them here.
class UITextTraits : public NSObject {
  OBJECT(UITextTraits, NSObject)
  UITextTraits() { autocapitalizationType_ = UITextAutocapitalizationTypeSentences; }
  PROPERTY(UITextAutocapitalizationType, autocapitalizationType, setAutocapitalizationType)
  PROPERTY(UITextAutocorrectionType, autocorrectionType, setAutocorrectionType)
  PROPERTY(UIKeyboardType, keyboardType, setKeyboardType)
  PROPERTY(UIKeyboardAppearance, keyboardAppearance, setKeyboardAppearance)
  PROPERTY(UIReturnKeyType, returnKeyType, setReturnKeyType)
  PROPERTY(bool, enablesReturnKeyAutomatically, setEnablesReturnKeyAutomatically)
  PROPERTY(bool, secureTextEntry, setSecureTextEntry)  // the text shows as dots and can't be copied

  std::function<void()> whenChanged;

 protected:
  template <int rules, class T, class V>
  void write(T& slot, V value, const char* key) {
    NSObject::write<rules>(slot, std::move(value), key);
    if (whenChanged) whenChanged();
  }
};
