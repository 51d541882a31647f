#include "platform/UIKit/Text/UITextInput.h"

#include "platform/Runtime/Runtime.h"

IMPLEMENT(UITextPosition)
IMPLEMENT(UITextRange)

bool UITextPosition::isEqual(const Object& other) const {
  auto position = as<UITextPosition>(other);
  return position && position->index_ == index_;
}

Ref<UITextPosition> UITextRange::start() const { return make<UITextPosition>(range_.location); }
Ref<UITextPosition> UITextRange::end() const { return make<UITextPosition>(range_.end()); }
bool UITextRange::isEqual(const Object& other) const {
  auto range = as<UITextRange>(other);
  return range && range->range_ == range_;
}
