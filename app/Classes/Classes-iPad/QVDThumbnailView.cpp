#include "app/Classes/Classes-iPad/QVDThumbnailView.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Layout/UIView+QWLayout.h"

namespace {

// Whoever taps twice means one film: by then, the next one may lie there.
class RemoveButton : public UIButton {
  OBJECT(RemoveButton, UIButton)
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override {
    return touch->tapCount() == 1 && super::beginTrackingWithTouchWithEvent(touch, event);
  }
};
IMPLEMENT(RemoveButton)

}  // namespace
IMPLEMENT(QVDThumbnailView)

void QVDThumbnailView::init(const Ref<UIView>& item) {
  UIControl::init(CGRect());
  item->setUserInteractionEnabled(false);
  addSubview(item);
  setItem(item);
}
Ref<UIButton> QVDThumbnailView::removeButton() {
  if (auto made = removeButton_.get()) return made;
  auto button = make<RemoveButton>(CGRect());
  button->setImageForState(UIImage::imageNamed("film-remove"), UIControlStateNormal);
  addSubview(button);
  removeButton_ = button;
  return button;
}
void QVDThumbnailView::layoutSubviews() {
  super::layoutSubviews();
  auto item = this->item();
  if (!item) return;  // the inspector may make one
  auto width = std::min(bounds().size.width, layoutBox(item).maximumWidth());
  item->setFrame({{}, {width, bounds().size.height}});
  item->layoutIfNeeded();  // it takes the size that it needs
  auto left = std::round((bounds().size.width - item->bounds().size.width) / 2);
  item->setFrame({{left, 0}, item->bounds().size});
  item->setAlpha(highlighted() ? 0.6 : 1);
  constexpr CGFloat finger = 44;
  if (auto button = removeButton_.get()) button->setFrame({{left, 0}, {finger, finger}});
}
