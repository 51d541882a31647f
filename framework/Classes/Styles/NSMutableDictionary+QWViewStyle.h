// Reads the entries of a style that describe the appearance of a view.
//
//   "UITableViewCell" : { "backgroundColor" : "0x1C1E24", "cornerStyle" : "QWViewCornerStyleRounded" }
//
// Most keys have a function of the same name that returns their value.
#pragma once
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Views/UIView.h"

// These strings are the keys as style sheets spell them, so changing one disconnects existing
// entries from their getter.
inline constexpr char QWStyleBackgroundColor[] = "backgroundColor";
inline constexpr char QWStyleBackgroundGradientColors[] = "backgroundGradientColors";
inline constexpr char QWStyleBackgroundGradientLocations[] = "backgroundGradientLocations";
inline constexpr char QWStyleBackgroundImage[] = "backgroundImage";
inline constexpr char QWStyleBackgroundImageContentMode[] = "backgroundImageContentMode";
inline constexpr char QWStyleContentMode[] = "contentMode";
inline constexpr char QWStyleClipsToBounds[] = "clipsToBounds";
inline constexpr char QWStyleAlpha[] = "alpha";
inline constexpr char QWStyleCornerStyle[] = "cornerStyle";
inline constexpr char QWStyleCornerSize[] = "cornerSize";
inline constexpr char QWStyleBorderColor[] = "borderColor";
inline constexpr char QWStyleBorderWidth[] = "borderWidth";
inline constexpr char QWStyleBorderStyle[] = "borderStyle";
inline constexpr char QWStyleBorderShadowColor[] = "borderShadowColor";
inline constexpr char QWStyleSeparatorColor[] = "separatorColor";
inline constexpr char QWStyleSeparatorWidth[] = "separatorWidth";
inline constexpr char QWStyleSeparatorStyle[] = "separatorStyle";
// Holds a list whose elements are dictionaries that describe views, or finished views.
inline constexpr char QWStyleViewDescription[] = "@views";

// With `QWViewCornerStyleTableViewCell`, the corners depend on the row's position in its section.
enum QWViewCornerStyle : int64_t {
  // Has the value 0, which is also what cornerStyle returns if the entry is missing. A getter's
  // result alone can't tell the two cases apart.
  QWViewCornerStyleTableViewCell,
  QWViewCornerStyleRounded,
  QWViewCornerStyleRoundedTop,
  QWViewCornerStyleRoundedBottom,
  QWViewCornerStylePlain
};
// Each side is one bit, so sides are combined with | and tested with &. QWViewBorderStyleAll is
// their sum: 4 + 8 + 16 + 32 = 60. QWViewBorderStyleTableViewCell is a separate bit outside that
// sum, so a comparison with All doesn't cover it.
enum QWViewBorderStyle : int64_t {
  QWViewBorderStyleTableViewCell = 2,
  QWViewBorderStyleAll = 60,
  QWViewBorderStyleNone = 0,
  QWViewBorderStyleTop = 16,
  QWViewBorderStyleBottom = 32,
  QWViewBorderStyleLeft = 4,
  QWViewBorderStyleRight = 8
};
enum QWViewSeparatorStyle : int64_t {
  // Also the result for a missing entry, like the first corner style.
  QWViewSeparatorStyleTableViewCell,
  QWViewSeparatorStyleTop,
  QWViewSeparatorStyleBottom,
  QWViewSeparatorStyleLeft,
  QWViewSeparatorStyleRight
};

// Reading can change the style although it is passed as const: the first call replaces the entry
// with the converted value. Colors, images and lists are null if the entry is missing.
Ref<UIColor> backgroundColor(const MutableDictionary& style);
Array backgroundGradientColors(const MutableDictionary& style);
Array backgroundGradientLocations(const MutableDictionary& style);
Ref<UIImage> backgroundImage(const MutableDictionary& style);
UIViewContentMode backgroundImageContentMode(const MutableDictionary& style);
// A missing entry reads as 0, which is UIViewContentModeScaleToFill.
UIViewContentMode contentMode(const MutableDictionary& style);
bool clipsToBounds(const MutableDictionary& style);
// A missing entry gives 0, the same as a fully transparent view. Callers must check that the key
// exists before they use the result.
CGFloat alpha(const MutableDictionary& style);
QWViewCornerStyle cornerStyle(const MutableDictionary& style);
CGFloat cornerSize(const MutableDictionary& style);
Ref<UIColor> borderColor(const MutableDictionary& style);
CGFloat borderWidth(const MutableDictionary& style);
QWViewBorderStyle borderStyle(const MutableDictionary& style);
Ref<UIColor> separatorColor(const MutableDictionary& style);
CGFloat separatorWidth(const MutableDictionary& style);
QWViewSeparatorStyle separatorStyle(const MutableDictionary& style);

// Creates the views that the entry "@views" describes. Returns null if the style has no such entry.
Array instanceOfViews(const MutableDictionary& style);

// The indentation is a nesting level, not a number of spaces. The result has no braces around the
// outermost style.
String lightStyleDescriptionWithIndentation(const MutableDictionary& style, int64_t indentation);
