/*
 * Shows the last navigation item of a stack: its prompt, buttons and title, and a back button for
 * the item before it. Changes to items or appearance arrive at `itemChanged`, which requests a new
 * content view. `layoutSubviews` later creates that view, fills it through `addItemViews`, and
 * either swaps it for the old one, slides both or fades the changed buttons. What kind of change
 * it is has been noted beforehand by `setItemsAnimated` or in the item's `fadesButtonChange`.
 * During a slide, further changes wait until its completion asks for another layout.
 */
#include "platform/UIKit/Bars/UINavigationBar.h"

#include <algorithm>
#include <cmath>

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Bars/BarParts.h"
#include "platform/UIKit/Bars/UINavigationButton.h"
#include "platform/UIKit/Device/SystemWords.h"
#include "platform/UIKit/Views/ListOf.h"
#include "platform/UIKit/Views/ScreenChange.h"

IMPLEMENT(UINavigationBar)

static constexpr CGFloat barHeight = 44, promptHeight = 30, margin = 16, backMargin = 8;

UINavigationBar::UINavigationBar() { translucent_ = true; }
void UINavigationBar::init(CGRect frame) {
  // `topItem` and `setItemsAnimated` use the list without a null check, so it must exist before
  // anything can call them.
  items_ = make<NSArray>();
  UIView::init(frame);
  setOpaque(false);
  // The line and the shadow depend on the height, so a stretched copy of the old drawing would be
  // wrong.
  setContentMode(UIViewContentModeRedraw);
  itemChanged();
}

// ---- items

Array UINavigationBar::items() const { return items_; }
void UINavigationBar::setItems(Array items) { setItemsAnimated(items, false); }
void UINavigationBar::setItemsAnimated(const Array& items, bool animated) {
  auto previous = topItem();
  // Comes before the loop below, which makes the bar the owner again if this item is still in the
  // list.
  if (previous) previous->setOwner(nullptr);
  auto depth = items_->count();
  change("items", [&] { items_ = listOf<UINavigationItem>(items); });
  // Decides the direction of the slide. Going from 3 items to 2 slides back, while replacing 2
  // items by 2 others counts as going deeper.
  isNextDeeper_ = items_->count() >= depth;
  for (auto& item : items_) as<UINavigationItem>(item)->setOwner(this);
  isNextAnimated_ = animated && previous != topItem();
  // Ends the wait for a running slide: `layoutSubviews` no longer returns early, and the
  // completion of that slide sees that it is outdated.
  incomingContent_ = nullptr;
  // A pressed button must not hold back the views of another item. If the top item stays, the
  // normal request in `itemChanged` is enough.
  if (previous != topItem()) content_.setNeedsNewView(*this, true);
  itemChanged();
}
Ref<UINavigationItem> UINavigationBar::topItem() const { return as<UINavigationItem>(items_->lastObject()); }
Ref<UINavigationItem> UINavigationBar::backItem() const {
  return items_->count() > 1 ? as<UINavigationItem>(items_->objectAtIndex(items_->count() - 2)) : nullptr;
}

// The delegate is asked before the list changes and told afterwards. `item` holds a reference, so
// the removed item survives until it is returned.
Ref<UINavigationItem> UINavigationBar::popNavigationItemAnimated(bool animated) {
  auto item = topItem();
  auto listener = delegate();
  if (!item || (listener && !listener->navigationBarShouldPopItem(this, item))) return {};
  setItemsAnimated(items_->subarrayWithRange({0, items_->count() - 1}), animated);
  if (listener) listener->navigationBarDidPopItem(this, item);
  return item;
}
void UINavigationBar::goBack() { popNavigationItemAnimated(true); }

// ---- appearance

void UINavigationBar::setBackgroundImageForBarMetrics(const Ref<UIImage>& image, UIBarMetrics metrics) {
  setBackgroundImageForBarPositionBarMetrics(image, UIBarPositionAny, metrics);
}
Ref<UIImage> UINavigationBar::backgroundImageForBarPositionBarMetrics(UIBarPosition position,
                                                                      UIBarMetrics metrics) const {
  return backgrounds_.image(position, metrics);
}
void UINavigationBar::setBackgroundImageForBarPositionBarMetrics(const Ref<UIImage>& image, UIBarPosition position,
                                                                 UIBarMetrics metrics) {
  backgrounds_.setImage(image, position, metrics);
  setNeedsDisplay();
}

