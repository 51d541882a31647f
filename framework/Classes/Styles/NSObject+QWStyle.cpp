#include "framework/Classes/Styles/NSObject+QWStyle.h"

[[maybe_unused]] static const bool extended = NSObject::theClass().extend({property<appliedStyle>()});
