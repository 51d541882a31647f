#include "platform/AddressBook/ContactCard.h"

#include <charconv>
#include <cstring>
#include <optional>

#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Text/NSStringEncoding.h"
#include "platform/Foundation/Time/NSLocale.h"
#include "platform/Runtime/Values/ASCIILetters.h"

IMPLEMENT(ContactCard)

namespace {

struct FieldPosition {
  const char* field;
  size_t component;
  bool isList;
};
constexpr FieldPosition fieldPositions[] = {{"N", 1, false},   {"N", 0, false},    {"NICKNAME", 0, false},
                                            {"ORG", 0, false}, {"EMAIL", 0, true}, {"TEL", 0, true},
                                            {"ADR", 0, true},  {"URL", 0, true},   {"X-SOCIALPROFILE", 0, true}};

constexpr std::pair<const char*, size_t> addressParts[] = {{ContactStreetKey, 2},
                                                           {ContactCityKey, 3},
                                                           {ContactStateKey, 4},
                                                           {ContactPostalCodeKey, 5},
                                                           {ContactCountryKey, 6}};

// ---- escaping and splitting values

std::string escaped(std::string_view text) {
  std::string result;
  for (char c : text) {
    if (c == '\r') continue;
    if (strchr("\\;,\n", c) && c) result += '\\';
    result += c == '\n' ? 'n' : c;
  }
  return result;
}
std::string unescaped(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i)
    if (text[i] != '\\' || i + 1 == text.size())
      result += text[i];
    else
      result += strchr("nN", text[++i]) && text[i] ? '\n' : text[i];
  return result;
}
// Splits a value at its semicolons. The parts are still escaped.
std::vector<std::string> componentsOf(std::string_view value) {
  std::vector<std::string> result(1);
  for (size_t i = 0; i < value.size(); ++i) {
    if (value[i] == ';') {
      result.emplace_back();
      continue;
    }
    result.back() += value[i];
    if (value[i] == '\\' && i + 1 < value.size()) result.back() += value[++i];
  }
  return result;
}
std::string joined(const std::vector<std::string>& components) {
  std::string value;
  for (auto& component : components) value += (&component == &components[0] ? "" : ";") + component;
  return value;
}
std::string componentAt(const std::vector<std::string>& components, size_t i) {
  return i < components.size() ? unescaped(components[i]) : "";
}
std::string textOf(const Object& value) { return is<NSString>(value) ? as<NSString>(value)->utf8() : ""; }
String nullIfEmpty(const std::string& text) { return text.empty() ? String() : String(text); }

// Decodes characters such as =C3=A9, which stands for é.
std::string decodeQuotedPrintable(std::string_view text) {
  std::string bytes;
  for (size_t i = 0; i < text.size(); ++i) {
    unsigned byte = 0;
    auto digits = text.substr(i + 1, 2);
    bool isCode = text[i] == '=' && digits.size() == 2 &&
                  std::from_chars(digits.data(), digits.data() + 2, byte, 16).ptr == digits.data() + 2;
    bytes += isCode ? char(byte) : text[i];
    if (isCode) i += 2;
  }
  return bytes;
}
std::string fromCharacterSet(const std::string& bytes, const std::string& set) {
  for (auto& known : {set, std::string("utf-8"), std::string("windows-1252")})
    if (auto text = known.empty() ? nullptr : textInCharacterSet(make<NSData>(bytes), known)) return text->utf8();
  return bytes;
}

}  // namespace

