/*
 * Parses a format into a tree of conditions and evaluates that tree for an object. FormatParser
 * holds one token in advance and descends from OR to AND to a single comparison or a parenthesis.
 * The table of comparisons serves both sides: the parser looks for its names, the evaluation for
 * its functions. A parsed predicate wraps its tree in a block, so evaluation takes the same way as
 * for a predicate made from a block, while condition_ gives access to the same tree.
 */
#include "platform/Foundation/Text/NSPredicate.h"

#include <unicode/regex.h>

#include <algorithm>
#include <cstring>

#include "platform/Runtime/Values/ASCIILetters.h"
#include "platform/Runtime/Values/ICUText.h"

IMPLEMENT(NSPredicate)

namespace {

// ---- comparisons

Object withoutNull(const Object& value) { return value == NSNull::null() ? Object() : value; }
// NSNull counts as no value on either side, because predicateWithFormat passes a null argument as
// NSNull.
bool areEqual(const Object& a, const Object& b) { return equal(withoutNull(a), withoutNull(b)); }
bool areDifferent(const Object& a, const Object& b) { return !areEqual(a, b); }
// With a string on the right, this looks for a substring: 'lb' IN 'Alba' is true.
bool isIn(const Object& a, const Object& b) {
  if (auto list = as<NSArray>(b)) return list->containsObject(a);
  if (auto set = as<NSSet>(b)) return set->containsObject(a);
  auto part = as<NSString>(a), text = as<NSString>(b);
  return part && text && text->containsString(part);
}
// The pattern must cover the whole text, so 'b' doesn't match "abc". Operands that aren't strings
// give false, not an exception.
bool matches(const Object& a, const Object& b) {
  auto text = as<NSString>(a), pattern = as<NSString>(b);
  if (!text || !pattern) return false;
  UErrorCode error = U_ZERO_ERROR;
  // Needs a variable of its own, because the matcher refers to its input without copying it.
  auto input = icuText(*text);
  icu::RegexMatcher matcher(icuText(*pattern), input, 0, error);
  matcher.setStackLimit(0, error);    // no limit, because long strings need more than the default
  matcher.setTimeLimit(1000, error);  // about a second, because some patterns would take forever
  bool match = matcher.matches(error);
  // A timeout also counts as a failure, so it must be handled before the general test. That test
  // is enough for all the calls above, because ICU does nothing once an error is set.
  if (error == U_REGEX_TIME_OUT) return NSLog("%@ can't be matched with '%@' in time", text, pattern), false;
  if (U_FAILURE(error))
    throw NSException(NSInvalidArgumentException, pattern->utf8() + " isn't a valid regular expression");
  return match;
}
constexpr struct {
  const char* name;
  NSComparison::Operator what;
  bool (*isTrue)(const Object&, const Object&);
} comparisons[] = {{"==", NSComparison::Equal, areEqual},
                   {"=", NSComparison::Equal, areEqual},
                   {"!=", NSComparison::Different, areDifferent},
                   {"IN", NSComparison::In, isIn},
                   {"MATCHES", NSComparison::Matches, matches}};

// ---- operands

Object valueOf(const NSComparison::Operand& operand, const Object& object) {
  if (!operand.isPath) return operand.constant;
  return operand.path.empty() || !object ? object : object->valueForKeyPath(operand.path);
}

// Returns whether `isTrue` accepts any of the values at the end of the path. Where the path leads to a list or a set,
// it continues from each element.
bool anyValueAtPath(std::string_view path, const Object& start, FunctionRef<bool(const Object&)> isTrue) {
  // The path is passed on whole, because stepping into a collection uses up none of its names. An
  // empty collection gives false.
  auto anyElement = [&](auto& collection) {
    for (auto& object : *collection)
      if (anyValueAtPath(path, object, isTrue)) return true;
    return false;
  };
  // Collections come before the test for an empty path, so that a list at the end of the path is
  // also compared element by element.
  if (auto list = as<NSArray>(start)) return anyElement(list);
  if (auto set = as<NSSet>(start)) return anyElement(set);
  if (path.empty()) return isTrue(start);
  // With "films.title", this reads "films", continues from each film with "title", and then
  // compares each title with an empty path left. A null on the way gives false without a
  // comparison.
  auto dot = path.find('.');
  return start &&
         anyValueAtPath(dot == path.npos ? "" : path.substr(dot + 1), start->valueForKey(path.substr(0, dot)), isTrue);
}

bool isTrue(const NSComparison& c, const Object& object) {
  // Each Operator has an entry, so the search succeeds. Both entries for Equal have the same
  // function, so it doesn't matter which is found.
  auto comparison = std::find_if(std::begin(comparisons), std::end(comparisons),
                                 [&](auto& known) { return known.what == c.relation; });
  // The right side is taken once from the outer object, even if ANY tries many values on the left.
  auto right = valueOf(c.right, object);
  if (!c.matchesAny) return comparison->isTrue(valueOf(c.left, object), right);
  return anyValueAtPath(c.left.path, object, [&](const Object& value) { return comparison->isTrue(value, right); });
}
bool isTrue(const NSCondition& c, const Object& object) {
  if (c.kind == NSCondition::Compares) return isTrue(c.comparison, object);
  // One true part decides Any, and one false part decides All. The remaining parts are then not
  // evaluated.
  bool decisiveResult = c.kind == NSCondition::Any;
  for (auto& part : c.parts)
    if (isTrue(part, object) == decisiveResult) return decisiveResult;
  return !decisiveResult;
}

// ---- parsing formats

class FormatParser {
 public:
  // rest_ and token_ are views into the format's text, which format_ keeps alive.
  FormatParser(const String& format, const Array& arguments)
      : format_(format), rest_(format->utf8()), arguments_(arguments) {
    advance();
  }
  NSCondition parse() {
    auto condition = parseOr();
    // Anything left after a complete condition is an error, such as a second ")".
    if (!token_.empty()) fail();
    return condition;
  }

