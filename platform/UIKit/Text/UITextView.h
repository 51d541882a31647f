// Several lines of text that the user can read, scroll and edit.
#pragma once
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Text/TextControl.h"

enum UIDataDetectorTypes : int64_t {
  UIDataDetectorTypePhoneNumber = 1,
  UIDataDetectorTypeLink = 2,
  UIDataDetectorTypeAddress = 4,
  UIDataDetectorTypeCalendarEvent = 8,
  UIDataDetectorTypeNone = 0,
  UIDataDetectorTypeAll = -1
};

// Notifications whose sender is the text view.
inline constexpr char UITextViewTextDidBeginEditingNotification[] = "UITextViewTextDidBeginEditingNotification";
inline constexpr char UITextViewTextDidChangeNotification[] = "UITextViewTextDidChangeNotification";
inline constexpr char UITextViewTextDidEndEditingNotification[] = "UITextViewTextDidEndEditingNotification";

class UITextView;

class UITextViewDelegate : public UIScrollViewDelegate {
 public:
  using TextView = const Ref<UITextView>&;
  virtual bool textViewShouldBeginEditing(TextView) { return true; }
  virtual void textViewDidBeginEditing(TextView) {}
  virtual bool textViewShouldEndEditing(TextView) { return true; }
  virtual void textViewDidEndEditing(TextView) {}
  // The range refers to the text before the change.
  virtual bool textViewShouldChangeTextInRangeReplacementText(TextView, NSRange, const String&) { return true; }
  virtual void textViewDidChange(TextView) {}
  virtual void textViewDidChangeSelection(TextView) {}

 protected:
  ~UITextViewDelegate() = default;
};

class UITextView : public UIScrollView, public TextControl {
  OBJECT(UITextView, UIScrollView)
  UITextView() { editable_ = true; }
  void init(CGRect frame) override;
  static constexpr CGFloat margin = 8;  // between the text and the view's edges

  // Setting the text doesn't call the delegate, and posts no notification. `contentSize` always fits the text.
  ACCESSORS(String, text, setText, Copy)
  ACCESSORS(Ref<NSAttributedString>, attributedText, setAttributedText, Copy)
  ACCESSORS(Ref<UIFont>, font, setFont)
  ACCESSORS(Ref<UIColor>, textColor, setTextColor)
  ACCESSORS(NSTextAlignment, textAlignment, setTextAlignment)
  PROPERTY(bool, editable, setEditable)
  PROPERTY(UIDataDetectorTypes, dataDetectorTypes, setDataDetectorTypes)
  ACCESSORS(NSRange, selectedRange, setSelectedRange)

  // Read when editing begins and after each rotation, so a change during editing has no effect until then.
  PROPERTY(Ref<UIView>, inputAccessoryView, setInputAccessoryView)
  void showCaret() override { showCaretAnimated(true); }
  CONFORMS(UITextInput)
  CONFORMS(UITextInputTraits)

  bool canBecomeFirstResponder() const override { return editable_ && isVisibleInWindow(); }
  bool canResignFirstResponder() const override;
  bool becomeFirstResponder() override;
  bool resignFirstResponder() override;
  void didBecomeFirstResponder() override;
  void didResignFirstResponder() override;

  CGSize sizeThatFits(CGSize size) const override;
  void setFrame(CGRect frame) override;
  void setBounds(CGRect bounds) override;
  void layoutSubviews() override;

  void press(const Ref<UIGestureRecognizer>& recognizer);
  OPERATION("press:", press)

 private:
  void showCaretAnimated(bool animated);
  Ref<UITextViewDelegate> textDelegate() const { return as<UITextViewDelegate>(Object(delegate())); }
  bool shouldChangeTextInRange(NSRange range, const String& replacement) override;
  void textDidChange() override;
  void selectionDidChange() override;
  void compositionDidChange() override;
  void updateContentSize();
};

EXCHANGEABLE(&UITextView::setText)
EXCHANGEABLE(&UITextView::setAttributedText)
EXCHANGEABLE(&UITextView::setFont)
