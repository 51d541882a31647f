// Colours that a label has while it is highlighted, besides that of its text.
#pragma once
#include "platform/UIKit/Views/UILabel.h"

inline constexpr Attached<Ref<UIColor>> highlightedShadowColor{"highlightedShadowColor"};
inline constexpr Attached<Ref<UIColor>> highlightedBackgroundColor{"highlightedBackgroundColor"};
