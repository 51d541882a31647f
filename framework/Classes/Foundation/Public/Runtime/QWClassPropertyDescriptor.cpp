/*
 * Fills a property descriptor either from the runtime's declaration or from arguments given by
 * hand. For a declaration, the name and class come directly from it, and the attribute string then
 * supplies the storage rules, the type code, the encoding and the size. The functions for
 * descriptors created by hand share one base that sets the name and native type, and then
 * overwrite what differs. In both paths the name has to be set before the class, because the names
 * of the editing operations are derived from it.
 */
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime_private.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/CoreLocation/CLLocationCoordinate2D.h"
#include "platform/Graphics/CGGeometry.h"

IMPLEMENT(QWClassPropertyDescriptor)

namespace {

// Indexed by QWClassPropertyDescriptorType, from ...TypeChar to ...TypeSelector.
constexpr struct {
  // Reading an attribute string compares only the first character of this encoding with the one
  // after the T.
  const char* encoding;
  int64_t size;
} nativeTypes[] = {{"c", 1}, {"i", 4}, {"s", 2}, {"l", 8}, {"q", 8}, {"C", 1}, {"I", 4}, {"S", 2}, {"L", 8},
                   {"Q", 8}, {"f", 4}, {"d", 8}, {"B", 1}, {"v", 8}, {"*", 8}, {"@", 8}, {"#", 8}, {":", 8}};

// A structure whose encoding and size can be filled in from its name alone.
struct Structure {
  // Must equal the text between `{` and `=` in the attribute string, which is why the range is
  // listed as `_NSRange`.
  std::string_view name;
  const char* encoding;
  int64_t size;
};
template <class T>
constexpr Structure structure(std::string_view name) {
  return {name, Boxed<T>::encoding, sizeof(T)};
}
// A structure that isn't listed here still gets its name, but a null encoding and size 0.
constexpr Structure structures[] = {structure<CGSize>("CGSize"),
                                    structure<CGRect>("CGRect"),
                                    structure<CGPoint>("CGPoint"),
                                    structure<CGAffineTransform>("CGAffineTransform"),
                                    structure<UIEdgeInsets>("UIEdgeInsets"),
                                    structure<CLLocationCoordinate2D>("CLLocationCoordinate2D"),
                                    structure<NSRange>("_NSRange")};

// Coordinates may be encoded as a structure without a name.
std::string_view structureName(std::string_view attributes) {
  // A structure without a name has `?` in its place, which would match nothing in `structures`.
  // Two plain doubles without a name are therefore taken for coordinates too.
  if (attributes.starts_with("T{?=\"latitude\"d\"longitude\"d}") || attributes.find("{?=dd}") != attributes.npos)
    return "CLLocationCoordinate2D";
  // In `T{CGSize=dd},N` the name starts at 2 and the `=` is at 8, which gives the six characters
  // `CGSize`.
  auto from = attributes.find('{') + 1;
  return attributes.substr(from, attributes.find('=') - from);
}

}  // namespace

// ---- descriptors of declared properties

void QWClassPropertyDescriptor::init(const Property& declared) {
  // The order matters. setType() builds selectors from the name, and setAttributes() comes last
  // because it replaces the class name "nil", which setType() stores for a structure, with the
  // structure's name.
  declaration_ = &declared;
  setName(declared.name);
  setType(declared.type());
  setAttributes(declared.attributes());
}

void QWClassPropertyDescriptor::setAttributes(const String& attributes) {
  attributes_ = attributes;
  // Starts from the defaults, so that a second call doesn't keep flags of the earlier string. A
  // property without `&`, `C` or `W` stays at Assign.
  assignementType_ = QWClassPropertyDescriptorAssignementTypeAssign;
  isReadOnly_ = false;

  // Reads the parts between two commas. The last part is skipped: it names the variable behind the property, or is "N"
  // if the property is read-only.
  std::string_view text = attributes->utf8();
  // In `T@"NSString",C,N,V_title` the commas are at 12, 14 and 16, so the loop sees `C` and `N`.
  // The first selects Copy, and the second matches none of the tests.
  for (size_t from = text.find(','), to; from != text.npos && (to = text.find(',', from + 1)) != text.npos; from = to) {
    auto piece = text.substr(from + 1, to - from - 1);
    if (piece == "&") assignementType_ = QWClassPropertyDescriptorAssignementTypeRetain;
    if (piece == "C") assignementType_ = QWClassPropertyDescriptorAssignementTypeCopy;
    if (piece == "W") assignementType_ = QWClassPropertyDescriptorAssignementTypeWeak;
    if (piece == "R") isReadOnly_ = true;
  }
  readTypeEncoding(text);
}

String QWClassPropertyDescriptor::getTypeDescriptor() const {
  // Descriptors created by hand have no attributes and return null. For `T@"NSString"` the result
  // is `@"`.
  return attributes_ && attributes_->length() ? String(attributes_->utf8().substr(1, 2)) : String();
}

