// A keypad for entering a number. It has the ten digits, a blank key, and a key that deletes the last digit.
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

class QWKeypadView;

enum QWKeypadKey : int64_t { QWKeypadKeyBlank = 1000, QWKeypadKeyBackspace };  // the digits have the keys 0 to 9

class QWKeypadViewDelegate {
 public:
  // Returns whether the key may be used. It isn't called for backspace.
  virtual bool keypadViewShouldSelectKey(const Ref<QWKeypadView>&, int64_t /*key*/) { return true; }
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
