// Functions that read a row's text style. This is a dictionary with the keys at the end of QWTableViewCellController.h.
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/Graphics/UIFont.h"

inline Ref<UIFont> fontIn(const Dictionary& style) { return as<UIFont>(style->objectForKey(QWDynamicLayoutFont)); }
inline int64_t numberIn(const Dictionary& style, Key key) { return unboxed<int64_t>(style->objectForKey(key)); }
inline CGFloat lineHeight(const Dictionary& style) {
  auto font = style ? fontIn(style) : nullptr;
  return font ? font->lineHeight() : 0;
}
inline bool isPresent(const String& text) { return text && !is<NSNull>(text) && text->length(); }

// The text styles with which a row is drawn and measured, unless a style sheet defines others.
struct StandardTextStyles {
  Dictionary text, detail;
};
// Returns null for the cell styles whose labels keep the platform's text styles.
const StandardTextStyles* standardTextStyles(QWTableViewCellStyle style);
