#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Styles/PreparedStyle.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Lists/UITableView.h"

using Style = const MutableDictionary&;
using Delegate = const Ref<QWStyleDelegate>&;
using Look = PreparedStyle::Appearance;

// ---- the view that draws a style

static bool needsBackground(const Look& look, const Ref<UIView>& view) {
  return look.needsStyleView || (look.separatorColor && !is<UITableView>(view));
}
bool needSubViewForView(Style style, const Ref<UIView>& view) {
  return style && !isEmpty(style) && needsBackground(*PreparedStyle::of(style).appearance(), view);
}
Ref<QWStyleView> gradientView(const Ref<UIView>& view) {
  if (is<QWStyleView>(view)) return as<QWStyleView>(view);
  auto subviews = view->subviews();
  for (auto& subview : subviews)
    if (is<QWStyleView>(subview)) return as<QWStyleView>(subview);
  return {};
}

namespace {
// Gives a style view what the style says, and what the delegate says where that is left open.
struct Configuration {
  const Ref<QWStyleView>& view;
  Style style;
  const Look& look;
  Delegate delegate;

  void apply() const;
  uint64_t corners() const;
  int64_t borders() const;
  int64_t separators() const;
  void applySeparator() const;
};

void Configuration::apply() const {
  if (look.image) view->setImage(look.image);
  if (look.contentMode) view->setContentMode(*look.contentMode);
  if (look.clipsToBounds) view->setClipsToBounds(*look.clipsToBounds);
  if (look.imageContentMode) view->setImageContentMode(*look.imageContentMode);
  if (look.gradientColors) view->setGradientColors(look.gradientColors);
  if (look.gradientLocations) view->setGradientColorLocations(look.gradientLocations);
  view->setCorners(corners());
  view->setBorderLocation(QWStyleViewBorderLocation(borders()));
  if (look.borderWidth) view->setBorderWidth(*look.borderWidth);
  applySeparator();
  if (look.cornerSize) view->setRoundedCornerSize(*look.cornerSize);
  if (look.borderColor) view->setBorderColor(look.borderColor);
}

uint64_t Configuration::corners() const {
  switch (look.cornerStyle) {
    case QWViewCornerStyleTableViewCell:
      return delegate ? delegate->viewCornerStyleWithStyle(view, style) : QWStyleViewCornerTypeNone;
    case QWViewCornerStyleRounded: return QWStyleViewCornerTypeAll;
    case QWViewCornerStyleRoundedTop: return QWStyleViewCornerTypeTop;
    case QWViewCornerStyleRoundedBottom: return QWStyleViewCornerTypeBottom;
    default: return QWStyleViewCornerTypeNone;
  }
}
int64_t Configuration::borders() const {
  auto border = look.borderStyle.value_or(QWViewBorderStyleTableViewCell);
  bool isOpen = delegate && (border & QWViewBorderStyleTableViewCell);
  return isOpen ? delegate->viewBorderStyleWithStyle(view, style) : borderLocationOf(border);
}
int64_t Configuration::separators() const {
  switch (look.separatorStyle) {
    case QWViewSeparatorStyleTableViewCell:
      return delegate ? delegate->viewSeparatorStyleWithStyle(view, style) : QWStyleViewSeparatorLocationNone;
    case QWViewSeparatorStyleTop: return QWStyleViewSeparatorLocationTop;
    case QWViewSeparatorStyleBottom: return QWStyleViewSeparatorLocationBottom;
    case QWViewSeparatorStyleLeft: return QWStyleViewSeparatorLocationLeft;
    case QWViewSeparatorStyleRight: return QWStyleViewSeparatorLocationRight;
    default: return QWStyleViewSeparatorLocationNone;
  }
}
void Configuration::applySeparator() const {
  auto color = look.separatorColor;
  if (!color && delegate) color = delegate->separatorColorForViewWithStyle(view, style);
  view->setSeparatorColor(color);
  if (look.separatorWidth || color) view->setSeparatorWidth(look.separatorWidth.value_or(1));
  view->setSeparatorLocation(QWStyleViewSeparatorLocation(separators()));
}
}  // namespace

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

// The style that a background was made for.
static constexpr Attached<MutableDictionary> styleOfBackground{"styleOfBackground"};

// Nothing of one style's look may be left in that of the next: it gets a background of its own, if it needs any.
static void removeFormerBackground(const Ref<UIView>& view, Style style) {
  auto background = gradientView(view);
  auto former = background ? styleOfBackground(*background) : MutableDictionary();
  if (former && former != style && background != view) background->removeFromSuperview();
}

// The one that is there, or a new one behind everything else. It takes what only such a view has from the style: the
// rest belongs to the view itself, whose transform would be made twice.
static Ref<QWStyleView> backgroundFor(const Ref<UIView>& view, Style style, const AppliedStack& applied,
                                      Delegate delegate) {
  auto background = gradientView(view);
  bool isNew = !background;
  if (isNew) {
    background = make<QWStyleView>();
    styleOfBackground.set(*background, style);
    background->layer()->setShowsBehindContents(true);
    view->setBackgroundColor(UIColor::clearColor());
  }
  appliedStyle.set(*background, style);
  if (isNew) view->insertSubviewAtIndex(background, 0);

  static const auto& own = *new auto([] {
    std::set<std::string_view> names;
    for (auto property : QWStyleView::theClass().ownProperties()) names.insert(property->name);
    return names;
  }());
  auto& c = view->isa();
  applyEntriesToObject(style, background, applied, delegate, &c,
                       [&](Key key) { return own.contains(key) && (background == view || !c.property(key)); });
  return background;
}

// ---- applying

static bool isOpaque(const Ref<UIColor>& color) { return color && CGColorGetAlpha(color->CGColor()) >= 1; }
static bool isOpaque(const Array& colors) {
  return std::all_of(colors->begin(), colors->end(), [](const Object& color) { return isOpaque(as<UIColor>(color)); });
}

static void applyLook(const Ref<UIView>& view, Style style, const AppliedStack& applied, Delegate delegate) {
  auto look = PreparedStyle::of(style).appearance();
  removeFormerBackground(view, style);
  bool isDrawn = is<QWStyleView>(view) || needsBackground(*look, view);
  auto background = isDrawn ? backgroundFor(view, style, applied, delegate) : nullptr;
  if (background) Configuration{background, style, *look, delegate}.apply();

  auto target = background ? Ref<UIView>(background) : view;
  if (look->alpha) target->setAlpha(*look->alpha);
  auto color = look->backgroundColor;
  if (!color) color = background && background->corners() ? UIColor::clearColor() : target->backgroundColor();
  target->setBackgroundColor(color);
  target->setOpaque(isOpaque(color) && (!look->gradientColors || isOpaque(look->gradientColors)));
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
  updateReservedKeyWords.callSuper<UIView>(c, words);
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
