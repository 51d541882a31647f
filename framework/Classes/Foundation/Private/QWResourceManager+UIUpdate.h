// Updates the user interface after styles, texts or images have changed: each visible view controller discards the
// styles of its views, and disappears and appears again. The framework's containers only apply their own styles again.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

// Updates all view controllers later, one after the other. Also available as an operation of QWResourceManager.
void reloadUI();

// Updates one view controller. A class that has more to update can override this and call the base implementation.
inline constexpr Open<void(UIViewController&)> resourceManagerReloadUI{"resourceManagerReloadUI"};

void invalidateStylesheetForAllViews(UIViewController& controller);
void invalidateStylesheetForView(const Ref<UIView>& view);  // also resets its subviews
