/*
 * Converts property lists to objects and back, walking nested collections by recursion. Reading
 * looks at the first significant character to choose between XML and a string table; `read` then
 * picks the object by the element's name, and collections leave out members that can't be read.
 * Writing is stricter: the first object without a form in a property list ends it, and the text so
 * far is dropped. Reading and writing share the date pattern and the fallback to a number of
 * seconds, so the two sides must be changed together.
 */
#include "platform/Foundation/Archives/NSPropertyListSerialization.h"

#include <libxml/parser.h>

#include <charconv>
#include <cmath>
#include <ctime>

#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Text/StringTable.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/XML/XMLReading.h"

IMPLEMENT(NSPropertyListSerialization)

// ---- reading

static std::string_view name(const xmlNode* node) { return reinterpret_cast<const char*>(node->name); }
// Joins all pieces, because a comment or a CDATA section splits the text into several nodes. Text
// within child elements isn't included.
static std::string contents(const xmlNode* node) {
  std::string text;
  for (auto part = node->children; part; part = part->next)
    if (part->type == XML_TEXT_NODE || part->type == XML_CDATA_SECTION_NODE)
      text += reinterpret_cast<const char*>(part->content);
  return text;
}
// Skips the text nodes that line breaks and indentation form between elements.
static const xmlNode* nextElement(const xmlNode* node) {  // returns `node` itself if it is an element
  while (node && node->type != XML_ELEMENT_NODE) node = node->next;
  return node;
}

static double readReal(const std::string& text) {
  double value = 0;
  auto read = std::from_chars(text.data(), text.data() + text.size(), value);  // also reads "nan" and "inf"
  // `from_chars` refuses leading white space and a plus sign, so such text is left to
  // `leadingDecimal`.
  return read.ec == std::errc() ? value : leadingDecimal(text);
}

// Dates are written in UTC and whole seconds, because other readers refuse fractions. The pattern only fits the years 1
// to 9999, so other dates are written as a number of seconds.
static constexpr char datePattern[] = "%Y-%m-%dT%H:%M:%S";
static constexpr double firstYear = -62'135'596'800, yearTenThousand = 253'402'300'800;
static Object readDate(const std::string& text) {
  std::tm parts{};
  // `strptime` returns the first character that it hasn't read. `timegm` takes the parts as UTC,
  // where `mktime` would apply the local time zone. "2001-01-01T00:00:00.5Z" gives 978307200 from
  // the pattern and 0.5 from the rest.
  if (auto rest = strptime(text.c_str(), datePattern, &parts))  // a fraction of a second may follow
    return make<NSDate>(double(timegm(&parts)) + (*rest == '.' ? leadingDecimal(rest) : 0));
  auto seconds = readReal(text);
  // Accepts a number only if it gives the same text again. "12 May" is read as 12, but the
  // description of a number can't match that text, so the result is null.
  return box(seconds)->description()->utf8() == text ? make<NSDate>(seconds) : Date();
}
static std::string formatDate(const Date& date) {
  auto seconds = date->timeIntervalSince1970();
  // The negated condition also catches NaN, for which both comparisons are false.
  if (!(seconds >= firstYear && seconds < yearTenThousand)) return box(seconds)->description()->utf8();
  // A plain conversion would round towards zero: half a second before 1970 must become -1, the
  // second 23:59:59, and not 0.
  auto wholeSeconds = std::time_t(std::floor(seconds));
  std::tm parts{};
  char text[80];
  gmtime_r(&wholeSeconds, &parts);
  return std::string(text, strftime(text, sizeof text, datePattern, &parts)) + "Z";
}

static Object read(const xmlNode* node);
// Only the unreadable member is lost; the collection around it keeps its other members.
static Object readMember(const xmlNode* node) {
  auto object = read(node);
  if (!object) NSLog("A <%s> in a property list is ignored because it can't be read", name(node));
  return object;
}

// Returns null for an unknown element, an unreadable date, and a dictionary in which a key or a value is missing.
static Object read(const xmlNode* node) {
  auto kind = name(node);
  if (kind == "dict") {
    auto dictionary = make<NSMutableDictionary>();
    // Each pass consumes two elements, a key and its value, and continues after the value.
    for (auto key = nextElement(node->children); key; key = nextElement(key->next)) {
      auto value = name(key) == "key" ? nextElement(key->next) : nullptr;
      if (!value) return {};
      if (auto object = readMember(value)) dictionary->setObjectForKey(object, contents(key));
      key = value;
    }
    return dictionary->copy();
  }
  if (kind == "array") {
    std::vector<Object> objects;
    for (auto item = nextElement(node->children); item; item = nextElement(item->next))
      if (auto object = readMember(item)) objects.push_back(object);
    return make<NSArray>(std::move(objects));
  }
  if (kind == "true" || kind == "false") return box(kind == "true");
  String text = contents(node);
  if (kind == "string") return text;
  if (kind == "integer") {
    auto number = text->integerValue();  // INT64_MAX if the number is larger
    // 9223372036854775808 is one too large for `int64_t`, so it arrives here as INT64_MAX and is
    // read again as an unsigned number. INT64_MAX itself takes the same way and keeps its value.
    return number == INT64_MAX ? box(uint64_t(strtoull(text->utf8().c_str(), nullptr, 10))) : box(number);
  }
  if (kind == "date") return readDate(text->utf8());
  if (kind == "real") return box(readReal(text->utf8()));
  if (kind == "data") return make<NSData>(decodeBase64(text->utf8()));
  return {};
}

