#include "framework/Classes/UI/Private/TemporaryValue.h"
#include "framework/Classes/UI/Public/Views/UIButton+FlatDesign.h"
#include "platform/Runtime/Computed.h"
#include "platform/Runtime/Exchange.h"

namespace {
template <class T>
struct ValuesForStates {
  Attached<Ref<T>> normal, highlighted, disabled, selected;

  const Attached<Ref<T>>* propertyFor(uint64_t state) const {
    switch (state) {
      case UIControlStateNormal: return &normal;
      case UIControlStateHighlighted: return &highlighted;
      case UIControlStateDisabled: return &disabled;
      case UIControlStateSelected: return &selected;
      default: return nullptr;
    }
  }
  Ref<T> forState(const UIButton& button, uint64_t state) const {
    auto value = propertyFor(state);
    return value ? (*value)(button) : normal(button);
  }
  Ref<T> currentValue(const UIButton& button) const {
    auto state = button.highlighted() ? UIControlStateHighlighted
                 : !button.enabled()  ? UIControlStateDisabled
                 : button.selected()  ? UIControlStateSelected
                                      : UIControlStateNormal;
    auto value = forState(button, state);
    return value ? value : normal(button);
  }
};
using Font = Attached<Ref<UIFont>>;
using Color = Attached<Ref<UIColor>>;
constexpr ValuesForStates<UIFont> fonts{Font("defaultFont"), Font("highlightedFont"), Font("disabledFont"),
                                        Font("selectedFont")};
constexpr ValuesForStates<UIColor> colors{Color("defaultBackgroundColor"), Color("highlightedBackgroundColor"),
                                          Color("disabledBackgroundColor"), Color("selectedBackgroundColor")};
}  // namespace

static constexpr SavedValue<UIFont> savedFont{"formerFont"};
static constexpr SavedValue<UIColor> savedBackground{"formerBackgroundColor"};

static void updateFont(UIButton& button) {
  setTemporaryValue(*button.titleLabel(), fonts.currentValue(button), savedFont, &UILabel::font, &UILabel::setFont);
}
static void updateBackgroundColor(UIButton& button) {
  setTemporaryValue<UIColor, UIView>(button, colors.currentValue(button), savedBackground, &UIView::backgroundColor,
                                     &UIView::setBackgroundColor);
}

Ref<UIFont> fontForState(const UIButton& button, uint64_t state) { return fonts.forState(button, state); }
void setFontForState(UIButton& button, const Ref<UIFont>& font, uint64_t state) {
  if (auto value = fonts.propertyFor(state)) value->set(button, font);
  updateFont(button);
}
Ref<UIColor> backgroundColorForState(const UIButton& button, uint64_t state) { return colors.forState(button, state); }
void setBackgroundColorForState(UIButton& button, const Ref<UIColor>& color, uint64_t state) {
  if (auto value = colors.propertyFor(state)) value->set(button, color);
  updateBackgroundColor(button);
}

// ---- updates after a change of the state

template <auto setState>
static bool updateAfter() {
  return exchange<UIButton, setState>([](UIButton& button, auto& original, bool newValue) {
    original(newValue);
    updateBackgroundColor(button);
    updateFont(button);
  });
}
[[maybe_unused]] static const bool hooked = updateAfter<&UIControl::setSelected>() &&
                                            updateAfter<&UIControl::setHighlighted>() &&
                                            updateAfter<&UIControl::setEnabled>();

// ---- properties that style sheets can set by name

template <uint64_t state>
static Ref<UIFont> font(const UIButton& button) {
  return fontForState(button, state);
}
template <uint64_t state>
static void setFont(UIButton& button, const Ref<UIFont>& font) {
  setFontForState(button, font, state);
}
template <uint64_t state>
static Ref<UIColor> color(const UIButton& button) {
  return backgroundColorForState(button, state);
}
template <uint64_t state>
static void setColor(UIButton& button, const Ref<UIColor>& color) {
  setBackgroundColorForState(button, color, state);
}
template <uint64_t state>
static bool extend() {
  return UIButton::theClass().extend({computed<font<state>, setFont<state>>(fonts.propertyFor(state)->name()),
                                      computed<color<state>, setColor<state>>(colors.propertyFor(state)->name())});
}
[[maybe_unused]] static const bool extended = extend<UIControlStateNormal>() && extend<UIControlStateHighlighted>() &&
                                              extend<UIControlStateDisabled>() && extend<UIControlStateSelected>();
