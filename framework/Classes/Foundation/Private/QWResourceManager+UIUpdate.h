// Updates the user interface after styles, texts or images have changed: each loaded view controller discards the
// styles of its views, and disappears and appears again.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

// Also an operation of QWResourceManager. The view controllers are updated later, one after the other.
void reloadUI();

// Updates one view controller. A class that has more to update can override this and call the base implementation.
inline constexpr Open<void(UIViewController&)> resourceManagerReloadUI{"resourceManagerReloadUI"};

void invalidateStylesheetForAllViews(UIViewController& controller);
void invalidateStylesheetForView(const Ref<UIView>& view);  // and all its subviews
