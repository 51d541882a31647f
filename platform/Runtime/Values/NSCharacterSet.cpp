#include "platform/Runtime/Values/NSCharacterSet.h"

#include <unicode/uniset.h>

IMPLEMENT(NSCharacterSet)

static icu::UnicodeSet& icuSet(void* set) { return *static_cast<icu::UnicodeSet*>(set); }

NSCharacterSet::~NSCharacterSet() { delete static_cast<icu::UnicodeSet*>(set_); }

void NSCharacterSet::init(std::u16string pattern) {
  UErrorCode error = U_ZERO_ERROR;
  auto set = std::make_unique<icu::UnicodeSet>(icu::UnicodeString(pattern.data(), int(pattern.size())), error);
  if (U_FAILURE(error)) throw NSException(NSInvalidArgumentException, "the pattern of a character set is invalid");
  set->freeze();
  set_ = set.release();
}

#define NAMED_SET(name, pattern)                                                 \
  CharacterSet NSCharacterSet::name() {                                          \
    static auto& set = *new auto(make<NSCharacterSet>(std::u16string(pattern))); \
    return set;                                                                  \
  }
NAMED_SET(whitespaceCharacterSet, u"[\\p{Zs}\\t]")
NAMED_SET(newlineCharacterSet, u"[\\u000A-\\u000D\\u0085\\u2028\\u2029]")
NAMED_SET(whitespaceAndNewlineCharacterSet, u"[\\p{Z}\\u0009-\\u000D\\u0085]")
NAMED_SET(decimalDigitCharacterSet, u"[\\p{Nd}]")

CharacterSet NSCharacterSet::characterSetWithCharactersInString(const String& characters) {
  auto units = characters->utf16();
  auto set = make<NSCharacterSet>(u"[]");
  auto& thawed = *static_cast<icu::UnicodeSet*>(icuSet(set->set_).cloneAsThawed());
  delete static_cast<icu::UnicodeSet*>(set->set_);
  thawed.addAll(icu::UnicodeString(units.data(), int(units.size()))).freeze();
  set->set_ = &thawed;
  return set;
}

bool NSCharacterSet::characterIsMember(char32_t character) const { return icuSet(set_).contains(UChar32(character)); }
CharacterSet NSCharacterSet::invertedSet() const {
  icu::UnicodeString pattern;
  icu::UnicodeSet(0, 0x10FFFF).removeAll(icuSet(set_)).toPattern(pattern, true);
  return make<NSCharacterSet>(std::u16string(pattern.getBuffer(), size_t(pattern.length())));
}
CharacterSet NSCharacterSet::united(const CharacterSet& other) const {
  icu::UnicodeString pattern;
  icu::UnicodeSet().addAll(icuSet(set_)).addAll(icuSet(other->set_)).toPattern(pattern, true);
  return make<NSCharacterSet>(std::u16string(pattern.getBuffer(), size_t(pattern.length())));
}
