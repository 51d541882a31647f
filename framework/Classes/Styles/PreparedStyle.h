// Caches the converted entries of a style, because one style is often applied to hundreds of rows. The cache is
// attached to the style and is replaced when one of its entries has changed.
#pragma once
#include <optional>

#include "framework/Classes/Styles/NSMutableDictionary+QWViewStyle.h"

class PreparedStyle : public Attachment {
 public:
  // Returns the style's cache. Don't store the reference, because any change of the style may replace the cache. Its
  // parts are shared pointers, so they can be kept.
  static PreparedStyle& of(const MutableDictionary& style);

  // The entries that describe the appearance of a view. Values that the style doesn't contain are null, empty or the
  // default.
  struct Appearance {
    explicit Appearance(const MutableDictionary& style);
    Ref<UIColor> backgroundColor, borderColor, separatorColor;
    Array gradientColors, gradientLocations;
    Ref<UIImage> image;
    std::optional<UIViewContentMode> contentMode, imageContentMode;
    std::optional<bool> clipsToBounds;
    std::optional<CGFloat> alpha, cornerSize, borderWidth, separatorWidth;
    std::optional<QWViewBorderStyle> borderStyle;
    QWViewCornerStyle cornerStyle;
    QWViewSeparatorStyle separatorStyle;
    bool needsStyleView;  // a plain view can't draw this style; separators are not considered
  };
  std::shared_ptr<const Appearance> appearance() const { return appearance_; }

  // An entry that sets a property. For the first object, the value is converted and set by name. If the result can be
  // shared, it is stored here and set directly on the following objects.
  struct PropertyEntry {
    Object key;
    const Property* property = nullptr;  // sets the converted `value`; null while there is none
    Object value;
  };
  using PropertyEntries = std::shared_ptr<std::vector<PropertyEntry>>;
  // Returns the entries that set properties of the class. `shouldApply` selects the keys and is called only once for
  // each key, because the result is cached for the class and the `filterId`.
  PropertyEntries propertyEntries(Class& c, const void* filterId, FunctionRef<bool(Key)> shouldApply);

 private:
  explicit PreparedStyle(const MutableDictionary& style);
  bool isUpToDate(const NSDictionary& style) const;

  std::shared_ptr<const Appearance> appearance_;
  std::vector<std::pair<Object, Object>> snapshot_;
  struct ClassEntries {
    Class* targetClass;
    const void* filterId;
    PropertyEntries entries;
  };
  std::vector<ClassEntries> propertyEntries_;
};
