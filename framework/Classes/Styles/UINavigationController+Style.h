// A navigation controller styles its toolbar each time it shows it, as the top controller's style says. The bar at the
// top is for the screen to style.
#pragma once
#include "platform/Runtime/Reference.h"

class UIColor;
class UINavigationBar;
class UINavigationController;
class UIViewController;

// Posted after the toolbar has come or gone, by its controller. The user info tells whether that was "animated".
inline constexpr char UINavigationControllerWillDisplayToolbar[] = "UINavigationControllerWillDisplayToolbar";
inline constexpr char UINavigationControllerWillHideToolbar[] = "UINavigationControllerWillHideToolbar";

void styleToolbar(UINavigationController& navigation, const Ref<UIViewController>& screen);  // and the items in it
void styleNavigationBar(UINavigationController& navigation, const Ref<UIViewController>& screen);

// In which a title can be read there: the bar's own, or else white, which a bar that nobody has given a look would
// hide.
Ref<UIColor> titleColorOn(const Ref<UINavigationBar>& bar);
