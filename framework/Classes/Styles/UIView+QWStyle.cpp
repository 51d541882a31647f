#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/UIKit/Lists/UITableView.h"

using Style = const MutableDictionary&;
using Delegate = const Ref<QWStyleDelegate>&;

static bool has(Style style, Key key) {
  auto value = style->objectForKey(key);
  return value && !is<NSNull>(value);
}

// ---- the view that draws a style

bool needSubViewForView(Style style, const Ref<UIView>& view) {
  if (!style || isEmpty(style)) return false;
  for (auto key : {QWStyleBackgroundGradientColors, QWStyleCornerStyle, QWStyleCornerSize, QWStyleBackgroundImage,
                   QWStyleBorderColor, QWStyleBorderShadowColor})
    if (has(style, key)) return true;
  return has(style, QWStyleSeparatorColor) && !is<UITableView>(view);
}
Ref<QWStyleView> gradientView(const Ref<UIView>& view) {
  if (is<QWStyleView>(view)) return as<QWStyleView>(view);
  auto subviews = view->subviews();
  for (auto& subview : subviews)
    if (is<QWStyleView>(subview)) return as<QWStyleView>(subview);
  return {};
}

static uint64_t cornersOf(const Ref<QWStyleView>& view, Style style, Delegate delegate) {
  switch (cornerStyle(style)) {
    case QWViewCornerStyleTableViewCell:
      return delegate ? delegate->viewCornerStyleWithStyle(view, style) : QWStyleViewCornerTypeNone;
    case QWViewCornerStyleRounded: return QWStyleViewCornerTypeAll;
    case QWViewCornerStyleRoundedTop: return QWStyleViewCornerTypeTop;
    case QWViewCornerStyleRoundedBottom: return QWStyleViewCornerTypeBottom;
    default: return QWStyleViewCornerTypeNone;
  }
}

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
static int64_t borderLocationOf(const Ref<QWStyleView>& view, Style style, Delegate delegate) {
  auto border = has(style, QWStyleBorderStyle) ? borderStyle(style) : QWViewBorderStyleTableViewCell;
  bool isOpen = delegate && (border & QWViewBorderStyleTableViewCell);
  return isOpen ? delegate->viewBorderStyleWithStyle(view, style) : borderLocationOf(border);
}

static int64_t separatorLocationOf(const Ref<QWStyleView>& view, Style style, Delegate delegate) {
  switch (separatorStyle(style)) {
    case QWViewSeparatorStyleTableViewCell:
      return delegate ? delegate->viewSeparatorStyleWithStyle(view, style) : QWStyleViewSeparatorLocationNone;
    case QWViewSeparatorStyleTop: return QWStyleViewSeparatorLocationTop;
    case QWViewSeparatorStyleBottom: return QWStyleViewSeparatorLocationBottom;
    case QWViewSeparatorStyleLeft: return QWStyleViewSeparatorLocationLeft;
    case QWViewSeparatorStyleRight: return QWStyleViewSeparatorLocationRight;
    default: return QWStyleViewSeparatorLocationNone;
  }
}
static void configureSeparator(const Ref<QWStyleView>& view, Style style, Delegate delegate) {
  auto color = separatorColor(style);
  if (!color && delegate) color = delegate->separatorColorForViewWithStyle(view, style);
  view->setSeparatorColor(color);
  if (has(style, QWStyleSeparatorWidth))
    view->setSeparatorWidth(separatorWidth(style));
  else if (color)
    view->setSeparatorWidth(1);
  view->setSeparatorLocation(QWStyleViewSeparatorLocation(separatorLocationOf(view, style, delegate)));
}

static void configure(const Ref<QWStyleView>& view, Style style, Delegate delegate) {
  if (auto image = backgroundImage(style)) view->setImage(image);
  if (has(style, QWStyleContentMode)) view->setContentMode(contentMode(style));
  if (has(style, QWStyleClipsToBounds)) view->setClipsToBounds(clipsToBounds(style));
  if (has(style, QWStyleBackgroundImageContentMode)) view->setImageContentMode(backgroundImageContentMode(style));
  if (auto colors = backgroundGradientColors(style)) view->setGradientColors(colors);
  if (auto places = backgroundGradientLocations(style)) view->setGradientColorLocations(places);
  view->setCorners(cornersOf(view, style, delegate));
  view->setBorderLocation(QWStyleViewBorderLocation(borderLocationOf(view, style, delegate)));
  if (has(style, QWStyleBorderWidth)) view->setBorderWidth(borderWidth(style));
  configureSeparator(view, style, delegate);
  if (has(style, QWStyleCornerSize)) view->setRoundedCornerSize(cornerSize(style));
  if (auto color = borderColor(style)) view->setBorderColor(color);
}

