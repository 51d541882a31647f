// The signs at the edges of a table's rows. Some of them can be tapped.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

class CellMark : public UIControl {
  OBJECT(CellMark, UIControl)
  enum class Kind : uint8_t { Arrow, Check, Details, Delete, Insert, Grip };
  void init(Kind kind);
  Kind kind() const { return kind_; }
  CGFloat width() const;  // of the room that it takes in the row
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  void drawRect(CGRect rect) override;
  void tintColorDidChange() override { setNeedsDisplay(); }

 private:
  Kind kind_ = Kind::Arrow;
};
