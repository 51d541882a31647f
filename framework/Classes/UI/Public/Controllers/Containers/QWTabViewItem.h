// One button of a QWTabView. It knows its place in the row, so that a sheet can tell the ends from what lies between.
// Every controller has one, made when somebody first asks for it, which follows its title.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Controls/UIButton.h"

enum QWTabViewItemPosition : int64_t {
  QWTabViewItemPositionFirst = 1,
  QWTabViewItemPositionMiddle = 2,
  QWTabViewItemPositionLast = 4,
  QWTabViewItemPositionAlone = 8
};

class QWTabViewItem : public UIButton {
  OBJECT(QWTabViewItem, UIButton)
  PROPERTY(QWTabViewItemPosition, position, setPosition)
  void setPositionInRow(size_t index, size_t count);
  CGSize sizeThatFits(CGSize size) const override;  // with room for the insets of the title
  void sizeToFit() override;                        // and the others in the row make room
};

Ref<QWTabViewItem> tabViewItem(UIViewController& controller);
void setTabViewItem(UIViewController& controller, const Ref<QWTabViewItem>& item);
