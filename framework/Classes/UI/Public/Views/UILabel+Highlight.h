// The shadow colour and the background colour of a label while it is highlighted.
#pragma once
#include "platform/UIKit/Views/UILabel.h"

inline constexpr Attached<Ref<UIColor>> highlightedShadowColor{"highlightedShadowColor"};
inline constexpr Attached<Ref<UIColor>> highlightedBackgroundColor{"highlightedBackgroundColor"};