void QWClassPropertyDescriptor::readTypeEncoding(std::string_view text) {
  // Structures and pointers to structures are tested first, because their names matter and not
  // just a single character.
  if (text.starts_with("T{")) {
    auto name = structureName(text);
    auto known = std::find_if(std::begin(structures), std::end(structures), [&](auto& s) { return s.name == name; });
    bool isKnown = known != std::end(structures);
    propertyType_ = QWClassPropertyDescriptorTypeStruct;
    className_ = std::string(name);
    encoding_ = isKnown ? known->encoding : nullptr;
    typeSize_ = isKnown ? known->size : 0;
  } else if (text.starts_with("T^{")) {
    // Skips the three characters `T^{`: `T^{CGColor=}` gives `CGColor`.
    auto name = text.substr(3, text.find('=') - 3);
    bool isColor = name.starts_with("CGColor");
    propertyType_ = QWClassPropertyDescriptorTypeStructPointer;
    className_ = isColor ? "CGColorRef" : std::string(name);
    encoding_ = isColor ? "^{CGColor=}" : nullptr;
    typeSize_ = isColor ? 8 : 0;
  } else {
    // Remains in place if the string has no type code or one that isn't in the table.
    propertyType_ = QWClassPropertyDescriptorTypeUnknown;
    // The position in the table is the enum value: `Tq,N` matches row 4, which is LongLong with 8
    // bytes.
    for (size_t code = 0; code < std::size(nativeTypes); ++code)
      if (text.size() > 1 && text[1] == nativeTypes[code].encoding[0])
        setNativeType(QWClassPropertyDescriptorType(code));
  }
}

void QWClassPropertyDescriptor::setNativeType(QWClassPropertyDescriptorType type) {
  propertyType_ = type;
  // Struct, StructPointer and Unknown lie beyond the 18 rows. They keep the encoding and size they
  // had, which the caller sets where it knows them.
  if (size_t(type) >= std::size(nativeTypes)) return;
  encoding_ = nativeTypes[type].encoding;
  typeSize_ = nativeTypes[type].size;
}

void QWClassPropertyDescriptor::setName(const String& name) {
  name_ = name;
  extendedAttributesSelector_ = propertyExtendedAttributesSelectorForProperty(name);
}
void QWClassPropertyDescriptor::setType(Class* type) {
  // A null type is valid and stands for anything that isn't an object of a known class.
  type_ = type;
  className_ = type ? type->name() : "nil";
  isCollection_ = type && type->isKindOf(QWCollection::theClass());
  // Only arrays are edited through operations of their owner. For `items` these are
  // `insertItemsObjects:atIndexes:`, `removeItemsObjectsAtIndexes:` and `removeAllItemsObjects`.
  if (!type || !type->isKindOf(NSArray::theClass())) return;
  insertSelector_ = insertSelectorForProperty(name_);
  removeSelector_ = removeSelectorForProperty(name_);
  removeAllSelector_ = removeAllSelectorForProperty(name_);
}

// ---- descriptors created by hand

Ref<QWClassPropertyDescriptor> QWClassPropertyDescriptor::classDescriptorForPropertyNamedWithClassAssignmentReadOnly(
    const String& name, Class* type, QWClassPropertyDescriptorAssignementType assignment, bool readOnly) {
  // The base sets the name that setType() needs, along with the encoding "@" and size 8 of an
  // object pointer.
  auto d = classDescriptorForNativePropertyNamedNativeTypeReadOnly(name, QWClassPropertyDescriptorTypeObject, readOnly);
  d->setType(type);
  d->assignementType_ = assignment;
  return d;
}
Ref<QWClassPropertyDescriptor>
QWClassPropertyDescriptor::structDescriptorForPropertyNamedStructNameStructEncodingStructSizeReadOnly(
    const String& name, const String& structName, const char* encoding, int64_t size, bool readOnly) {
  // The base leaves the encoding and size of a structure unset, so the caller's values are used as
  // given, without a lookup in `structures`.
  auto d = classDescriptorForNativePropertyNamedNativeTypeReadOnly(name, QWClassPropertyDescriptorTypeStruct, readOnly);
  d->className_ = structName;
  d->encoding_ = encoding;
  d->typeSize_ = size;
  return d;
}
Ref<QWClassPropertyDescriptor> QWClassPropertyDescriptor::classDescriptorForNativePropertyNamedNativeTypeReadOnly(
    const String& name, QWClassPropertyDescriptorType type, bool readOnly) {
  auto d = make<QWClassPropertyDescriptor>();
  d->setName(name);
  d->setNativeType(type);
  if (type == QWClassPropertyDescriptorTypeVoid) d->typeSize_ = 1;  // the same as sizeof(void) in GCC and Clang
  d->isReadOnly_ = readOnly;
  return d;
}
Ref<QWClassPropertyDescriptor> QWClassPropertyDescriptor::boolDescriptorForPropertyNamedReadOnly(const String& name,
                                                                                                 bool readOnly) {
  // Records a boolean as Char, with encoding "c", and not as Bool, whose encoding is "B".
  return classDescriptorForNativePropertyNamedNativeTypeReadOnly(name, QWClassPropertyDescriptorTypeChar, readOnly);
}
Ref<QWClassPropertyDescriptor> QWClassPropertyDescriptor::floatDescriptorForPropertyNamedReadOnly(const String& name,
                                                                                                  bool readOnly) {
  return classDescriptorForNativePropertyNamedNativeTypeReadOnly(name, QWClassPropertyDescriptorTypeFloat, readOnly);
}
Ref<QWClassPropertyDescriptor> QWClassPropertyDescriptor::intDescriptorForPropertyNamedReadOnly(const String& name,
                                                                                                bool readOnly) {
  return classDescriptorForNativePropertyNamedNativeTypeReadOnly(name, QWClassPropertyDescriptorTypeInt, readOnly);
}

QWPropertyExtendedAttributes& QWClassPropertyDescriptor::extendedAttributesForInstance(const Object& object) const {
  return QWPropertyExtendedAttributes::extendedAttributesForObjectProperty(object, *this);
}