// One line of a card, such as item1.EMAIL;TYPE=HOME:alba@example.org
struct ContactCard::Line {
  explicit Line(std::string_view line) {
    bool isQuoted = false;
    size_t end = 0;
    std::vector<std::string> parts(1);
    for (; end < line.size() && (isQuoted || line[end] != ':'); ++end) {
      if (line[end] == '"') isQuoted = !isQuoted && line.find('"', end + 1) != line.npos;
      if (line[end] == ';' && !isQuoted)
        parts.emplace_back();
      else if (line[end] != '"')
        parts.back() += line[end];
    }
    value = line.substr(std::min(end + 1, line.size()));
    auto dot = parts[0].find('.') + 1;
    group = parts[0].substr(0, dot);
    name = parts[0].substr(dot);
    parameters.assign(parts.begin() + 1, parts.end());
  }
  std::string parameter(std::string_view key) const {
    for (auto& p : parameters) {
      auto equals = p.find('=');
      if (equals != p.npos && equalIgnoringCase(std::string_view(p).substr(0, equals), key))
        return p.substr(equals + 1);
    }
    return "";
  }
  // Files of some programs contain the encoding without its parameter name: QUOTED-PRINTABLE instead of
  // ENCODING=QUOTED-PRINTABLE.
  std::string encoding() const {
    for (auto& p : parameters)
      if (equalIgnoringCase(p, "QUOTED-PRINTABLE") || equalIgnoringCase(p, "BASE64")) return p;
    return parameter("ENCODING");
  }
  bool isQuotedPrintable() const { return equalIgnoringCase(encoding(), "QUOTED-PRINTABLE"); }
  // Returns the first type that tells apart a person's addresses or numbers, such as HOME. PREF, INTERNET and VOICE
  // don't, so they are skipped.
  std::string type() const {
    for (auto& p : parameters) {
      if (!equalIgnoringCase(std::string_view(p).substr(0, 5), "TYPE=")) continue;
      for (size_t at = 5; at < p.size();) {
        auto end = std::min(p.find(',', at), p.size());
        auto type = p.substr(at, end - at);
        if (!equalIgnoringCase(type, "PREF") && !equalIgnoringCase(type, "INTERNET") &&
            !equalIgnoringCase(type, "VOICE"))
          return type;
        at = end + 1;
      }
    }
    return "";
  }
  // Returns the line in version 3 of the format. In version 2.1, a type has no parameter name (HOME instead of
  // TYPE=HOME), and strings can have other encodings.
  std::string asVersion3() const {
    auto line = group + name;
    for (auto& p : parameters) {
      auto key = std::string_view(p).substr(0, p.find('='));
      auto what = std::string_view(p).substr(key.size() == p.size() ? 0 : key.size() + 1);
      if (equalIgnoringCase(key, "CHARSET") || equalIgnoringCase(what, "QUOTED-PRINTABLE")) continue;
      line += equalIgnoringCase(what, "BASE64") ? ";ENCODING=b" : key.size() == p.size() ? ";TYPE=" + p : ";" + p;
    }
    line += ':';
    for (char c : fromCharacterSet(isQuotedPrintable() ? decodeQuotedPrintable(value) : value, parameter("CHARSET")))
      if (c == '\n')
        line += "\\n";
      else if (c != '\r')
        line += c;
    return line;
  }

  std::string group, name, value;  // `group` includes its dot, as in "item1."
  std::vector<std::string> parameters;
};

// ---- reading and writing

void ContactCard::init() { lines_ = {"VERSION:3.0", "N:;;;;", "FN:"}; }

std::vector<std::string> ContactCard::unfoldedLines(std::string_view text) {
  std::vector<std::string> lines;
  // True if the last line is encoded as quoted-printable. Only determined if needed, because the line may be very long.
  std::optional<bool> isQuotedPrintable;
  if (text.starts_with("\uFEFF")) text.remove_prefix(3);
  for (size_t at = 0; at < text.size();) {
    auto end = std::min(text.find('\n', at), text.size());
    auto line = text.substr(at, end - at);
    if (line.ends_with('\r')) line.remove_suffix(1);
    bool endsWithEquals = !lines.empty() && lines.back().ends_with('=');
    if (endsWithEquals && !isQuotedPrintable) isQuotedPrintable = Line(lines.back()).isQuotedPrintable();
    if (endsWithEquals && *isQuotedPrintable) {
      lines.back().replace(lines.back().size() - 1, 1, line);
    } else if (!lines.empty() && (line.starts_with(' ') || line.starts_with('\t'))) {
      lines.back() += line.substr(1);
    } else if (!line.empty()) {
      lines.emplace_back(line);
      isQuotedPrintable = {};
    }
    at = end + 1;
  }
  return lines;
}

