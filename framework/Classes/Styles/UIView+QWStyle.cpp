/*
 * Shows a style on a view and then on the views inside it. `applyToView`, registered for UIView
 * during static initialization, skips views that the pass has seen, lets `applyAppearance` change
 * this one and then descends. `applyAppearance` reads the prepared appearance, finds or creates a
 * QWStyleView if the view can't show it alone, and configures that. The set of applied views
 * travels through the pass, while the style attached to a created background tells a later pass
 * whether it can be reused.
 */
#include <algorithm>
#include <set>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Styles/PreparedStyle.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Lists/UITableView.h"

using Style = const MutableDictionary&;
using Delegate = const Ref<QWStyleDelegate>&;
using Appearance = PreparedStyle::Appearance;

// ---- the view that draws the style

static bool needsBackground(const Appearance& appearance, const Ref<UIView>& view) {
  return appearance.needsStyleView || (appearance.separatorColor && !is<UITableView>(view));
}
bool needSubViewForView(Style style, const Ref<UIView>& view) {
  return style && !isEmpty(style) && needsBackground(*PreparedStyle::of(style).appearance(), view);
}
Ref<QWStyleView> gradientView(const Ref<UIView>& view) {
  if (is<QWStyleView>(view)) return as<QWStyleView>(view);
  auto subviews = view->subviews();
  // Just the direct subviews are searched, so a style view deeper inside isn't mistaken for the
  // background of this view.
  for (auto& subview : subviews)
    if (is<QWStyleView>(subview)) return as<QWStyleView>(subview);
  return {};
}

namespace {
// Configures a QWStyleView from a style. The delegate decides what the style leaves open.
struct StyleViewConfiguration {
  const Ref<QWStyleView>& view;
  Style style;
  const Appearance& appearance;
  Delegate delegate;

  void apply() const;
  uint64_t corners() const;
  int64_t borders() const;
  int64_t separators() const;
  void applySeparator() const;
};

// Entries missing from the style mostly leave the view's value alone. Corners, border sides,
// separator color and separator location are set on each call, so an earlier value of these can't
// remain.
void StyleViewConfiguration::apply() const {
  if (appearance.image) view->setImage(appearance.image);
  if (appearance.contentMode) view->setContentMode(*appearance.contentMode);
  if (appearance.clipsToBounds) view->setClipsToBounds(*appearance.clipsToBounds);
  if (appearance.imageContentMode) view->setImageContentMode(*appearance.imageContentMode);
  if (appearance.gradientColors) view->setGradientColors(appearance.gradientColors);
  if (appearance.gradientLocations) view->setGradientColorLocations(appearance.gradientLocations);
  view->setCorners(corners());
  view->setBorderLocation(QWStyleViewBorderLocation(borders()));
  if (appearance.borderWidth) view->setBorderWidth(*appearance.borderWidth);
  applySeparator();
  if (appearance.cornerSize) view->setRoundedCornerSize(*appearance.cornerSize);
  if (appearance.borderColor) view->setBorderColor(appearance.borderColor);
}

uint64_t StyleViewConfiguration::corners() const {
  switch (appearance.cornerStyle) {
    case QWViewCornerStyleTableViewCell:
      return delegate ? delegate->viewCornerStyleWithStyle(view, style) : QWStyleViewCornerTypeNone;
    case QWViewCornerStyleRounded: return QWStyleViewCornerTypeAll;
    case QWViewCornerStyleRoundedTop: return QWStyleViewCornerTypeTop;
    case QWViewCornerStyleRoundedBottom: return QWStyleViewCornerTypeBottom;
    default: return QWStyleViewCornerTypeNone;
  }
}
int64_t StyleViewConfiguration::borders() const {
  // A style without a border style is treated like that of a table cell, so the delegate chooses
  // the sides. Its answer also replaces sides that the style names next to the cell flag. Without
  // a delegate, just the named sides remain.
  auto border = appearance.borderStyle.value_or(QWViewBorderStyleTableViewCell);
  bool isOpen = delegate && (border & QWViewBorderStyleTableViewCell);
  return isOpen ? delegate->viewBorderStyleWithStyle(view, style) : borderLocationOf(border);
}
int64_t StyleViewConfiguration::separators() const {
  switch (appearance.separatorStyle) {
    case QWViewSeparatorStyleTableViewCell:
      return delegate ? delegate->viewSeparatorStyleWithStyle(view, style) : QWStyleViewSeparatorLocationNone;
    case QWViewSeparatorStyleTop: return QWStyleViewSeparatorLocationTop;
    case QWViewSeparatorStyleBottom: return QWStyleViewSeparatorLocationBottom;
    case QWViewSeparatorStyleLeft: return QWStyleViewSeparatorLocationLeft;
    case QWViewSeparatorStyleRight: return QWStyleViewSeparatorLocationRight;
    default: return QWStyleViewSeparatorLocationNone;
  }
}
void StyleViewConfiguration::applySeparator() const {
  auto color = appearance.separatorColor;
  if (!color && delegate) color = delegate->separatorColorForViewWithStyle(view, style);
  view->setSeparatorColor(color);
  // A color without a width gets a width of 1. With neither, the view's width isn't touched.
  if (appearance.separatorWidth || color) view->setSeparatorWidth(appearance.separatorWidth.value_or(1));
  view->setSeparatorLocation(QWStyleViewSeparatorLocation(separators()));
}
}  // namespace

