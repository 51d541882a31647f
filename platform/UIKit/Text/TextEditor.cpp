#include "platform/UIKit/Text/TextEditor.h"

#include <unicode/brkiter.h>

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/ICUText.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"
#include "platform/UIKit/Views/TextAttributes.h"

IMPLEMENT(TextEditor)

void TextEditor::init() {
  UIView::init();
  setOpaque(false);
  setUserInteractionEnabled(false);
  setClipsToBounds(true);
  setContentMode(UIViewContentModeTopLeft);  // the text isn't stretched when the view changes its size
  traits_.autocapitalizationType = UITextAutocapitalizationTypeSentences;
  caretView_ = make<UIView>();
  caretView_->setHidden(true);
  addSubview(caretView_);
}
void TextEditor::setControl(const Ref<TextEditorControl>& control, bool severalLines) {
  control_ = control;
  isMultiline_ = severalLines;
}

// ---- text

void TextEditor::setText(const String& text) {
  composed_ = "";
  text_ = text ? as<NSString>(text->copy()) : String("");
  attributed_ = nullptr;
  anchor_ = caret_ = text_->length();
  updateAppearance();
}
void TextEditor::setAttributedText(const Ref<NSAttributedString>& text) {
  text_ = composed_ = "";
  attributed_ = text;
  anchor_ = caret_ = this->text()->length();
  updateAppearance();
}
Ref<NSAttributedString> TextEditor::attributedText() const {
  return attributed_ ? attributed_ : make<NSAttributedString>(text_, textAttributes(font_, textColor_));
}

static Ref<NSAttributedString> withReplacement(const NSAttributedString& text, NSRange range,
                                               const String& replacement) {
  auto result = make<NSMutableAttributedString>();
  auto add = [&](uint64_t from, uint64_t to) {
    for (auto& part : text.parts()) {
      uint64_t first = std::max(from, part.range.location), last = std::min(to, part.range.end());
      if (first >= last) continue;
      auto string = text.string()->substringWithRange({first, last - first});
      result->appendAttributedString(make<NSAttributedString>(string, part.attributes));
    }
  };
  add(0, range.location);
  auto like = text.length() ? text.attributesAtIndexEffectiveRange(range.location ? range.location - 1 : 0) : nullptr;
  result->appendAttributedString(make<NSAttributedString>(replacement, like));
  add(range.end(), text.length());
  return result;
}
bool TextEditor::replaceRange(NSRange range, const String& replacement) {
  KeepAlive alive(this);
  auto control = control_.get();
  if (control && !control->shouldChangeTextInRange(range, replacement)) {
    setComposedText("", {});
    return false;
  }
  composed_ = "";
  // The control may have changed the text in `shouldChangeTextInRange`, so the range is clamped.
  range.location = std::min<uint64_t>(range.location, text()->length());
  range.length = std::min(range.length, text()->length() - range.location);
  if (attributed_)
    attributed_ = withReplacement(*attributed_, range, replacement);
  else
    text_ = text_->stringByReplacingCharactersInRangeWithString(range, replacement);
  anchor_ = caret_ = range.location + replacement->length();
  updateAppearance();
  if (control) control->textDidChange();
  return true;
}

// ---- input method: text that is being composed

void TextEditor::setComposedText(const String& text, NSRange selection) {
  if (!isComposing() && !text->length()) return;
  composed_ = text;
  composedSelection_ = selection;
  updateAppearance();
  if (auto control = control_.get()) control->compositionDidChange();
}
void TextEditor::commitComposedText() {
  if (isComposing()) insertText(String(composed_));
}

String TextEditor::shownText() const {
  return isComposing() ? text()->stringByReplacingCharactersInRangeWithString(selection(), composed_) : text();
}
NSRange TextEditor::shownSelection() const {
  if (!isComposing()) return selection();
  return {selection().location + composedSelection_.location, composedSelection_.length};
}
uint64_t TextEditor::shownIndex(uint64_t index) const {
  auto range = selection();
  if (!isComposing() || index <= range.location) return index;
  return std::max(index, range.end()) - range.length + composed_->length();
}

