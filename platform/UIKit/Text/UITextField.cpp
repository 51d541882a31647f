#include "platform/UIKit/Text/UITextField.h"

#include <algorithm>
#include <cmath>

#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Graphics/RoundRect.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Text/Keyboard.h"

namespace {
class ClearButton : public UIControl {
  OBJECT(ClearButton, UIControl)
  void drawRect(CGRect rect) override {
    constexpr CGFloat radius = 7, arm = 2.5;
    auto context = UIGraphicsGetCurrentContext();
    CGContextTranslateCTM(context, CGRectGetMidX(rect), CGRectGetMidY(rect));
    UIColor::colorWithWhiteAlpha(0.7, 1)->setFill();
    CGContextFillEllipseInRect(context, CGRectMake(-radius, -radius, 2 * radius, 2 * radius));
    UIColor::whiteColor()->setStroke();
    CGContextSetLineWidth(context, 1.25);
    CGContextSetLineCap(context, kCGLineCapRound);
    for (CGFloat side : {-1, 1}) {
      CGContextBeginPath(context);
      CGContextMoveToPoint(context, -arm, -arm * side);
      CGContextAddLineToPoint(context, arm, arm * side);
      CGContextStrokePath(context);
    }
  }
};
IMPLEMENT(ClearButton)
}  // namespace

IMPLEMENT(UITextField)
[[maybe_unused]] static const bool described = describeTraits<UITextField>();

void UITextField::init(CGRect frame) {
  UIControl::init(frame);
  setOpaque(false);
  editor_ = make<TextEditor>();
  editor_->setControl(this, false);
  placeholder_ = make<UILabel>();
  placeholder_->setTextColor(UIColor::colorWithWhiteAlpha(0.7, 1));
  auto clearButton = make<ClearButton>(CGRectMake(0, 0, 24, 24));
  clearButton->setOpaque(false);
  clearButton->addTargetActionForControlEvents(this, "clear", UIControlEventTouchUpInside);
  clearButton_ = clearButton;
  for (auto& part : {Ref<UIView>(placeholder_), Ref<UIView>(editor_), clearButton_}) addSubview(part);
  setFont(UIFont::systemFontOfSize(UIFont::labelFontSize()));
}

// ---- text

String UITextField::text() const { return editor_->text(); }
void UITextField::setText(String text) {
  exchangeable<&UITextField::setText>(
      *this,
      [&](String text) {
        change("text", [&] { editor_->setText(text); });
        updateAppearance();
      },
      text);
}
Ref<NSAttributedString> UITextField::attributedText() const { return editor_->attributedText(); }
void UITextField::setAttributedText(Ref<NSAttributedString> text) {
  exchangeable<&UITextField::setAttributedText>(
      *this,
      [&](Ref<NSAttributedString> text) {
        change("attributedText", [&] { editor_->setAttributedText(text); });
        updateAppearance();
      },
      text);
}
Ref<UIFont> UITextField::font() const { return editor_->font(); }
void UITextField::setFont(Ref<UIFont> font) {
  exchangeable<&UITextField::setFont>(
      *this,
      [&](Ref<UIFont> font) {
        if (!font) font = UIFont::systemFontOfSize(UIFont::labelFontSize());
        change("font", [&] { editor_->setFont(font); });
        placeholder_->setFont(font);
      },
      font);
}
Ref<UIColor> UITextField::textColor() const { return editor_->textColor(); }
void UITextField::setTextColor(Ref<UIColor> color) {
  change("textColor", [&] { editor_->setTextColor(color); });
}
NSTextAlignment UITextField::textAlignment() const { return editor_->textAlignment(); }
void UITextField::setTextAlignment(NSTextAlignment alignment) {
  change("textAlignment", [&] { editor_->setTextAlignment(alignment); });
  placeholder_->setTextAlignment(alignment);
}
String UITextField::placeholder() const { return placeholder_->text(); }
void UITextField::setPlaceholder(String text) {
  change("placeholder", [&] { placeholder_->setText(text); });
}

