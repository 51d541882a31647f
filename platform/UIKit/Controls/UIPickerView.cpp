#include "platform/UIKit/Controls/UIPickerView.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Controls/PickerWheel.h"

IMPLEMENT(UIPickerView)

static constexpr CGSize standard{320, 216};

UIPickerView::UIPickerView() {
  showsSelectionIndicator_ = true;
  textColor_ = UIColor::blackColor();
}
void UIPickerView::init(CGRect frame) {
  if (frame == CGRect()) frame.size = standard;
  UIView::init(frame);
  setOpaque(false);
  setClipsToBounds(true);
  for (auto& line : lines_) {
    line = make<UIView>();
    line->setUserInteractionEnabled(false);
    addSubview(line);
  }
}

Ref<UIPickerViewDataSource> UIPickerView::dataSource() const { return dataSource_; }
void UIPickerView::setDataSource(Ref<UIPickerViewDataSource> source) {
  change("dataSource", [&] { dataSource_ = source; });
  reloadAllComponents();
}
Ref<UIPickerViewDelegate> UIPickerView::delegate() const { return delegate_; }
void UIPickerView::setDelegate(Ref<UIPickerViewDelegate> delegate) {
  change("delegate", [&] { delegate_ = delegate; });
  reloadAllComponents();
}

// Each wheel keeps its selected row, or selects its last one if it now has fewer rows.
void UIPickerView::reloadAllComponents() {
  auto previous = std::exchange(wheels_, {});
  for (auto& wheel : previous) wheel->removeFromSuperview();
  auto source = dataSource_.get();
  auto count = source ? source->numberOfComponentsInPickerView(this) : 0;
  for (int64_t i = 0; i < count; ++i) {
    auto wheel = make<PickerWheel>(*this, i, source->pickerViewNumberOfRowsInComponent(this, i));
    if (size_t(i) < previous.size() && wheel->rows())
      wheel->selectRow(std::clamp<int64_t>(previous[size_t(i)]->row(), 0, wheel->rows() - 1), false);
    wheels_.push_back(wheel);
    insertSubviewAtIndex(wheel, 0);
  }
  setNeedsLayout();
}

PickerWheel* UIPickerView::wheelOfComponent(int64_t component) const {
  if (component >= 0 && component < numberOfComponents()) return wheels_[size_t(component)].get();
  assertionFailure("the picker has no component " + std::to_string(component));
  return nullptr;
}
int64_t UIPickerView::numberOfRowsInComponent(int64_t component) const {
  auto wheel = wheelOfComponent(component);
  return wheel ? wheel->rows() : 0;
}
int64_t UIPickerView::selectedRowInComponent(int64_t component) const {
  auto wheel = wheelOfComponent(component);
  return wheel ? wheel->row() : -1;
}
void UIPickerView::selectRowInComponentAnimated(int64_t row, int64_t component, bool animated) {
  auto wheel = wheelOfComponent(component);
  if (!wheel) return;
  if (row < 0 || row >= wheel->rows()) return assertionFailure("the picker has no row " + std::to_string(row));
  wheel->selectRow(row, animated);
}

void UIPickerView::updateAppearance() {
  setNeedsLayout();
  for (auto& wheel : wheels_) wheel->setNeedsLayout();
}
CGFloat UIPickerView::requestedWidth(int64_t component) const {
  auto listener = delegate_.get();
  return listener ? listener->pickerViewWidthForComponent(const_cast<UIPickerView*>(this), component) : 0;
}
CGSize UIPickerView::sizeThatFits(CGSize size) const {
  return {size.width > 0 ? size.width : standard.width, standard.height};
}
void UIPickerView::layoutSubviews() {
  UIView::layoutSubviews();
  auto size = bounds().size;
  CGFloat rest = size.width, sharing = 0, x = 0;
  for (int64_t i = 0; i < numberOfComponents(); ++i) requestedWidth(i) > 0 ? rest -= requestedWidth(i) : ++sharing;
  for (int64_t i = 0; i < numberOfComponents(); ++i) {
    CGFloat width = requestedWidth(i) > 0 ? requestedWidth(i) : std::max(0.0, rest) / sharing;
    wheels_[size_t(i)]->setFrame({{x, 0}, {width, size.height}});
    x += width;
  }
  CGFloat y = std::round((size.height - PickerWheel::rowHeight) / 2);
  auto color = textColor() ? textColor() : UIColor::blackColor();
  for (auto& line : lines_) {
    line->setHidden(!showsSelectionIndicator_);
    line->setBackgroundColor(color->colorWithAlphaComponent(0.2));
    line->setFrame({{0, y}, {size.width, 0.5}});
    y += PickerWheel::rowHeight;
  }
}
