#include "platform/Runtime/Values/NSIndexSet.h"

#include <algorithm>

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/NSRange.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(NSIndexSet)
IMPLEMENT(NSMutableIndexSet)

static void checkRange(NSRange range) {
  if (range.length && (range.location >= NSNotFound || range.length > NSNotFound - range.location))
    throw NSException(NSRangeException, "an index is too large for an index set");
}

void NSIndexSet::init(NSRange range) {
  checkRange(range);
  if (range.length) first_ = range;
}
void NSIndexSet::init(std::initializer_list<uint64_t> indexes) { init(std::vector(indexes)); }
void NSIndexSet::init(const std::vector<uint64_t>& indexes) {
  for (auto i : indexes) add({i, 1});
}

size_t NSIndexSet::count() const {
  size_t n = first_.length;
  for (auto& r : more_) n += r.length;
  return n;
}
uint64_t NSIndexSet::lastIndex() const { return rangeCount() ? rangeAt(rangeCount() - 1).end() - 1 : NSNotFound; }
uint64_t NSIndexSet::indexGreaterThanIndex(uint64_t index) const {
  for (size_t i = 0; i < rangeCount(); ++i)
    if (rangeAt(i).end() > index + 1) return std::max(rangeAt(i).location, index + 1);
  return NSNotFound;
}

void NSIndexSet::setRuns(std::vector<NSRange> runs) {
  first_ = runs.empty() ? NSRange{} : runs[0];
  if (!runs.empty()) runs.erase(runs.begin());
  more_ = std::move(runs);
}
void NSIndexSet::add(NSRange range) {
  checkRange(range);
  if (!range.length) return;
  if (!rangeCount()) return void(first_ = range);
  auto& last = more_.empty() ? first_ : more_.back();
  if (range.location == last.end()) return void(last.length += range.length);
  if (range.location > last.end()) return more_.push_back(range);
  std::vector<NSRange> runs;
  for (size_t i = 0; i < rangeCount(); ++i) {
    auto& r = rangeAt(i);
    if (r.end() < range.location || r.location > range.end()) {
      runs.push_back(r);
      continue;
    }
    auto to = std::max(r.end(), range.end());
    range.location = std::min(r.location, range.location);
    range.length = to - range.location;
  }
  runs.insert(std::find_if(runs.begin(), runs.end(), [&](auto& r) { return r.location > range.location; }), range);
  setRuns(std::move(runs));
}
void NSIndexSet::remove(NSRange range) {
  checkRange(range);
  std::vector<NSRange> runs;
  for (size_t i = 0; i < rangeCount(); ++i) {
    auto& r = rangeAt(i);
    if (r.location < range.location) runs.push_back({r.location, std::min(r.end(), range.location) - r.location});
    if (auto from = std::max(r.location, range.end()); from < r.end()) runs.push_back({from, r.end() - from});
  }
  setRuns(std::move(runs));
}

bool NSIndexSet::isEqual(const Object& other) const {
  auto s = peek<NSIndexSet>(other);
  return s && s->first_ == first_ && s->more_ == more_;
}
String NSIndexSet::description() const {
  std::string text = "{";
  for (size_t i = 0; i < rangeCount(); ++i) {
    text += (i ? ", " : "") + std::to_string(rangeAt(i).location);
    if (rangeAt(i).length > 1) text += "-" + std::to_string(rangeAt(i).end() - 1);
  }
  return text + "}";
}
Object NSIndexSet::mutableCopy() const {
  auto copy = make<NSMutableIndexSet>();
  copy->addIndexes(Ref<NSIndexSet>::known(self().root()));
  return copy;
}
Object NSMutableIndexSet::copy() const {
  auto copy = make<NSIndexSet>();
  static_cast<NSMutableIndexSet*>(copy.get())->first_ = first_;
  static_cast<NSMutableIndexSet*>(copy.get())->more_ = more_;
  return copy;
}

void NSMutableIndexSet::addIndexes(const IndexSet& indexes) {
  for (size_t i = 0; i < indexes->rangeCount(); ++i) add(indexes->rangeAt(i));
}
void NSMutableIndexSet::shiftIndexesStartingAtIndexBy(uint64_t from, int64_t by) {
  if (by < 0) remove({from - std::min(from, uint64_t(-by)), std::min(from, uint64_t(-by))});
  std::vector<NSRange> moved;
  for (size_t i = 0; i < rangeCount(); ++i)
    if (auto r = rangeAt(i); r.end() > from) {
      auto start = std::max(r.location, from);
      moved.push_back({uint64_t(int64_t(start) + by), r.end() - start});
    }
  remove({from, NSNotFound - from});
  for (auto& r : moved) add(r);
}
