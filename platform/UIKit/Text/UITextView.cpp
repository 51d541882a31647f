#include "platform/UIKit/Text/UITextView.h"

#include <cmath>

#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"
#include "platform/UIKit/Text/Keyboard.h"

IMPLEMENT(UITextView)
[[maybe_unused]] static const bool described = describeTraits<UITextView>();

namespace {
// Recognizes that the finger that was put down last is lifted, however far it has moved. It fails if another gesture
// has used that finger, or if another finger was on the text before.
class LiftRecognizer : public UIGestureRecognizer {
  OBJECT(LiftRecognizer, UIGestureRecognizer)
  Ref<UITouch> finger;

 protected:
  void touchesBegan() override { finger = touchesDown().back(); }
  void touchesEnded() override {
    if (finger->isDown()) return;
    finger->deliverDelayedTouch();
    finger->isDeliveredToView() ? setState(UIGestureRecognizerStateRecognized) : fail();
  }
};
IMPLEMENT(LiftRecognizer)
}  // namespace

void UITextView::init(CGRect frame) {
  UIScrollView::init(frame);
  setBackgroundColor(UIColor::whiteColor());
  editor_ = make<TextEditor>();
  editor_->setControl(this, true);
  addSubview(editor_);
  setFont(UIFont::systemFontOfSize(UIFont::systemFontSize()));
  addGestureRecognizer(make<LiftRecognizer>(Object(this), "press:"));
}

// ---- text

String UITextView::text() const { return editor_->text(); }
void UITextView::setText(String text) {
  exchangeable<&UITextView::setText>(
      *this,
      [&](String text) {
        change("text", [&] { editor_->setText(text); });
        updateContentSize();
      },
      text);
}
Ref<NSAttributedString> UITextView::attributedText() const { return editor_->attributedText(); }
void UITextView::setAttributedText(Ref<NSAttributedString> text) {
  exchangeable<&UITextView::setAttributedText>(
      *this,
      [&](Ref<NSAttributedString> text) {
        change("attributedText", [&] { editor_->setAttributedText(text); });
        updateContentSize();
      },
      text);
}
Ref<UIFont> UITextView::font() const { return editor_->font(); }
void UITextView::setFont(Ref<UIFont> font) {
  exchangeable<&UITextView::setFont>(
      *this,
      [&](Ref<UIFont> font) {
        if (!font) font = UIFont::systemFontOfSize(UIFont::systemFontSize());
        change("font", [&] { editor_->setFont(font); });
        updateContentSize();
      },
      font);
}
Ref<UIColor> UITextView::textColor() const { return editor_->textColor(); }
void UITextView::setTextColor(Ref<UIColor> color) {
  change("textColor", [&] { editor_->setTextColor(color); });
}
NSTextAlignment UITextView::textAlignment() const { return editor_->textAlignment(); }
void UITextView::setTextAlignment(NSTextAlignment alignment) {
  change("textAlignment", [&] { editor_->setTextAlignment(alignment); });
}
NSRange UITextView::selectedRange() const { return editor_->selection(); }
void UITextView::setSelectedRange(NSRange range) {
  change("selectedRange", [&] { editor_->selectRange(range); });
}

// ---- layout

CGSize UITextView::sizeThatFits(CGSize size) const {
  auto text = editor_->sizeForWidth(size.width > 0 ? size.width - 2 * margin : HUGE_VAL);
  return {size.width > 0 ? size.width : text.width + 2 * margin, text.height + 2 * margin};
}
void UITextView::updateContentSize() {
  if (editor_) setContentSize(sizeThatFits({std::max(bounds().size.width, 1.0), 0}));
}
void UITextView::setFrame(CGRect frame) {
  UIScrollView::setFrame(frame);
  updateContentSize();
}
void UITextView::setBounds(CGRect bounds) {
  UIScrollView::setBounds(bounds);
  updateContentSize();
}
// The editor is only as large as the visible part of the scroll view, since it would need too much memory for a long
// text. Scrolling moves the lines inside the editor instead.
void UITextView::layoutSubviews() {
  UIScrollView::layoutSubviews();
  auto visible = bounds();
  editor_->setFrame(
      {{margin, visible.origin.y}, {std::max(0.0, visible.size.width - 2 * margin), visible.size.height}});
  editor_->setTextOrigin({0, margin - visible.origin.y});
}

// ---- editing

bool UITextView::canResignFirstResponder() const {
  auto listener = textDelegate();
  return !listener || listener->textViewShouldEndEditing(const_cast<UITextView*>(this));
}
bool UITextView::becomeFirstResponder() {
  if (isFirstResponder()) return true;
  auto listener = textDelegate();
  if (!canBecomeFirstResponder() || (listener && !listener->textViewShouldBeginEditing(this))) return false;
  return Keyboard::current().changeFocus([&] { return UIScrollView::becomeFirstResponder(); });
}
bool UITextView::resignFirstResponder() {
  commitComposedText();
  return UIScrollView::resignFirstResponder();
}
void UITextView::didBecomeFirstResponder() {
  editor_->setEditing(true);
  if (auto listener = textDelegate()) listener->textViewDidBeginEditing(this);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UITextViewTextDidBeginEditingNotification, this);
}
void UITextView::didResignFirstResponder() {
  editor_->setEditing(false);
  if (auto listener = textDelegate()) listener->textViewDidEndEditing(this);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UITextViewTextDidEndEditingNotification, this);
  Keyboard::current().updateAfterEditing();
}
void UITextView::press(const Ref<UIGestureRecognizer>& recognizer) {
  auto finger = as<LiftRecognizer>(recognizer)->finger;
  if (!isPressedBy(*finger) || !becomeFirstResponder()) return;
  layoutIfNeeded();
  editor_->handleTap(finger->locationInView(editor_), finger->mayBeTap() ? finger->tapCount() : 1);
}

bool UITextView::shouldChangeTextInRange(NSRange range, const String& replacement) {
  auto listener = textDelegate();
  return !listener || listener->textViewShouldChangeTextInRangeReplacementText(this, range, replacement);
}
void UITextView::textDidChange() {
  KeepAlive alive(this);
  updateContentSize();
  if (auto listener = textDelegate()) listener->textViewDidChange(this);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UITextViewTextDidChangeNotification, this);
  // Scrolling comes last, because the delegate may enlarge the view for the new text, so that it needs no scrolling.
  showCaretAnimated(false);
}
void UITextView::selectionDidChange() {
  // Keys scroll without animation, since a key that is held down moves the caret faster than the animation.
  bool isTapped = Touches::areBeingHandled();
  if (editor_->selection().length == 0) showCaretAnimated(isTapped);
  if (auto listener = textDelegate()) listener->textViewDidChangeSelection(this);
}
void UITextView::compositionDidChange() {
  updateContentSize();
  setNeedsLayout();
  showCaretAnimated(false);
}
void UITextView::showCaretAnimated(bool animated) {
  layoutIfNeeded();
  auto caret = editor_->convertRectToView(editor_->shownCaretRect(), this);
  auto line = CGRectInset(caret, 0, -margin);
  scrollRectToVisibleAnimated(line, false);
  if (isFirstResponder()) scrollToVisible(line, animated);
}
