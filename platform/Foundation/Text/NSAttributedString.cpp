/*
 * Keeps a string with a list of parts that together cover it without gaps. The list is built by
 * appendPart, which drops empty ranges and merges equal neighbours, so the same division into
 * attributes gives the same list and isEqual can compare part by part. The mutable class replaces
 * string_ and rebuilds or extends parts_, but leaves existing attribute dictionaries unchanged.
 */
#include "platform/Foundation/Text/NSAttributedString.h"

#include <algorithm>

IMPLEMENT(NSAttributedString)
IMPLEMENT(NSMutableAttributedString)

void NSAttributedString::init(const String& string, const Dictionary& attributes) {
  // Copied, so that later changes to a mutable string don't reach this one. Without a string the
  // text stays empty and has no parts.
  if (string) string_ = String::adopt(string->copy().releaseOwnership());
  appendPart({0, length()}, attributes ? as<NSDictionary>(attributes->copy()) : make<NSDictionary>());
}
void NSAttributedString::init(const Ref<NSAttributedString>& other) {
  string_ = other->string_;
  parts_ = other->parts_;
}

void NSAttributedString::appendPart(NSRange range, const Dictionary& attributes) {
  if (!range.length) return;
  // The range must begin where the last part ends, because merging only adds its length.
  if (parts_.empty() || !equal(parts_.back().attributes, attributes))
    parts_.push_back({range, attributes});
  else
    parts_.back().range.length += range.length;
}

Dictionary NSAttributedString::attributesAtIndexEffectiveRange(size_t index, NSRange* range) const {
  // An empty string has no parts, so any index raises the exception.
  for (auto& part : parts_)
    if (part.range.contains(index)) {
      if (range) *range = part.range;
      return part.attributes;
    }
  throw NSException(NSRangeException, "a string has no attributes at index " + std::to_string(index));
}
Object NSAttributedString::attributeAtIndexEffectiveRange(Key name, size_t index, NSRange* range) const {
  return attributesAtIndexEffectiveRange(index, range)[name];
}

bool NSAttributedString::isEqual(const Object& other) const {
  auto text = as<NSAttributedString>(other);
  return text && equal(text->string_, string_) &&
         std::equal(parts_.begin(), parts_.end(), text->parts_.begin(), text->parts_.end(),
                    [](auto& a, auto& b) { return a.range == b.range && equal(a.attributes, b.attributes); });
}
String NSAttributedString::description() const {
  std::string text;
  for (auto& part : parts_) text += format("%@%@", string_->substringWithRange(part.range), part.attributes)->utf8();
  return text;
}
Object NSAttributedString::mutableCopy() const {
  return make<NSMutableAttributedString>(Ref<NSAttributedString>::known(self().root()));
}
// Unlike the base class, this can't return itself, because the copy must not follow later changes.
Object NSMutableAttributedString::copy() const {
  return make<NSAttributedString>(Ref<NSAttributedString>::known(self().root()));
}

void NSMutableAttributedString::appendAttributedString(const Ref<NSAttributedString>& other) {
  // Read before string_ grows, to move the new parts behind the old text: appending "cd" to "ab"
  // turns {0, 2} into {2, 2}.
  auto at = length();
  auto parts = other->parts();  // copied, because `other` may be this string
  string_ = string_->stringByAppendingString(other->string());
  for (auto& part : parts) appendPart({at + part.range.location, part.range.length}, part.attributes);
}

void NSMutableAttributedString::addAttributeValueRange(Key name, const Object& value, NSRange range) {
  // Subtracting avoids the overflow that location + length could have, and the first test keeps
  // the difference from wrapping.
  if (range.length > length() || range.location > length() - range.length)
    throw NSException(NSRangeException, "attributes can't be added beyond the end of a string");
  for (auto& part : std::exchange(parts_, {})) {
    auto changed = as<NSMutableDictionary>(part.attributes->mutableCopy());
    changed->setValueForKey(value, name);
    // Cuts the part in three. For the part {4, 6} and the range {0, 6}, from is 4 and to is 6,
    // which gives {4, 0}, {4, 2} and {6, 4}. A part outside the range gets an empty middle and
    // stays as it was.
    auto from = std::clamp(range.location, part.range.location, part.range.end());
    auto to = std::clamp(range.end(), from, part.range.end());
    appendPart({part.range.location, from - part.range.location}, part.attributes);
    appendPart({from, to - from}, as<NSDictionary>(changed->copy()));
    appendPart({to, part.range.end() - to}, part.attributes);
  }
}
