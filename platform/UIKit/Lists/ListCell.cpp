/*
 * Keeps the backgrounds behind the content and turns two flags, selected and highlighted, into a
 * single visible state. Both setters end in `setStateFlag`, which acts on the views only if that
 * combined state changes, and calls `setSelectionShown` to pass it on to the background and the
 * subviews. The list places the cell with `applyAppearance` and clears both flags with
 * `prepareForReuse` before the cell shows another item.
 */
#include "platform/UIKit/Lists/ListCell.h"

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Lists/ListView.h"
#include "platform/UIKit/Lists/ReplaceSubview.h"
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
  // The index is 1 if there is a `backgroundView` and 0 otherwise, so this view lies directly
  // above it and below the content.
  change("selectedBackgroundView",
         [&] { replaceSubview(*this, selectedBackgroundView_, view, bool(backgroundView_)); });
  if (view) view->setHidden(!isSelectionShown_);
}

// ---- selection and highlight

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

// When a tapped cell becomes selected first and loses its highlight afterwards, the combined state
// stays true throughout, so nothing flickers. The flag itself is changed in any case.
void ListCell::setStateFlag(const char* key, bool& flag, bool value, bool animated) {
  constexpr double fadeDuration = 0.25;
  change(key, [&] { flag = value; });
  bool isShown = (selected_ || highlighted_) && showsSelection();
  if (isShown == std::exchange(isSelectionShown_, isShown)) return;
  // Labels, images and controls change at once; only the background fades, and only when the
  // selection disappears.
  setSelectionShown(isShown);
  auto background = selectedBackgroundView_;
  if (!background) return;
  // An earlier fade may have left the background transparent.
  background->setAlpha(1);
  if (isShown || !animated || !window()) return;
  // `setSelectionShown` may just have hidden the background, which must be visible to fade out.
  background->setHidden(false);
  UIView::animateWithDurationAnimationsCompletion(
      fadeDuration, [&] { background->setAlpha(0); },
      [this, cell = Ref<ListCell>(this), background](bool) {
        // The cell may have been selected again during the fade, and then the background has to
        // stay.
        if (isSelectionShown_) return;
        background->setHidden(true);
        background->setAlpha(1);
      });
}

// Doesn't descend into labels, images, controls or nested lists. A nested list has cells with a
// highlight of their own.
static void highlightSubviews(const UIView& parent, bool highlighted) {
  auto views = parent.subviews();
  for (auto& object : *views) {
    auto view = as<UIView>(object);
    if (auto label = as<UILabel>(view))
      label->setHighlighted(highlighted);
    else if (auto image = as<UIImageView>(view))
      image->setHighlighted(highlighted);
    else if (auto control = as<UIControl>(view))
      control->setHighlighted(highlighted);
    else if (!is<ListView>(view))
      highlightSubviews(*view, highlighted);
  }
}
void ListCell::setSelectionShown(bool shown) {
  if (selectedBackgroundView_) selectedBackgroundView_->setHidden(!shown);
  highlightSubviews(*this, shown);
}

// ---- called by the list

void ListCell::prepareForReuse() {
  // Goes through the virtual setters, so that subclasses that override them notice the reset too.
  if (selected_) setSelectedAnimated(false, false);
  if (highlighted_) setHighlightedAnimated(false, false);
}

// Sets only what differs, so repeated calls with the same appearance change nothing.
void ListCell::applyAppearance(const CellAppearance& appearance) {
  if (frame() != appearance.frame) setFrame(appearance.frame);
  if (alphaOfList_ != appearance.alpha) setAlpha(alphaOfList_ = appearance.alpha);
  if (layer()->zPosition() != CGFloat(appearance.zIndex)) layer()->setZPosition(CGFloat(appearance.zIndex));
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
