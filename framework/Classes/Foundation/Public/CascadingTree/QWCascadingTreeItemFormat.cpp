/*
 * Turns selector keys into a list of parts and back into text with one fixed spelling. Matching
 * relies on that spelling: the key built from an object's current values is compared as plain
 * text, so both writers share the code that appends a condition. Keys without brackets or outer
 * spaces skip the parsing.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"

IMPLEMENT(QWCascadingTreeItemFormat)

// ---- parsing and writing keys

static String withoutQuotes(std::string_view text) {
  // Quotes go first, so spaces inside them are trimmed as well: ' 3 ' becomes 3.
  std::string plain(text);
  std::erase(plain, '\'');
  return std::string(trimmed(plain));
}

// Index 0 holds the identifier, odd indexes hold names and even ones values: "UILabel[ tag = 3 ]"
// gives UILabel, tag, 3. The methods below depend on this layout.
Array QWCascadingTreeItemFormat::parseFormat(Key key) {
  auto open = key.find('[');
  auto parts = make<NSMutableArray>();
  parts->addObject(std::string(trimmed(key.substr(0, open))));
  if (open == key.npos) return parts;

  auto close = key.find(']', open);
  if (close == key.npos) {
    QWDebugLog(nullptr, "Invalid format for '%@' : Cannot find end selector character ']'", key);
    return parts;
  }
  forEachPart(key.substr(open + 1, close - open - 1), ';', [&](std::string_view pair) {
    auto sign = pair.find('=');
    // Exactly one "=" is required, so a value can't contain one. It also means that `sign` is a
    // valid position below.
    if (std::count(pair.begin(), pair.end(), '=') != 1)
      return assertionFailure(
          ::format("Invalid format for '%@' : invalid property value pair '%@'", key, pair)->utf8());
    parts->addObject(withoutQuotes(pair.substr(0, sign)));
    parts->addObject(withoutQuotes(pair.substr(sign + 1)));
  });
  return parts;
}

static void appendCondition(std::string& conditions, Key name, Key value) {
  if (!conditions.empty()) conditions += ';';
  ((conditions += name) += "='") += value;
  conditions += '\'';
}

String QWCascadingTreeItemFormat::formatFromSplittedFormat(const Array& parts) {
  if (!parts->count()) {
    assertionFailure("no identifier for format");
    return "";
  }
  if (parts->count() == 1) return as<NSString>(parts[0]);
  std::string conditions;
  for (size_t i = 1; i + 1 < parts->count(); i += 2)
    appendCondition(conditions, as<NSString>(parts[i]), as<NSString>(parts[i + 1]));
  return as<NSString>(parts[0])->utf8() + "[" + conditions + "]";
}

bool QWCascadingTreeItemFormat::mayNeedNormalizing(Key text) {
  // Without "[", `close` is npos too, so the next line handles both plain text and a missing "]".
  auto open = text.find('['), close = open == text.npos ? open : text.find(']', open);
  if (close == text.npos) return open == text.npos && trimmed(text).size() != text.size();
  // A single malformed pair is enough for false: "a[0]" has no "=" and is rejected, "a[b=0]"
  // passes.
  bool selects = true;
  forEachPart(text.substr(open + 1, close - open - 1), ';',
              [&](std::string_view pair) { selects &= std::count(pair.begin(), pair.end(), '=') == 1; });
  return selects;
}

// ---- matching objects

void QWCascadingTreeItemFormat::init(const String& key) {
  // Shared by all formats without conditions and never destroyed, so properties() isn't null after
  // init().
  static const auto& none = *new auto(make<NSArray>());
  auto letters = Key(key);
  bool isPlain = letters.find('[') == letters.npos && trimmed(letters).size() == letters.size();
  auto parts = isPlain ? Array() : parseFormat(letters);
  auto identifier = isPlain ? key : as<NSString>(parts[0]);
  format_ = isPlain ? key : formatFromSplittedFormat(parts);
  objectClass_ = Class::named(identifier);
  if (!objectClass_) propertyName_ = identifier;
  properties_ = none;
  // `parts` is null for a plain key, so isPlain has to be tested before the count.
  if (isPlain || parts->count() == 1) return;
  auto names = make<NSMutableArray>();
  for (size_t i = 1; i < parts->count(); i += 2) names->addObject(parts[i]);
  properties_ = names;
}

// For UILabel[tag='3'] and an object whose tag is 5, the result is UILabel[tag='5'], which differs
// from format(), so the object doesn't match.
std::string QWCascadingTreeItemFormat::formatForObjectPropertyNameClassName(const Object& object, Key propertyName,
                                                                            Key className) const {
  std::string key(propertyName_ ? propertyName : className);
  if (!properties_->count()) return key;
  std::string conditions;
  for (auto& name : properties_) {
    auto property = QWProperty::weakPropertyWithObjectKeyPath(object, as<NSString>(name));
    // The result then lacks a condition that format() has, so the two texts can't be equal.
    if (!property->descriptor()) continue;
    // A property without a value is written as "null", so a selector can ask for that with
    // [name='null'].
    auto value = as<NSString>(transformPropertyToClass(property, &NSString::theClass()));
    appendCondition(conditions, as<NSString>(name), value ? value : "null");
  }
  return key + "[" + conditions + "]";
}

String QWCascadingTreeItemFormat::description() const {
  return ::format("%@ <%p> : {\nformat : %@\nobjectClass : %@\npropertyName : %@\nproperties : %@\n}", isa().name(),
                  this, format_, Object(objectClass_), propertyName_, properties_);
}
