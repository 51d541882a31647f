#include "platform/Foundation/Text/NSPredicate.h"

#include <unicode/regex.h>

#include <cstring>

#include "platform/Runtime/ICUText.h"

IMPLEMENT(NSPredicate)

namespace {

using Test = NSPredicate::Test;

// ---- comparisons

Object plainly(const Object& value) { return value == NSNull::null() ? Object() : value; }
bool same(const Object& a, const Object& b) { return equal(plainly(a), plainly(b)); }
bool different(const Object& a, const Object& b) { return !same(a, b); }
bool within(const Object& a, const Object& b) {
  if (auto list = as<NSArray>(b)) return list->containsObject(a);
  if (auto set = as<NSSet>(b)) return set->containsObject(a);
  auto part = as<NSString>(a), text = as<NSString>(b);
  return part && text && text->containsString(part);
}
bool matches(const Object& a, const Object& b) {
  auto text = as<NSString>(a), pattern = as<NSString>(b);
  if (!text || !pattern) return false;
  UErrorCode error = U_ZERO_ERROR;
  auto input = icuText(*text);
  icu::RegexMatcher matcher(icuText(*pattern), input, 0, error);
  matcher.setStackLimit(0, error);  // long texts need more than the usual
  bool match = matcher.matches(error);
  if (U_FAILURE(error)) throw NSException(NSInvalidArgumentException, pattern->utf8() + " is no regular expression");
  return match;
}
constexpr struct {
  const char* name;
  bool (*holds)(const Object&, const Object&);
} comparisons[] = {{"==", same}, {"=", same}, {"!=", different}, {"IN", within}, {"MATCHES", matches}};

// ---- what is compared

struct Operand {
  bool isPath = false;
  std::string path;  // empty for the object itself
  Object constant;

  Object of(const Object& object) const {
    if (!isPath) return constant;
    return path.empty() || !object ? object : object->valueForKeyPath(path);
  }
};

// Whether a value at the end of the path holds, where each list on the way stands for all that it contains.
bool anyAlong(std::string_view path, const Object& from, const Test& holds) {
  auto through = [&](auto& all) {
    for (auto& object : *all)
      if (anyAlong(path, object, holds)) return true;
    return false;
  };
  if (auto list = as<NSArray>(from)) return through(list);
  if (auto set = as<NSSet>(from)) return through(set);
  if (path.empty()) return holds(from);
  auto dot = path.find('.');
  return from && anyAlong(dot == path.npos ? "" : path.substr(dot + 1), from->valueForKey(path.substr(0, dot)), holds);
}

// ---- formats

class Reader {
 public:
  Reader(const String& format, const Array& arguments) : format_(format), rest_(format->utf8()), arguments_(arguments) {
    advance();
  }
  Test read() {
    auto test = alternatives();
    if (!token_.empty()) fail();
    return test;
  }

 private:
  Test alternatives() {
    auto test = conditions();
    while (take("OR")) test = [a = test, b = conditions()](const Object& o) { return a(o) || b(o); };
    return test;
  }
  Test conditions() {
    auto test = condition();
    while (take("AND")) test = [a = test, b = condition()](const Object& o) { return a(o) && b(o); };
    return test;
  }
  Test condition() {
    if (take("(")) {
      auto test = alternatives();
      return take(")") ? test : fail();
    }
    bool any = take("ANY");
    auto left = operand();
    for (auto& c : comparisons)
      if (take(c.name)) {
        auto right = operand();
        if (!any) return [=, &c](const Object& o) { return c.holds(left.of(o), right.of(o)); };
        return [=, &c](const Object& o) {
          return anyAlong(left.path, o, [&](const Object& value) { return c.holds(value, right.of(o)); });
        };
      }
    return fail();
  }
  Operand operand() {
    auto word = token_;
    if (word.empty() || strchr("()=!", word[0])) fail();
    advance();
    if (word == "%@") return {false, "", next_ < arguments_->count() ? arguments_[next_++] : fail()};
    if (strchr("'\"", word[0])) return {false, "", std::string(word.substr(1, word.size() - 2))};
    if (isdigit(word[0]) || word[0] == '-') return {false, "", box(String(std::string(word))->doubleValue())};
    if (is(word.substr(0, 4), "SELF") && (word.size() == 4 || word[4] == '.'))
      word.remove_prefix(std::min<size_t>(word.size(), 5));
    return {true, std::string(word), {}};
  }

  static bool is(std::string_view word, std::string_view name) {
    return word.size() == name.size() && !strncasecmp(word.data(), name.data(), name.size());
  }
  bool take(std::string_view name) {
    if (!is(token_, name)) return false;
    advance();
    return true;
  }
  void advance() {
    rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t\n"), rest_.size()));
    size_t length = 0;
    if (rest_.empty())
      length = 0;
    else if (strchr("'\"", rest_[0]))
      length = rest_.find(rest_[0], 1) + 1;
    else if (strchr("()", rest_[0]))
      length = 1;
    else if (strchr("=!", rest_[0]))
      length = rest_.find_first_not_of("=!");
    else
      length = rest_.find_first_of(" \t\n()=!'\"", 1);
    if (!length && !rest_.empty()) fail();  // a quoted text without an end
    token_ = rest_.substr(0, length);
    rest_.remove_prefix(token_.size());
  }
  [[noreturn]] std::nullptr_t fail() const {
    throw NSException(NSInvalidArgumentException, "Unable to parse the format string \"" + format_->utf8() + "\"");
  }

  String format_;
  std::string_view rest_, token_;
  Array arguments_;
  size_t next_ = 0;
};

}  // namespace

Ref<NSPredicate> NSPredicate::predicateWithBlock(Test block) {
  auto predicate = make<NSPredicate>();
  predicate->test_ = std::move(block);
  return predicate;
}
Ref<NSPredicate> NSPredicate::predicateWithValue(bool value) {
  return predicateWithBlock([value](const Object&) { return value; });
}
Ref<NSPredicate> NSPredicate::predicateWithFormatArgumentArray(const String& format, const Array& arguments) {
  auto predicate = predicateWithBlock(Reader(format, arguments).read());
  predicate->format_ = format;
  predicate->arguments_ = arguments;
  return predicate;
}

bool NSPredicate::isEqual(const Object& other) const {
  auto p = as<NSPredicate>(other);
  return p.get() == this || (p && format_ && equal(p->format_, format_) && equal(p->arguments_, arguments_));
}
size_t NSPredicate::hash() const { return format_ ? format_->hash() : super::hash(); }
String NSPredicate::description() const { return format_ ? format_ : super::description(); }

Array filteredArrayUsingPredicate(const Array& array, const Ref<NSPredicate>& predicate) {
  std::vector<Object> kept;
  auto& all = array->objects();
  for (size_t i = 0; i < all.size(); ++i)  // by index: a block may make the list shorter
    if (predicate->evaluateWithObject(all[i]) && i < all.size()) kept.push_back(all[i]);
  return make<NSArray>(std::move(kept));
}