// The height is 44, or 74 with a prompt.
CGSize UINavigationBar::sizeThatFits(CGSize size) const {
  auto item = topItem();
  return {size.width, barHeight + (item && item->prompt() ? promptHeight : 0)};
}
void UINavigationBar::drawRect(CGRect) {
  // The most specific position comes first. Images set without a position are stored under
  // UIBarPositionAny and therefore come last.
  auto image = backgrounds_.firstImage({UIBarPositionTopAttached, UIBarPositionTop, UIBarPositionAny});
  BarBackground{barStyle_, translucent_, barTintColor_, image, false, shadowImage_}.draw(bounds());
}

void UINavigationBar::itemChanged() {
  content_.setNeedsNewView(*this);
  // `updateAppearance` also ends up here, so the blur follows the current value of `translucent_`.
  setBackgroundBlur(*this, translucent_);
  // A prompt makes the bar higher, so the superview must lay it out again.
  if (auto parent = superview()) parent->setNeedsLayout();
}

// ---- layout

static Array listOrItem(const Array& list, const Ref<UIBarButtonItem>& item) {
  // A list that is null or empty gives way to the single item. The result is never null, so
  // callers can count and join it directly.
  return list && list->count() ? list : item ? arrayOf(item) : make<NSArray>();
}
static Array leftItemsOf(const UINavigationItem& item) {
  return listOrItem(item.leftBarButtonItems(), item.leftBarButtonItem());
}
static Array rightItemsOf(const UINavigationItem& item) {
  return listOrItem(item.rightBarButtonItems(), item.rightBarButtonItem());
}
// Finds the buttons to fade in. It must run before `addItemViews`, which gives the items new views
// that aren't in the old content. Spaces and custom views are left out.
UINavigationBar::Buttons UINavigationBar::buttonsNotYetShown(const UINavigationItem& item) {
  Buttons added;
  for (auto& object : leftItemsOf(item)->arrayByAddingObjectsFromArray(rightItemsOf(item))) {
    auto button = as<UIBarButtonItem>(object);
    auto shown = button->shownView();
    bool isOwnView = isSpace(*button) || button->customView();
    if (!isOwnView && !(shown && shown->window())) added.push_back(button);
  }
  return added;
}

