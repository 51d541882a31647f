#include "platform/UIKit/Text/TextControl.h"

#include <algorithm>

#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Gestures/UITouch.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

void TextControl::setSelectedTextRange(const Ref<UITextRange>& range) {
  if (range) editor_->selectRange(range->range());
}

Ref<UITextPosition> TextControl::positionFromPositionOffset(const Ref<UITextPosition>& position, int64_t offset) const {
  int64_t index = position ? int64_t(position->index()) + offset : -1;
  if (index < 0 || index > int64_t(editor_->text()->length())) return {};
  return make<UITextPosition>(uint64_t(index));
}
Ref<UITextRange> TextControl::textRangeFromPositionToPosition(const Ref<UITextPosition>& from,
                                                              const Ref<UITextPosition>& to) const {
  if (!from || !to) return {};
  auto first = std::min(from->index(), to->index()), last = std::max(from->index(), to->index());
  return make<UITextRange>(NSRange{first, last - first});
}

static NSRange clampedRange(const UITextRange& range, uint64_t length) {
  auto r = range.range();
  uint64_t start = std::min(r.location, length);
  return {start, std::min(r.length, length - start)};
}
String TextControl::textInRange(const Ref<UITextRange>& range) const {
  if (!range) return {};
  return editor_->text()->substringWithRange(clampedRange(*range, editor_->text()->length()));
}

CGRect TextControl::caretRectForPosition(const Ref<UITextPosition>& position) const {
  return position ? editor_->convertRectToView(editor_->caretRect(position->index()), editor_->superview()) : CGRect();
}

static CGRect convertToScreen(CGRect rect, const UIView& view) {
  return view.layer()->convertRectToLayer(rect, UIScreen::mainScreen()->stage());
}
CGRect TextControl::frameOnScreen() const {
  auto control = editor_->superview();
  return convertToScreen(control->bounds(), *control);
}
CGRect TextControl::caretOnScreen() const { return convertToScreen(editor_->shownCaretRect(), *editor_); }

bool TextControl::isPressedBy(const UITouch& finger) const {
  constexpr CGFloat roll = 25;  // a thumb that rolls may leave the text
  auto control = editor_->superview();
  return finger.farthestMovement() <= roll || CGRectContainsPoint(control->bounds(), finger.locationInView(control));
}

void TextControl::scrollToVisible(CGRect rect, bool animated) {
  auto control = editor_->superview();
  for (auto parent = control->superview(); parent; parent = parent->superview())
    if (auto scrollView = as<UIScrollView>(parent))
      scrollView->scrollRectToVisibleAnimated(control->convertRectToView(rect, parent), animated);
}