// Translates flag by flag, so the two enumerations needn't use the same bits. Top and bottom
// together become the top and bottom locations; flags that name no side are dropped.
int64_t borderLocationOf(QWViewBorderStyle style) {
  constexpr std::pair<int64_t, int64_t> sides[] = {{QWViewBorderStyleTop, QWStyleViewBorderLocationTop},
                                                   {QWViewBorderStyleLeft, QWStyleViewBorderLocationLeft},
                                                   {QWViewBorderStyleRight, QWStyleViewBorderLocationRight},
                                                   {QWViewBorderStyleBottom, QWStyleViewBorderLocationBottom}};
  int64_t location = QWStyleViewBorderLocationNone;
  for (auto [named, side] : sides)
    if (style & named) location |= side;
  return location;
}

// The style for which a background view was created.
static constexpr Attached<MutableDictionary> styleOfBackground{"styleOfBackground"};

// Removes the background view if it was created for another style. Otherwise properties that the new style doesn't set
// would keep their old values.
static void removeOutdatedBackground(const Ref<UIView>& view, Style style) {
  // A style view without a recorded style wasn't created by `backgroundViewFor`, so it stays. A
  // view that is its own background stays too, as removing it would take the view itself out of
  // its superview.
  auto background = gradientView(view);
  auto previousStyle = background ? styleOfBackground(*background) : MutableDictionary();
  if (previousStyle && previousStyle != style && background != view) background->removeFromSuperview();
}

// Returns the view's QWStyleView, or adds one behind all other subviews. The style's entries set only properties that
// the view itself doesn't have. Otherwise a `transform`, for example, would be applied to both views and take effect
// twice.
static Ref<QWStyleView> backgroundViewFor(const Ref<UIView>& view, Style style, const AppliedStack& applied,
                                          Delegate delegate) {
  auto background = gradientView(view);
  bool isNew = !background;
  if (isNew) {
    background = make<QWStyleView>();
    styleOfBackground.set(*background, style);
    background->layer()->setShowsBehindContents(true);
    // The view's own color would show behind the new background, for example outside its rounded
    // corners.
    view->setBackgroundColor(UIColor::clearColor());
  }
  appliedStyle.set(*background, style);
  if (isNew) view->insertSubviewAtIndex(background, 0);

  static const auto& styleViewKeys = *new auto([] {
    std::set<std::string_view> names;
    for (auto property : QWStyleView::theClass().ownProperties()) names.insert(property->name);
    return names;
  }());
  auto& c = view->isa();
  // If the view is its own background, there is no second view that could receive the entry, so
  // properties that its class has are let through as well.
  applyEntriesToObject(style, background, applied, delegate, &c, [&](Key key) {
    return styleViewKeys.contains(key) && (background == view || !c.property(key));
  });
  return background;
}

// ---- applying

static bool isOpaque(const Ref<UIColor>& color) { return color && CGColorGetAlpha(color->CGColor()) >= 1; }
static bool isOpaque(const Array& colors) {
  return std::all_of(colors->begin(), colors->end(), [](const Object& color) { return isOpaque(as<UIColor>(color)); });
}

