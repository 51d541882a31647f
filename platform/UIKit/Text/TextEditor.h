// The view inside a text field or text view that draws the text, the selection and the caret, and handles keys and
// taps.
#pragma once
#include <optional>

#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Graphics/TextLayout.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Text/UITextInputTraits.h"
#include "platform/UIKit/Views/UIView.h"

// Implemented by the text field or text view that contains the editor. `shouldChangeTextInRange` is called before the
// user changes the text, and the functions named "...DidChange" after a change.
class TextEditorControl {
 public:
  virtual bool shouldChangeTextInRange(NSRange range, const String& replacement) = 0;
  virtual void textDidChange() = 0;
  virtual void selectionDidChange() {}
  virtual void compositionDidChange() {}
  virtual void pressReturn() {}   // only called for a single line of text
  virtual void pressTab(bool) {}  // like `pressReturn`. The argument is true for Shift+Tab.

 protected:
  ~TextEditorControl() = default;
};

class TextEditor : public UIView {
  OBJECT(TextEditor, UIView)
  void init() override;
  void setControl(const Ref<TextEditorControl>& control, bool severalLines);

  String text() const { return attributed_ ? attributed_->string() : text_; }  // never null
  void setText(const String& text);
  Ref<NSAttributedString> attributedText() const;
  void setAttributedText(const Ref<NSAttributedString>& text);
  PROPERTY(Ref<UIFont>, font, setFont)
  PROPERTY(Ref<UIColor>, textColor, setTextColor)
  PROPERTY(NSTextAlignment, textAlignment, setTextAlignment)
  // Sets the position of the first line in the view. A single line is also scrolled sideways to show the caret.
  void setTextOrigin(CGPoint origin);
  const KeyboardTraits& traits() const { return traits_; }
  template <class T>
  void setTrait(T KeyboardTraits::*trait, T value) {
    traits_.*trait = value;
    updateAppearance();
  }

  NSRange selection() const;
  void selectRange(NSRange range);

  // Editing. `replaceRange`, `insertText` and the functions below notify the control, as if the user had edited the
  // text.
  void setEditing(bool editing);
  bool replaceRange(NSRange range, const String& replacement);  // false if the control has refused the change
  void insertText(const String& text) { replaceRange(selection(), text); }
  void deleteBackward();
  void setComposedText(const String& text, NSRange selection);
  bool isComposing() const { return composed_->length(); }
  void commitComposedText();
  void handleKey(const KeyInput& key);
  void handleTap(CGPoint point, uint64_t count);

  // All frames and points are in the view's coordinates.
  CGRect caretRect(uint64_t index) const { return caretFrameAt(shownIndex(index)); }
  CGRect shownCaretRect() const { return caretFrameAt(shownCaretIndex()); }
  uint64_t indexAtPoint(CGPoint point) const;
  CGSize sizeForWidth(CGFloat width) const;

  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  void tintColorDidChange() override { updateAppearance(); }
  void blink(const Ref<NSTimer>& timer);
  OPERATION("blink:", blink)

 protected:
  void updateAppearance() override;

 private:
  enum class Step { Character, Word };
  uint64_t nextBoundary(uint64_t from, Step step) const;
  uint64_t previousBoundary(uint64_t from, Step step) const;
  uint64_t indexInNearbyLine(uint64_t from, int lines) const;
  uint64_t caretIndexAfterKey(const KeyInput& key) const;
  void moveCaretTo(uint64_t index, bool selects);
  void deleteForward();
  void insertTypedText(const std::string& text);
  void passReturnKeyToControl();
  void passTabKeyToControl(bool backwards);
  void runShortcut(const KeyInput& key);

  // While an input method composes a text, the view shows it in place of the selection. The following functions refer
  // to the text as it is shown.
  String shownText() const;
  NSRange shownSelection() const;
  uint64_t shownCaretIndex() const { return isComposing() ? shownSelection().end() : caret_; }
  uint64_t shownIndex(uint64_t index) const;

  TextLayout layoutForSize(CGSize size) const;
  const TextLayout& textLayout() const;
  CGPoint firstLineOrigin() const;
  CGRect caretFrameAt(uint64_t shownIndex) const;
  void updateCaret();
  void updateCaretAndRedraw();

  Weak<TextEditorControl> control_;
  bool isMultiline_ = false, editing_ = false;
  String text_ = "";
  Ref<NSAttributedString> attributed_;
  String composed_ = "";
  NSRange composedSelection_;
  KeyboardTraits traits_;
  uint64_t anchor_ = 0, caret_ = 0;  // the fixed end of the selection, and the end that moves
  CGPoint textOrigin_;
  mutable std::optional<TextLayout> textLayout_;
  mutable CGFloat textLayoutWidth_ = 0;  // the view's width when `textLayout_` was laid out
  Ref<UIView> caretView_;
  Ref<NSTimer> blinkTimer_;
};
