// Sets the title font and the background colour of a button for each of its states. The highlighted state takes
// precedence over the others. A state without its own value uses the default one. In style sheets, the state is part of
// the property's name:
//
//   "UIButton" : { "defaultBackgroundColor" : "Colors.raised", "selectedBackgroundColor" : "Colors.gold",
//                  "selectedFont" : "Helvetica-Bold 17" }
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

// Combined states aren't supported: setting a value for them does nothing, and reading returns the default value.
Ref<UIFont> fontForState(const UIButton& button, uint64_t state);
void setFontForState(UIButton& button, const Ref<UIFont>& font, uint64_t state);
Ref<UIColor> backgroundColorForState(const UIButton& button, uint64_t state);
void setBackgroundColorForState(UIButton& button, const Ref<UIColor>& color, uint64_t state);
