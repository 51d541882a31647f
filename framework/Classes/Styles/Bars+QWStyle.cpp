// Applies styles to navigation bars, toolbars and their items. They need functions of their own, because bars set their
// background images with special operations, and bar items are not subviews.
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/QWBarButtonItemButton.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Bars/UIToolbar.h"

using Style = const MutableDictionary&;
using Applied = const AppliedStack&;
using Delegate = const Ref<QWStyleDelegate>&;

static bool isOSBefore(double version) { return QWOSVersion()->doubleValue() < version; }

// Finds the style of a single item within the style of its bar.
static MutableDictionary itemStyle(Style style, const Object& item) {
  return styleForObjectPropertyName(style, item, nullptr);
}

// ---- navigation bars

static void setBackground(UINavigationBar& bar, const Ref<UIImage>& image) {
  // The setter that takes a bar position exists only from OS version 7 on.
  if (isOSBefore(7)) return bar.setBackgroundImageForBarMetrics(image, UIBarMetricsDefault);
  bar.setBackgroundImageForBarPositionBarMetrics(image, UIBarPositionTop, UIBarMetricsDefault);
  // A clear shadow image removes the line that the platform draws below the bar. It takes effect
  // only together with a custom background image, so both are set here.
  bar.setShadowImage(imageWithColorSize(UIColor::clearColor(), {bar.bounds().size.width, 1}));
}

static bool applyToNavigationBar(Class& c, Style style, const Ref<UIView>& view, Applied applied, Delegate delegate) {
  auto bar = as<UINavigationBar>(view);
  // The setters for background images came with OS version 5. Before that, the superclass's
  // implementation for views styles the bar, and only the items are left to do here.
  if (isOSBefore(5)) {
    if (!applyStyleToViewAppliedStackDelegate.callSuper<UINavigationBar>(c, style, view, applied, delegate))
      return false;
    // This goes directly to the items' properties, so applyToItem isn't involved on these
    // versions.
    for (auto& item : bar->items())
      applySubViewsStyleAppliedStackDelegate(item, itemStyle(style, item), applied, delegate);
    return true;
  }
  // An object in the applied set was already styled in this pass, so it is refused. A null set
  // means that nothing is tracked.
  if (!bar || !style || (applied && applied->containsObject(bar))) return false;
  if (auto image = backgroundImage(style)) setBackground(*bar, image);
  // Added before the inner views are styled, so that a path leading back to the bar ends at the
  // check above.
  if (applied) applied->addObject(bar);
  applySubViewsStyleAppliedStackDelegate(bar, style, applied, delegate);
  return true;
}

// ---- toolbars

static void styleItems(UIToolbar& bar, Style style, Applied applied) {
  if (!bar.items()) return;
  for (auto& item : bar.items()) {
    // Items get no delegate, unlike the bar itself.
    applyStyleToObjectAppliedStackDelegate(item->isa(), itemStyle(style, item), item, applied, nullptr);
    // Read after the item was styled, so the button that is added belongs to the styled item.
    auto button = isOSBefore(4.2) ? as<QWBarButtonItemButton>(as<UIBarButtonItem>(item)->customView()) : nullptr;
    if (button) bar.addSubview(button);
  }
}

static bool applyToToolbar(Class& c, Style style, const Ref<UIView>& view, Applied applied, Delegate delegate) {
  auto bar = as<UIToolbar>(view);
  if (isOSBefore(5)) {
    if (!applyStyleToViewAppliedStackDelegate.callSuper<UIToolbar>(c, style, view, applied, delegate)) return false;
  } else {
    if (!bar || !style || (applied && applied->containsObject(bar))) return false;
    if (auto image = backgroundImage(style))
      bar->setBackgroundImageForToolbarPositionBarMetrics(image, UIBarPositionAny, UIBarMetricsDefault);
    // Only the toolbar's own properties are set here. Its inner views and subviews aren't visited,
    // so the two steps that applySubViewsStyleAppliedStackDelegate would do at its end, marking
    // the bar and recording its style, follow by hand.
    applyStyleByIntrospectionToObjectAppliedStackDelegate(c, style, bar, applied, delegate);
    if (applied) applied->addObject(bar);
    appliedStyle.set(*bar, style);
  }
  // Items aren't subviews, so neither branch above has reached them.
  styleItems(*bar, style, applied);
  return true;
}

// ---- bar items

static Ref<QWBarButtonItemButton> buttonForItem(const Ref<UIBarButtonItem>& item) {
  // Returns null for an item with a custom view of another kind, such as a switch, which must not
  // be replaced. An existing QWBarButtonItemButton is used again, so styling an item twice doesn't
  // wrap it twice. Without a custom view, or with the platform's own button, a new one is made.
  auto view = item->customView();
  bool isPlatformButton = view && view->isa().name() == "UINavigationButton";
  return view && !isPlatformButton ? as<QWBarButtonItemButton>(view) : make<QWBarButtonItemButton>(item);
}

static bool applyToItem(Class& c, Style style, const Object& object, Applied applied, Delegate delegate) {
  auto item = as<UIBarButtonItem>(object);
  // System items and items without entries of their own keep the platform's button and go to the
  // superclass's implementation.
  bool isPlain = item->isSystemItem() || !style || isEmpty(style);
  if (!isPlain) appliedStyle.set(*item, style);
  auto button = isPlain ? nullptr : buttonForItem(item);
  if (!button)
    return applyStyleToObjectAppliedStackDelegate.callSuper<UIBarButtonItem>(c, style, object, applied, delegate);
  if (auto title = as<NSString>(style->objectForKey("title"))) {
    // The item and the button each hold a title, so both must be set.
    item->setTitle(QWLocalizedStringWithString(title));
    button->setTitleForState(item->title(), UIControlStateNormal);
  }
  bool isStyled = applyStyleToViewAppliedStackDelegate(UIButton::theClass(), style, button, applied, delegate);
  button->growToContent();  // the style may have set insets
  return isStyled;
}

// The constant exists only for its initializer, which registers the three functions during static
// initialization. The chain stops at the first call that returns false.
[[maybe_unused]] static const bool extended =
    UINavigationBar::theClass().extend({applyStyleToViewAppliedStackDelegate.implementedBy<applyToNavigationBar>()}) &&
    UIToolbar::theClass().extend({applyStyleToViewAppliedStackDelegate.implementedBy<applyToToolbar>()}) &&
    UIBarButtonItem::theClass().extend({applyStyleToObjectAppliedStackDelegate.implementedBy<applyToItem>()});

// ---- subviews

// Before OS version 5, the background is a subview of the bar. It must remain the lowest one, so other views are
// inserted above it.
static void insertAboveBackground(UIView& bar, auto& original, const Ref<UIView>& view, int64_t index) {
  // With a background at index 0, a view meant for index 0 is inserted at 1 and one meant for 2 at
  // 3. The count is checked first, so an empty bar isn't indexed.
  auto subviews = bar.subviews();
  bool hasBackground = isOSBefore(5) && subviews->count() && is<QWStyleView>(subviews[0]);
  original(view, hasBackground ? index + 1 : index);
}
// Wraps the insertion method of one bar class. `original` is the implementation that was there
// before, and it still does the inserting.
template <class Bar>
static bool keepBackgroundLowest() {
  return exchange<Bar, &UIView::insertSubviewAtIndex>(
      [](Bar& bar, auto& original, const Ref<UIView>& view, int64_t index) {
        insertAboveBackground(bar, original, view, index);
      });
}
[[maybe_unused]] static const bool hooked =
    keepBackgroundLowest<UINavigationBar>() && keepBackgroundLowest<UIToolbar>();
