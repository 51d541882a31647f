#include "framework/Classes/UI/Private/TemporaryValue.h"
#include "framework/Classes/UI/Public/Views/UILabel+Highlight.h"
#include "platform/Runtime/Exchange.h"

static constexpr SavedValue<UIColor> savedShadow{"internalCopyOfShadowColor"};
static constexpr SavedValue<UIColor> savedBackground{"internalCopyOfBackgroundColor"};

[[maybe_unused]] static const bool hooked =
    exchange<UILabel, &UILabel::setHighlighted>([](UILabel& label, auto& original, bool highlighted) {
      auto shadow = highlighted ? highlightedShadowColor(label) : nullptr;
      auto background = highlighted ? highlightedBackgroundColor(label) : nullptr;
      setTemporaryValue(label, shadow, savedShadow, &UILabel::shadowColor, &UILabel::setShadowColor);
      setTemporaryValue<UIColor, UIView>(label, background, savedBackground, &UIView::backgroundColor,
                                         &UIView::setBackgroundColor);
      original(highlighted);
    });
[[maybe_unused]] static const bool extended =
    UILabel::theClass().extend({property<highlightedShadowColor>(), property<highlightedBackgroundColor>()});
