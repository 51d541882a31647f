// Shows the text of a control and edits it: its lines, what is selected, the caret, and what keys and taps do to them.
#pragma once
#include <optional>

#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Graphics/TextLayout.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Text/UITextInputTraits.h"
#include "platform/UIKit/Views/UIView.h"

// The control. It is asked before the user changes anything, and told afterwards.
class TextEditorControl {
 public:
  virtual bool shouldChangeTextInRange(NSRange range, const String& replacement) = 0;
  virtual void textDidChange() = 0;
  virtual void selectionDidChange() {}
  virtual void compositionDidChange() {}
  virtual void pressReturn() {}   // where the text is one line, as the next
  virtual void pressTab(bool) {}  // backwards or not

 protected:
  ~TextEditorControl() = default;
};

class TextEditor : public UIView {
  OBJECT(TextEditor, UIView)
  void init() override;
  void setControl(const Ref<TextEditorControl>& control, bool severalLines);

  String text() const { return attributed_ ? attributed_->string() : text_; }  // never nothing
  void setText(const String& text);
  Ref<NSAttributedString> attributedText() const;
  void setAttributedText(const Ref<NSAttributedString>& text);
  PROPERTY(Ref<UIFont>, font, setFont)
  PROPERTY(Ref<UIColor>, textColor, setTextColor)
  PROPERTY(NSTextAlignment, textAlignment, setTextAlignment)
  void setTextOrigin(CGPoint origin);  // where the text begins; one line is moved so that the caret shows
  const KeyboardTraits& traits() const { return traits_; }
  template <class T>
  void setTrait(T KeyboardTraits::*trait, T value) {
    traits_.*trait = value;
    updateAppearance();
  }

  NSRange selection() const;
  void selectRange(NSRange range);

  // As the user does it.
  void setEditing(bool editing);
  bool replaceRange(NSRange range, const String& replacement);  // false when the control objects
  void insertText(const String& text) { replaceRange(selection(), text); }
  void deleteBackward();
  void setComposedText(const String& text, NSRange selection);
  bool isComposing() const { return composed_->length(); }
  void commitComposed();
  void handleKey(const KeyInput& key);
  void handleTap(CGPoint point, uint64_t count);

  // Places in the view's space.
  CGRect caretRect(uint64_t index) const { return caretFrameAt(shownIndex(index)); }
  CGRect shownCaretRect() const { return caretFrameAt(shownCaret()); }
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
  void pressReturn();
  void pressTab(bool backwards);
  void runShortcut(const KeyInput& key);

  // What shows is the text with what is being composed.
  String shownText() const;
  NSRange shownSelection() const;
  uint64_t shownCaret() const { return isComposing() ? shownSelection().end() : caret_; }
  uint64_t shownIndex(uint64_t index) const;

  TextLayout layoutForSize(CGSize size) const;
  const TextLayout& lines() const;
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
  uint64_t anchor_ = 0, caret_ = 0;  // the selection's ends: the one that stays, and the one that moves
  CGPoint textOrigin_;
  mutable std::optional<TextLayout> lines_;
  mutable CGFloat linesWidth_ = 0;  // the view's width
  Ref<UIView> caretView_;
  Ref<NSTimer> blinkTimer_;
};