void UINavigationBar::layoutSubviews() {
  UIView::layoutSubviews();
  auto incoming = incomingContent_.get();
  // Bounds are compared, not frames, because the transform of a slide changes the frame. A new
  // size, as after a rotation, doesn't wait for the animation.
  if (incoming && incoming->bounds().size == bounds().size)
    return;  // later changes are shown when the running animation ends
  auto isAsWide = [&](const Ref<UIView>& content) { return content->bounds().size.width == bounds().size.width; };
  if (auto outgoing = outgoingContent_.get(); outgoing && !isAsWide(outgoing)) outgoing->removeFromSuperview();
  Ref<UIView> previous;
  auto content = content_.createViewIfNeeded(*this, &previous);
  // The current view stays, for example while a button is pressed. The notes about animations
  // below are still untouched then, and apply to the later content.
  if (!content) return;
  // The exchange comes before the window check, so the note is used up even if the bar isn't on
  // screen. Otherwise a later, unrelated change would slide.
  bool slides = std::exchange(isNextAnimated_, false) && window();
  bool fadesButtons = topItem() && std::exchange(topItem()->fadesButtonChange, false) && window();
  auto added = fadesButtons && !slides ? buttonsNotYetShown(*topItem()) : Buttons();
  addItemViews(*content);
  if (!previous) return;
  // After a change of width, the old content no longer fits the bar and is replaced without an
  // animation.
  if (slides && isAsWide(previous)) return animateItemChange(previous, content);
  if (fadesButtons && isAsWide(previous)) return fadeButtons(previous, added);
  previous->removeFromSuperview();
}
// Fades new buttons in and the old content out. The unchanged parts look the same in both contents, so only the buttons
// seem to change.
void UINavigationBar::fadeButtons(const Ref<UIView>& previous, const Buttons& added) {
  constexpr double duration = 0.25;
  // `addItemViews` has run by now, so `shownView` is the button in the new content.
  for (auto& button : added) button->shownView()->setAlpha(0);
  UIView::animateWithDurationAnimationsCompletion(
      duration,
      [&] {
        previous->setAlpha(0);
        for (auto& button : added) button->shownView()->setAlpha(1);
      },
      [previous](bool) { previous->removeFromSuperview(); });
}
// Animates the change to another item. Both contents move sideways like their screens. The old content fades out before
// the new one fades in, so their texts never overlap.
void UINavigationBar::animateItemChange(const Ref<UIView>& previous, const Ref<UIView>& content) {
  constexpr double duration = ScreenChange::duration;
  // In a bar 320 wide, going deeper gives 96: the new content starts 96 to the right and the old
  // one ends 96 to the left. Going back swaps the sides.
  CGFloat distance = bounds().size.width * (isNextDeeper_ ? 0.3 : -0.3);
  content->setAlpha(0);
  content->setTransform(CGAffineTransformMakeTranslation(distance, 0));
  incomingContent_ = content;
  outgoingContent_ = previous;
  UIView::animateWithDurationAnimationsCompletion(
      duration,
      [&] {
        content->setTransform({});
        previous->setTransform(CGAffineTransformMakeTranslation(-distance, 0));
      },
      [self = Ref<UINavigationBar>(this), previous, content](bool) {
        previous->removeFromSuperview();
        // Another change has taken over in the meantime. The state now belongs to that one and
        // must not be cleared.
        if (self->incomingContent_.get() != content) return;
        self->incomingContent_ = nullptr;
        // Shows the changes that `layoutSubviews` put off during the slide.
        self->setNeedsLayout();
      });
  UIView::animateWithDurationAnimations(duration / 2, [&] { previous->setAlpha(0); });
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      duration / 2, duration / 2, 0, [&] { content->setAlpha(1); }, nullptr);
}

// Returns the button that the item provides for going back to it, or null. A button that is also on the left of the
// item's own screen is ignored, because it leads away from that screen, not back to it.
static Ref<UIBarButtonItem> buttonBackTo(const UINavigationItem& item) {
  auto customButton = item.backBarButtonItem();
  auto left = leftItemsOf(item);
  return customButton && left->indexOfObjectIdenticalTo(customButton) == NSNotFound ? customButton : nullptr;
}
// Custom views count as buttons. A list of spaces alone doesn't, so it leaves the back button in
// place.
static bool hasButton(const Array& items) {
  return std::any_of(items->begin(), items->end(),
                     [](const Object& item) { return !isSpace(*as<UIBarButtonItem>(item)); });
}
Ref<UIColor> UINavigationBar::textColor() const {
  return titleColor_ ? titleColor_ : BarBackground::textColor(barStyle_);
}
void UINavigationBar::addItemViews(UIView& content) {
  auto item = topItem();
  if (!item) return;
  CGRect area = bounds();
  if (item->prompt()) {
    auto prompt = make<UILabel>(CGRectMake(0, 4, area.size.width, promptHeight - 4));
    prompt->setText(item->prompt());
    prompt->setTextAlignment(NSTextAlignmentCenter);
    prompt->setFont(UIFont::systemFontOfSize(13));
    prompt->setTextColor(textColor());
    content.addSubview(prompt);
    // The prompt takes the upper 30 points. In a bar 74 high, 44 remain for the buttons and the
    // title.
    area = {{0, promptHeight}, {area.size.width, area.size.height - promptHeight}};
  }

  // A button takes at most a third of the width if there is a title, so that the title has enough space.
  CGFloat widest = item->titleView() || item->title() ? std::round(area.size.width / 3) : area.size.width;
  CGFloat left = margin;
  auto leftItems = leftItemsOf(*item);
  auto back = backItem();
  // Buttons on the left replace the back button, unless the item wants both.
  if (back && !item->hidesBackButton() && (!hasButton(leftItems) || item->leftItemsSupplementBackButton())) {
    auto customButton = buttonBackTo(*back);
    String title = customButton && customButton->title() ? customButton->title()
                   : back->title()                       ? back->title()
                                                         : systemWord("Back");
    auto button = UINavigationButton::backButton(title, this, "goBack");
    // A title taken from the previous item gives way to the short word if it is too wide. A title
    // chosen through a custom back button is kept and cut off at `widest`.
    if (button->sizeThatFits({}).width > widest && !(customButton && customButton->title()))
      button = UINavigationButton::backButton(systemWord("Back"), this, "goBack");
    CGFloat width = std::min(button->sizeThatFits({}).width, widest);
    button->setFrame({{backMargin, area.origin.y}, {width, area.size.height}});
    content.addSubview(button);
    // A back button 60 wide ends at 68, so the items on the left start at 84.
    left = backMargin + width + margin;
  }
  CGRect inner{{left, area.origin.y}, {area.size.width - left - margin, area.size.height}};
  if (leftItems->count()) left = layOutBarItems(content, leftItems, inner, false, this, widest);
  auto rightItems = rightItemsOf(*item);
  CGFloat right = layOutBarItems(content, rightItems, inner, true, this, widest);
  area.origin.x = left + backMargin;
  // Can become negative if the buttons leave no room. `positionTitle` then uses a width of 0.
  area.size.width = right - backMargin - area.origin.x;
  addTitle(content, *item, area);
}

