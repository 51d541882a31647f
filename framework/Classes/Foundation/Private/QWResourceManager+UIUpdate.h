// Shows the interface anew after its styles, texts or images have changed: every loaded controller forgets the styles
// that its views were given, and goes through its disappearing and appearing once more.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

// Also found by its name, as an operation of QWResourceManager. The controllers follow one after the other, later.
void reloadUI();

// What one controller does for it. A class that has more to renew answers this itself, and may call what is above it.
inline constexpr Open<void(UIViewController&)> resourceManagerReloadUI{"resourceManagerReloadUI"};

void invalidateStylesheetForAllViews(UIViewController& controller);
void invalidateStylesheetForView(const Ref<UIView>& view);  // and those in it
