// One selector key of a cascading tree, taken apart: UILabel[tag='3';enabled='1']
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWCascadingTreeItemFormat : public NSObject {
  OBJECT(QWCascadingTreeItemFormat, NSObject)
  void init(const String& key);

  // A key's identifier, then name and value of each condition. Texts after the first "]" don't count.
  static Array parseFormat(Key key);
  // The same as one text: no spaces, single quotes around the values.
  static String formatFromSplittedFormat(const Array& parts);
  static String normalizeFormat(Key key) { return formatFromSplittedFormat(parseFormat(key)); }
  // Could the text be a key that isn't written in its normal form? Any text may be asked about.
  static bool mayNeedNormalizing(Key text);

  const String& format() const { return format_; }  // the key in its normal form
  Class* objectClass() const { return objectClass_; }
  const String& propertyName() const { return propertyName_; }  // when the identifier names no class
  const Array& properties() const { return properties_; }       // key paths of the conditions

  // The key that would select the object as it is now. A condition on a property that it doesn't have is left out.
  std::string formatForObjectPropertyNameClassName(const Object& object, Key propertyName, Key className) const;

  String description() const override;

 private:
  String format_, propertyName_;
  Class* objectClass_ = nullptr;
  Array properties_;
};

// The letters of a key; none when it is no text.
inline Key textOf(const Object& key) {
  return is<NSString>(key) ? Key(static_cast<NSString*>(key.root())->utf8()) : Key(nullptr);
}
