// A string whose parts have attributes, such as a font or a colour. Each attribute has a name.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSAttributedString : public NSObject {
  OBJECT(NSAttributedString, NSObject)
  void init() override {}
  void init(const String& string, const Dictionary& attributes = {});
  void init(const Ref<NSAttributedString>& other);

  String string() const { return string_; }
  size_t length() const { return string_->length(); }

  // The parts in order. Neighbouring parts always have different attributes.
  struct Part {
    NSRange range;
    Dictionary attributes;  // may be empty, but is never null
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
  void appendPart(NSRange range, const Dictionary& attributes);  // extends the last part if its attributes are equal

  String string_ = "";
  std::vector<Part> parts_;
};

class NSMutableAttributedString : public NSAttributedString {
  OBJECT(NSMutableAttributedString, NSAttributedString)
  void appendAttributedString(const Ref<NSAttributedString>& other);
  void addAttributeValueRange(Key name, const Object& value, NSRange range);
  Object copy() const override;
};
