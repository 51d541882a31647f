/*
 * Draws the background of a bar and turns its items into a row of views. `layOutBarItems` works in
 * two passes: the first creates and measures the views, the second knows the total width, so it
 * can stretch flexible spaces and set the frames. Icons are drawn from short path strings in the
 * colour that the caller passes, so another colour needs a new image.
 */
#include "platform/UIKit/Bars/BarParts.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/CIFilter.h"
#include "platform/Graphics/IconPath.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Bars/UINavigationButton.h"

// ---- background

Ref<UIColor> BarBackground::textColor(UIBarStyle style) {
  return style == UIBarStyleDefault ? UIColor::blackColor() : UIColor::whiteColor();
}
void BarBackground::draw(CGRect bounds) const {
  auto context = UIGraphicsGetCurrentContext();
  bool isLight = style == UIBarStyleDefault;
  if (image) {
    image->drawInRect(bounds);
  } else {
    auto fill = color ? color : UIColor::colorWithWhiteAlpha(isLight ? 0.97 : 0.1, 1);
    // A translucent bar is nearly opaque, so that the application's colour remains recognisable.
    CGFloat opacity = color ? 0.92 : isLight ? 0.82 : 0.88;
    (translucent ? fill->colorWithAlphaComponent(opacity) : fill)->setFill();
    CGContextFillRect(context, bounds);
  }
  // The shadow lies inside the bar, also over an image: with a height of 3 in a bar 44 high, it
  // starts at y = 41. It replaces the line, hence the return.
  if (shadow) {
    CGFloat height = shadow->size().height;
    return shadow->drawInRect({{0, bounds.size.height - height}, {bounds.size.width, height}});
  }
  // An image without a shadow gets no line either.
  if (image) return;
  constexpr CGFloat line = 0.5;
  UIColor::colorWithWhiteAlpha(isLight ? 0 : 1, isLight ? 0.3 : 0.15)->setFill();
  CGContextFillRect(context, {{0, lineAtTop ? 0 : bounds.size.height - line}, {bounds.size.width, line}});
}

void setBackgroundBlur(UIView& bar, bool translucent) {
  // Built on the first call and shared by all bars. The array is never deleted, so it stays valid
  // while the program exits.
  static const auto& filters = *new Array([] {
    auto blur = CIFilter::filterWithName("CIGaussianBlur");
    blur->setValueForKey(box(12.0), "inputRadius");
    return arrayOf(blur);
  }());
  bar.layer()->setBackgroundFilters(translucent ? filters : nullptr);
}

// ---- icons

namespace {
constexpr CGFloat iconSide = 22;

struct IconPath {  // the path is drawn in a square of `iconSide`
  UIBarButtonSystemItem item;
  const char* path;
  bool filled = false;
};
// Done, Cancel, Edit, Save, Undo and Redo are absent because UINavigationButton shows them as
// words. The two kinds of space have no icon.
constexpr IconPath iconPaths[] = {
    {UIBarButtonSystemItemAdd, "M 11 3 L 11 19 M 3 11 L 19 11"},
    {UIBarButtonSystemItemCompose, "M 18 11 L 18 20 L 3 20 L 3 5 L 11 5 M 9 14 L 10 11 L 18 3 L 20 5 L 12 13 Z"},
    {UIBarButtonSystemItemReply, "M 9 5 L 3 11 L 9 17 M 3 11 L 12 11 C 16 11 19 14 19 19"},
    {UIBarButtonSystemItemAction,
     "M 8 8 L 4 8 L 4 21 L 18 21 L 18 8 L 14 8 M 11 15 L 11 1.5 M 7.5 5 L 11 1.5 L 14.5 5"},
    {UIBarButtonSystemItemOrganize, "M 2 5 L 8 5 L 10 7 L 20 7 L 20 18 L 2 18 Z"},
    {UIBarButtonSystemItemBookmarks,
     "M 11 6 C 8 4 5 4 2 5 L 2 18 C 5 17 8 17 11 19 C 14 17 17 17 20 18 L 20 5 C 17 4 14 4 11 6 L 11 19"},
    {UIBarButtonSystemItemSearch, "A 9 9 6 0 360 M 14 14 L 20 20"},
    {UIBarButtonSystemItemRefresh, "A 11 12 8 0 310 M 16 1 L 16 6 L 11 6"},
    {UIBarButtonSystemItemStop, "M 4 4 L 18 18 M 18 4 L 4 18"},
    {UIBarButtonSystemItemCamera, "M 2 7 L 7 7 L 8.5 4 L 13.5 4 L 15 7 L 20 7 L 20 18 L 2 18 Z A 11 12 3.5 0 360"},
    {UIBarButtonSystemItemTrash,
     "M 3 5 L 19 5 M 8 5 L 8 2.5 L 14 2.5 L 14 5 M 5 5 L 6 20 L 16 20 L 17 5 M 9 9 L 9 16 M 13 9 L 13 16"},
    {UIBarButtonSystemItemPlay, "M 5 3 L 19 11 L 5 19 Z", true},
    {UIBarButtonSystemItemPause, "M 5 3 L 9 3 L 9 19 L 5 19 Z M 13 3 L 17 3 L 17 19 L 13 19 Z", true},
    {UIBarButtonSystemItemRewind, "M 11 4 L 11 18 L 2 11 Z M 20 4 L 20 18 L 11 11 Z", true},
    {UIBarButtonSystemItemFastForward, "M 11 4 L 11 18 L 20 11 Z M 2 4 L 2 18 L 11 11 Z", true},
    {UIBarButtonSystemItemPageCurl, "M 4 2 L 18 2 L 18 14 L 12 20 L 4 20 Z M 18 14 L 12 14 L 12 20"}};

// The image must be taken before the context ends. `line` has no effect on filled paths.
Ref<UIImage> drawIcon(CGSize size, const char* path, bool filled, CGFloat line, const Ref<UIColor>& color) {
  UIGraphicsBeginImageContextWithOptions(size, false, 0);
  auto context = UIGraphicsGetCurrentContext();
  color->set();
  filled ? fillIcon(context, path) : strokeIcon(context, path, line);
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return image;
}
}  // namespace