std::vector<Ref<ContactCard>> ContactCard::read(std::string_view text, bool& isIntact) {
  std::vector<Ref<ContactCard>> cards;
  Ref<ContactCard> card;
  isIntact = true;
  for (auto& line : unfoldedLines(text)) {
    auto trimmed = std::string_view(line).substr(0, line.find_last_not_of(' ') + 1);
    if (equalIgnoringCase(trimmed, "BEGIN:VCARD")) {
      isIntact &= !card;
      card = make<ContactCard>();
      card->lines_.clear();
    } else if (equalIgnoringCase(trimmed, "END:VCARD") && card) {
      card->convertToVersion3();
      cards.push_back(std::exchange(card, nullptr));
    } else if (card) {
      card->lines_.push_back(line);
    } else {
      isIntact = false;
    }
  }
  isIntact &= !card;
  return cards;
}

void ContactCard::convertToVersion3() {
  bool isOld = std::any_of(lines_.begin(), lines_.end(), [](auto& l) { return equalIgnoringCase(l, "VERSION:2.1"); });
  for (auto& line : lines_)
    if (isOld) line = equalIgnoringCase(line, "VERSION:2.1") ? "VERSION:3.0" : Line(line).asVersion3();
  // In version 4, a card may have only a full name (FN). It is used as the first name.
  auto lineNamed = [&](const char* field) {
    return std::find_if(lines_.begin(), lines_.end(), [&](auto& l) { return equalIgnoringCase(Line(l).name, field); });
  };
  if (lineNamed("N") != lines_.end() || lineNamed("FN") == lines_.end()) return;
  if (auto fullName = Line(*lineNamed("FN")).value; !fullName.empty())
    lines_.push_back("N:;" + joined({fullName}) + ";;;");
}

// Lines of more than 75 bytes are continued in the next line, but never broken inside a character.
static void writeFolded(std::string& text, std::string_view line) {
  for (size_t width = 75; line.size() > width; width = 74) {
    size_t end = width;
    while (end > 1 && (line[end] & 0xC0) == 0x80) --end;
    text += std::string(line.substr(0, end)) + "\r\n ";
    line.remove_prefix(end);
  }
  text += std::string(line) + "\r\n";
}
void ContactCard::write(std::string& text) const {
  text += "BEGIN:VCARD\r\n";
  for (auto& line : lines_) writeFolded(text, line);
  text += "END:VCARD\r\n";
}

String ContactCard::value(ContactProperty property) const {
  auto& position = fieldPositions[property];
  for (auto& text : lines_)
    if (Line line(text); equalIgnoringCase(line.name, position.field))
      return nullIfEmpty(componentAt(componentsOf(line.value), position.component));
  return {};
}

bool ContactCard::setValue(const Object& value, ContactProperty property) {
  auto& position = fieldPositions[property];
  if (position.isList || (value && !is<NSString>(value))) return false;
  auto setComponent = [&](std::string_view field, size_t component, const std::string& to) {
    auto found =
        std::find_if(lines_.begin(), lines_.end(), [&](auto& l) { return equalIgnoringCase(Line(l).name, field); });
    if (found == lines_.end()) found = lines_.insert(lines_.end(), std::string(field) + ":");
    auto components = componentsOf(Line(*found).value);
    if (components.size() <= component) components.resize(component + 1);
    components[component] = escaped(to);
    auto head = found->substr(0, found->size() - Line(*found).value.size());
    *found = head + (head.ends_with(':') ? "" : ":") + joined(components);
  };
  setComponent(position.field, position.component, textOf(value));
  if (!equalIgnoringCase(position.field, "N")) return true;
  auto first = textOf(this->value(ContactFirstName)), last = textOf(this->value(ContactLastName));
  setComponent("FN", 0, first + (first.empty() || last.empty() ? "" : " ") + last);
  return true;
}

// ---- lists