// ---- layout

Ref<UIView> UITextField::leftView() const { return leftView_; }
void UITextField::setLeftView(Ref<UIView> view) { replaceSideView(leftView_, view, "leftView"); }
Ref<UIView> UITextField::rightView() const { return rightView_; }
void UITextField::setRightView(Ref<UIView> view) { replaceSideView(rightView_, view, "rightView"); }
void UITextField::replaceSideView(Ref<UIView>& slot, const Ref<UIView>& view, const char* key) {
  if (slot && slot != view) slot->removeFromSuperview();
  write<0>(slot, view, key);
  if (view) addSubview(view);
}

bool UITextField::isVisibleInMode(UITextFieldViewMode mode) const {
  return mode == UITextFieldViewModeAlways || (mode == UITextFieldViewModeWhileEditing && isEditing()) ||
         (mode == UITextFieldViewModeUnlessEditing && !isEditing());
}
void UITextField::updateAppearance() {
  if (!placeholder_) return;
  placeholder_->setHidden(hasText() || isComposing());
  setNeedsDisplay();
  setNeedsLayout();
}

static constexpr CGFloat bezel = 7;

CGSize UITextField::sizeThatFits(CGSize) const {
  auto text = editor_->sizeForWidth(HUGE_VAL), empty = placeholder_->sizeThatFits({});
  CGFloat side = borderStyle_ ? bezel : 0;
  return {std::max(text.width, empty.width) + 2 * side + 2, std::max(text.height, empty.height) + (side ? 10 : 0)};
}
void UITextField::layoutSubviews() {
  UIControl::layoutSubviews();
  setNeedsDisplay();  // the border depends on the size
  CGFloat height = bounds().size.height, left = borderStyle_ ? bezel : 0, right = bounds().size.width - left;
  auto placeSideView = [&](const Ref<UIView>& view, bool shown, bool onLeft) {
    if (!view) return;
    view->setHidden(!shown);
    if (!shown) return;
    auto size = view->bounds().size;
    CGFloat x = onLeft ? left - (borderStyle_ ? bezel : 0) : right + (borderStyle_ ? bezel : 0) - size.width;
    view->setFrame({{x, (height - size.height) / 2}, size});
    constexpr CGFloat gap = 4;
    (onLeft ? left : right) = onLeft ? x + size.width + gap : x - gap;
  };
  bool showsRight = rightView_ && isVisibleInMode(rightViewMode_);
  placeSideView(leftView_, isVisibleInMode(leftViewMode_), true);
  placeSideView(rightView_, showsRight, false);
  placeSideView(clearButton_, !showsRight && hasText() && isVisibleInMode(clearButtonMode_), false);
  CGRect text{{left, 0}, {std::max(0.0, right - left), height}};
  editor_->setFrame(text);
  placeholder_->setFrame(text);
  editor_->setAlpha(enabled() ? 1 : 0.5);
}

void UITextField::drawRect(CGRect rect) {
  if (!borderStyle_) return;
  auto context = UIGraphicsGetCurrentContext();
  auto frame = CGRectInset(rect, 0.5, 0.5);
  CGFloat radius = borderStyle_ == UITextBorderStyleRoundedRect ? 5 : 0;
  UIColor::whiteColor()->setFill();
  UIColor::colorWithWhiteAlpha(borderStyle_ == UITextBorderStyleLine ? 0.2 : 0.8, 1)->setStroke();
  addRoundRect(context, frame, radius);
  if (radius && !backgroundColor()) CGContextFillPath(context), addRoundRect(context, frame, radius);
  CGContextStrokePath(context);
}

// ---- editing

