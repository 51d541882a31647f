#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/UIKit/Views/UILabel.h"

// Texts in style and layout files are keys of translations.
static void localizeText(UILabel& label) {
  if (auto text = label.text()) label.setText(QWLocalizedStringWithString(text));
}

[[maybe_unused]] static const bool extended =
    UILabel::theClass().extend({postProcessAfterConversion.by<localizeText>()});