// ---- selection

NSRange TextEditor::selection() const {
  return {std::min(anchor_, caret_), std::max(anchor_, caret_) - std::min(anchor_, caret_)};
}
void TextEditor::selectRange(NSRange range) {
  uint64_t length = text()->length(), start = std::min(range.location, length);
  anchor_ = start;
  moveCaretTo(std::min(range.end(), length), true);
}
void TextEditor::moveCaretTo(uint64_t index, bool selects) {
  caret_ = index;
  if (!selects) anchor_ = caret_;
  updateCaretAndRedraw();
  if (auto control = control_.get()) control->selectionDidChange();
}

// Returns the next or previous boundary of a word, or of a character as the user sees it. Spaces and punctuation
// between words are skipped.
static uint64_t boundary(const String& text, uint64_t from, bool forward, bool words) {
  UErrorCode status = U_ZERO_ERROR;
  std::unique_ptr<icu::BreakIterator> boundaries(
      words ? icu::BreakIterator::createWordInstance(icu::Locale::getDefault(), status)
            : icu::BreakIterator::createCharacterInstance(icu::Locale::getDefault(), status));
  auto units = icuText(*text);
  boundaries->setText(units);
  int at = int(from);
  do {
    int next = forward ? boundaries->following(at) : boundaries->preceding(at);
    if (next == icu::BreakIterator::DONE) return forward ? text->length() : 0;
    bool passedWord = u_isalnum(units.char32At(forward ? next - 1 : next));
    at = next;
    if (passedWord) break;
  } while (words);
  return uint64_t(at);
}
uint64_t TextEditor::nextBoundary(uint64_t from, Step step) const {
  return boundary(text(), from, true, step == Step::Word);
}
uint64_t TextEditor::previousBoundary(uint64_t from, Step step) const {
  return boundary(text(), from, false, step == Step::Word);
}
uint64_t TextEditor::indexInNearbyLine(uint64_t from, int linesAway) const {
  auto caret = textLayout().caretRectAtIndex(from);
  CGFloat y = CGRectGetMidY(caret) + linesAway * caret.size.height;
  if (y < 0) return 0;
  if (y > textLayout().size().height) return text()->length();
  return textLayout().indexAtPoint({caret.origin.x, y});
}

// ---- keys and taps

void TextEditor::deleteBackward() {
  auto range = selection();
  if (!range.length) {
    range.location = previousBoundary(caret_, Step::Character);
    range.length = caret_ - range.location;
  }
  if (range.length) replaceRange(range, "");
}
void TextEditor::deleteForward() {
  auto range = selection();
  if (!range.length) range.length = nextBoundary(caret_, Step::Character) - caret_;
  if (range.length) replaceRange(range, "");
}

void TextEditor::handleKey(const KeyInput& key) {
  using Key = KeyInput::Key;
  if (key.key != Key::Text || key.command) commitComposedText();
  switch (key.key) {
    case Key::Text: return key.command ? runShortcut(key) : insertTypedText(key.text);
    case Key::Return: return isMultiline_ ? insertText("\n") : passReturnKeyToControl();
    case Key::Tab: return isMultiline_ ? insertText("\t") : passTabKeyToControl(key.shift);
    case Key::Backspace: return deleteBackward();
    case Key::Delete: return deleteForward();
    case Key::Escape: return;
    default: moveCaretTo(caretIndexAfterKey(key), key.shift);
  }
}
void TextEditor::insertTypedText(const std::string& text) {
  bool isControl = text.empty() || uint8_t(text[0]) < ' ' || text == "\x7f";
  if (!isControl) insertText(text);
}
void TextEditor::passReturnKeyToControl() {
  if (auto control = control_.get()) control->pressReturn();
}
void TextEditor::passTabKeyToControl(bool backwards) {
  if (auto control = control_.get()) control->pressTab(backwards);
}

