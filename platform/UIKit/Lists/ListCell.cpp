#include "platform/UIKit/Lists/ListCell.h"

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Lists/HeldView.h"
#include "platform/UIKit/Lists/ListView.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(ListCell)

void ListCell::init(CGRect frame) {
  UIView::init(frame);
  contentView_ = makeContentView();
  addSubview(contentView_);
}
Ref<UIView> ListCell::makeContentView() {
  auto view = make<UIView>(bounds());
  view->setOpaque(false);
  return view;
}
String ListCell::reuseIdentifier() const { return reuseIdentifier_; }
Ref<UIView> ListCell::contentView() const { return contentView_; }

Ref<UIView> ListCell::backgroundView() const { return backgroundView_; }
void ListCell::setBackgroundView(Ref<UIView> view) {
  change("backgroundView", [&] { replaceSubview(*this, backgroundView_, view, 0); });
}
Ref<UIView> ListCell::selectedBackgroundView() const { return selectedBackgroundView_; }
void ListCell::setSelectedBackgroundView(Ref<UIView> view) {
  change("selectedBackgroundView",
         [&] { replaceSubview(*this, selectedBackgroundView_, view, bool(backgroundView_)); });
  if (view) view->setHidden(!isSelectionShown_);
}

// ---- chosen or not

bool ListCell::selected() const { return selected_; }
void ListCell::setSelected(bool selected) { setSelectedAnimated(selected, false); }
void ListCell::setSelectedAnimated(bool selected, bool animated) {
  setStateFlag("selected", selected_, selected, animated);
}
bool ListCell::highlighted() const { return highlighted_; }
void ListCell::setHighlighted(bool highlighted) { setHighlightedAnimated(highlighted, false); }
void ListCell::setHighlightedAnimated(bool highlighted, bool animated) {
  setStateFlag("highlighted", highlighted_, highlighted, animated);
}

void ListCell::setStateFlag(const char* key, bool& slot, bool value, bool animated) {
  constexpr double fade = 0.25;
  change(key, [&] { slot = value; });
  bool chosen = (selected_ || highlighted_) && showsSelection();
  if (chosen == std::exchange(isSelectionShown_, chosen)) return;
  setSelectionShown(chosen);
  auto shade = selectedBackgroundView_;
  if (!shade) return;
  shade->setAlpha(1);
  if (chosen || !animated || !window()) return;
  shade->setHidden(false);
  UIView::animateWithDurationAnimationsCompletion(
      fade, [&] { shade->setAlpha(0); },
      [this, cell = Ref<ListCell>(this), shade](bool) {
        if (isSelectionShown_) return;
        shade->setHidden(true);
        shade->setAlpha(1);
      });
}

static void highlight(const UIView& in, bool on) {
  auto views = in.subviews();
  for (auto& object : *views) {
    auto view = as<UIView>(object);
    if (auto label = as<UILabel>(view))
      label->setHighlighted(on);
    else if (auto image = as<UIImageView>(view))
      image->setHighlighted(on);
    else if (auto control = as<UIControl>(view))
      control->setHighlighted(on);
    else if (!is<ListView>(view))
      highlight(*view, on);
  }
}
void ListCell::setSelectionShown(bool chosen) {
  if (selectedBackgroundView_) selectedBackgroundView_->setHidden(!chosen);
  highlight(*this, chosen);
}

// ---- in a list

void ListCell::prepareForReuse() {
  if (selected_) setSelectedAnimated(false, false);
  if (highlighted_) setHighlightedAnimated(false, false);
}

void ListCell::applyAppearance(const CellAppearance& look) {
  if (frame() != look.frame) setFrame(look.frame);
  if (alphaOfList_ != look.alpha) setAlpha(alphaOfList_ = look.alpha);
  if (layer()->zPosition() != CGFloat(look.zIndex)) layer()->setZPosition(CGFloat(look.zIndex));
}
bool ListCell::pointInsideWithEvent(CGPoint point, const Ref<UIEvent>& event) {
  return !isDisappearing_ && UIView::pointInsideWithEvent(point, event);
}

void ListCell::layoutSubviews() {
  UIView::layoutSubviews();
  contentView_->setFrame(contentRect());
  for (auto& view : {backgroundView_, selectedBackgroundView_})
    if (view) view->setFrame(bounds());
}
