// A font for the title and a background colour for each state of a button. A pressed one has its highlighted look
// whatever else it is, and a state without a look has the default one. Style sheets name them by their state:
//
//   "UIButton" : { "defaultBackgroundColor" : "Colors.raised", "selectedBackgroundColor" : "Colors.gold",
//                  "selectedFont" : "Helvetica-Bold 17" }
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

// States that are combined have no looks of their own: nothing is set, and the default is read.
Ref<UIFont> fontForState(const UIButton& button, uint64_t state);
void setFontForState(UIButton& button, const Ref<UIFont>& font, uint64_t state);
Ref<UIColor> backgroundColorForState(const UIButton& button, uint64_t state);
void setBackgroundColorForState(UIButton& button, const Ref<UIColor>& color, uint64_t state);