// The one that is there, or a new one behind everything else. It takes what only such a view has from the style.
static Ref<QWStyleView> backgroundFor(const Ref<UIView>& view, Style style, const AppliedStack& applied,
                                      Delegate delegate) {
  auto background = gradientView(view);
  if (background == view) return background;
  if (background) {
    appliedStyle.set(*background, style);
  } else {
    background = make<QWStyleView>();
    view->setBackgroundColor(UIColor::clearColor());
    appliedStyle.set(*background, style);
    view->insertSubviewAtIndex(background, 0);
  }
  static const auto& own = *new auto([] {
    std::set<std::string_view> names;
    for (auto property : QWStyleView::theClass().ownProperties()) names.insert(property->name);
    return names;
  }());
  applyEntriesToObject(style, background, applied, delegate,
                       [&](Key key) { return own.contains(key) && !view->isa().property(key); });
  return background;
}

// ---- applying

static bool isOpaque(const Ref<UIColor>& color) { return color && CGColorGetAlpha(color->CGColor()) >= 1; }

static void applyLook(const Ref<UIView>& view, Style style, const AppliedStack& applied, Delegate delegate) {
  auto background =
      needSubViewForView(style, view) ? backgroundFor(view, style, applied, delegate) : as<QWStyleView>(view);
  if (background) configure(background, style, delegate);

  auto target = background ? Ref<UIView>(background) : view;
  if (has(style, QWStyleAlpha)) target->setAlpha(alpha(style));
  auto color = target->backgroundColor();
  if (auto own = backgroundColor(style))
    color = own;
  else if (background && background->corners())
    color = UIColor::clearColor();
  target->setBackgroundColor(color);
  auto gradient = backgroundGradientColors(style);
  bool covers = !gradient || std::all_of(gradient->begin(), gradient->end(),
                                         [](const Object& color) { return isOpaque(as<UIColor>(color)); });
  target->setOpaque(covers && isOpaque(color));
  if (background)
    background->setFrame(background == view ? CGRect{{}, background->originalFrame().size} : view->bounds());
}

static bool applyToView(Class&, Style style, const Ref<UIView>& view, const AppliedStack& applied, Delegate delegate) {
  if (!view || (applied && applied->containsObject(view))) return false;
  if (style) {
    if (!isEmpty(style)) applyLook(view, style, applied, delegate);
    appliedStyle.set(*view, style);
  }
  if (applied) {
    applied->addObject(view);
    applySubViewsStyleAppliedStackDelegate(view, style, applied, delegate);
  }
  return true;
}

static void addReservedKeyWords(Class& c, NSMutableSet& words) {
  updateReservedKeyWords.above<UIView>(c, words);
  for (auto word : {QWStyleBackgroundColor, QWStyleBackgroundGradientColors, QWStyleBackgroundGradientLocations,
                    QWStyleBackgroundImageContentMode, QWStyleBackgroundImage, QWStyleCornerStyle, QWStyleCornerSize,
                    QWStyleAlpha, QWStyleBorderColor, QWStyleBorderWidth, QWStyleBorderStyle, "@class"})
    words.addObject(word);
}

[[maybe_unused]] static const bool extended = UIView::theClass().extend({
    applyStyleToViewAppliedStackDelegate.by<applyToView>(),
    updateReservedKeyWords.by<addReservedKeyWords>(),
});

MutableDictionary applyStylePropertyName(const Ref<UIView>& view, Style style, const String& propertyName) {
  if (!style) return {};
  auto own = styleForObjectPropertyName(style, view, propertyName);
  applyStyleToViewAppliedStackDelegate(view->isa(), own, view, make<NSMutableSet>(), nullptr);
  return own;
}
bool applyStyleToViewPropertyNameAppliedStack(Style style, const Ref<UIView>& view, const String& propertyName,
                                              const AppliedStack& applied) {
  if (!style || !view) return false;
  return applyStyleToViewAppliedStackDelegate(view->isa(), styleForObjectPropertyName(style, view, propertyName), view,
                                              applied, nullptr);
}

// ---- names

void populateViewDictionaryForVisualFormat(const Ref<UIView>& view, const MutableDictionary& views) {
  if (auto name = viewName(*view)) views->setObjectForKey(view, name);
  auto subviews = view->subviews();
  for (auto& subview : subviews) populateViewDictionaryForVisualFormat(as<UIView>(subview), views);
}
