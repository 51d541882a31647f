#include "framework/Classes/UI/Public/Controllers/Containers/QWTabView.h"

#include <cmath>

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/Runtime/Log.h"

IMPLEMENT(QWTabView)

static constexpr CGFloat heightOfBar = 49;

void QWTabView::init() { init(CGRectMake(0, 0, 320, heightOfBar)); }
void QWTabView::init(CGRect frame) {
  super::init({frame.origin, {frame.size.width, heightOfBar}});
  postInit();
}
void QWTabView::postInit() {
  setBackgroundColor(UIColor::blackColor());
  setStyle(QWTabViewStyleFill);
  setItemsSpace(0);
  setContentInsets({});
}

// ---- items

static Array filterTabItems(const Array& objects) {
  std::vector<Object> items;
  for (auto& object : objects ? objects : make<NSArray>())
    is<QWTabViewItem>(object) ? items.push_back(object) : assertionFailure("Items must be of class QWTabViewItem.");
  return make<NSArray>(std::move(items));
}
Array QWTabView::items() const { return items_; }
void QWTabView::setItems(Array items) {
  for (auto& object : items_ ? items_ : make<NSArray>()) {
    auto item = as<QWTabViewItem>(object);
    item->removeTargetActionForControlEvents(this, "buttonClicked:", UIControlEventTouchUpInside);
    if (item->superview() == self()) item->removeFromSuperview();
  }
  auto tabItems = filterTabItems(items);
  change("items", [&] { items_ = tabItems; });
  for (size_t i = 0; i < tabItems->count(); ++i) {
    auto item = itemAtIndex(i);
    item->setPositionInRow(i, tabItems->count());
    item->sizeToFit();
    item->addTargetActionForControlEvents(this, "buttonClicked:", UIControlEventTouchUpInside);
    addSubview(item);
    item->setSelected(i == selectedIndex_);
  }
  layoutSubviews();
}
Ref<QWTabViewItem> QWTabView::itemAtIndex(uint64_t index) const {
  return items_ && index < items_->count() ? as<QWTabViewItem>(items_->objectAtIndex(index)) : nullptr;
}

uint64_t QWTabView::selectedIndex() const { return selectedIndex_; }
void QWTabView::setItemSelected(uint64_t index, bool selected) {
  if (auto item = itemAtIndex(index)) item->setSelected(selected);
}
void QWTabView::setSelectedIndex(uint64_t index) {
  if (index == selectedIndex_) return;
  setItemSelected(selectedIndex_, false);
  setItemSelected(index, true);
  change("selectedIndex", [&] { selectedIndex_ = index; });
  setNeedsLayout();  // moves the indicator
}
void QWTabView::buttonClicked(const Object& sender) {
  if (!is<QWTabViewItem>(sender)) return;
  auto index = items_ ? items_->indexOfObjectIdenticalTo(sender) : uint64_t(NSNotFound);
  if (index != NSNotFound) {
    setItemSelected(selectedIndex_, false);
    setItemSelected(index, true);
    if (auto observer = delegate()) observer->tabViewDidSelectItemAtIndex(this, index);
    setSelectedIndex(index);
  }
  setNeedsLayout();
}

// ---- layout

Ref<UIView> QWTabView::selectedTabIndicatorView() const { return selectedTabIndicatorView_; }
void QWTabView::setSelectedTabIndicatorView(Ref<UIView> view) {
  if (selectedTabIndicatorView_) selectedTabIndicatorView_->removeFromSuperview();
  change("selectedTabIndicatorView", [&] { selectedTabIndicatorView_ = view; });
  if (view) addSubview(view);
  setNeedsLayout();
}

void QWTabView::layoutSubviews() {
  super::layoutSubviews();
  auto area = UIEdgeInsetsInsetRect({{}, bounds().size}, contentInsets());
  if (items_ && items_->count())
    style() == QWTabViewStyleFill ? layOutWithEqualWidths(area) : layOutWithItemWidths(area);
  layOutIndicator();
}
void QWTabView::layOutWithEqualWidths(CGRect area) {
  auto count = items_->count();
  CGFloat width = (area.size.width - CGFloat(count - 1) * itemsSpace()) / CGFloat(count);
  CGFloat x = std::floor(area.origin.x);
  for (size_t i = 0; i < count; ++i) {
    itemAtIndex(i)->setFrame({{x, area.origin.y}, {width, area.size.height}});
    x += std::floor(width + itemsSpace());
  }
}
void QWTabView::layOutWithItemWidths(CGRect area) {
  CGFloat total = CGFloat(items_->count() - 1) * itemsSpace();
  for (auto& item : items_) total += as<UIView>(item)->frame().size.width;
  CGFloat x = area.origin.x;
  if (style() == QWTabViewStyleCenter) x += area.size.width / 2 - total / 2;
  if (style() == QWTabViewStyleRight) x += area.size.width;
  x = std::floor(x);
  for (auto& object : items_) {
    auto item = as<UIView>(object);
    auto size = item->frame().size;
    if (style() == QWTabViewStyleRight) x -= std::floor(size.width);
    item->setFrame({{x, std::floor(area.origin.y + area.size.height / 2 - size.height / 2)}, size});
    x += style() == QWTabViewStyleRight ? -std::floor(itemsSpace()) : std::floor(size.width + itemsSpace());
  }
}
void QWTabView::layOutIndicator() {
  auto indicator = selectedTabIndicatorView_;
  auto item = itemAtIndex(selectedIndex_);
  if (!indicator || !item) return;
  auto size = indicator->frame().size;
  indicator->setFrame({{CGRectGetMidX(item->frame()) - size.width / 2, 0}, size});
}

[[maybe_unused]] static const bool described =
    describe<QWTabView>({{"style", LABELS(QWTabViewStyle, QWTabViewStyleFill, QWTabViewStyleCenter)}});