std::vector<ContactValue> ContactCard::values(ContactProperty property) const {
  std::vector<ContactValue> result;
  for (auto& text : lines_) {
    Line line(text);
    if (!equalIgnoringCase(line.name, fieldPositions[property].field)) continue;
    auto components = componentsOf(line.value);
    auto type = nullIfEmpty(labelOf(line));
    if (property == ContactAddress) {
      auto address = make<NSMutableDictionary>();
      for (auto& [key, i] : addressParts)
        if (auto known = nullIfEmpty(componentAt(components, i))) address->setObjectForKey(known, key);
      result.push_back({type, address});
    } else if (property == ContactSocialProfile) {
      result.push_back({type, dictionaryOf({{ContactSocialServiceKey, type ? type : ""},
                                            {ContactSocialUsernameKey, line.parameter("X-USER")},
                                            {ContactSocialUserIdentifierKey, line.parameter("X-USERID")}})});
    } else {
      auto value = property == ContactURL ? unescaped(line.value) : componentAt(components, 0);
      if (property == ContactPhone && value.starts_with("tel:")) value.erase(0, 4);
      result.push_back({type, String(value)});
    }
  }
  return result;
}

// Returns the label of a line. A label that the user has chosen is in another line of the same group.
std::string ContactCard::labelOf(const Line& line) const {
  for (auto& text : lines_) {
    if (line.group.empty() || !text.starts_with(line.group)) continue;
    Line label(text);
    if (!equalIgnoringCase(label.name, "X-ABLABEL")) continue;
    auto labelText = unescaped(label.value);  // common labels are enclosed, such as _$!<Home>!$_
    return labelText.starts_with("_$!<") && labelText.size() > 8 ? labelText.substr(4, labelText.size() - 8)
                                                                 : labelText;
  }
  return line.type();
}

// Returns a parameter in quotes, without the characters that would end it.
static std::string parameter(const char* name, const Object& value) {
  auto text = textOf(value);
  std::erase_if(text, [](char c) { return c == '"' || uint8_t(c) < ' '; });
  return text.empty() ? "" : std::string(";") + name + "=\"" + text + '"';
}
bool ContactCard::addValue(const ContactValue& added, ContactValueType type, ContactProperty property) {
  auto dictionary = as<NSDictionary>(added.value);
  bool isDictionary = property == ContactAddress || property == ContactSocialProfile;
  if (!fieldPositions[property].isList || isDictionary != (type == ContactDictionary) ||
      (isDictionary ? !dictionary : !is<NSString>(added.value)))
    return false;
  std::string head = fieldPositions[property].field + parameter("TYPE", added.label),
              value = escaped(textOf(added.value));
  if (property == ContactURL) std::erase(value = textOf(added.value), '\r');
  if (property == ContactAddress) {
    std::vector<std::string> components(7);
    for (auto& [key, i] : addressParts) components[i] = escaped(textOf(dictionary[key]));
    value = joined(components);
  }
  if (property == ContactSocialProfile)
    head += parameter("X-USER", dictionary[ContactSocialUsernameKey]) +
            parameter("X-USERID", dictionary[ContactSocialUserIdentifierKey]);
  std::erase(value, '\n');
  lines_.push_back(head + ":" + value);
  return true;
}

String localizedContactLabel(const String& label) {
  static constexpr struct {
    const char *label, *english, *french;
  } known[] = {{"HOME", "home", "domicile"},  {"WORK", "work", "bureau"}, {"CELL", "mobile", "mobile"},
               {"MAIN", "main", "principal"}, {"FAX", "fax", "fax"},      {"OTHER", "other", "autre"}};
  auto languages = NSLocale::preferredLanguages();
  bool isFrench = languages->count() && as<NSString>(languages[0])->hasPrefix("fr");
  for (auto& k : known)
    if (label && equalIgnoringCase(label->utf8(), k.label)) return isFrench ? k.french : k.english;
  return label ? label : "";
}

// ---- the photo

Data ContactCard::image() const {
  for (auto& text : lines_) {
    Line line(text);
    if (!equalIgnoringCase(line.name, "PHOTO")) continue;
    auto value = std::string_view(line.value);
    bool isInline = value.starts_with("data:") || !line.encoding().empty();
    auto bytes = isInline ? decodeBase64(value.substr(value.find(',') + 1)) : std::string();
    return bytes.empty() ? nullptr : make<NSData>(std::move(bytes));
  }
  return {};
}
void ContactCard::setImage(const Data& png) {
  std::erase_if(lines_, [](auto& line) { return equalIgnoringCase(Line(line).name, "PHOTO"); });
  if (png) lines_.push_back("PHOTO;ENCODING=b;TYPE=PNG:" + encodeBase64(png->string()));
}
