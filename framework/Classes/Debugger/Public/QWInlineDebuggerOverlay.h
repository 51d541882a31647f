// What the inspector lays over a screen carries this tag: lists of views leave it out.
#pragma once
#include "platform/UIKit/Views/UIView.h"

inline constexpr int64_t QWInlineDebuggerOverlayTag = -5647839;
inline bool isInlineDebuggerOverlay(const UIView& view) { return view.tag() == QWInlineDebuggerOverlayTag; }
