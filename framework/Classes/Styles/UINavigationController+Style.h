// Styles the bars of navigation controllers. The toolbar is styled each time it is shown, in the style of the top
// controller. The navigation bar is styled when a screen calls `styleNavigationBar`.
#pragma once
#include "platform/Runtime/Reference.h"

class UIColor;
class UINavigationBar;
class UINavigationController;
class UIViewController;

// Posted by the navigation controller after its toolbar was shown or hidden. The user info contains "animated".
inline constexpr char UINavigationControllerWillDisplayToolbar[] = "UINavigationControllerWillDisplayToolbar";
inline constexpr char UINavigationControllerWillHideToolbar[] = "UINavigationControllerWillHideToolbar";

void styleToolbar(UINavigationController& navigation, const Ref<UIViewController>& screen);  // includes its items
void styleNavigationBar(UINavigationController& navigation, const Ref<UIViewController>& screen);

// Returns a readable color for titles on this bar: the bar's own title color if it has one, black on a bar without any
// style, otherwise white.
Ref<UIColor> titleColorOn(const Ref<UINavigationBar>& bar);
