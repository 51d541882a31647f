#include "framework/Classes/Styles/PreparedStyle.h"

#include <cmath>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"

static constexpr char memory = 0;

PreparedStyle& PreparedStyle::of(const MutableDictionary& style) {
  auto known = static_cast<PreparedStyle*>(attachment(*style, &memory).get());
  if (known && known->isUpToDate(*style)) return *known;
  auto fresh = new PreparedStyle(style);
  attach(*style, &memory, std::unique_ptr<Attachment>(fresh));
  return *fresh;
}
// Reading the look converts entries: they are remembered as they are afterwards.
PreparedStyle::PreparedStyle(const MutableDictionary& style) : appearance_(std::make_shared<Appearance>(style)) {
  for (auto& [key, value, hash] : *style) snapshot_.emplace_back(key, value);
}
bool PreparedStyle::isUpToDate(const NSDictionary& style) const {
  auto known = snapshot_.begin();
  for (auto& [key, value, hash] : style)
    if (known == snapshot_.end() || known->first != key || (known++)->second != value) return false;
  return known == snapshot_.end();
}

PreparedStyle::PropertyEntries PreparedStyle::propertyEntries(Class& c, const void* purpose,
                                                              Passing<bool(Key)> isWanted) {
  for (auto& known : propertyEntries_)
    if (known.targetClass == &c && known.purpose == purpose) return known.entries;
  auto steps = std::make_shared<std::vector<PropertyEntry>>();
  for (auto& [key, value] : snapshot_) {
    auto name = textOf(key);
    bool mayBeProperty = name.find('.') != name.npos || propertyDescriptorForClassKey(c, name);
    if (isWanted(name) && mayBeProperty) steps->push_back({key, nullptr, nullptr});
  }
  propertyEntries_.push_back({&c, purpose, steps});
  return steps;
}

// ---- the look

static bool has(const MutableDictionary& style, Key key) {
  auto value = style->objectForKey(key);
  return value && !is<NSNull>(value);
}
template <class T>
static std::optional<T> ifThere(const MutableDictionary& style, Key key, T (*read)(const MutableDictionary&)) {
  if (!has(style, key)) return {};
  auto result = read(style);
  bool isRead = is<NSNumber>(style->objectForKey(key));
  return isRead && std::isfinite(double(result)) ? std::optional<T>(result) : std::nullopt;
}
// Under the same key a table finds a style of its own, with other labels.
static QWViewSeparatorStyle separatorStyleIn(const MutableDictionary& style) {
  bool isOfTable = textOf(style->objectForKey(QWStyleSeparatorStyle)).starts_with("UITableView");
  return isOfTable ? QWViewSeparatorStyle() : separatorStyle(style);
}
PreparedStyle::Appearance::Appearance(const MutableDictionary& style)
    : backgroundColor(::backgroundColor(style)),
      borderColor(::borderColor(style)),
      separatorColor(::separatorColor(style)),
      gradientColors(backgroundGradientColors(style)),
      gradientLocations(backgroundGradientLocations(style)),
      image(backgroundImage(style)),
      contentMode(ifThere(style, QWStyleContentMode, ::contentMode)),
      imageContentMode(ifThere(style, QWStyleBackgroundImageContentMode, backgroundImageContentMode)),
      clipsToBounds(ifThere(style, QWStyleClipsToBounds, ::clipsToBounds)),
      alpha(ifThere(style, QWStyleAlpha, ::alpha)),
      cornerSize(ifThere(style, QWStyleCornerSize, ::cornerSize)),
      borderWidth(ifThere(style, QWStyleBorderWidth, ::borderWidth)),
      separatorWidth(ifThere(style, QWStyleSeparatorWidth, ::separatorWidth)),
      borderStyle(ifThere(style, QWStyleBorderStyle, ::borderStyle)),
      cornerStyle(::cornerStyle(style)),
      separatorStyle(separatorStyleIn(style)) {
  needsStyleView = gradientColors || image || borderColor || cornerSize || has(style, QWStyleCornerStyle) ||
                   has(style, QWStyleBorderShadowColor);
}
