/*
 * Creates the buttons that stand for bar items, and the back button, which has no item. A finished
 * touch goes through `press` to the item, or directly to the target of the back button. Whenever
 * tracking ends, the bar is asked for a new layout, which shows changes held back during the
 * press.
 */
#include "platform/UIKit/Bars/UINavigationButton.h"

#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Bars/BarContent.h"
#include "platform/UIKit/Bars/BarParts.h"
#include "platform/UIKit/Device/SystemWords.h"

IMPLEMENT(UINavigationButton)

static constexpr struct {
  UIBarButtonSystemItem item;
  const char* word;
} words[] = {{UIBarButtonSystemItemDone, "Done"}, {UIBarButtonSystemItemCancel, "Cancel"},
             {UIBarButtonSystemItemEdit, "Edit"}, {UIBarButtonSystemItemSave, "Save"},
             {UIBarButtonSystemItemUndo, "Undo"}, {UIBarButtonSystemItemRedo, "Redo"}};

// The result is empty for system items that have an icon instead.
static String wordFor(UIBarButtonSystemItem item) {
  for (auto& w : words)
    if (w.item == item) return systemWord(w.word);
  return {};
}

Ref<UINavigationButton> UINavigationButton::buttonFor(const Ref<UIBarButtonItem>& item) {
  auto button = as<UINavigationButton>(buttonWithType(theClass(), UIButtonTypeSystem));
  // Must be set before `updateIcon`, which takes a button without an item for a back button.
  button->item_ = item;
  button->titleLabel()->setFont(item->style() == UIBarButtonItemStyleDone ? UIFont::boldSystemFontOfSize(17)
                                                                          : UIFont::systemFontOfSize(17));
  button->setTitleForState(item->isSystemItem() ? wordFor(item->systemItem()) : item->title(), UIControlStateNormal);
  auto [x, y] = item->titlePositionAdjustmentForBarMetrics(currentBarMetrics());
  // Opposite insets move the title without changing its space: with x = 5, both its left and right
  // edges move 5 to the right.
  button->setTitleEdgeInsets({y, x, -y, -x});
  // The state and the tint colour must be in place before `updateIcon`, which reads both.
  button->setEnabled(item->enabled());
  if (item->tintColor()) button->setTintColor(item->tintColor());
  button->updateIcon();
  button->addTargetActionForControlEvents(button, "press", UIControlEventTouchUpInside);
  return button;
}
Ref<UINavigationButton> UINavigationButton::backButton(const String& title, const Object& target, Selector action) {
  auto button = as<UINavigationButton>(buttonWithType(theClass(), UIButtonTypeSystem));
  button->titleLabel()->setFont(UIFont::systemFontOfSize(17));
  button->setTitleForState(title, UIControlStateNormal);
  button->updateIcon();
  button->addTargetActionForControlEvents(target, action, UIControlEventTouchUpInside);
  return button;
}
void UINavigationButton::press() { item_->press(); }
// The bar isn't updated while a button is pressed. When the button is released, the bar is laid out again, so that it
// shows any changes since then.
void UINavigationButton::layOutBar() {
  auto row = superview();
  // The button lies in the content view, and that lies in the bar. A button that has already been
  // removed finds no bar and does nothing.
  if (auto bar = row ? row->superview() : nullptr) bar->setNeedsLayout();
}
void UINavigationButton::endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) {
  // The base class comes first, so that the button has stopped tracking when the layout is
  // requested.
  UIButton::endTrackingWithTouchWithEvent(touch, event);
  layOutBar();
}
void UINavigationButton::cancelTrackingWithEvent(const Ref<UIEvent>& event) {
  UIButton::cancelTrackingWithEvent(event);
  layOutBar();
}
void UINavigationButton::tintColorDidChange() {
  UIButton::tintColorDidChange();
  // The colour is drawn into the icon, so a new tint needs a new image.
  updateIcon();
}
void UINavigationButton::updateIcon() {
  // The item's own image takes precedence over a system icon. An item with neither shows just its
  // title.
  auto iconInColor = [&](const Ref<UIColor>& color) {
    return !item_                  ? backIcon(color)
           : item_->image()        ? tintedImage(item_->image(), color)
           : item_->isSystemItem() ? systemItemIcon(item_->systemItem(), color)
                                   : Ref<UIImage>();
  };
  setImageForState(iconInColor(tintColor()), UIControlStateNormal);
  // The back button needs no disabled look.
  if (!item_) return;
  // Disabled buttons are grey, since a paler tint colour would be unreadable on a dark bar.
  static const auto& grey = *new Ref<UIColor>(UIColor::colorWithWhiteAlpha(0.55, 1));
  setTitleColorForState(grey, UIControlStateDisabled);
  // The grey icon is drawn just for disabled buttons. When an item's `enabled` changes, the bar
  // creates a new button anyway.
  if (!enabled()) setImageForState(iconInColor(grey), UIControlStateDisabled);
}
