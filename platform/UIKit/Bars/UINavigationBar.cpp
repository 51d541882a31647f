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
  items_ = make<NSArray>();
  UIView::init(frame);
  setOpaque(false);
  setContentMode(UIViewContentModeRedraw);
  itemChanged();
}

// ---- items

Array UINavigationBar::items() const { return items_; }
void UINavigationBar::setItems(Array items) { setItemsAnimated(items, false); }
void UINavigationBar::setItemsAnimated(const Array& items, bool animated) {
  auto former = topItem();
  if (former) former->setOwner(nullptr);
  auto depth = items_->count();
  change("items", [&] { items_ = listOf<UINavigationItem>(items); });
  isNextDeeper_ = items_->count() >= depth;
  for (auto& item : items_) as<UINavigationItem>(item)->setOwner(this);
  isNextAnimated_ = animated && former != topItem();
  arriving_ = nullptr;
  if (former != topItem()) content_.setNeedsRenewal(*this, true);
  itemChanged();
}
Ref<UINavigationItem> UINavigationBar::topItem() const { return as<UINavigationItem>(items_->lastObject()); }
Ref<UINavigationItem> UINavigationBar::backItem() const {
  return items_->count() > 1 ? as<UINavigationItem>(items_->objectAtIndex(items_->count() - 2)) : nullptr;
}

Ref<UINavigationItem> UINavigationBar::popNavigationItemAnimated(bool animated) {
  auto item = topItem();
  auto told = delegate();
  if (!item || (told && !told->navigationBarShouldPopItem(this, item))) return {};
  setItemsAnimated(items_->subarrayWithRange({0, items_->count() - 1}), animated);
  if (told) told->navigationBarDidPopItem(this, item);
  return item;
}
void UINavigationBar::goBack() { popNavigationItemAnimated(true); }

// ---- the look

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

CGSize UINavigationBar::sizeThatFits(CGSize size) const {
  auto item = topItem();
  return {size.width, barHeight + (item && item->prompt() ? promptHeight : 0)};
}
void UINavigationBar::drawRect(CGRect) {
  auto image = backgrounds_.firstImage({UIBarPositionTopAttached, UIBarPositionTop, UIBarPositionAny});
  BarLook{barStyle_, translucent_, barTintColor_, image, false, shadowImage_}.draw(bounds());
}

void UINavigationBar::itemChanged() {
  content_.setNeedsRenewal(*this);
  setBackgroundBlur(*this, translucent_);
  if (auto around = superview()) around->setNeedsLayout();  // a prompt makes the bar higher
}

// ---- layout

static Array listOrItem(const Array& list, const Ref<UIBarButtonItem>& item) {
  return list && list->count() ? list : item ? arrayOf(item) : make<NSArray>();
}
static Array leftItemsOf(const UINavigationItem& item) {
  return listOrItem(item.leftBarButtonItems(), item.leftBarButtonItem());
}
static Array rightItemsOf(const UINavigationItem& item) {
  return listOrItem(item.rightBarButtonItems(), item.rightBarButtonItem());
}
UINavigationBar::Buttons UINavigationBar::newButtons(const UINavigationItem& item) {
  Buttons unseen;
  for (auto& object : leftItemsOf(item)->arrayByAddingObjectsFromArray(rightItemsOf(item))) {
    auto button = as<UIBarButtonItem>(object);
    auto shown = button->shownView();
    bool isOwnView = isSpace(*button) || button->customView();
    if (!isOwnView && !(shown && shown->window())) unseen.push_back(button);
  }
  return unseen;
}

void UINavigationBar::layoutSubviews() {
  UIView::layoutSubviews();
  auto arriving = arriving_.get();
  if (arriving && arriving->bounds().size == bounds().size) return;  // what changes on the way shows at its end
  auto isAsWide = [&](const Ref<UIView>& content) { return content->bounds().size.width == bounds().size.width; };
  if (auto leaving = leaving_.get(); leaving && !isAsWide(leaving)) leaving->removeFromSuperview();
  Ref<UIView> former;
  auto content = content_.renewIfNeeded(*this, &former);
  if (!content) return;
  bool fades = std::exchange(isNextAnimated_, false) && window();
  bool buttonsFade = topItem() && std::exchange(topItem()->buttonsFade, false) && window();
  auto unseen = buttonsFade && !fades ? newButtons(*topItem()) : Buttons();
  addItemViews(*content);
  if (!former) return;
  if (fades && isAsWide(former)) return animateItemChange(former, content);
  if (buttonsFade && isAsWide(former)) return fadeButtons(former, unseen);
  former->removeFromSuperview();
}
// The rest looks the same in both.
void UINavigationBar::fadeButtons(const Ref<UIView>& former, const Buttons& unseen) {
  constexpr double duration = 0.25;
  for (auto& button : unseen) button->shownView()->setAlpha(0);
  UIView::animateWithDurationAnimationsCompletion(
      duration,
      [&] {
        former->setAlpha(0);
        for (auto& button : unseen) button->shownView()->setAlpha(1);
      },
      [former](bool) { former->removeFromSuperview(); });
}
// Both move with their screens, and the former one is gone before the new one can be read.
void UINavigationBar::animateItemChange(const Ref<UIView>& former, const Ref<UIView>& content) {
  constexpr double duration = ScreenChange::duration;
  CGFloat way = bounds().size.width * (isNextDeeper_ ? 0.3 : -0.3);
  content->setAlpha(0);
  content->setTransform(CGAffineTransformMakeTranslation(way, 0));
  arriving_ = content;
  leaving_ = former;
  UIView::animateWithDurationAnimationsCompletion(
      duration,
      [&] {
        content->setTransform({});
        former->setTransform(CGAffineTransformMakeTranslation(-way, 0));
      },
      [self = Ref<UINavigationBar>(this), former, content](bool) {
        former->removeFromSuperview();
        if (self->arriving_.get() != content) return;
        self->arriving_ = nullptr;
        self->setNeedsLayout();
      });
  UIView::animateWithDurationAnimations(duration / 2, [&] { former->setAlpha(0); });
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      duration / 2, duration / 2, 0, [&] { content->setAlpha(1); }, nullptr);
}

