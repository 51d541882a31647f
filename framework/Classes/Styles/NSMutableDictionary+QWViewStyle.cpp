/*
 * Gives the appearance entries of a style typed getters, which rely on the parsing functions to
 * convert each value once and keep it in the style. Enumerated entries pass through enumForKey,
 * which pairs an enum type with its table of labels. instanceOfViews works on the raw entry
 * instead and leaves the style as it is. The description at the end prints a style as indented
 * text, calling itself for nested styles.
 */
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWViewStyle.h"

using Style = const MutableDictionary&;

Ref<UIColor> backgroundColor(Style style) { return colorForKey(style, QWStyleBackgroundColor); }
Array backgroundGradientColors(Style style) { return colorArrayForKey(style, QWStyleBackgroundGradientColors); }
Array backgroundGradientLocations(Style style) { return cgFloatArrayForKey(style, QWStyleBackgroundGradientLocations); }
Ref<UIImage> backgroundImage(Style style) { return imageForKey(style, QWStyleBackgroundImage); }
bool clipsToBounds(Style style) { return boolForKey(style, QWStyleClipsToBounds); }
CGFloat alpha(Style style) { return cgFloatForKey(style, QWStyleAlpha); }
CGFloat cornerSize(Style style) { return cgFloatForKey(style, QWStyleCornerSize); }
Ref<UIColor> borderColor(Style style) { return colorForKey(style, QWStyleBorderColor); }
CGFloat borderWidth(Style style) { return cgFloatForKey(style, QWStyleBorderWidth); }
Ref<UIColor> separatorColor(Style style) { return colorForKey(style, QWStyleSeparatorColor); }
CGFloat separatorWidth(Style style) { return cgFloatForKey(style, QWStyleSeparatorWidth); }

// ---- enumerations

static constexpr auto cornerStyles =
    LABELS(QWViewCornerStyle, QWViewCornerStyleTableViewCell, QWViewCornerStyleRounded, QWViewCornerStyleRoundedTop,
           QWViewCornerStyleRoundedBottom, QWViewCornerStylePlain);
// Labels can be combined: "QWViewBorderStyleTop|QWViewBorderStyleLeft" gives 16 | 4 = 20.
static constexpr auto borderStyles =
    BIT_LABELS(QWViewBorderStyle, QWViewBorderStyleTableViewCell, QWViewBorderStyleAll, QWViewBorderStyleNone,
               QWViewBorderStyleTop, QWViewBorderStyleBottom, QWViewBorderStyleLeft, QWViewBorderStyleRight);
static constexpr auto separatorStyles =
    LABELS(QWViewSeparatorStyle, QWViewSeparatorStyleTableViewCell, QWViewSeparatorStyleTop, QWViewSeparatorStyleBottom,
           QWViewSeparatorStyleLeft, QWViewSeparatorStyleRight);

// Each pair of type and labels has one descriptor, built on first use and never freed. The two
// content modes use the same pair and therefore share theirs.
template <class T, auto& labels>
static T enumForKey(Style style, Key key) {
  static auto& descriptor = *new auto([] {
    QWPropertyExtendedAttributes attributes;
    labels(attributes);
    return attributes.enumDescriptor();
  }());
  // A missing or unreadable entry gives zero, so the enumerator with the value 0 acts as the
  // default: QWViewBorderStyleNone for borders, but the table view cell style for corners and
  // separators.
  return T(enumValueForKeyWithEnumDescriptor(style, key, descriptor));
}
UIViewContentMode contentMode(Style style) {
  return enumForKey<UIViewContentMode, contentModes>(style, QWStyleContentMode);
}
UIViewContentMode backgroundImageContentMode(Style style) {
  return enumForKey<UIViewContentMode, contentModes>(style, QWStyleBackgroundImageContentMode);
}
QWViewCornerStyle cornerStyle(Style style) {
  return enumForKey<QWViewCornerStyle, cornerStyles>(style, QWStyleCornerStyle);
}
QWViewBorderStyle borderStyle(Style style) {
  return enumForKey<QWViewBorderStyle, borderStyles>(style, QWStyleBorderStyle);
}
QWViewSeparatorStyle separatorStyle(Style style) {
  return enumForKey<QWViewSeparatorStyle, separatorStyles>(style, QWStyleSeparatorStyle);
}

// ---- views

Array instanceOfViews(Style style) {
  auto descriptions = as<NSArray>(style->objectForKey(QWStyleViewDescription));
  if (!descriptions) return {};
  auto views = make<NSMutableArray>();
  // The loop runs over a copy, so changes to the style's list while views are created can't
  // disturb it.
  for (auto& description : descriptions->copied()) {
    auto dictionary = as<NSDictionary>(description);
    // A dictionary yields a new view on each call, but a view in the list is returned itself. A
    // dictionary that yields no view is skipped without a message.
    auto view = dictionary ? as<UIView>(objectFromDictionary(UIView::theClass(), dictionary)) : as<UIView>(description);
    if (view)
      views->addObject(view);
    else if (!dictionary)
      assertionFailure("Non supported format");
  }
  return views;
}

// ---- description

String lightStyleDescriptionWithIndentation(Style style, int64_t indentation) {
  auto lines = make<NSMutableArray>();
  // Four spaces for each level: 4 at level 1 and 8 for a style nested in it. The level must not be
  // negative, because the cast would turn it into a huge length.
  std::string indent(size_t(indentation) * 4, ' ');
  for (auto& [key, value, hash] : *style) {
    // Reserved key words are left out, so the text doesn't show the whole dictionary.
    if (isReservedKeyWord(textOf(key))) continue;
    if (auto nested = as<NSMutableDictionary>(value))
      lines->addObject(format("%@%@ : {\n%@ \n%@}", String(indent), key,
                              lightStyleDescriptionWithIndentation(nested, indentation + 1), String(indent)));
    else
      lines->addObject(format("%@%@ : %@", String(indent), key, value));
  }
  // Lines follow the order of the dictionary and aren't sorted.
  return lines->componentsJoinedByString("\n");
}
