// A key of a cascading tree that selects objects, split into its parts: UILabel[tag='3';enabled='1']
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWCascadingTreeItemFormat : public NSObject {
  OBJECT(QWCascadingTreeItemFormat, NSObject)
  void init(const String& key);

  // Returns the key's identifier, followed by the name and the value of each condition. Text after the first "]" is
  // ignored.
  static Array parseFormat(Key key);
  // Joins these parts to a normalized key, such as UILabel[tag='3'].
  static String formatFromSplittedFormat(const Array& parts);
  static String normalizeFormat(Key key) { return formatFromSplittedFormat(parseFormat(key)); }
  // Returns true if `text` has valid conditions, or no conditions but spaces around it. For any other text,
  // normalizeFormat() would return it unchanged or report an error.
  static bool mayNeedNormalizing(Key text);

  const String& format() const { return format_; }  // the normalized key
  Class* objectClass() const { return objectClass_; }
  const String& propertyName() const { return propertyName_; }  // null if the identifier is a class name
  const Array& properties() const { return properties_; }       // key paths in the conditions

  // Returns the key with the current values of the object's properties in its conditions: an entry with this key
  // matches the object. Conditions on properties that the object doesn't have are left out.
  std::string formatForObjectPropertyNameClassName(const Object& object, Key propertyName, Key className) const;

  String description() const override;

 private:
  String format_, propertyName_;
  Class* objectClass_ = nullptr;
  Array properties_;
};

// Returns the characters of a string, or a null key for any other object.
inline Key textOf(const Object& key) {
  return is<NSString>(key) ? Key(static_cast<NSString*>(key.root())->utf8()) : Key(nullptr);
}