 private:
  static constexpr int maxDepth = 200;  // levels of nested parentheses

  NSCondition parseOr() { return parseJoined(NSCondition::Any, "OR", &FormatParser::parseAnd); }
  NSCondition parseAnd() { return parseJoined(NSCondition::All, "AND", &FormatParser::parseCondition); }
  // Reads parts as long as the separator follows. As OR joins what parseAnd returns, AND binds
  // more tightly: "a = 1 OR b = 2 AND c = 3" becomes Any of a and All of b and c. A single part is
  // returned as it is, without a level of its own.
  NSCondition parseJoined(NSCondition::Kind kind, const char* separator, NSCondition (FormatParser::*parsePart)()) {
    auto first = (this->*parsePart)();
    if (!nextIs(separator)) return first;
    NSCondition combined{kind, {std::move(first)}, {}};
    while (accept(separator)) combined.parts.push_back((this->*parsePart)());
    return combined;
  }
  NSCondition parseCondition() {
    if (accept("(")) {
      // Each parenthesis makes the parser call itself again, so the limit keeps a long run of "("
      // from exhausting the stack.
      if (++depth_ > maxDepth) fail();
      auto inner = parseOr();
      --depth_;
      return accept(")") ? inner : fail();
    }
    NSComparison c;
    // Must come before the operand, which would otherwise take ANY for a path.
    c.matchesAny = accept("ANY");
    c.left = parseOperand();
    for (auto& known : comparisons)
      if (accept(known.name)) {
        c.relation = known.what;
        c.right = parseOperand();
        return {NSCondition::Compares, {}, std::move(c)};
      }
    return fail();
  }
  NSComparison::Operand parseOperand() {
    // Kept because advance replaces token_. The view itself stays valid, as it points into the
    // format.
    auto word = token_;
    if (word.empty() || strchr("()=!", word[0])) fail();
    advance();
    // Arguments are used up in the order in which the format mentions them. Too few of them make
    // it invalid.
    if (word == "%@") return {false, "", next_ < arguments_->count() ? arguments_[next_++] : fail()};
    // There are no escapes: a string ends at the next quote of its own kind, so one with an
    // apostrophe needs double quotes.
    if (strchr("'\"", word[0])) return {false, "", std::string(word.substr(1, word.size() - 2))};
    if (isdigit(word[0]) || word[0] == '-') return {false, "", box(String(std::string(word))->doubleValue())};
    // "SELF" becomes the empty path and "SELF.title" becomes "title", but "selfish" stays a path
    // because its fifth character isn't a dot.
    if (equalIgnoringCase(word.substr(0, 4), "SELF") && (word.size() == 4 || word[4] == '.'))
      word.remove_prefix(std::min<size_t>(word.size(), 5));
    return {true, std::string(word), {}};
  }

  bool nextIs(std::string_view name) const { return equalIgnoringCase(token_, name); }
  bool accept(std::string_view name) {
    if (!nextIs(name)) return false;
    advance();
    return true;
  }
  void advance() {
    rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t\n"), rest_.size()));
    // A token ends where its kind of character ends, so "a=='b'" gives a, == and 'b' without
    // spaces. If the search finds no end, npos takes the rest of the text; only for a quoted
    // string does npos + 1 wrap to 0.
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
    if (!length && !rest_.empty()) fail();  // a quoted string has no closing quote
    token_ = rest_.substr(0, length);
    // The length may be npos here, so the size of the token is used.
    rest_.remove_prefix(token_.size());
  }
  struct NoValue {  // lets `fail` stand where a value is expected, although it never returns
    operator NSCondition() const { return {}; }
    operator Object() const { return {}; }
  };
  [[noreturn]] NoValue fail() const {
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
  // Parsing happens at once, so an invalid format raises its exception here and not at the first
  // evaluation. Regular expressions are only checked when they are matched.
  auto condition = std::make_shared<const NSCondition>(FormatParser(format, arguments).parse());
  // Captures the condition but not the predicate, which would otherwise own itself through its
  // block.
  auto predicate = predicateWithBlock([=](const Object& object) { return isTrue(*condition, object); });
  predicate->condition_ = condition;
  predicate->format_ = format;
  predicate->arguments_ = arguments;
  return predicate;
}

bool NSPredicate::isEqual(const Object& other) const {
  auto p = as<NSPredicate>(other);
  // Without the test of format_, two predicates with different blocks would be compared by their
  // missing formats.
  return p.get() == this || (p && format_ && equal(p->format_, format_) && equal(p->arguments_, arguments_));
}
// Leaves out the arguments, which is allowed: equal predicates still have equal hashes.
size_t NSPredicate::hash() const { return format_ ? format_->hash() : super::hash(); }
String NSPredicate::description() const { return format_ ? format_ : super::description(); }

Array filteredArrayUsingPredicate(const Array& array, const Ref<NSPredicate>& predicate) {
  std::vector<Object> accepted;
  for (auto& object : array->copied())  // copied, because the predicate may change the array
    if (predicate->evaluateWithObject(object)) accepted.push_back(object);
  return make<NSArray>(std::move(accepted));
}
