// A text view that shows a placeholder while it is empty, and grows with its text.
#pragma once
#include "platform/UIKit/Text/UITextView.h"
#include "platform/UIKit/Views/UILabel.h"

class QWTextViewDelegate : public UITextViewDelegate {
 public:
  virtual void textViewValueChanged(const String& /*text*/) {}  // called when the user has changed the text
  virtual void textViewFrameChanged(CGRect /*frame*/) {}        // only called on the view's `frameChangeDelegate`

 protected:
  ~QWTextViewDelegate() = default;
};

class QWTextView : public UITextView {
  OBJECT(QWTextView, UITextView)
  QWTextView();
  void init(CGRect frame) override;
  void dealloc() override;

  void setText(String text) override { setTextAnimated(text, true); }
  void setTextAnimated(const String& text, bool animated);

  ACCESSORS(String, placeholder, setPlaceholder)
  ACCESSORS(CGPoint, placeholderOffset, setPlaceholderOffset)  // `x` is also the distance from the right edge
  READONLY(Ref<UILabel>, placeholderLabel)

  // The view grows with its text up to `maxStretchableHeight`, and longer texts can be scrolled. If
  // `maxStretchableHeight` is 0, the height never changes.
  PROPERTY(double, maxStretchableHeight, setMaxStretchableHeight)
  PROPERTY(double, minHeight, setMinHeight)  // ignored unless it is above 0
  PROPERTY(int64_t, numberOfExtraLines, setNumberOfExtraLines)
  PROPERTY(Weak<QWTextViewDelegate>, frameChangeDelegate, setFrameChangeDelegate)
  CGRect frameForText(const String& text) const;
  void updateHeightAnimated(bool animated);

  void valueDidChange();
  OPERATION("valueDidChange", valueDidChange)
  CGPoint contentOffset() const override { return {}; }  // always zero, even while a long text is scrolled
  void setFont(Ref<UIFont> font) override;
  void layoutSubviews() override;

 private:
  CGPoint placeholderOffset_{margin, margin};
  Ref<UILabel> placeholderLabel_;
  CGFloat lastFittingHeight_ = 0;  // the height that `frameForText` returned at the last update
};
