#include "platform/Runtime/Values/Nesting.h"

#include "platform/Runtime/Values/NSString.h"

namespace {

// What one thread walks, from its outermost list on.
template <class Walk>
class Level {
 public:
  Level() { ++walk().levels; }
  ~Level() {
    if (--walk().levels == 0) walk() = {};
  }
  Level(const Level&) = delete;
  Walk* operator->() const { return &walk(); }

 private:
  static Walk& walk() {
    static thread_local Walk one;
    return one;
  }
};

struct Comparison {
  int levels = 0;
  size_t pairs = 0;
  bool isEndless = false;
  std::map<std::pair<const NSObject*, const NSObject*>, bool> known;
};
struct Description {
  int levels = 0;
  size_t length = 0;
};

constexpr int deepestEqual = 1000, deepestDescribed = 100;
constexpr size_t pairsWithoutNotes = 1000;  // as most comparisons have: notes would cost them more than they save
constexpr size_t longestDescription = 4'000'000;

}  // namespace

bool haveEqualContents(const NSObject& a, const NSObject& b, Passing<bool()> compare) {
  if (&a == &b) return true;
  Level<Comparison> now;
  now->isEndless |= now->levels > deepestEqual;
  if (now->isEndless) return false;
  if (++now->pairs < pairsWithoutNotes) return compare() && !now->isEndless;
  auto known = now->known.find({&a, &b});
  if (known != now->known.end()) return known->second;
  return now->known[{&a, &b}] = compare() && !now->isEndless;
}

String describeContents(Passing<std::string()> describe) {
  Level<Description> now;
  if (now->levels > deepestDescribed || now->length > longestDescription) return "…";
  auto text = describe();
  now->length += text.size();
  return text;
}
