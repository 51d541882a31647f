// Reads and sets the buttons on one side of a navigation item, no matter whether the item stores them as a list or as a
// single button. The first button is the outermost. From system version 7 on, a space of negative width precedes it and
// moves it closer to the edge. That space isn't returned as a button.
#pragma once
#include "platform/UIKit/Bars/UINavigationItem.h"

enum class QWBarSide { Left, Right };

Array buttonsOnSide(const UINavigationItem& item, QWBarSide side);
Ref<UIBarButtonItem> buttonOnSide(const UINavigationItem& item, QWBarSide side);  // the outermost one, or null
void setButtonsOnSide(UINavigationItem& item, QWBarSide side, const Array& buttons, bool animated);