static Object readXMLList(const std::string& text, Ref<NSError>* error) {
  auto document = readXML(text, error);
  if (!document) return {};
  auto root = nextElement(xmlDocGetRootElement(document.get()));
  // The `plist` element may be missing; the root is then read as the value itself.
  if (root && name(root) == "plist") root = nextElement(root->children);
  auto object = root ? read(root) : Object();
  return object ? object : NSError::report(error, NSFormatErrorDomain, 0, "it doesn't contain a property list");
}

Object NSPropertyListSerialization::propertyListWithData(const Data& data, Ref<NSError>* error) {
  if (!data) return NSError::report(error, NSFormatErrorDomain, 0, "there is no data");
  // Skips white space and the bytes of a UTF-8 byte order mark, which may precede the first tag.
  auto start = data->string().find_first_not_of(" \t\r\n\xEF\xBB\xBF");
  if (start != std::string::npos && data->string()[start] == '<') return readXMLList(data->string(), error);
  return readStringTable(data, error);
}

Dictionary dictionaryWithContentsOfFile(const String& path, Ref<NSError>* error) {
  auto data = NSData::dataWithContentsOfFile(path, error);
  auto object = data ? NSPropertyListSerialization::propertyListWithData(data, error) : Object();
  if (object && !is<NSDictionary>(object))
    NSError::report(error, NSFormatErrorDomain, 0, "it doesn't contain a dictionary");
  return as<NSDictionary>(object);
}

// ---- writing

static std::string element(const char* name, const std::string& content) {
  return "<" + std::string(name) + ">" + content + "</" + name + ">\n";
}
// The cast isn't checked, so callers must make sure that `text` is a string.
static std::string escapeText(const Object& text) {
  std::string_view characters = static_cast<NSString*>(text.root())->utf8();
  std::string result;
  // A carriage return is written as a reference, because XML parsers turn a plain one into a line
  // feed. U+FFFE and U+FFFF take three bytes in UTF-8, so two more are skipped after a match.
  // Where `char` is signed, the bytes of longer characters are negative, and `c >= 0` keeps them
  // from being taken for control characters.
  for (size_t at = 0; at < characters.size(); ++at) {
    char c = characters[at];
    if (c == '&')
      result += "&amp;";
    else if (c == '<')
      result += "&lt;";
    else if (c == '>')
      result += "&gt;";
    else if (c == '\r')
      result += "&#13;";
    else if (bool isNoncharacter = characters.substr(at, 3) >= "\uFFFE" && characters.substr(at, 3) <= "\uFFFF";
             isNoncharacter || (c >= 0 && c < ' ' && c != '\n' && c != '\t'))
      result += "\uFFFD", at += isNoncharacter ? 2 : 0;  // XML can't contain these characters
    else
      result += c;
  }
  return result;
}

static constexpr int maxDepth = 200;  // XML parsers refuse deeper nesting

// Leaves incomplete text in `xml` when it returns false, so the caller must discard it.
static bool writeValue(std::string& xml, const Object& object, int depth = 0) {
  if (depth > maxDepth) return false;
  if (is<NSString>(object)) {
    xml += element("string", escapeText(object));
  } else if (auto number = as<NSNumber>(object)) {
    // Booleans are numbers too, so they must be recognized before the other numbers.
    if (number->isBool())
      xml += number->boolValue() ? "<true/>\n" : "<false/>\n";
    else
      xml += element(number->isReal() ? "real" : "integer", number->stringValue()->utf8());
  } else if (auto date = as<NSDate>(object)) {
    xml += element("date", formatDate(date));
  } else if (auto data = as<NSData>(object)) {
    xml += element("data", encodeBase64(data->string()));
  } else if (auto list = as<NSArray>(object)) {
    xml += "<array>\n";
    for (auto& item : *list)
      if (!writeValue(xml, item, depth + 1)) return false;
    xml += "</array>\n";
  } else if (auto dictionary = as<NSDictionary>(object)) {
    xml += "<dict>\n";
    for (auto& entry : *dictionary) {
      // Refuses the whole property list, not just this entry.
      if (!is<NSString>(entry.key)) return false;
      xml += element("key", escapeText(entry.key));
      if (!writeValue(xml, entry.value, depth + 1)) return false;
    }
    xml += "</dict>\n";
  } else {
    return false;
  }
  return true;
}

Data NSPropertyListSerialization::dataWithPropertyList(const Object& object, Ref<NSError>* error) {
  std::string xml = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<plist version=\"1.0\">\n";
  if (writeValue(xml, object)) return make<NSData>(xml + "</plist>\n");
  return NSError::report(
      error, NSFormatErrorDomain, 0,
      "Property lists can only contain strings, numbers, dates, data, lists, and dictionaries with strings as keys.");
}
