#include "framework/Classes/UI/Public/Controllers/Containers/QWTabViewController.h"

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/CoreAnimation/CATransaction.h"

IMPLEMENT(QWTabViewController)

void QWTabViewController::postInit() {
  super::postInit();
  setStyle(QWTabViewControllerStyleBottom);
}

// ---- children

void QWTabViewController::setViewControllers(Array viewControllers) {
  super::setViewControllers(viewControllers);
  updateTabBarItems();
}
void QWTabViewController::setSelectedIndex(uint64_t index) {
  super::setSelectedIndex(index);
  if (tabBar()) tabBar()->setSelectedIndex(selectedIndex());
}
void QWTabViewController::presentViewControllerAtIndexWithTransition(uint64_t index, int64_t transition) {
  super::presentViewControllerAtIndexWithTransition(index, transition);
  if (tabBar()) tabBar()->setSelectedIndex(selectedIndex());
}
void QWTabViewController::tabViewDidSelectItemAtIndex(const Ref<QWTabView>&, uint64_t index) {
  if (auto willSelect = willSelectViewControllerBlock()) willSelect(this, index);
  presentViewControllerAtIndexWithTransition(index, 0);
  if (auto didSelect = didSelectViewControllerBlock()) didSelect(this, index);
}

// ---- tab items

void QWTabViewController::updateTabBarItems() {
  if (!viewControllers() || !tabBar()) return;
  auto count = viewControllers()->count();
  for (size_t i = 0; i < count; ++i)
    tabViewItem(*as<UIViewController>(viewControllers()->objectAtIndex(i)))->setPositionInRow(i, count);
  tabBar()->setItems(applyStylesAndReturnItems());
  tabBar()->setSelectedIndex(selectedIndex());
}
// Applies styles to the items of all children and returns the items. The container's style sheet takes precedence over
// that of the child.
Array QWTabViewController::applyStylesAndReturnItems() {
  auto containerStyle = controllerStyle(this);
  auto barStyle = containerStyle ? styleForObjectPropertyName(containerStyle, this, "tabBar") : nullptr;
  std::vector<Object> items;
  for (auto& object : viewControllers() ? viewControllers() : make<NSArray>()) {
    auto child = as<UIViewController>(object);
    auto item = tabViewItem(*child);
    auto style = barStyle ? styleForObjectPropertyName(barStyle, item, nullptr) : nullptr;
    if (!style || isEmpty(style)) {
      auto childStyle = stylesheet(*child);
      style = childStyle ? styleForObjectPropertyName(childStyle, item, "tabViewItem") : nullptr;
    }
    if (style) applyStyleToViewAppliedStackDelegate(item->isa(), style, item, make<NSMutableSet>(), nullptr);
    item->sizeToFit();
    items.push_back(item);
  }
  return make<NSArray>(std::move(items));
}

// ---- position of the tab bar

QWTabViewControllerStyle QWTabViewController::style() const { return style_; }
void QWTabViewController::setStyle(QWTabViewControllerStyle style) {
  change("style", [&] { style_ = style; });
  bool isTop = style == QWTabViewControllerStyleTop;
  if (!isViewLoaded() || (!isTop && style != QWTabViewControllerStyleBottom)) return;
  auto size = view()->bounds().size;
  CGFloat height = tabBar() ? tabBar()->frame().size.height : 0;
  if (auto bar = tabBar()) {
    bar->setFrame(CGRectMake(0, isTop ? 0 : size.height - height, size.width, height));
    bar->setAutoresizingMask(UIViewAutoresizingFlexibleWidth |
                             (isTop ? UIViewAutoresizingFlexibleBottomMargin : UIViewAutoresizingFlexibleTopMargin));
  }
  if (auto container = containerView()) {
    container->setFrame(CGRectMake(0, isTop ? height : 0, size.width, size.height - height));
    container->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  }
}

void QWTabViewController::loadView() {
  super::loadView();
  if (!tabBar()) {
    auto size = view()->bounds().size;
    auto bar = make<QWTabView>(CGRectMake(0, size.height - 49, size.width, 49));
    bar->setDelegate(this);
    bar->setClipsToBounds(true);
    setTabBar(bar);
    view()->addSubview(bar);
  }
  updateTabBarItems();
}
void QWTabViewController::viewDidUnload() {
  super::viewDidUnload();
  if (tabBar()) tabBar()->setDelegate(nullptr);
  setTabBar(nullptr);
}
// Runs `viewWillAppearEndBlock` after the items have been styled, instead of in the base class.
void QWTabViewController::viewWillAppear(bool animated) {
  auto endBlock = viewWillAppearEndBlock();
  setViewWillAppearEndBlock(nullptr);
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  super::viewWillAppear(animated);
  setStyle(style());
  applyStylesAndReturnItems();
  CATransaction::commit();
  if (!endBlock) return;
  setViewWillAppearEndBlock(endBlock);  // restored before the call, because the block may remove itself
  endBlock(this, animated);
}
void QWTabViewController::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  setStyle(style());
}
void QWTabViewController::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  setStyle(style());
}

[[maybe_unused]] static const bool described = describe<QWTabViewController>(
    {{"style", LABELS(QWTabViewControllerStyle, QWTabViewControllerStyleBottom, QWTabViewControllerStyleTop)}});
