#include "platform/UIKit/Controllers/UITabBarController.h"

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/ChildExchange.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/ListOf.h"

IMPLEMENT(UITabBarController)

// The controller's own view: the selected screen, and the tabs below it.
class TabsView : public UIView {
  OBJECT(TabsView, UIView)
  void layoutSubviews() override {
    UIView::layoutSubviews();
    auto shown = controller.get();
    if (!shown) return;
    auto size = shown->bar_->sizeThatFits(bounds().size);
    shown->bar_->setFrame({{0, bounds().size.height - size.height}, size});
    shown->placeSelected();
  }
  Weak<UITabBarController> controller;
};
IMPLEMENT(TabsView)

UITabBarController::UITabBarController() { controllers_ = make<NSArray>(); }
void UITabBarController::init(const String& nibName, const Ref<NSBundle>& bundle) {
  UIViewController::init(nibName, bundle);
  bar_ = make<UITabBar>();
  bar_->setDelegate(this);
}
void UITabBarController::loadView() {
  auto view = make<TabsView>(UIScreen::mainScreen()->bounds());
  view->controller = this;
  view->setBackgroundColor(UIColor::whiteColor());
  view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  view->addSubview(bar_);
  setView(view);
}
void UITabBarController::viewWillAppear(bool animated) {
  UIViewController::viewWillAppear(animated);
  placeSelected();
}

// ---- the screens

Array UITabBarController::viewControllers() const { return controllers_; }
void UITabBarController::setViewControllers(Array controllers) {
  auto former = controllers_;
  auto next = listOf<UIViewController>(controllers);
  change("viewControllers", [&] { controllers_ = next; });
  for (auto& c : next) {
    auto controller = as<UIViewController>(c);
    if (controller->parentViewController().root() == this) continue;
    addChildViewController(controller);
    controller->didMoveToParentViewController(this);
  }
  bool stays = selected_ && next->indexOfObjectIdenticalTo(selected_) != NSNotFound;
  if (!stays) setSelectedViewController(as<UIViewController>(next->firstObject()));
  for (auto& c : former) {
    auto left = as<UIViewController>(c);
    bool isOurs = left->parentViewController().root() == this;  // another one may have taken it
    if (!isOurs || next->indexOfObjectIdenticalTo(left) != NSNotFound) continue;
    left->willMoveToParentViewController(nullptr);
    left->removeFromParentViewController();
  }
  showItems();
}
void UITabBarController::showItems() {
  std::vector<Object> items;
  for (auto& c : controllers_) items.push_back(as<UIViewController>(c)->tabBarItem());
  bar_->setItems(make<NSArray>(std::move(items)));
  bar_->setSelectedItem(selected_ ? selected_->tabBarItem() : nullptr);
}
Ref<UITabBar> UITabBarController::tabBar() const { return bar_; }

uint64_t UITabBarController::selectedIndex() const {
  return selected_ ? controllers_->indexOfObjectIdenticalTo(selected_) : uint64_t(NSNotFound);
}
void UITabBarController::setSelectedIndex(uint64_t index) {
  if (index >= controllers_->count()) return assertionFailure("there is no tab of that index");
  setSelectedViewController(as<UIViewController>(controllers_->objectAtIndex(index)));
}
Ref<UIViewController> UITabBarController::selectedViewController() const { return selected_; }
void UITabBarController::setSelectedViewController(Ref<UIViewController> next) {
  if (next == selected_) return;
  if (next && controllers_->indexOfObjectIdenticalTo(next) == NSNotFound)
    return assertionFailure("the controller has no tab");
  change("selectedViewController", [&] { selected_ = next; });
  bar_->setSelectedItem(next ? next->tabBarItem() : nullptr);
  exchange_.begin([self = Ref<UITabBarController>(this)] { self->exchangeShown(); });
}
void UITabBarController::exchangeShown() {
  auto former = std::exchange(shown_, selected_);
  if (former == shown_) return;
  ChildExchange{.container = this, .from = {former}, .to = {shown_}, .place = [&] { placeSelected(); }}.run(exchange_);
}
void UITabBarController::tabBarDidSelectItem(const Ref<UITabBar>&, const Ref<UITabBarItem>& item) {
  auto place = bar_->items()->indexOfObjectIdenticalTo(item);
  auto chosen = as<UIViewController>(controllers_->objectAtIndex(place));
  auto told = delegate();
  if (told && !told->tabBarControllerShouldSelectViewController(this, chosen))
    return bar_->setSelectedItem(selected_ ? selected_->tabBarItem() : nullptr);
  auto navigation = chosen == selected_ ? as<UINavigationController>(chosen) : nullptr;
  if (navigation) navigation->popToRootViewControllerAnimated(true);  // the tab that is shown leads to its beginning
  setSelectedViewController(chosen);
  if (told) told->tabBarControllerDidSelectViewController(this, chosen);
}

void UITabBarController::placeSelected() {
  auto selected = shown_;
  if (!selected || !isViewLoaded()) return;
  auto shown = selected->view();
  if (selected != shown_) return;  // it may have chosen another tab while it was loaded
  auto room = view()->bounds();
  room.size.height -= bar_->sizeThatFits(room.size).height;
  shown->setFrame(room);
  if (shown->superview() != view()) view()->insertSubviewBelowSubview(shown, bar_);
}
