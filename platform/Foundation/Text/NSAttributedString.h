// A text whose parts carry attributes, such as a font or a colour, by their names.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSAttributedString : public NSObject {
  OBJECT(NSAttributedString, NSObject)
  void init() override {}
  void init(const String& string, const Dictionary& attributes = {});
  void init(const Ref<NSAttributedString>& other);

  String string() const { return string_; }
  size_t length() const { return string_->length(); }

  // Parts in order, each the longest that shares its attributes: for (auto& part : text->parts())
  struct Part {
    NSRange range;
    Dictionary attributes;  // maybe without entries, never nothing
  };
  const std::vector<Part>& parts() const { return parts_; }
  Dictionary attributesAtIndexEffectiveRange(size_t index, NSRange* range = nullptr) const;
  Object attributeAtIndexEffectiveRange(Key name, size_t index, NSRange* range = nullptr) const;

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return string_->hash(); }
  String description() const override;
  Object copy() const override { return self(); }
  Object mutableCopy() const override;

 protected:
  void appendPart(NSRange range, const Dictionary& attributes);  // one more part, or a longer last one

  String string_ = "";
  std::vector<Part> parts_;
};

class NSMutableAttributedString : public NSAttributedString {
  OBJECT(NSMutableAttributedString, NSAttributedString)
  void appendAttributedString(const Ref<NSAttributedString>& other);
  void addAttributeValueRange(Key name, const Object& value, NSRange range);
  Object copy() const override;
};
