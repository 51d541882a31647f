// Describes a declared property: its type, how it is stored, and the names of the operations that edit it.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWPropertyExtendedAttributes;

enum QWClassPropertyDescriptorType : int64_t {
  QWClassPropertyDescriptorTypeChar,
  QWClassPropertyDescriptorTypeInt,
  QWClassPropertyDescriptorTypeShort,
  QWClassPropertyDescriptorTypeLong,
  QWClassPropertyDescriptorTypeLongLong,
  QWClassPropertyDescriptorTypeUnsignedChar,
  QWClassPropertyDescriptorTypeUnsignedInt,
  QWClassPropertyDescriptorTypeUnsignedShort,
  QWClassPropertyDescriptorTypeUnsignedLong,
  QWClassPropertyDescriptorTypeUnsignedLongLong,
  QWClassPropertyDescriptorTypeFloat,
  QWClassPropertyDescriptorTypeDouble,
  QWClassPropertyDescriptorTypeBool,
  QWClassPropertyDescriptorTypeVoid,
  QWClassPropertyDescriptorTypeCharString,
  QWClassPropertyDescriptorTypeObject,
  QWClassPropertyDescriptorTypeClass,
  QWClassPropertyDescriptorTypeSelector,
  QWClassPropertyDescriptorTypeStruct,
  QWClassPropertyDescriptorTypeStructPointer,
  QWClassPropertyDescriptorTypeUnknown
};

enum QWClassPropertyDescriptorAssignementType : int64_t {
  QWClassPropertyDescriptorAssignementTypeCopy,
  QWClassPropertyDescriptorAssignementTypeRetain,
  QWClassPropertyDescriptorAssignementTypeWeak,
  QWClassPropertyDescriptorAssignementTypeAssign
};

class QWClassPropertyDescriptor : public NSObject {
  OBJECT(QWClassPropertyDescriptor, NSObject)
  void init() override {}
  void init(const Property& declared);

  // These functions create descriptors for properties that the runtime doesn't list.
  static Ref<QWClassPropertyDescriptor> classDescriptorForPropertyNamedWithClassAssignmentReadOnly(
      const String& name, Class* type, QWClassPropertyDescriptorAssignementType assignment, bool readOnly);
  static Ref<QWClassPropertyDescriptor> structDescriptorForPropertyNamedStructNameStructEncodingStructSizeReadOnly(
      const String& name, const String& structName, const char* encoding, int64_t size, bool readOnly);
  static Ref<QWClassPropertyDescriptor> classDescriptorForNativePropertyNamedNativeTypeReadOnly(
      const String& name, QWClassPropertyDescriptorType type, bool readOnly);
  static Ref<QWClassPropertyDescriptor> boolDescriptorForPropertyNamedReadOnly(const String& name, bool readOnly);
  static Ref<QWClassPropertyDescriptor> floatDescriptorForPropertyNamedReadOnly(const String& name, bool readOnly);
  static Ref<QWClassPropertyDescriptor> intDescriptorForPropertyNamedReadOnly(const String& name, bool readOnly);

  const String& name() const { return name_; }
  QWClassPropertyDescriptorType propertyType() const { return propertyType_; }
  Class* type() const { return type_; }                   // the class of an object, null for other types
  const String& className() const { return className_; }  // name of the class or structure
  const char* encoding() const { return encoding_; }      // null for unknown structures
  int64_t typeSize() const { return typeSize_; }
  QWClassPropertyDescriptorAssignementType assignementType() const { return assignementType_; }
  bool isReadOnly() const { return isReadOnly_; }
  bool isCollection() const { return isCollection_; }  // whether the type is a QWCollection

  // The runtime's description of the property, such as T@"NSString",C,N,V_title. The setter reads the type's encoding
  // and size, the assignment type and isReadOnly() from it, but neither the property's name nor the class of an object.
  const String& attributes() const { return attributes_; }
  void setAttributes(const String& attributes);
  String getTypeDescriptor() const;  // the two characters after the T

  // Operations that an object may implement for the property. The last three are set for arrays only.
  Selector extendedAttributesSelector() const { return extendedAttributesSelector_; }
  Selector insertSelector() const { return insertSelector_; }
  Selector removeSelector() const { return removeSelector_; }
  Selector removeAllSelector() const { return removeAllSelector_; }

  // The rules and the content type apply to all objects of the class. extendedAttributesForInstance() also includes
  // what a single object specifies.
  const Property* declaration() const { return declaration_; }
  int rules() const { return declaration_ ? declaration_->rules : 0; }
  Class* contentType() const { return declaration_ && declaration_->contents ? declaration_->contents() : nullptr; }
  QWPropertyExtendedAttributes& extendedAttributesForInstance(const Object& object) const;
  String description() const override { return name_; }

 private:
  void setName(const String& name);
  void setType(Class* type);
  void setNativeType(QWClassPropertyDescriptorType type);
  void readTypeEncoding(std::string_view attributes);

  const Property* declaration_ = nullptr;  // null if the descriptor was created by hand
  String name_, className_, attributes_;
  Class* type_ = nullptr;
  const char* encoding_ = nullptr;
  int64_t typeSize_ = 0;
  QWClassPropertyDescriptorType propertyType_ = QWClassPropertyDescriptorTypeUnknown;
  QWClassPropertyDescriptorAssignementType assignementType_ = QWClassPropertyDescriptorAssignementTypeAssign;
  bool isReadOnly_ = false, isCollection_ = false;
  Selector extendedAttributesSelector_, insertSelector_, removeSelector_, removeAllSelector_;
};
