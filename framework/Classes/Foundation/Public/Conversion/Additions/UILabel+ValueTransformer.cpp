#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/UIKit/Views/UILabel.h"

// Called when a label has been created from its description in a file. The text there is a key, which is replaced by
// its translation.
static void localizeText(UILabel& label) {
  if (auto text = label.text()) label.setText(QWLocalizedStringWithString(text));
}

[[maybe_unused]] static const bool extended =
    UILabel::theClass().extend({postProcessAfterConversion.implementedBy<localizeText>()});
