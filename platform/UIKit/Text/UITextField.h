// A single line of text that the user can edit.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Text/TextControl.h"
#include "platform/UIKit/Views/UILabel.h"

enum UITextBorderStyle : int64_t {
  UITextBorderStyleNone,
  UITextBorderStyleLine,
  UITextBorderStyleBezel,
  UITextBorderStyleRoundedRect
};
enum UITextFieldViewMode : int64_t {
  UITextFieldViewModeNever,
  UITextFieldViewModeWhileEditing,
  UITextFieldViewModeUnlessEditing,
  UITextFieldViewModeAlways
};

// Notifications whose sender is the text field.
inline constexpr char UITextFieldTextDidBeginEditingNotification[] = "UITextFieldTextDidBeginEditingNotification";
inline constexpr char UITextFieldTextDidChangeNotification[] = "UITextFieldTextDidChangeNotification";
inline constexpr char UITextFieldTextDidEndEditingNotification[] = "UITextFieldTextDidEndEditingNotification";

class UITextField;

class UITextFieldDelegate {
 public:
  using TextField = const Ref<UITextField>&;
  virtual bool textFieldShouldBeginEditing(TextField) { return true; }
  virtual void textFieldDidBeginEditing(TextField) {}
  virtual bool textFieldShouldEndEditing(TextField) { return true; }
  virtual void textFieldDidEndEditing(TextField) {}
  // The range refers to the text before the change.
  virtual bool textFieldShouldChangeCharactersInRangeReplacementString(TextField, NSRange, const String&) {
    return true;
  }
  virtual bool textFieldShouldClear(TextField) { return true; }
  virtual bool textFieldShouldReturn(TextField) { return true; }

 protected:
  ~UITextFieldDelegate() = default;
};

class UITextField : public UIControl, public TextControl {
  OBJECT(UITextField, UIControl)
  void init(CGRect frame) override;

  // Setting the text doesn't call the delegate, and posts no notification.
  ACCESSORS(String, text, setText, Copy)
  ACCESSORS(Ref<NSAttributedString>, attributedText, setAttributedText, Copy)
  ACCESSORS(Ref<UIFont>, font, setFont)
  ACCESSORS(Ref<UIColor>, textColor, setTextColor)
  ACCESSORS(NSTextAlignment, textAlignment, setTextAlignment)
  ACCESSORS(String, placeholder, setPlaceholder, Copy)  // shown while the text is empty
  PROPERTY(UITextBorderStyle, borderStyle, setBorderStyle)
  PROPERTY(Weak<UITextFieldDelegate>, delegate, setDelegate)

  PROPERTY(UITextFieldViewMode, clearButtonMode, setClearButtonMode)
  ACCESSORS(Ref<UIView>, leftView, setLeftView)
  PROPERTY(UITextFieldViewMode, leftViewMode, setLeftViewMode)
  ACCESSORS(Ref<UIView>, rightView, setRightView)
  PROPERTY(UITextFieldViewMode, rightViewMode, setRightViewMode)

  // Read when editing begins and after each rotation, so a change during editing has no effect until then.
  PROPERTY(Ref<UIView>, inputAccessoryView, setInputAccessoryView)
  void showCaret() override { scrollToVisible(bounds()); }
  CONFORMS(UITextInput)
  CONFORMS(UITextInputTraits)

  bool isEditing() const { return isFirstResponder(); }
  bool canBecomeFirstResponder() const override;
  bool canResignFirstResponder() const override;
  bool becomeFirstResponder() override;
  bool resignFirstResponder() override;
  void didBecomeFirstResponder() override;
  void didResignFirstResponder() override;

  CGSize sizeThatFits(CGSize size) const override;
  void layoutSubviews() override;
  void drawRect(CGRect rect) override;
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;

  void clear();
  OPERATION("clear", clear)

 protected:
  void updateAppearance() override;

 private:
  bool shouldChangeTextInRange(NSRange range, const String& replacement) override;
  void textDidChange() override;
  void compositionDidChange() override { updateAppearance(); }
  void pressReturn() override;
  void pressTab(bool backwards) override;
  void notifyEditing(const char* notification, UIControlEvents event);
  bool isVisibleInMode(UITextFieldViewMode mode) const;
  void replaceSideView(Ref<UIView>& slot, const Ref<UIView>& view, const char* key);

  Ref<UILabel> placeholder_;
  Ref<UIView> leftView_, rightView_, clearButton_;
};

EXCHANGEABLE(&UITextField::setText)
EXCHANGEABLE(&UITextField::setAttributedText)
EXCHANGEABLE(&UITextField::setFont)