// Returns where the caret moves when an arrow key, Home or End is pressed.
uint64_t TextEditor::caretIndexAfterKey(const KeyInput& key) const {
  using Key = KeyInput::Key;
  auto range = selection();
  auto step = key.command ? Step::Word : Step::Character;
  // Without Shift, the left and right arrow keys move the caret to that end of the selection.
  bool collapses = range.length && !key.shift;
  auto inThisLine = [&](CGFloat x) {
    return textLayout().indexAtPoint({x, CGRectGetMidY(textLayout().caretRectAtIndex(caret_))});
  };
  switch (key.key) {
    case Key::Left: return collapses ? range.location : previousBoundary(caret_, step);
    case Key::Right: return collapses ? range.end() : nextBoundary(caret_, step);
    case Key::Up: return indexInNearbyLine(caret_, -1);
    case Key::Down: return indexInNearbyLine(caret_, 1);
    case Key::Home: return inThisLine(-1e6);
    case Key::End: return inThisLine(1e6);
    default: return caret_;
  }
}

// Removes spaces around a pasted text where it becomes the start or the end of the field's text, because users couldn't
// see them there. Spaces next to other words stay.
static String withoutOuterSpaces(const NSString& pasted, bool isFirst, bool isLast) {
  std::string_view text = pasted.utf8();
  if (isFirst) text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  if (isLast) text = text.substr(0, text.find_last_not_of(' ') + 1);
  return std::string(text);
}
// Select all, copy, cut and paste. Passwords can't be copied.
void TextEditor::runShortcut(const KeyInput& key) {
  auto range = selection();
  auto pasteboard = UIPasteboard::generalPasteboard();
  char letter = key.text.empty() ? 0 : key.text[0];
  if (letter == 'a') return selectRange({0, text()->length()});
  if ((letter == 'c' || letter == 'x') && range.length && !traits_.secureTextEntry) {
    pasteboard->setString(text()->substringWithRange(range));
    if (letter == 'x') replaceRange(range, "");
  }
  if (letter != 'v') return;
  auto pasted = isMultiline_ ? pasteboard->string() : pasteboard->line();
  if (!pasted) return;
  bool countsAll = isMultiline_ || traits_.secureTextEntry;
  insertText(countsAll ? pasted : withoutOuterSpaces(*pasted, !range.location, range.end() == text()->length()));
}

void TextEditor::handleTap(CGPoint point, uint64_t count) {
  commitComposedText();
  bool isSecret = traits_.secureTextEntry;
  if (isSecret && selection().length == text()->length())
    return;  // a selected password stays selected, so that typing replaces it
  auto index = indexAtPoint(point);
  if (count < 2 || isSecret) return moveCaretTo(index, false);
  auto end = nextBoundary(index, Step::Word), start = previousBoundary(end, Step::Word);
  selectRange({start, end - start});
}

// ---- layout and drawing

void TextEditor::updateAppearance() {
  textLayout_.reset();
  updateCaretAndRedraw();
}
void TextEditor::updateCaretAndRedraw() {  // keeps the line breaks unless the view's width has changed
  updateCaret();
  setNeedsDisplay();
}
void TextEditor::layoutSubviews() {
  UIView::layoutSubviews();
  updateCaretAndRedraw();
}
void TextEditor::setTextOrigin(CGPoint origin) {
  if (std::exchange(textOrigin_, origin) != origin) updateCaretAndRedraw();
}

