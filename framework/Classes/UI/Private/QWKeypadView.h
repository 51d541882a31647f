// A keypad that types a number: the digits, a blank key, and one that takes the last digit back.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

class QWKeypadView;

enum QWKeypadKey : int64_t { QWKeypadKeyBlank = 1000, QWKeypadKeyBackspace };  // 0 to 9 are the digits

class QWKeypadViewDelegate {
 public:
  virtual bool keypadViewShouldSelectKey(const Ref<QWKeypadView>&, int64_t /*key*/) { return true; }  // but backspace
  virtual void keypadViewDidSelectKey(const Ref<QWKeypadView>&, int64_t /*key*/) {}

 protected:
  ~QWKeypadViewDelegate() = default;
};

class QWKeypadView : public UIView {
  OBJECT(QWKeypadView, UIView)
  void init(CGRect frame) override;
  PROPERTY(String, value, setValue)
  PROPERTY(Weak<QWKeypadViewDelegate>, delegate, setDelegate)

  void keyPressed(const Ref<UIButton>& button);
  OPERATION("keyPressed:", keyPressed)
  void layoutSubviews() override;

 private:
  void addButtonForKey(int64_t key);
};
