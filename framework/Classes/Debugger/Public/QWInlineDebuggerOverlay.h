// The tag of all views that the inspector adds to a screen. Lists of the screen's views leave them out.
#pragma once
#include "platform/UIKit/Views/UIView.h"

inline constexpr int64_t QWInlineDebuggerOverlayTag = -5647839;
inline bool isInlineDebuggerOverlay(const UIView& view) { return view.tag() == QWInlineDebuggerOverlayTag; }
