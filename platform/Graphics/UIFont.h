// A typeface in a certain size. All measures are in points.
#pragma once
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Runtime.h"

class UIFont : public NSObject {
  OBJECT(UIFont, NSObject)
  UIFont();
  struct Face;  // defined in UIFont.cpp
  void init() override;
  void init(std::shared_ptr<const Face> face);

  // `name` has the form "Family", "Family-Bold" or "Family-BoldItalic". Returns null, with a log line, if there is no
  // such font.
  static Ref<UIFont> fontWithNameSize(const String& name, CGFloat size);
  static Ref<UIFont> systemFontOfSize(CGFloat size);
  static Ref<UIFont> boldSystemFontOfSize(CGFloat size);
  static Ref<UIFont> italicSystemFontOfSize(CGFloat size);
  Ref<UIFont> fontWithSize(CGFloat size) const;

  static CGFloat systemFontSize() { return 14; }
  static CGFloat labelFontSize() { return 17; }
  static CGFloat buttonFontSize() { return 18; }

  READONLY(String, fontName)
  READONLY(String, familyName)
  READONLY(CGFloat, pointSize)
  READONLY(CGFloat, ascender)   // from the baseline to the top of the line
  READONLY(CGFloat, descender)  // from the baseline to the bottom of the line, so it is negative
  READONLY(CGFloat, lineHeight)
  READONLY(CGFloat, capHeight)
  READONLY(CGFloat, xHeight)

  const Face& face() const { return *face_; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override { return self(); }

 protected:
  ~UIFont() override;

 private:
  static Ref<UIFont> findOrCreate(const std::string& name, CGFloat size);
  std::shared_ptr<const Face> face_;
};
