// A small symbol at the edge of a table row: an arrow, a checkmark, or a button for details, deleting, inserting or
// moving the row.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

class CellMark : public UIControl {
  OBJECT(CellMark, UIControl)
  enum class Kind : uint8_t { Arrow, Check, Details, Delete, Insert, Grip };
  void init(Kind kind);
  Kind kind() const { return kind_; }
  CGFloat width() const;  // the width that the row reserves for this symbol
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  void drawRect(CGRect rect) override;
  void tintColorDidChange() override { setNeedsDisplay(); }

 private:
  Kind kind_ = Kind::Arrow;
};
