#include "platform/Runtime/Values/NSIndexPath.h"

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/NSRange.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(NSIndexPath)

IndexPath NSIndexPath::indexPathForRowInSection(int64_t row, int64_t section) {
  return make<NSIndexPath>(std::vector{section, row});
}
int64_t NSIndexPath::indexAtPosition(size_t position) const {
  return position < indexes_.size() ? indexes_[position] : int64_t(NSNotFound);
}
int NSIndexPath::compare(const IndexPath& other) const {
  return indexes_ < other->indexes_ ? -1 : indexes_ > other->indexes_;
}
bool NSIndexPath::isEqual(const Object& other) const {
  auto p = peek<NSIndexPath>(other);
  return p && p->indexes_ == indexes_;
}
size_t NSIndexPath::hash() const {
  size_t h = indexes_.size();
  for (auto i : indexes_) h = h * 1000003 + size_t(i);
  return h;
}
String NSIndexPath::description() const {
  std::string text = "{";
  for (auto i : indexes_) text += (text.size() > 1 ? ", " : "") + std::to_string(i);
  return text + "}";
}
