/*
 * Makes a text view grow and shrink with its text and show a placeholder while it is empty. Typing
 * arrives through a notification in `valueDidChange`, and text set by code goes through
 * `setTextAnimated`; both update the placeholder and then the height. The height comes from
 * `frameForText`, and `updateHeightAnimated` applies it only if it differs from the last computed
 * one.
 */
#include "framework/Classes/UI/Public/Views/QWTextView.h"

#include <algorithm>
#include <limits>

#include "framework/Classes/Foundation/Public/Helpers/Text/QWStringHelper.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QWTextView)

QWTextView::QWTextView() {
  // Only a positive minimum has an effect, so -1 means none.
  minHeight_ = -1;
  numberOfExtraLines_ = 1;
}
void QWTextView::init(CGRect frame) {
  UITextView::init(frame);
  lastFittingHeight_ = frame.size.height;
  setClipsToBounds(false);
  setScrollEnabled(false);
  placeholderLabel_ = make<UILabel>();
  placeholderLabel_->setFont(font());
  placeholderLabel_->setTextColor(UIColor::lightGrayColor());
  addSubview(placeholderLabel_);
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(self(), "valueDidChange",
                                                                       UITextViewTextDidChangeNotification, self());
}
void QWTextView::dealloc() {
  // Unregisters while the object is still intact, before the superclass tears it down.
  NSNotificationCenter::defaultCenter()->removeObserver(self());
  super::dealloc();
}

// ---- text

static bool isEmpty(const String& text) { return !text || !text->length(); }

void QWTextView::setTextAnimated(const String& text, bool animated) {
  UITextView::setText(text);
  // UIKit posts the change notification only for edits by the user, so `valueDidChange` can't be
  // relied on here.
  placeholderLabel_->setHidden(!isEmpty(text));
  updateHeightAnimated(animated);
}
void QWTextView::valueDidChange() {
  placeholderLabel_->setHidden(!isEmpty(text()));
  // Runs before the height is computed, so text that the delegate changes here is measured too.
  if (auto observer = as<QWTextViewDelegate>(Object(delegate()))) observer->textViewValueChanged(text());
  updateHeightAnimated(true);
}

// ---- placeholder

String QWTextView::placeholder() const { return placeholderLabel_->text(); }
void QWTextView::setPlaceholder(String text) {
  change("placeholder", [&] { placeholderLabel_->setText(text); });
}
CGPoint QWTextView::placeholderOffset() const { return placeholderOffset_; }
void QWTextView::setPlaceholderOffset(CGPoint offset) {
  write<Retain>(placeholderOffset_, offset, "placeholderOffset");
  setNeedsLayout();
}
Ref<UILabel> QWTextView::placeholderLabel() const { return placeholderLabel_; }

void QWTextView::setFont(Ref<UIFont> font) {
  UITextView::setFont(font);
  // The label doesn't exist until `init` creates it, and `init` then copies the current font.
  if (!placeholderLabel_) return;
  placeholderLabel_->setFont(this->font());
  setNeedsLayout();
}
void QWTextView::layoutSubviews() {
  UITextView::layoutSubviews();
  // The offset applies on both sides: a view 200 wide with an offset of 8 leaves 184. The limit
  // avoids a negative width in very narrow views.
  auto width = std::max(0.0, bounds().size.width - 2 * placeholderOffset_.x);
  placeholderLabel_->setFrame({placeholderOffset_, {width, font()->lineHeight()}});
  placeholderLabel_->setHidden(!isEmpty(text()) || isComposing());
}

// ---- height

CGRect QWTextView::frameForText(const String& text) const {
  constexpr CGFloat bottomMargin = 5;
  auto frame = this->frame();
  auto insets = contentInset();
  // Adds a character to an empty last line, otherwise that line wouldn't be measured.
  auto measuredText = isEmpty(text) || text->hasSuffix("\n") ? format("%@a", isEmpty(text) ? String("") : text) : text;
  // The unlimited height makes the result the full height of the wrapped text; the maximum is
  // applied below.
  auto size = QWStringHelper::sizeForTextFontConstrainedToSizeLineBreakMode(
      measuredText, font(), {contentSize().width - 2 * margin, std::numeric_limits<double>::max()},
      NSLineBreakByWordWrapping);
  auto height = size.height + CGFloat(numberOfExtraLines()) * font()->lineHeight() + insets.top + insets.bottom +
                margin + bottomMargin;
  // The minimum is applied after the maximum and wins if they conflict: with a maximum of 100 and
  // a minimum of 120, the height is 120.
  height = std::min(height, maxStretchableHeight());
  frame.size.height = minHeight() > 0 ? std::max(height, minHeight()) : height;
  return frame;
}

void QWTextView::updateHeightAnimated(bool animated) {
  // Without a positive maximum, neither the frame nor scrolling is managed here.
  if (maxStretchableHeight() <= 0) return;
  auto fittingFrame = frameForText(text());
  // Compares with the last computed height, not with the current frame, so a height set from
  // outside stays until the fitting height changes.
  if (std::exchange(lastFittingHeight_, fittingFrame.size.height) != fittingFrame.size.height) {
    if (animated) {
      beginAnimationsContext(nullptr, nullptr);
      setFrame(fittingFrame);
      commitAnimations();
    } else {
      performWithoutAnimation([&] { setFrame(fittingFrame); });
    }
    if (auto observer = frameChangeDelegate()) observer->textViewFrameChanged(fittingFrame);
  }
  // Scrolling starts only when the view can't grow any further to show its content.
  setScrollEnabled(contentSize().height > maxStretchableHeight());
}