// The order matters. An outdated background has to go before one is looked up, or it would be
// found and reused. The configuration has to set the corners before the color is chosen, because
// that choice reads them.
static void applyAppearance(const Ref<UIView>& view, Style style, const AppliedStack& applied, Delegate delegate) {
  auto appearance = PreparedStyle::of(style).appearance();
  removeOutdatedBackground(view, style);
  bool needsStyleView = is<QWStyleView>(view) || needsBackground(*appearance, view);
  auto background = needsStyleView ? backgroundViewFor(view, style, applied, delegate) : nullptr;
  if (background) StyleViewConfiguration{background, style, *appearance, delegate}.apply();

  // With a separate background, alpha and color go to it: an alpha of 0.5 fades the background,
  // while the view's labels and other content keep their full strength.
  auto target = background ? Ref<UIView>(background) : view;
  if (appearance->alpha) target->setAlpha(*appearance->alpha);
  auto color = appearance->backgroundColor;
  if (!color) color = background && background->corners() ? UIColor::clearColor() : target->backgroundColor();
  target->setBackgroundColor(color);
  // An opaque view promises that nothing behind it shows through. So the color and, if there is
  // one, each color of the gradient must have full alpha. A missing color counts as not opaque.
  target->setOpaque(isOpaque(color) && (!appearance->gradientColors || isOpaque(appearance->gradientColors)));
  // An added background is placed in the view's own coordinates, hence the bounds and not the
  // frame.
  if (background)
    background->setFrame(background == view ? CGRect{{}, background->originalFrame().size} : view->bounds());
}

// `applied` has two jobs. It stops a second visit, even if views refer to each other, because the
// view is added before descending. If it is null, the subviews aren't visited. A null style
// changes nothing on this view but still descends; an empty one is recorded without changing the
// look.
static bool applyToView(Class&, Style style, const Ref<UIView>& view, const AppliedStack& applied, Delegate delegate) {
  if (!view || (applied && applied->containsObject(view))) return false;
  if (style) {
    if (!isEmpty(style)) applyAppearance(view, style, applied, delegate);
    appliedStyle.set(*view, style);
  }
  if (applied) {
    applied->addObject(view);
    applySubViewsStyleAppliedStackDelegate(view, style, applied, delegate);
  }
  return true;
}

static void addReservedKeyWords(Class& c, NSMutableSet& words) {
  updateReservedKeyWords.callSuper<UIView>(c, words);
  for (auto word : {QWStyleBackgroundColor, QWStyleBackgroundGradientColors, QWStyleBackgroundGradientLocations,
                    QWStyleBackgroundImageContentMode, QWStyleBackgroundImage, QWStyleCornerStyle, QWStyleCornerSize,
                    QWStyleAlpha, QWStyleBorderColor, QWStyleBorderWidth, QWStyleBorderStyle, "@class"})
    words.addObject(word);
}

[[maybe_unused]] static const bool extended = UIView::theClass().extend({
    applyStyleToViewAppliedStackDelegate.implementedBy<applyToView>(),
    updateReservedKeyWords.implementedBy<addReservedKeyWords>(),
});

// `view` must not be null if there is a style. The new set starts a separate pass, so views that
// were styled before are styled again.
MutableDictionary applyStylePropertyName(const Ref<UIView>& view, Style style, const String& propertyName) {
  if (!style) return {};
  auto viewStyle = styleForObjectPropertyName(style, view, propertyName);
  applyStyleToViewAppliedStackDelegate(view->isa(), viewStyle, view, make<NSMutableSet>(), nullptr);
  return viewStyle;
}
// Shares the caller's set, so a view that is reached through several properties is styled once per
// pass.
bool applyStyleToViewPropertyNameAppliedStack(Style style, const Ref<UIView>& view, const String& propertyName,
                                              const AppliedStack& applied) {
  if (!style || !view) return false;
  return applyStyleToViewAppliedStackDelegate(view->isa(), styleForObjectPropertyName(style, view, propertyName), view,
                                              applied, nullptr);
}

// ---- view names

void populateViewDictionaryForVisualFormat(const Ref<UIView>& view, const MutableDictionary& views) {
  // The view is entered before its subviews. If two views share a name, the one visited later
  // replaces the other, so a subview wins over its container.
  if (auto name = viewName(*view)) views->setObjectForKey(view, name);
  auto subviews = view->subviews();
  for (auto& subview : subviews) populateViewDictionaryForVisualFormat(as<UIView>(subview), views);
}