TextLayout TextEditor::layoutForSize(CGSize size) const {
  TextStyle style{font_, NSLineBreakByWordWrapping, textAlignment_};
  if (!isMultiline_) {
    style.numberOfLines = 1;
    style.lineBreakMode = editing_ ? NSLineBreakByClipping : NSLineBreakByTruncatingTail;
  }
  if (traits_.secureTextEntry) return {make<NSString>(std::u16string(shownText()->length(), u'\u2022')), style, size};
  if (attributed_)
    return {isComposing() ? withReplacement(*attributed_, selection(), composed_) : attributed_, style, size};
  return {shownText(), style, size};
}
const TextLayout& TextEditor::textLayout() const {
  CGFloat width = bounds().size.width;
  if (std::exchange(textLayoutWidth_, width) != width) textLayout_.reset();
  if (textLayout_) return *textLayout_;
  if (!isMultiline_ && editing_) width = std::max(width, layoutForSize({HUGE_VAL, HUGE_VAL}).size().width);
  return textLayout_.emplace(layoutForSize({width, HUGE_VAL}));
}
CGPoint TextEditor::firstLineOrigin() const {
  if (isMultiline_) return textOrigin_;
  return {textOrigin_.x, (bounds().size.height - textLayout().caretRectAtIndex(0).size.height) / 2};
}
CGSize TextEditor::sizeForWidth(CGFloat width) const {
  bool isSet = isMultiline_ && width == bounds().size.width;
  auto size = isSet ? textLayout().size() : layoutForSize({width, HUGE_VAL}).size();
  return {std::ceil(size.width), std::ceil(std::max(size.height, textLayout().caretRectAtIndex(0).size.height))};
}

CGRect TextEditor::caretFrameAt(uint64_t shownIndex) const {
  auto at = textLayout().caretRectAtIndex(shownIndex);
  return {{at.origin.x + firstLineOrigin().x, at.origin.y + firstLineOrigin().y}, {2, at.size.height}};
}
uint64_t TextEditor::indexAtPoint(CGPoint point) const {
  return textLayout().indexAtPoint({point.x - firstLineOrigin().x, point.y - firstLineOrigin().y});
}

void TextEditor::drawRect(CGRect) {
  auto context = UIGraphicsGetCurrentContext();
  auto fill = [&](NSRange range, CGFloat alpha, auto partOf) {
    if (!range.length) return;
    CGContextSetFillColorWithColor(context, tintColor()->colorWithAlphaComponent(alpha)->CGColor());
    for (auto& r : textLayout().rectsForRange(range))
      CGContextFillRect(context, partOf(CGRectOffset(r, firstLineOrigin().x, firstLineOrigin().y)));
  };
  auto foot = [](CGRect line) { return CGRectMake(line.origin.x, CGRectGetMaxY(line) - 1, line.size.width, 1); };
  if (editing_) fill(shownSelection(), 0.25, std::identity());
  if (isComposing()) fill({selection().location, composed_->length()}, 1, foot);
  textLayout().draw(context, firstLineOrigin(), (textColor_ ? textColor_ : UIColor::blackColor())->CGColor());
}

// ---- caret

void TextEditor::setEditing(bool editing) {
  if (editing_ == editing) return;
  editing_ = editing;
  if (blinkTimer_) blinkTimer_->invalidate();
  blinkTimer_ = nullptr;
  if (editing) {
    blinkTimer_ = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(0.5, this, "blink:", nullptr, true);
    NSRunLoop::mainRunLoop()->addTimerForMode(blinkTimer_, NSRunLoopCommonModes);
    // The dots of a password don't show where to correct it, so all of it is selected, and typing replaces it.
    if (traits_.secureTextEntry) selectRange({0, text()->length()});
  } else if (!isMultiline_) {
    textOrigin_ = {};
  }
  updateAppearance();
}
void TextEditor::blink(const Ref<NSTimer>&) { caretView_->setHidden(!caretView_->hidden() || shownSelection().length); }

void TextEditor::updateCaret() {
  if (!caretView_) return;
  caretView_->setHidden(!editing_ || shownSelection().length);
  if (!editing_) return;
  if (!isMultiline_) {  // scrolls a single line sideways, so that the caret is visible
    CGFloat at = textLayout().caretRectAtIndex(shownCaretIndex()).origin.x,
            visibleWidth = std::max(0.0, bounds().size.width - 2);
    textOrigin_.x = std::clamp(textOrigin_.x, -at, visibleWidth - at);
    textOrigin_.x = std::clamp(textOrigin_.x, std::min(0.0, visibleWidth - textLayout().size().width), 0.0);
  }
  auto rect = shownCaretRect();
  rect.origin.x = std::min(rect.origin.x, bounds().size.width - rect.size.width);
  caretView_->setFrame(rect);
  caretView_->setBackgroundColor(tintColor());
}
