// A text view that shows a placeholder while it is empty, and grows with its text.
#pragma once
#include "platform/UIKit/Text/UITextView.h"
#include "platform/UIKit/Views/UILabel.h"

class QWTextViewDelegate : public UITextViewDelegate {
 public:
  virtual void textViewValueChanged(const String& /*text*/) {}  // by the user
  virtual void textViewFrameChanged(CGRect /*frame*/) {}        // sent to the view's frameChangeDelegate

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
  ACCESSORS(CGPoint, placeholderOffset, setPlaceholderOffset)  // it ends as far from the right
  READONLY(Ref<UILabel>, placeholderLabel)

  // It scrolls only what is taller than the most that it may become. Without that, it keeps its height.
  PROPERTY(double, maxStretchableHeight, setMaxStretchableHeight)
  PROPERTY(double, minHeight, setMinHeight)  // above 0
  PROPERTY(int64_t, numberOfExtraLines, setNumberOfExtraLines)
  PROPERTY(Weak<QWTextViewDelegate>, frameChangeDelegate, setFrameChangeDelegate)
  CGRect frameForText(const String& text) const;
  void updateHeightAnimated(bool animated);

  void valueDidChange();
  OPERATION("valueDidChange", valueDidChange)
  CGPoint contentOffset() const override { return {}; }  // for those who place something beside the text
  void setFont(Ref<UIFont> font) override;
  void layoutSubviews() override;

 private:
  CGPoint placeholderOffset_{margin, margin};
  Ref<UILabel> placeholderLabel_;
  CGFloat lastFittingHeight_ = 0;  // as the text asked for it
};