// Shows the title view or a label. The bar observes the bounds of the title view, and positions it again when its size
// changes.
void UINavigationBar::addTitle(UIView& content, const UINavigationItem& item, CGRect area) {
  // `title_` is set just for title views, so a label is never observed and needs no removal here.
  if (auto previous = title_.get()) previous->removeObserverForKeyPath(this, "bounds");
  titleArea_ = area;
  title_ = item.titleView();
  if (auto view = item.titleView()) {
    // Done before the bar starts to observe, so that this first change of the frame isn't reported
    // back to it.
    positionTitle(view);
    view->addObserverForKeyPathOptionsContext(this, "bounds", 0);
    return content.addSubview(view);
  }
  auto label = make<UILabel>();
  label->setText(item.title());
  label->setFont(UIFont::boldSystemFontOfSize(17));
  label->setTextColor(textColor());
  label->setTextAlignment(NSTextAlignmentCenter);
  label->sizeToFit();
  positionTitle(label);
  content.addSubview(label);
}
// Centres the title in the bar, or as close to the centre as the buttons allow.
void UINavigationBar::positionTitle(const Ref<UIView>& title) {
  auto& titleSizes = topItem()->titleSize;
  auto size = title->bounds().size;
  // A size other than the one shown last was set from outside and becomes the new original.
  // Otherwise the original is kept: a view 200 wide that was squeezed to 120 returns to 200 when
  // there is room.
  if (titleSizes.title.get() != title || titleSizes.shown != size) titleSizes = {title, size, size};
  size = {std::max(0.0, std::min(titleSizes.original.width, titleArea_.size.width)),
          std::min(titleSizes.original.height, titleArea_.size.height)};
  titleSizes.shown = size;
  // `last` must not be less than `left`, since std::clamp requires ordered limits. Example: a
  // title 100 wide in a bar 320 wide would start at 110, but if its area reaches from 140 to 300,
  // it starts at 140.
  CGFloat left = titleArea_.origin.x, last = std::max(left, CGRectGetMaxX(titleArea_) - size.width);
  CGFloat x = std::clamp((bounds().size.width - size.width) / 2, left, last);
  title->setFrame({{std::round(x), std::round(CGRectGetMidY(titleArea_) - size.height / 2)}, size});
}
void UINavigationBar::observeValueForKeyPathOfObjectChangeContext(Key, const Object& object, const NSKeyValueChange&,
                                                                  const void*) {
  // `positionTitle` changes the bounds itself, which leads back here. The inner call returns at
  // once, and the outer one resets the flag.
  if (std::exchange(isPositioningTitle_, true)) return;
  // The title view may have moved to another parent since it was added. The bar then leaves its
  // frame alone.
  if (auto title = title_.get(); title == object && title->isDescendantOfView(this)) positionTitle(title);
  isPositioningTitle_ = false;
}
