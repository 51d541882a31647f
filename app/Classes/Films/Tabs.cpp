#include "app/Classes/Films/Tabs.h"

#include <algorithm>

#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/NSNotificationCenter.h"

Ref<UINavigationController> tabWith(const Ref<UIViewController>& screen, const char* title, const std::string& icon) {
  auto navigation = make<UINavigationController>(screen);
  auto item = make<UITabBarItem>(QWLocalizedStringWithString(title), UIImage::imageNamed(icon), 0);
  item->setSelectedImage(UIImage::imageNamed(icon + "-selected"));
  navigation->setTabBarItem(item);
  return navigation;
}
void dressTabBar(UITabBar& bar) {
  bar.setBarTintColor(UIColor::colorWithRedGreenBlueAlpha(0.063, 0.067, 0.086, 1));
  bar.setTintColor(ZUVOdeearance::titleColor());
}

// ---- numbers. Each belongs to its tab.

namespace {

class TabNumber : public NSObject {
  OBJECT(TabNumber, NSObject)
  void show(uint64_t number) {
    if (auto shown = tab.get()) shown->setBadgeValue(number ? String(std::to_string(number)) : nullptr);
  }
  Weak<UITabBarItem> tab;
};

class NumberOfFilms : public TabNumber {
  OBJECT(NumberOfFilms, TabNumber)
  void count(std::initializer_list<const char*> keys) {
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
  // A film that several of the lists hold counts once.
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

class NumberOfRentals : public TabNumber {
  OBJECT(NumberOfRentals, TabNumber)
  void count() {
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

IMPLEMENT(TabNumber)
IMPLEMENT(NumberOfFilms)
IMPLEMENT(NumberOfRentals)

constexpr Attached<Ref<TabNumber>> numberOfTab{"number"};

template <class T>
Ref<T> newNumberOn(const Ref<UIViewController>& tab) {
  auto number = make<T>();
  number->tab = tab->tabBarItem();
  numberOfTab.set(*tab->tabBarItem(), number);
  return number;
}

}  // namespace

void countFilmsOnTab(const Ref<UIViewController>& tab, std::initializer_list<const char*> lists) {
  newNumberOn<NumberOfFilms>(tab)->count(lists);
}
void countRentalsOnTab(const Ref<UIViewController>& tab) { newNumberOn<NumberOfRentals>(tab)->count(); }
