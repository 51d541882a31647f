#include "app/Classes/Classes-iPad/QVDThumbnailView.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Films/QVDActionButton.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"

IMPLEMENT(QVDThumbnailView)

void QVDThumbnailView::init(const Ref<UIView>& item) {
  UIControl::init(CGRect());
  item->setUserInteractionEnabled(false);
  addSubview(item);
  setItem(item);
}
Ref<UIButton> QVDThumbnailView::removeButton() {
  if (auto made = removeButton_.get()) return made;
  auto button = make<QVDActionButton>(CGRect());
  button->setImageForState(UIImage::imageNamed("film-remove"), UIControlStateNormal);
  addSubview(button);
  removeButton_ = button;
  return button;
}
void QVDThumbnailView::layoutSubviews() {
  super::layoutSubviews();
  auto item = this->item();
  if (!item) return;  // the inspector can create a view without an item
  auto width = std::min(bounds().size.width, layoutBox(item).maximumWidth());
  item->setFrame({{}, {width, bounds().size.height}});
  item->layoutIfNeeded();  // sets the item's final size
  auto left = std::round((bounds().size.width - item->bounds().size.width) / 2);
  item->setFrame({{left, 0}, item->bounds().size});
  item->setAlpha(highlighted() ? 0.6 : 1);
  constexpr CGFloat finger = 44;
  if (auto button = removeButton_.get()) button->setFrame({{left, 0}, {finger, finger}});
}
