/*
 * Limits the work of comparing and describing collections that nest deeply or contain themselves.
 * A `Level` object lives as long as its call, so the counters it shares through the thread tell
 * nested calls how deep they are. Comparing also caches results by pair of addresses once many
 * pairs have been seen.
 */
#include "platform/Runtime/Values/Nesting.h"

#include <map>

#include "platform/Runtime/Values/NSString.h"

namespace {

// Counts the nested calls on this thread. All of them share one `Work` object, which is reset when the outermost call
// ends.
template <class Work>
class Level {
 public:
  Level() { ++work().levels; }
  ~Level() {
    if (--work().levels == 0) work() = {};
  }
  Level(const Level&) = delete;
  Work* operator->() const { return &work(); }

 private:
  static Work& work() {
    static thread_local Work one;
    return one;
  }
};

struct Comparison {
  int levels = 0;
  size_t pairs = 0;
  bool isTooDeep = false;
  std::map<std::pair<const NSObject*, const NSObject*>, bool> knownResults;
};
struct Description {
  int levels = 0;
  size_t length = 0;
};

constexpr int maxComparedLevels = 1000, maxDescribedLevels = 100;
constexpr size_t pairsBeforeCaching = 1000;  // remembering results is too slow for small comparisons
constexpr size_t maxDescriptionLength = 4'000'000;

}  // namespace

bool haveEqualContents(const NSObject& a, const NSObject& b, FunctionRef<bool()> compare) {
  if (&a == &b) return true;
  Level<Comparison> now;
  // Stays set until the outermost call ends, so one pair at level 1001 makes the whole comparison
  // false and stops further descent.
  now->isTooDeep |= now->levels > maxComparedLevels;
  if (now->isTooDeep) return false;
  if (++now->pairs < pairsBeforeCaching) return compare() && !now->isTooDeep;
  auto result = now->knownResults.find({&a, &b});
  if (result != now->knownResults.end()) return result->second;
  // The result is stored only after `compare` returns, so a cycle isn't found in the cache and
  // ends at the level limit.
  return now->knownResults[{&a, &b}] = compare() && !now->isTooDeep;
}

String describeContents(FunctionRef<std::string()> describe) {
  Level<Description> now;
  if (now->levels > maxDescribedLevels || now->length > maxDescriptionLength) return "…";
  auto text = describe();
  // Nested text is counted again in the text around it, so the limit can be reached before the
  // final text is that long.
  now->length += text.size();
  return text;
}
