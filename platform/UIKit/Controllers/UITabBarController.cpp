#include "platform/UIKit/Controllers/UITabBarController.h"

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/ChildExchange.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/ListOf.h"

IMPLEMENT(UITabBarController)

// The controller's view. It contains the selected screen and, below it, the tab bar.
class TabsView : public UIView {
  OBJECT(TabsView, UIView)
  void layoutSubviews() override {
    UIView::layoutSubviews();
    auto tabs = controller.get();
    if (!tabs) return;
    auto size = tabs->bar_->sizeThatFits(bounds().size);
    tabs->bar_->setFrame({{0, bounds().size.height - size.height}, size});
    tabs->layOutShownView();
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
  layOutShownView();
}

// ---- the screens

Array UITabBarController::viewControllers() const { return controllers_; }
void UITabBarController::setViewControllers(Array controllers) {
  auto previous = controllers_;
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
  for (auto& c : previous) {
    auto removed = as<UIViewController>(c);
    bool isOurs = removed->parentViewController().root() == this;  // it may have a new parent
    if (!isOurs || next->indexOfObjectIdenticalTo(removed) != NSNotFound) continue;
    removed->willMoveToParentViewController(nullptr);
    removed->removeFromParentViewController();
  }
  updateTabs();
}
void UITabBarController::updateTabs() {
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
  if (index >= controllers_->count()) return assertionFailure("there is no tab with this index");
  setSelectedViewController(as<UIViewController>(controllers_->objectAtIndex(index)));
}
Ref<UIViewController> UITabBarController::selectedViewController() const { return selected_; }
void UITabBarController::setSelectedViewController(Ref<UIViewController> next) {
  if (next == selected_) return;
  if (next && controllers_->indexOfObjectIdenticalTo(next) == NSNotFound)
    return assertionFailure("the controller has no tab");
  change("selectedViewController", [&] { selected_ = next; });
  bar_->setSelectedItem(next ? next->tabBarItem() : nullptr);
  transition_.runWhenIdle([self = Ref<UITabBarController>(this)] { self->showSelectedScreen(); });
}
void UITabBarController::showSelectedScreen() {
  auto previous = std::exchange(shown_, selected_);
  if (previous == shown_) return;
  ChildExchange{.container = this, .from = {previous}, .to = {shown_}, .placeViews = [&] { layOutShownView(); }}.run(
      transition_);
}
void UITabBarController::tabBarDidSelectItem(const Ref<UITabBar>&, const Ref<UITabBarItem>& item) {
  auto index = bar_->items()->indexOfObjectIdenticalTo(item);
  auto chosen = as<UIViewController>(controllers_->objectAtIndex(index));
  auto delegate = this->delegate();
  if (delegate && !delegate->tabBarControllerShouldSelectViewController(this, chosen))
    return bar_->setSelectedItem(selected_ ? selected_->tabBarItem() : nullptr);
  auto navigation = chosen == selected_ ? as<UINavigationController>(chosen) : nullptr;
  if (navigation) navigation->popToRootViewControllerAnimated(true);  // its tab was pressed again
  setSelectedViewController(chosen);
  if (delegate) delegate->tabBarControllerDidSelectViewController(this, chosen);
}

void UITabBarController::layOutShownView() {
  auto controller = shown_;
  if (!controller || !isViewLoaded()) return;
  auto shownView = controller->view();
  if (controller != shown_) return;  // loading the view may have selected another tab
  auto frame = view()->bounds();
  frame.size.height -= bar_->sizeThatFits(frame.size).height;
  shownView->setFrame(frame);
  if (shownView->superview() != view()) view()->insertSubviewBelowSubview(shownView, bar_);
}
