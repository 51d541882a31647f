#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/UIKit/Views/UILabel.h"

// The texts in style and layout files are keys, which are replaced by their translation here.
static void localizeText(UILabel& label) {
  if (auto text = label.text()) label.setText(QWLocalizedStringWithString(text));
}

[[maybe_unused]] static const bool extended =
    UILabel::theClass().extend({postProcessAfterConversion.implementedBy<localizeText>()});
