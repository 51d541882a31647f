#include "framework/Classes/UI/Private/PassingLook.h"
#include "framework/Classes/UI/Public/Views/UIButton+FlatDesign.h"
#include "platform/Runtime/Computed.h"
#include "platform/Runtime/Exchange.h"

namespace {
template <class T>
struct Looks {
  Attached<Ref<T>> normal, highlighted, disabled, selected;

  const Attached<Ref<T>>* of(uint64_t state) const {
    switch (state) {
      case UIControlStateNormal: return &normal;
      case UIControlStateHighlighted: return &highlighted;
      case UIControlStateDisabled: return &disabled;
      case UIControlStateSelected: return &selected;
      default: return nullptr;
    }
  }
  Ref<T> forState(const UIButton& button, uint64_t state) const {
    auto look = of(state);
    return look ? (*look)(button) : normal(button);
  }
  Ref<T> now(const UIButton& button) const {
    auto state = button.highlighted() ? UIControlStateHighlighted
                 : !button.enabled()  ? UIControlStateDisabled
                 : button.selected()  ? UIControlStateSelected
                                      : UIControlStateNormal;
    auto look = forState(button, state);
    return look ? look : normal(button);
  }
};
using Font = Attached<Ref<UIFont>>;
using Color = Attached<Ref<UIColor>>;
constexpr Looks<UIFont> fonts{Font("defaultFont"), Font("highlightedFont"), Font("disabledFont"), Font("selectedFont")};
constexpr Looks<UIColor> colors{Color("defaultBackgroundColor"), Color("highlightedBackgroundColor"),
                                Color("disabledBackgroundColor"), Color("selectedBackgroundColor")};
}  // namespace

static constexpr SavedValue<UIFont> formerFont{"formerFont"};
static constexpr SavedValue<UIColor> formerBackground{"formerBackgroundColor"};

static void updateFont(UIButton& button) {
  setTemporaryValue(*button.titleLabel(), fonts.now(button), formerFont, &UILabel::font, &UILabel::setFont);
}
static void updateBackgroundColor(UIButton& button) {
  setTemporaryValue<UIColor, UIView>(button, colors.now(button), formerBackground, &UIView::backgroundColor,
                                     &UIView::setBackgroundColor);
}

Ref<UIFont> fontForState(const UIButton& button, uint64_t state) { return fonts.forState(button, state); }
void setFontForState(UIButton& button, const Ref<UIFont>& font, uint64_t state) {
  if (auto look = fonts.of(state)) look->set(button, font);
  updateFont(button);
}
Ref<UIColor> backgroundColorForState(const UIButton& button, uint64_t state) { return colors.forState(button, state); }
void setBackgroundColorForState(UIButton& button, const Ref<UIColor>& color, uint64_t state) {
  if (auto look = colors.of(state)) look->set(button, color);
  updateBackgroundColor(button);
}

// ---- with each change of the state

template <auto setState>
static bool hook() {
  return exchange<UIButton, setState>([](UIButton& button, auto& former, bool is) {
    former(is);
    updateBackgroundColor(button);
    updateFont(button);
  });
}
[[maybe_unused]] static const bool hooked =
    hook<&UIControl::setSelected>() && hook<&UIControl::setHighlighted>() && hook<&UIControl::setEnabled>();

// ---- found by name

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
  return UIButton::theClass().extend({computed<font<state>, setFont<state>>(fonts.of(state)->name()),
                                      computed<color<state>, setColor<state>>(colors.of(state)->name())});
}
[[maybe_unused]] static const bool extended = extend<UIControlStateNormal>() && extend<UIControlStateHighlighted>() &&
                                              extend<UIControlStateDisabled>() && extend<UIControlStateSelected>();