Ref<UIImage> systemItemIcon(UIBarButtonSystemItem item, const Ref<UIColor>& color) {
  for (auto& icon : iconPaths)
    if (icon.item == item) return drawIcon({iconSide, iconSide}, icon.path, icon.filled, 1.5, color);
  return {};
}
Ref<UIImage> backIcon(const Ref<UIColor>& color) {
  return drawIcon({18, iconSide}, "M 11 2 L 2.5 11 L 11 20", false, 2.5, color);
}

// ---- layout of bar button items

bool isSpace(const UIBarButtonItem& item) {
  return item.isSystemItem() && (item.systemItem() == UIBarButtonSystemItemFlexibleSpace ||
                                 item.systemItem() == UIBarButtonSystemItemFixedSpace);
}
static bool isFlexible(const UIBarButtonItem& item) {
  return isSpace(item) && item.systemItem() == UIBarButtonSystemItemFlexibleSpace;
}

// Example: in an area 300 wide that starts at x = 16, two buttons of 50 with a flexible space
// between them use 100. The space gets the remaining 200, so the second button starts at 266. From
// the right, the first item is the rightmost one, and the result is the left end of the row.
CGFloat layOutBarItems(UIView& parent, const Array& items, CGRect area, bool fromTheRight,
                       const Ref<UIBarItemOwner>& owner, CGFloat widest) {
  constexpr CGFloat gap = 16;
  struct ItemView {
    Ref<UIView> view;
    CGSize size;
    bool flexible;
  };
  std::vector<ItemView> itemViews;
  CGFloat usedWidth = 0;
  int flexible = 0;
  bool isAfterButton = false;
  for (auto& object : items ? items : make<NSArray>()) {
    auto item = as<UIBarButtonItem>(object);
    if (!item) continue;
    item->setOwner(owner);
    ItemView itemView{{}, {item->width(), 0}, isFlexible(*item)};
    if (!isSpace(*item)) {
      bool isCustom = bool(item->customView());
      itemView.view = isCustom ? item->customView() : Ref<UIView>(UINavigationButton::buttonFor(item));
      itemView.size = isCustom ? itemView.view->bounds().size : itemView.view->sizeThatFits({});
      if (isCustom)
        itemView.size.width = std::min(itemView.size.width, area.size.width);
      else
        itemView.size.height = area.size.height;
      // The item refers to its view weakly. `itemViews` keeps the view alive until the parent
      // takes it over below.
      item->setShownView(itemView.view);
      if (is<UIButton>(itemView.view)) itemView.size.width = std::min(itemView.size.width, widest);
      // Comes last, so that an explicit width overrides `widest` and the size of a custom view.
      if (item->width() > 0) itemView.size.width = item->width();
      // Neighbouring buttons are separated by a gap, which is an entry without a view. Next to a
      // space there is none, since the space sets the distance.
      if (isAfterButton) itemViews.push_back({{}, {gap, 0}, false}), usedWidth += gap;
    }
    isAfterButton = !isSpace(*item);
    usedWidth += itemView.size.width;
    flexible += itemView.flexible;
    itemViews.push_back(itemView);
  }

  // If the items need more than the area, flexible spaces keep just their own width and the row
  // runs past the end.
  CGFloat remainingWidth = std::max(0.0, area.size.width - usedWidth);
  CGFloat x = fromTheRight ? CGRectGetMaxX(area) : area.origin.x;
  for (auto& p : itemViews) {
    CGFloat width = p.size.width + (p.flexible ? remainingWidth / flexible : 0);
    if (fromTheRight) x -= width;
    if (p.view) {
      CGFloat y = area.origin.y + std::round((area.size.height - p.size.height) / 2);
      // `x` itself stays unrounded, so that rounding errors don't add up along the row.
      p.view->setFrame({{std::round(x), y}, {width, p.size.height}});
      parent.addSubview(p.view);
    }
    if (!fromTheRight) x += width;
  }
  return x;
}