// One that stands on the left of its own screen leads away from that.
static Ref<UIBarButtonItem> buttonBackTo(const UINavigationItem& item) {
  auto own = item.backBarButtonItem();
  auto left = leftItemsOf(item);
  return own && left->indexOfObjectIdenticalTo(own) == NSNotFound ? own : nullptr;
}
static bool hasButton(const Array& items) {
  return std::any_of(items->begin(), items->end(),
                     [](const Object& item) { return !isSpace(*as<UIBarButtonItem>(item)); });
}
Ref<UIColor> UINavigationBar::textColor() const { return titleColor_ ? titleColor_ : BarLook::textColor(barStyle_); }
void UINavigationBar::addItemViews(UIView& content) {
  auto item = topItem();
  if (!item) return;
  CGRect room = bounds();
  if (item->prompt()) {
    auto prompt = make<UILabel>(CGRectMake(0, 4, room.size.width, promptHeight - 4));
    prompt->setText(item->prompt());
    prompt->setTextAlignment(NSTextAlignmentCenter);
    prompt->setFont(UIFont::systemFontOfSize(13));
    prompt->setTextColor(textColor());
    content.addSubview(prompt);
    room = {{0, promptHeight}, {room.size.width, room.size.height - promptHeight}};
  }

  // Buttons with long titles leave room for the one in the middle.
  CGFloat widest = item->titleView() || item->title() ? std::round(room.size.width / 3) : room.size.width;
  CGFloat left = margin;
  auto leftItems = leftItemsOf(*item);
  auto back = backItem();
  if (back && !item->hidesBackButton() && (!hasButton(leftItems) || item->leftItemsSupplementBackButton())) {
    auto own = buttonBackTo(*back);
    String title = own && own->title() ? own->title() : back->title() ? back->title() : systemWord("Back");
    auto button = UINavigationButton::backButton(title, this, "goBack");
    if (button->sizeThatFits({}).width > widest && !(own && own->title()))
      button = UINavigationButton::backButton(systemWord("Back"), this, "goBack");
    CGFloat width = std::min(button->sizeThatFits({}).width, widest);
    button->setFrame({{backMargin, room.origin.y}, {width, room.size.height}});
    content.addSubview(button);
    left = backMargin + width + margin;
  }
  CGRect inner{{left, room.origin.y}, {room.size.width - left - margin, room.size.height}};
  if (leftItems->count()) left = layOutBarItems(content, leftItems, inner, false, this, widest);
  auto rightItems = rightItemsOf(*item);
  CGFloat right = layOutBarItems(content, rightItems, inner, true, this, widest);
  room.origin.x = left + backMargin;
  room.size.width = right - backMargin - room.origin.x;
  addTitle(content, *item, room);
}

// A title that has another size later, since it says something else, is placed anew.
void UINavigationBar::addTitle(UIView& content, const UINavigationItem& item, CGRect room) {
  if (auto former = title_.get()) former->removeObserverForKeyPath(this, "bounds");
  titleArea_ = room;
  title_ = item.titleView();
  if (auto view = item.titleView()) {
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
// In the middle of the bar, or as near to it as the buttons leave room.
void UINavigationBar::positionTitle(const Ref<UIView>& title) {
  auto& known = topItem()->titleSize;
  auto size = title->bounds().size;
  if (known.title.get() != title || known.shown != size) known = {title, size, size};
  size = {std::max(0.0, std::min(known.original.width, titleArea_.size.width)),
          std::min(known.original.height, titleArea_.size.height)};
  known.shown = size;
  CGFloat left = titleArea_.origin.x, last = std::max(left, CGRectGetMaxX(titleArea_) - size.width);
  CGFloat x = std::clamp((bounds().size.width - size.width) / 2, left, last);
  title->setFrame({{std::round(x), std::round(CGRectGetMidY(titleArea_) - size.height / 2)}, size});
}
void UINavigationBar::observeValueForKeyPathOfObjectChangeContext(Key, const Object& object, const NSKeyValueChange&,
                                                                  const void*) {
  if (std::exchange(isPositioningTitle_, true)) return;
  if (auto title = title_.get(); title == object && title->isDescendantOfView(this)) positionTitle(title);
  isPositioningTitle_ = false;
}
