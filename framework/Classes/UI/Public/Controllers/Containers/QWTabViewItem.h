// A button of a QWTabView. `position` tells whether it is the first or the last one, so that style sheets can give
// those rounded corners, for example. The tab item of a controller is created when it is first needed, and its title
// follows the controller's.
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
  CGSize sizeThatFits(CGSize size) const override;  // includes the title's left and right insets
  void sizeToFit() override;                        // lays out the tab view again, because the other items have to move
};

Ref<QWTabViewItem> tabViewItem(UIViewController& controller);
void setTabViewItem(UIViewController& controller, const Ref<QWTabViewItem>& item);
