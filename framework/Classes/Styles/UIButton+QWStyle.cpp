/*
 * Makes the fonts of buttons, labels and text fields, and the images, colors and titles of a
 * button's states, available as named properties for style sheets. Static initialization adds them
 * to the classes. The templates reach a button's font through its title label and resize the
 * button after a change, while the other controls use their own accessors.
 */
#include <algorithm>

#include "framework/Classes/Styles/UIButton+QWStyle.h"
#include "platform/Runtime/Computed.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Text/UITextField.h"

void resizeToContent(UIButton& button) {
  // Has to be read before `sizeToFit()` overwrites it. The width can only grow, and a height that
  // was already set is kept: 80 by 30 with a fitting size of 95 by 34 becomes 95 by 30. A height
  // of 0 becomes 34.
  auto previous = button.bounds().size;
  button.sizeToFit();
  auto fitting = button.frame();
  CGSize size{std::max(previous.width, fitting.size.width),
              previous.height > 0 ? previous.height : fitting.size.height};
  button.setFrame({fitting.origin, size});
}

Ref<UIFont> fontOfButton(const UIButton& button) { return button.titleLabel()->font(); }
void setFontOfButton(UIButton& button, const Ref<UIFont>& font) {
  button.change("font", [&] { button.titleLabel()->setFont(font); });
  resizeToContent(button);
}

// ---- properties for style sheets

template <class T>
static Ref<UIFont> fontOf(const T& control) {
  if constexpr (std::is_same_v<T, UIButton>)
    return fontOfButton(control);
  else
    return control.font();
}
template <class T>
static void setFontOf(T& control, const Ref<UIFont>& font) {
  if constexpr (std::is_same_v<T, UIButton>)
    setFontOfButton(control, font);
  else
    control.setFont(font);
}

// Adds "fontName" and "fontSize" as separate properties, so a style can change one of them and keep the other.
template <class T>
static String fontName(const T& control) {
  auto font = fontOf(control);
  return font ? font->fontName() : String();
}
template <class T>
static CGFloat fontSize(const T& control) {
  auto font = fontOf(control);
  return font ? font->pointSize() : 0;
}
template <class T>
static void setFontName(T& control, const String& localizedName) {
  auto name = localizedName ? String(localizedName->utf8()) : String();  // converts a localized string only once
  // An unchanged name is skipped, which also spares a button the resizing. The current point size
  // is carried over.
  if (!equal(name, fontName(control))) setFontOf(control, UIFont::fontWithNameSize(name, fontSize(control)));
}
template <class T>
static void setFontSize(T& control, const CGFloat& size) {
  // Without a font there is nothing to derive the new size from, so the call has no effect.
  if (auto font = fontOf(control); font && font->pointSize() != size) setFontOf(control, font->fontWithSize(size));
}
template <class T>
static bool addFontProperties() {
  return T::theClass().extend(
      {computed<fontName<T>, setFontName<T>>("fontName"), computed<fontSize<T>, setFontSize<T>>("fontSize")});
}

template <const auto&... properties>
static bool addStateProperties() {
  return UIButton::theClass().extend({property<properties>()...});
}
// Pastes the state's name in front of each suffix, so `default` yields `defaultImage`,
// `defaultTitle` and so on.
#define STATE_PROPERTIES(state) \
  addStateProperties<state##BackgroundImage, state##Image, state##TextColor, state##TextShadowColor, state##Title>()

[[maybe_unused]] static const bool extended =
    STATE_PROPERTIES(default) && STATE_PROPERTIES(highlighted) && STATE_PROPERTIES(selected) &&
    STATE_PROPERTIES(disabled) && UIButton::theClass().extend({computed<fontOfButton, setFontOfButton>("font")}) &&
    addFontProperties<UIButton>() && addFontProperties<UILabel>() && addFontProperties<UITextField>();
