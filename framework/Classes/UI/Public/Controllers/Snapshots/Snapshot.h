// Still pictures of what is on the screen, at its scale. What draws nothing is clear.
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Views/UIView.h"

Ref<UIImage> snapshot(UIView& view);      // of a scroll view: the part that it shows
Ref<UIImage> snapshot(UIScreen& screen);  // with all windows
