// The buttons on one side of a navigation item, whether they stand there as a list or as a single one. The first one is
// the outermost. It lies nearer to the edge than the platform would have it: a space of negative width comes before it,
// which is no button.
#pragma once
#include "platform/UIKit/Bars/UINavigationItem.h"

enum class QWBarSide { Left, Right };

Array buttonsOnSide(const UINavigationItem& item, QWBarSide side);
Ref<UIBarButtonItem> buttonOnSide(const UINavigationItem& item, QWBarSide side);  // the outermost, if any
void setButtonsOnSide(UINavigationItem& item, QWBarSide side, const Array& buttons, bool animated);
