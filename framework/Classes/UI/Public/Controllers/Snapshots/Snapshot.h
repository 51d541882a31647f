// These functions return an image of a view or of the screen, at the screen's scale. Areas where nothing is drawn are
// transparent.
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Views/UIView.h"

Ref<UIImage> snapshot(UIView& view);      // for a scroll view, its visible part
Ref<UIImage> snapshot(UIScreen& screen);  // includes all windows