bool UITextField::canBecomeFirstResponder() const { return enabled() && isVisibleInWindow(); }
bool UITextField::canResignFirstResponder() const {
  auto listener = delegate();
  return !listener || listener->textFieldShouldEndEditing(const_cast<UITextField*>(this));
}
bool UITextField::becomeFirstResponder() {
  if (isFirstResponder()) return true;
  auto listener = delegate();
  if (!canBecomeFirstResponder() || (listener && !listener->textFieldShouldBeginEditing(this))) return false;
  return Keyboard::current().changeFocus([&] { return UIControl::becomeFirstResponder(); });
}
bool UITextField::resignFirstResponder() {
  commitComposedText();
  return UIControl::resignFirstResponder();
}
void UITextField::didBecomeFirstResponder() {
  editor_->setEditing(true);
  updateAppearance();
  if (auto listener = delegate()) listener->textFieldDidBeginEditing(this);
  notifyEditing(UITextFieldTextDidBeginEditingNotification, UIControlEventEditingDidBegin);
}
void UITextField::didResignFirstResponder() {
  editor_->setEditing(false);
  updateAppearance();
  if (auto listener = delegate()) listener->textFieldDidEndEditing(this);
  notifyEditing(UITextFieldTextDidEndEditingNotification, UIControlEventEditingDidEnd);
  Keyboard::current().updateAfterEditing();
}
void UITextField::endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) {
  if (!isPressedBy(*touch)) return;
  layoutIfNeeded();
  // The tap is handled before the field gets the focus, because that may scroll the text.
  editor_->handleTap(touch->locationInView(editor_), touch->mayBeTap() ? touch->tapCount() : 1);
  becomeFirstResponder();
}

void UITextField::notifyEditing(const char* notification, UIControlEvents event) {
  KeepAlive alive(this);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(notification, this);
  sendActionsForControlEvents(event);
}
bool UITextField::shouldChangeTextInRange(NSRange range, const String& replacement) {
  auto listener = delegate();
  return !listener || listener->textFieldShouldChangeCharactersInRangeReplacementString(this, range, replacement);
}
void UITextField::textDidChange() {
  updateAppearance();
  showCaret();
  notifyEditing(UITextFieldTextDidChangeNotification, UIControlEventEditingChanged);
}
void UITextField::pressReturn() {
  auto listener = delegate();
  if (listener && !listener->textFieldShouldReturn(this)) return;
  // Pressing Return ends the editing if any target has an action for this event.
  bool ends = false;
  auto targets = allTargets();
  for (auto& target : *targets)
    ends |= actionsForTargetForControlEvent(target, UIControlEventEditingDidEndOnExit)->count() > 0;
  sendActionsForControlEvents(UIControlEventEditingDidEndOnExit);
  if (ends) resignFirstResponder();
}
// Collects the visible, enabled text fields inside a view. The Tab key moves from each to the next in reading order,
// and from the last to the first.
static void collectFields(const Ref<UIView>& view, std::vector<Ref<UITextField>>& fields) {
  if (view->hidden() || !view->userInteractionEnabled()) return;
  if (auto field = as<UITextField>(view); field && field->enabled()) fields.push_back(field);
  for (auto& inner : view->subviews()) collectFields(as<UIView>(inner), fields);
}
void UITextField::pressTab(bool backwards) {
  Ref<UIView> screen = this;
  while (screen->superview() && screen->nextResponder() == screen->superview()) screen = screen->superview();
  std::vector<Ref<UITextField>> fields;
  collectFields(screen, fields);
  auto positionOf = [&](auto& field) {
    auto origin = field->convertPointToView({}, screen);
    return std::pair(origin.y, origin.x);
  };
  std::stable_sort(fields.begin(), fields.end(), [&](auto& a, auto& b) { return positionOf(a) < positionOf(b); });
  auto index = size_t(std::find(fields.begin(), fields.end(), Ref<UITextField>(this)) - fields.begin());
  if (index < fields.size())
    fields[(index + (backwards ? fields.size() - 1 : 1)) % fields.size()]->becomeFirstResponder();
}
void UITextField::clear() {
  auto listener = delegate();
  if (listener && !listener->textFieldShouldClear(this)) return;
  editor_->setText("");
  textDidChange();
}
