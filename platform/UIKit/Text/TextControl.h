// What text fields and text views have in common: the places of their text, what is typed, and the keyboard's traits.
#pragma once
#include "platform/UIKit/Text/TextEditor.h"
#include "platform/UIKit/Text/TypedText.h"
#include "platform/UIKit/Text/UITextInput.h"

class TextControl : public TypedText, public TextEditorControl {
 public:
  // Places and ranges. What lies outside of the text is no place.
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

  // What is typed, or seems to be.
  bool hasText() const override { return editor_->text()->length(); }
  void insertText(const String& text) override { editor_->insertText(text); }
  void deleteBackward() override { editor_->deleteBackward(); }
  void pressKey(const KeyInput& key) override { editor_->handleKey(key); }
  void setComposedText(const String& text, NSRange selection) override { editor_->setComposedText(text, selection); }
  bool isComposing() const override { return editor_->isComposing(); }
  void commitComposed() override { editor_->commitComposed(); }

  const KeyboardTraits& traits() const override { return editor_->traits(); }
  CGRect frameOnScreen() const override;
  CGRect caretOnScreen() const override;

#define TRAIT_ACCESS(Type, name, setName)              \
  Type name() const { return editor_->traits().name; } \
  void setName(Type value) { editor_->setTrait(&KeyboardTraits::name, value); }
  KEYBOARD_TRAITS(TRAIT_ACCESS)
  virtual Ref<UIView> inputAccessoryView() const = 0;  // stands on the keyboard while the control is typed in
  virtual void showCaret() = 0;                        // scrolls to where somebody types

 protected:
  ~TextControl() = default;
  bool isVisibleInWindow() const {  // in a window, and nothing around it is hidden
    for (Ref<UIView> v = editor_; v; v = v->superview())
      if (v->hidden()) return false;
    return bool(editor_->window());
  }
  // It lies in the control; all that can be scrolled around it moves.
  void scrollToVisible(CGRect rect, bool animated = true);
  Ref<TextEditor> editor_;
};

// Makes the traits known as properties of a control.
template <class C>
bool describeTraits() {
#define TRAIT_PROPERTY(Type, name, setName)                                                    \
  static constexpr Property name{#name, Boxed<Type>::encoding, &Boxed<Type>::type,             \
                                 0,     &getter<C, &C::name>,  &setter<C, Type, &C::setName>}; \
  C::theClass().extend({&name});
  KEYBOARD_TRAITS(TRAIT_PROPERTY)
  return true;
}
