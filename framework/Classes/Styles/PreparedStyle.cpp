/*
 * Converts the entries of a style once and keeps the results attached to that style, so that
 * applying it again needs no new conversion. A lookup goes through `of`, which compares the style
 * with a snapshot of its keys and values and builds a new cache if they differ. The cache then
 * gives out the converted appearance, and for each class and filter the list of entries to set.
 * Both are shared pointers, so a caller's copy outlives a replaced cache.
 */
#include "framework/Classes/Styles/PreparedStyle.h"

#include <cmath>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"

static constexpr char attachmentKey = 0;

// The style owns the cache through the attachment, which is why the raw pointer can still be
// returned after `attach` has taken ownership.
PreparedStyle& PreparedStyle::of(const MutableDictionary& style) {
  auto cached = static_cast<PreparedStyle*>(attachment(*style, &attachmentKey).get());
  if (cached && cached->isUpToDate(*style)) return *cached;
  auto prepared = new PreparedStyle(style);
  attach(*style, &attachmentKey, std::unique_ptr<Attachment>(prepared));
  return *prepared;
}
// `appearance_` is initialized before the snapshot is taken, because it converts entries and stores the results in the
// style.
PreparedStyle::PreparedStyle(const MutableDictionary& style) : appearance_(std::make_shared<Appearance>(style)) {
  for (auto& [key, value, hash] : *style) snapshot_.emplace_back(key, value);
}
// Walks the snapshot and the style in parallel. A changed value, an added or removed key and a
// different order of keys all make the cache outdated. The last line catches a style that has
// become shorter.
bool PreparedStyle::isUpToDate(const NSDictionary& style) const {
  auto previous = snapshot_.begin();
  for (auto& [key, value, hash] : style)
    if (previous == snapshot_.end() || previous->first != key || (previous++)->second != value) return false;
  return previous == snapshot_.end();
}

// The returned vector is the cached one, not a copy, so a `property` and `value` that a caller
// stores in an entry are there for the next object of the class.
PreparedStyle::PropertyEntries PreparedStyle::propertyEntries(Class& c, const void* filterId,
                                                              FunctionRef<bool(Key)> shouldApply) {
  for (auto& cached : propertyEntries_)
    if (cached.targetClass == &c && cached.filterId == filterId) return cached.entries;
  auto entries = std::make_shared<std::vector<PropertyEntry>>();
  for (auto& [key, value] : snapshot_) {
    auto name = textOf(key);
    // A key with a dot, such as "layer.opacity", is a path and can't be looked up as one property
    // of the class, so it is kept without a check. A key without a dot is dropped if the class has
    // no such property.
    bool mayBeProperty = name.find('.') != name.npos || propertyDescriptorForClassKey(c, name);
    if (shouldApply(name) && mayBeProperty) entries->push_back({key, nullptr, nullptr});
  }
  propertyEntries_.push_back({&c, filterId, entries});
  return entries;
}

// ---- appearance

static bool hasValue(const MutableDictionary& style, Key key) {
  auto value = style->objectForKey(key);
  return value && !is<NSNull>(value);
}
template <class T>
static std::optional<T> optionalValue(const MutableDictionary& style, Key key, T (*read)(const MutableDictionary&)) {
  if (!hasValue(style, key)) return {};
  // `read` must run before the type is checked, because it can replace the entry with its
  // converted number. An entry that is still not a number afterwards, or is infinite or NaN,
  // counts as missing.
  auto result = read(style);
  bool isNumber = is<NSNumber>(style->objectForKey(key));
  return isNumber && std::isfinite(double(result)) ? std::optional<T>(result) : std::nullopt;
}
// Table views use the same key for their own separator style, such as "UITableViewCellSeparatorStyleNone". Such values
// are ignored here.
static QWViewSeparatorStyle separatorStyleIn(const MutableDictionary& style) {
  bool isTableStyle = textOf(style->objectForKey(QWStyleSeparatorStyle)).starts_with("UITableView");
  return isTableStyle ? QWViewSeparatorStyle() : separatorStyle(style);
}
PreparedStyle::Appearance::Appearance(const MutableDictionary& style)
    : backgroundColor(::backgroundColor(style)),
      borderColor(::borderColor(style)),
      separatorColor(::separatorColor(style)),
      gradientColors(backgroundGradientColors(style)),
      gradientLocations(backgroundGradientLocations(style)),
      image(backgroundImage(style)),
      contentMode(optionalValue(style, QWStyleContentMode, ::contentMode)),
      imageContentMode(optionalValue(style, QWStyleBackgroundImageContentMode, backgroundImageContentMode)),
      clipsToBounds(optionalValue(style, QWStyleClipsToBounds, ::clipsToBounds)),
      alpha(optionalValue(style, QWStyleAlpha, ::alpha)),
      cornerSize(optionalValue(style, QWStyleCornerSize, ::cornerSize)),
      borderWidth(optionalValue(style, QWStyleBorderWidth, ::borderWidth)),
      separatorWidth(optionalValue(style, QWStyleSeparatorWidth, ::separatorWidth)),
      borderStyle(optionalValue(style, QWStyleBorderStyle, ::borderStyle)),
      cornerStyle(::cornerStyle(style)),
      separatorStyle(separatorStyleIn(style)) {
  // `cornerSize` is tested for presence, so even a size of 0 needs a style view. A style with only
  // a background color doesn't.
  needsStyleView = gradientColors || image || borderColor || cornerSize || hasValue(style, QWStyleCornerStyle) ||
                   hasValue(style, QWStyleBorderShadowColor);
}
