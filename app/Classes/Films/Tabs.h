// What the tabs of both devices look like, and the numbers on them.
#pragma once
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"

// The screen in a navigation of its own. Its tab has the picture icon, and icon-selected while it is the chosen one.
Ref<UINavigationController> tabWith(const Ref<UIViewController>& screen, const char* title, const std::string& icon);
void dressTabBar(UITabBar& bar);

// A number follows what it counts for as long as there is the tab; nothing is shown for 0. A film that is in several of
// the document's lists counts once.
void countFilmsOnTab(const Ref<UIViewController>& tab, std::initializer_list<const char*> lists);
void countRentalsOnTab(const Ref<UIViewController>& tab);
