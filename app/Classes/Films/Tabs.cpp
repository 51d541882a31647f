#include "app/Classes/Films/Tabs.h"

#include <algorithm>

#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/NSNotificationCenter.h"

Ref<UINavigationController> makeTab(const Ref<UIViewController>& screen, const char* title, const std::string& icon) {
  auto navigation = make<UINavigationController>(screen);
  auto item = make<UITabBarItem>(QWLocalizedStringWithString(title), UIImage::imageNamed(icon), 0);
  item->setSelectedImage(UIImage::imageNamed(icon + "-selected"));
  navigation->setTabBarItem(item);
  return navigation;
}
void styleTabBar(UITabBar& bar) {
  bar.setBarTintColor(UIColor::colorWithRedGreenBlueAlpha(0.063, 0.067, 0.086, 1));
  bar.setTintColor(ZUVOdeearance::titleColor());
}

// ---- badges. Each one is owned by its tab bar item.

namespace {

class TabBadge : public NSObject {
  OBJECT(TabBadge, NSObject)
  void show(uint64_t number) {
    if (auto item = tab.get()) item->setBadgeValue(number ? String(std::to_string(number)) : nullptr);
  }
  Weak<UITabBarItem> tab;
};

class FilmCountBadge : public TabBadge {
  OBJECT(FilmCountBadge, TabBadge)
  void startCounting(std::initializer_list<const char*> keys) {
    document_ = QVDDocument::sharedDocument();
    lists_.assign(keys.begin(), keys.end());
    for (auto& key : lists_) document_.get()->addObserverForKey(this, key);
    showNumber();
  }
  void dealloc() override {
    if (auto document = document_.get())
      for (auto& key : lists_) document->removeObserverForKey(this, key);
    super::dealloc();
  }
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    showNumber();
  }

 private:
  // Counts a film once, even if it is in several lists.
  void showNumber() {
    std::vector<Array> counted;
    uint64_t number = 0;
    for (auto& key : lists_) {
      Array films = document_.get()->objectsForKey(key);
      for (auto& film : films)
        number += std::none_of(counted.begin(), counted.end(), [&](auto& list) { return list->containsObject(film); });
      counted.push_back(films);
    }
    show(number);
  }
  std::vector<String> lists_;
  Weak<QVDDocument> document_;
};

class RentalCountBadge : public TabBadge {
  OBJECT(RentalCountBadge, TabBadge)
  void startCounting() {
    auto& center = *NSNotificationCenter::defaultCenter();
    center.addObserverSelectorNameObject(this, "showNumber", QVDMyRentalsUpdateNotification, nullptr);
    center.addObserverSelectorNameObject(this, "clear", RemoveBadgeNumber, nullptr);
    showNumber();
  }
  void showNumber() { show(WebDataSingleton::sharedInstance()->myRentals()->count()); }
  void clear() { show(0); }
  OPERATION("showNumber", showNumber)
  OPERATION("clear", clear)
};

IMPLEMENT(TabBadge)
IMPLEMENT(FilmCountBadge)
IMPLEMENT(RentalCountBadge)

constexpr Attached<Ref<TabBadge>> badgeOfTab{"number"};

template <class T>
Ref<T> makeBadge(const Ref<UIViewController>& tab) {
  auto badge = make<T>();
  badge->tab = tab->tabBarItem();
  badgeOfTab.set(*tab->tabBarItem(), badge);
  return badge;
}

}  // namespace

void showFilmCountOnTab(const Ref<UIViewController>& tab, std::initializer_list<const char*> lists) {
  makeBadge<FilmCountBadge>(tab)->startCounting(lists);
}
void showRentalCountOnTab(const Ref<UIViewController>& tab) { makeBadge<RentalCountBadge>(tab)->startCounting(); }
