// Creates the tabs of the tablet and the phone, and the badges that count films on them.
#pragma once
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"

// Returns a navigation controller for the screen. For the icon "films", its tab shows the images "films" and, while it
// is selected, "films-selected".
Ref<UINavigationController> makeTab(const Ref<UIViewController>& screen, const char* title, const std::string& icon);
void styleTabBar(UITabBar& bar);

// Show a badge that is updated as long as the tab exists, and hidden for 0. `lists` are keys of QVDDocument. A film
// that is in several lists counts once.
void showFilmCountOnTab(const Ref<UIViewController>& tab, std::initializer_list<const char*> lists);
void showRentalCountOnTab(const Ref<UIViewController>& tab);
