#include "platform/UIKit/Lists/UITableViewCell.h"

#include "platform/UIKit/Lists/HeldView.h"

IMPLEMENT(UITableViewCellContentView)
IMPLEMENT(UITableViewCell)

void UITableViewCell::init(CGRect frame) {
  UIView::init(frame);
  contentView_ = make<UITableViewCellContentView>(bounds());
  contentView_->setOpaque(false);
  addSubview(contentView_);
}
Ref<UIView> UITableViewCell::contentView() const { return contentView_; }

Ref<UIView> UITableViewCell::backgroundView() const { return backgroundView_; }
void UITableViewCell::setBackgroundView(Ref<UIView> view) {
  change("backgroundView", [&] { holdView(*this, backgroundView_, view, 0); });
}
Ref<UIView> UITableViewCell::selectedBackgroundView() const { return selectedBackgroundView_; }
void UITableViewCell::setSelectedBackgroundView(Ref<UIView> view) {
  change("selectedBackgroundView", [&] { holdView(*this, selectedBackgroundView_, view, bool(backgroundView_)); });
  if (view) view->setHidden(!selected_);
}
bool UITableViewCell::selected() const { return selected_; }
void UITableViewCell::setSelected(bool selected) {
  change("selected", [&] { selected_ = selected; });
  if (selectedBackgroundView_) selectedBackgroundView_->setHidden(!selected);
}

void UITableViewCell::layoutSubviews() {
  UIView::layoutSubviews();
  for (auto& view : {contentView_, backgroundView_, selectedBackgroundView_})
    if (view) view->setFrame(bounds());
}
