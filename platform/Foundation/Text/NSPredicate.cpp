#include "platform/Foundation/Text/NSPredicate.h"

#include <unicode/regex.h>

#include <algorithm>
#include <cstring>

#include "platform/Runtime/Values/ICUText.h"
#include "platform/Runtime/Values/Letters.h"

IMPLEMENT(NSPredicate)

namespace {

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
  matcher.setStackLimit(0, error);    // long texts need more than the usual
  matcher.setTimeLimit(1000, error);  // about a second: some patterns try more ways than anybody can wait for
  bool match = matcher.matches(error);
  if (error == U_REGEX_TIME_OUT) return NSLog("%@ can't be matched with '%@' in time", text, pattern), false;
  if (U_FAILURE(error)) throw NSException(NSInvalidArgumentException, pattern->utf8() + " is no regular expression");
  return match;
}
constexpr struct {
  const char* name;
  NSComparison::Operator what;
  bool (*holds)(const Object&, const Object&);
} comparisons[] = {{"==", NSComparison::Equal, same},
                   {"=", NSComparison::Equal, same},
                   {"!=", NSComparison::Different, different},
                   {"IN", NSComparison::In, within},
                   {"MATCHES", NSComparison::Matches, matches}};

// ---- what is compared

Object valueOf(const NSComparison::Operand& operand, const Object& object) {
  if (!operand.isPath) return operand.constant;
  return operand.path.empty() || !object ? object : object->valueForKeyPath(operand.path);
}

// Whether a value at the end of the path holds, where each list on the way stands for all that it contains.
bool anyAlong(std::string_view path, const Object& from, Passing<bool(const Object&)> holds) {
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

bool holds(const NSComparison& c, const Object& object) {
  auto with =
      std::find_if(std::begin(comparisons), std::end(comparisons), [&](auto& k) { return k.what == c.relation; });
  auto right = valueOf(c.right, object);
  if (!c.matchesAny) return with->holds(valueOf(c.left, object), right);
  return anyAlong(c.left.path, object, [&](const Object& value) { return with->holds(value, right); });
}
bool holds(const NSCondition& c, const Object& object) {
  if (c.kind == NSCondition::Compares) return holds(c.comparison, object);
  bool wanted = c.kind == NSCondition::Any;
  for (auto& part : c.parts)
    if (holds(part, object) == wanted) return wanted;
  return !wanted;
}

// ---- formats

class Reader {
 public:
  Reader(const String& format, const Array& arguments) : format_(format), rest_(format->utf8()), arguments_(arguments) {
    advance();
  }
  NSCondition read() {
    auto condition = alternatives();
    if (!token_.empty()) fail();
    return condition;
  }

 private:
  static constexpr int deepest = 200;  // parentheses within parentheses

  NSCondition alternatives() { return joined(NSCondition::Any, "OR", &Reader::conditions); }
  NSCondition conditions() { return joined(NSCondition::All, "AND", &Reader::condition); }
  NSCondition joined(NSCondition::Kind kind, const char* by, NSCondition (Reader::*part)()) {
    auto first = (this->*part)();
    if (!isNext(by)) return first;
    NSCondition all{kind, {std::move(first)}, {}};
    while (take(by)) all.parts.push_back((this->*part)());
    return all;
  }
  NSCondition condition() {
    if (take("(")) {
      if (++depth_ > deepest) fail();
      auto inner = alternatives();
      --depth_;
      return take(")") ? inner : fail();
    }
    NSComparison c;
    c.matchesAny = take("ANY");
    c.left = operand();
    for (auto& known : comparisons)
      if (take(known.name)) {
        c.relation = known.what;
        c.right = operand();
        return {NSCondition::Compares, {}, std::move(c)};
      }
    return fail();
  }
  NSComparison::Operand operand() {
    auto word = token_;
    if (word.empty() || strchr("()=!", word[0])) fail();
    advance();
    if (word == "%@") return {false, "", next_ < arguments_->count() ? arguments_[next_++] : fail()};
    if (strchr("'\"", word[0])) return {false, "", std::string(word.substr(1, word.size() - 2))};
    if (isdigit(word[0]) || word[0] == '-') return {false, "", box(String(std::string(word))->doubleValue())};
    if (equalButForCapitals(word.substr(0, 4), "SELF") && (word.size() == 4 || word[4] == '.'))
      word.remove_prefix(std::min<size_t>(word.size(), 5));
    return {true, std::string(word), {}};
  }

  bool isNext(std::string_view name) const { return equalButForCapitals(token_, name); }
  bool take(std::string_view name) {
    if (!isNext(name)) return false;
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
  struct Failed {  // stands where a value was expected, though it never comes to that
    operator NSCondition() const { return {}; }
    operator Object() const { return {}; }
  };
  [[noreturn]] Failed fail() const {
    throw NSException(NSInvalidArgumentException, "Unable to parse the format string \"" + format_->utf8() + "\"");
  }

  String format_;
  std::string_view rest_, token_;
  Array arguments_;
  size_t next_ = 0;
  int depth_ = 0;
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
  auto condition = std::make_shared<const NSCondition>(Reader(format, arguments).read());
  auto predicate = predicateWithBlock([=](const Object& object) { return holds(*condition, object); });
  predicate->condition_ = condition;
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
  for (auto& object : array->copied())  // a block may change the list
    if (predicate->evaluateWithObject(object)) kept.push_back(object);
  return make<NSArray>(std::move(kept));
}
