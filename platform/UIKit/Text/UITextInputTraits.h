// The keyboard traits of a text control, such as the type of the keyboard and of its Return key.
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

// The list of all keyboard traits, each with its type, getter and setter. Text controls have a property for each.
#define KEYBOARD_TRAITS(TRAIT)                                                           \
  TRAIT(UITextAutocapitalizationType, autocapitalizationType, setAutocapitalizationType) \
  TRAIT(UITextAutocorrectionType, autocorrectionType, setAutocorrectionType)             \
  TRAIT(UIKeyboardType, keyboardType, setKeyboardType)                                   \
  TRAIT(UIKeyboardAppearance, keyboardAppearance, setKeyboardAppearance)                 \
  TRAIT(UIReturnKeyType, returnKeyType, setReturnKeyType)                                \
  TRAIT(bool, enablesReturnKeyAutomatically, setEnablesReturnKeyAutomatically)           \
  TRAIT(bool, secureTextEntry, setSecureTextEntry) /* the text shows as dots and can't be copied */

#define TRAIT_NAME(Type, name, setName) #name,
inline constexpr Protocol UITextInputTraits{"UITextInputTraits", {KEYBOARD_TRAITS(TRAIT_NAME)}};

#define TRAIT_VALUE(Type, name, setName) Type name{};
struct KeyboardTraits {
  KEYBOARD_TRAITS(TRAIT_VALUE)
};
