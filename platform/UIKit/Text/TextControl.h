// The common part of text fields and text views: positions in the text, typing and the keyboard traits.
#pragma once
#include "platform/UIKit/Text/TextEditor.h"
#include "platform/UIKit/Text/TypedText.h"
#include "platform/UIKit/Text/UITextInput.h"

class UITouch;

class TextControl : public TypedText, public TextEditorControl {
 public:
  // Positions and ranges. A position outside of the text is null.
  Ref<UITextRange> selectedTextRange() const { return make<UITextRange>(editor_->selection()); }
  void setSelectedTextRange(const Ref<UITextRange>& range);
  Ref<UITextPosition> beginningOfDocument() const { return make<UITextPosition>(0); }
  Ref<UITextPosition> endOfDocument() const { return make<UITextPosition>(editor_->text()->length()); }
  Ref<UITextPosition> positionFromPositionOffset(const Ref<UITextPosition>& position, int64_t offset) const;
  Ref<UITextRange> textRangeFromPositionToPosition(const Ref<UITextPosition>& from,
                                                   const Ref<UITextPosition>& to) const;
  virtual String text() const = 0;
  String textInRange(const Ref<UITextRange>& range) const;
  CGRect caretRectForPosition(const Ref<UITextPosition>& position) const;

  // Typing. Tests and the application can call these functions, too.
  bool hasText() const override { return editor_->text()->length(); }
  void insertText(const String& text) override { editor_->insertText(text); }
  void deleteBackward() override { editor_->deleteBackward(); }
  void pressKey(const KeyInput& key) override { editor_->handleKey(key); }
  void setComposedText(const String& text, NSRange selection) override { editor_->setComposedText(text, selection); }
  bool isComposing() const override { return editor_->isComposing(); }
  void commitComposedText() override { editor_->commitComposedText(); }

  const KeyboardTraits& traits() const override { return editor_->traits(); }
  CGRect frameOnScreen() const override;
  CGRect caretOnScreen() const override;

#define TRAIT_ACCESS(Type, name, setName)              \
  Type name() const { return editor_->traits().name; } \
  void setName(Type value) { editor_->setTrait(&KeyboardTraits::name, value); }
  KEYBOARD_TRAITS(TRAIT_ACCESS)
  virtual Ref<UIView> inputAccessoryView() const = 0;  // shown above the keyboard while the control is edited
  virtual void showCaret() = 0;                        // scrolls the control's caret into view

 protected:
  ~TextControl() = default;
  bool isVisibleInWindow() const {  // true if the control is in a window and neither it nor a view around it is hidden
    for (Ref<UIView> v = editor_; v; v = v->superview())
      if (v->hidden()) return false;
    return bool(editor_->window());
  }
  // Returns whether a finger that is lifted has pressed the text: it has hardly moved, or it ends there, since a mouse
  // may sweep over the text. A touch that scrolls is cancelled before, so it presses nothing.
  bool isPressedBy(const UITouch& finger) const;
  // Scrolls all scroll views that contain the control, so that `rect` becomes visible. `rect` is in the control's
  // coordinates.
  void scrollToVisible(CGRect rect, bool animated = true);
  Ref<TextEditor> editor_;
};

// Registers the keyboard traits as properties of the control class `C`, so that they can be read and set by name.
template <class C>
bool describeTraits() {
#define TRAIT_PROPERTY(Type, name, setName)                                                    \
  static constexpr Property name{#name, Boxed<Type>::encoding, &Boxed<Type>::type,             \
                                 0,     &getter<C, &C::name>,  &setter<C, Type, &C::setName>}; \
  C::theClass().extend({&name});
  KEYBOARD_TRAITS(TRAIT_PROPERTY)
  return true;
}
