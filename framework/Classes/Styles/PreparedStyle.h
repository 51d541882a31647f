// What a style means, worked out once: a sheet is applied to hundreds of rows. It is kept with the style until one of
// its entries changes.
#pragma once
#include <optional>

#include "framework/Classes/Styles/NSMutableDictionary+QWViewStyle.h"

class PreparedStyle : public Attachment {
 public:
  // Ask anew each time: whatever is done with a style may change it. The parts stay as long as somebody holds them.
  static PreparedStyle& of(const MutableDictionary& style);

  // What it says about the look of a view; nothing where it says nothing.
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
    bool needsStyleView;  // it is more than a plain view can show; separators are not counted
  };
  std::shared_ptr<const Appearance> appearance() const { return appearance_; }

  // The entries that set properties of a class. The first object gets each value the long way; what it was converted to
  // is given to the others.
  struct PropertyEntry {
    Object key;
    const Property* property = nullptr;  // takes the value as it is; null while the long way is the only one
    Object value;
  };
  using PropertyEntries = std::shared_ptr<std::vector<PropertyEntry>>;
  // The purpose tells apart who asks with other wishes. Each key is asked about once.
  PropertyEntries propertyEntries(Class& c, const void* purpose, Passing<bool(Key)> isWanted);

 private:
  explicit PreparedStyle(const MutableDictionary& style);
  bool isUpToDate(const NSDictionary& style) const;

  std::shared_ptr<const Appearance> appearance_;
  std::vector<std::pair<Object, Object>> snapshot_;
  struct ClassEntries {
    Class* targetClass;
    const void* purpose;
    PropertyEntries entries;
  };
  std::vector<ClassEntries> propertyEntries_;
};
