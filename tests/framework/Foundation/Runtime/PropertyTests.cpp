/*
 * Tests how properties are described, read and changed at run time. Descriptors are parsed from
 * attribute strings or collected from a class and its superclasses; a QWProperty joins an object
 * and a key path to such a descriptor, and extended attributes add details for editors. The
 * classes declared here supply the cases, such as a list with its own editing operations and a
 * property declared again by a subclass. Registered classes and their collected descriptors are
 * shared by the tests, so a new property or subclass here changes the lists and counts they
 * expect.
 */
#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime_private.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"
#include "tests/Log.h"

namespace {

struct Odd {
  int value = 0;
};

// Supplies one property for each kind of value: copied text, number, struct, weak reference, list
// and untyped object. Names and order matter, because the tests compare the collected list, from
// which caretRect must be absent although it is declared like the others.
class Shelf : public NSObject {
  OBJECT(Shelf, NSObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(int, rank, setRank)
  PROPERTY(CGRect, frame, setFrame)
  PROPERTY(Weak<Shelf>, next, setNext)
  PROPERTY(Array, films, setFilms, Copy)
  PROPERTY(Object, anything, setAnything)
  PROPERTY(String, caretRect, setCaretRect)
  READONLY(Array, labels)
  READONLY(Array, genres)

  void rankExtendedAttributes(QWPropertyExtendedAttributes& a) {
    a.setEditable(false);
    a.setContentType(&Shelf::theClass());
    a.setEnumDescriptor(QWEnumDefinitionFunc("Rank", true, "Low , High,Top", {1, 2, 4}));
  }
  // The selector must be the property name followed by "ExtendedAttributes:", since the descriptor
  // derives it from the name and nothing else links this method to rank.
  OPERATION("rankExtendedAttributes:", rankExtendedAttributes)

  // The labels have their own editing operations.
  void insertLabelsObjectsAtIndexes(const Array& objects, const IndexSet& indexes) {
    // Counting the calls lets a test tell which shelf did the editing when a key path leads from
    // one shelf to another.
    ++calls;
    labels_->insertObjectsAtIndexes(objects, indexes);
  }
  OPERATION("insertLabelsObjects:atIndexes:", insertLabelsObjectsAtIndexes)
  void removeAllLabelsObjects() {
    ++calls;
    labels_->removeAllObjects();
  }
  OPERATION("removeAllLabelsObjects", removeAllLabelsObjects)

  int calls = 0;

 private:
  Ref<NSMutableArray> labels_ = make<NSMutableArray>();
};
Array Shelf::labels() const { return labels_; }
// This list has neither a setter nor editing operations, so an attempt to set it has to fail with
// a message.
Array Shelf::genres() const { return arrayOf("comedy"); }
// Declares rank a second time, so that the collected list holds the name twice, its own first and
// the inherited one later. It is left without IMPLEMENT because its class functions are written by
// hand below.
class LowShelf : public Shelf {
  OBJECT(LowShelf, Shelf)
  PROPERTY(int, rank, setRank)
};
class Drawer : public NSObject {
  OBJECT(Drawer, NSObject)
  PROPERTY(int, depth, setDepth)
};
IMPLEMENT(Drawer)
IMPLEMENT(Shelf)

Array additionalDescriptors(Class&) {
  // Describes a property that no class here declares, which shows that a descriptor can be
  // supplied by code alone. Its selectors are still derived from the name.
  return arrayOf(QWClassPropertyDescriptor::classDescriptorForPropertyNamedWithClassAssignmentReadOnly(
      "subviews", &NSArray::theClass(), QWClassPropertyDescriptorAssignementTypeCopy, true));
}
// This class is registered at its first use, with a `Log` that suppresses the warning that it declares a property
// twice.
Class& LowShelf::isa() const { return theClass(); }
Class& LowShelf::theClass() {
  // The initialiser of the static runs once, even with several threads, so the Log lives only
  // while the class is being declared and later messages are not swallowed.
  static Class& c = []() -> Class& {
    Log log;
    auto& low = Class::declare<LowShelf>("LowShelf");
    // The extra descriptors are attached before any caller gets the class, because descriptors are
    // collected only once for each class.
    low.extend({additionalClassPropertyDescriptors.implementedBy<additionalDescriptors>()});
    return low;
  }();
  return c;
}

Ref<Shelf> shelf(const char* title) {
  auto s = make<Shelf>();
  s->setTitle(title);
  return s;
}

TEST(PropertyDescriptor, ReadsTheAttributesOfTheRuntime) {
  // Each row pairs an attribute string with the expected parts. The text after T up to the comma
  // is the type, and R makes the property read-only. For "T{?=dd}" the unnamed struct of two
  // doubles is taken to be CLLocationCoordinate2D, of 2 * 8 = 16 bytes; the quoted field names in
  // the row after it are dropped and give the same result. A struct such as timeval keeps its name
  // but has a null encoding and size 0.
  struct {
    const char* attributes;
    int type, assignment;
    bool readOnly;
    const char *className, *encoding;
    int size;
  } cases[] = {
      {"T@\"NSString\",C,N,V_title", 15, 0, false, nullptr, "@", 8},
      {"T@\"QWFeedSource\",R,&,N,V_source", 15, 1, true, nullptr, "@", 8},
      {"T@\"Shelf\",W,N,V_next", 15, 2, false, nullptr, "@", 8},
      {"TQ,R", 9, 3, false, nullptr, "Q", 8},
      {"TB,V_isPartner", 12, 3, false, nullptr, "B", 1},
      {"T:,N,V_action", 17, 3, false, nullptr, ":", 8},
      {"T{CGRect={CGPoint=dd}{CGSize=dd}},N,V_f", 18, 3, false, "CGRect", "{CGRect={CGPoint=dd}{CGSize=dd}}", 32},
      {"T{?=dd},N,V_place", 18, 3, false, "CLLocationCoordinate2D", "{CLLocationCoordinate2D=dd}", 16},
      {"T{?=\"latitude\"d\"longitude\"d},N", 18, 3, false, "CLLocationCoordinate2D", "{CLLocationCoordinate2D=dd}", 16},
      {"T{timeval=qi},R,N,V_startTime", 18, 3, true, "timeval", nullptr, 0},
      {"T^{CGColor=},N,V_color", 19, 3, false, "CGColorRef", "^{CGColor=}", 8},
      {"T^{sqlite3=},V_database", 19, 3, false, "sqlite3", nullptr, 0},
      {"T^v,R,N", 20, 3, true, nullptr, nullptr, 0},
  };
  for (auto& c : cases) {
    auto d = make<QWClassPropertyDescriptor>();
    d->setAttributes(c.attributes);
    EXPECT_EQ(d->propertyType(), c.type) << c.attributes;
    EXPECT_EQ(d->assignementType(), c.assignment) << c.attributes;
    EXPECT_EQ(d->isReadOnly(), c.readOnly) << c.attributes;
    // EXPECT_STREQ treats two null pointers as equal, which the rows without an encoding need.
    EXPECT_STREQ(d->encoding(), c.encoding) << c.attributes;
    EXPECT_EQ(d->typeSize(), c.size) << c.attributes;
    EXPECT_TRUE(equal(d->className(), c.className)) << c.attributes;
  }
}

// The names come from the class itself first, then from its superclass in the order of
// declaration, and the supplied descriptor is last.
TEST(PropertyDescriptor, AreCollectedOnceForEachClass) {
  EXPECT_TRUE(
      equal(allPropertyNamesForClass(LowShelf::theClass()),
            arrayOf("rank", "title", "rank", "frame", "next", "films", "anything", "labels", "genres", "subviews")));
  // Shelf declares nine properties, and caretRect is left out.
  EXPECT_EQ(allPropertyDescriptors(make<Shelf>()).size(), 8u);

  auto& c = LowShelf::theClass();
  EXPECT_EQ(propertyDescriptorForClassKey(c, "caretRect"), nullptr);
  auto films = propertyDescriptorForClassKey(c, "films");
  // Both lookups must give the same pointer: descriptors are kept after the first inspection, so
  // callers may compare them by address.
  EXPECT_EQ(films, propertyDescriptorForClassKey(c, "films"));
  EXPECT_EQ(films->type(), &NSArray::theClass());
  EXPECT_EQ(films->removeSelector(), Selector("removeFilmsObjectsAtIndexes:"));
  auto anything = propertyDescriptorForClassKey(c, "anything");
  // A property declared as a plain Object has no class to report, though its kind is still known
  // to be an object.
  EXPECT_EQ(anything->type(), nullptr);
  EXPECT_EQ(anything->propertyType(), QWClassPropertyDescriptorTypeObject);

  auto subviews = propertyDescriptorForClassKey(c, "subviews");
  EXPECT_EQ(subviews->insertSelector(), Selector("insertSubviewsObjects:atIndexes:"));
  EXPECT_EQ(subviews->removeAllSelector(), Selector("removeAllSubviewsObjects"));
  EXPECT_EQ(subviews->extendedAttributesSelector(), Selector("subviewsExtendedAttributes:"));
  EXPECT_TRUE(subviews->isReadOnly());
}

TEST(PropertyDescriptor, CanOnlyBeAddedToAnInspectedClass) {
  // The exchange returns false on the first run and true afterwards, so a repeated run in the same
  // process skips the test instead of failing on a class that has already been inspected.
  if (static bool wasInspected = false; std::exchange(wasInspected, true))
    GTEST_SKIP() << "a class can only be inspected for the first time once per process";
  auto& manager = QWClassPropertyDescriptorManager::defaultManager();
  auto& drawer = Drawer::theClass();
  // Has the same name as the property that Drawer declares, so only the address of a descriptor
  // tells the two apart.
  auto depth = QWClassPropertyDescriptor::floatDescriptorForPropertyNamedReadOnly("depth", true);
  Log log;
  manager.addPropertyDescriptorForClass(depth, drawer);
  EXPECT_TRUE(log.has("Could not add properties to non introspected class"));

  // This call inspects the class. The descriptor refused before it was not kept for later, so the
  // list holds just the declared one.
  auto& descriptors = allPropertyDescriptorsForClass(drawer);
  ASSERT_EQ(descriptors.size(), 1u);
  EXPECT_EQ(propertyDescriptorForClassKey(drawer, "depth"), descriptors[0].get());

  manager.addPropertyDescriptorForClass(depth, drawer);
  EXPECT_EQ(log.lines.size(), 1u);
  EXPECT_EQ(descriptors.size(), 1u);  // the caller may still be iterating over the former list
  EXPECT_EQ(allPropertyDescriptorsForClass(drawer).size(), 2u);
  EXPECT_TRUE(equal(allPropertyNamesForClass(drawer), arrayOf("depth", "depth")));
  // With two descriptors of one name, the lookup gives the added one, which thereby hides the
  // declared one.
  EXPECT_EQ(propertyDescriptorForClassKey(drawer, "depth"), depth.get());
}

TEST(PropertyDescriptor, IsFoundAlongAKeyPath) {
  auto first = shelf("first"), second = shelf("second");
  first->setNext(second);
  EXPECT_TRUE(equal(propertyDescriptorForKeyPath(first, "next.rank")->name(), "rank"));
  Log log;
  EXPECT_EQ(propertyDescriptorForKeyPath(nullptr, "rank"), nullptr);
  EXPECT_EQ(propertyDescriptorForKeyPath(first, "nothing.rank"), nullptr);
  EXPECT_EQ(propertyDescriptorForKeyPath(second, "next.next.rank"), nullptr);
  EXPECT_TRUE(log.lines.empty());
  // Of the failing lookups only this one logs: the object before the last key is null. A null
  // start, an unknown first key and a path that breaks off earlier gave null in silence.
  EXPECT_EQ(propertyDescriptorForKeyPath(second, "next.rank"), nullptr);
  ASSERT_EQ(log.lines.size(), 1u);
  EXPECT_TRUE(log.has("NSObject+QWRuntime.cpp:("));
  EXPECT_TRUE(log.has(")> unable to find property 'next.rank' in '<Shelf"));
}

// Tools that choose a class by its name create the object with the plain `init` and read all its properties.
TEST(Runtime, EveryClassCanBeCreatedAndRead) {
  for (auto c : allClassesWithPrefix("QW")) {
    // A new Log for each class keeps messages about one class from failing the check of the next.
    Log log;
    auto object = c->create();
    // Some classes may give no object from a plain creation, and these are passed over.
    if (!object) continue;
    object->description();
    for (auto& property : allPropertyDescriptorsForClass(*c)) make<QWProperty>(object, property->name())->value();
    EXPECT_FALSE(log.has(" has no key ")) << c->name();
  }
}

TEST(Runtime, ComparesClasses) {
  // LowShelf is registered at its first use, so it has to be mentioned here before the lists of
  // classes below are made.
  auto &shelf = Shelf::theClass(), &low = LowShelf::theClass();
  EXPECT_TRUE(isClassKindOfClass(nullptr, nullptr));
  EXPECT_FALSE(isClassKindOfClass(nullptr, &shelf));
  EXPECT_TRUE(isClassKindOfClassNamed(&low, "Shelf"));
  EXPECT_FALSE(isClassExactKindOfClassNamed(&low, "Shelf"));
  EXPECT_FALSE(isClassKindOfClassNamed(&shelf, "LowShelf"));
  // A name that belongs to no class gives true, so a true result does not prove that such a class
  // exists.
  EXPECT_TRUE(isClassKindOfClassNamed(&low, "NobodyIsCalledThis"));
  EXPECT_EQ(superClassesForClass(low), (std::vector<Class*>{&shelf, &NSObject::theClass()}));
  // The class itself counts as one of its kind and comes before its subclass.
  EXPECT_EQ(allClassesKindOfClass(&shelf), (std::vector<Class*>{&shelf, &low}));
  EXPECT_EQ(allClassesWithPrefix("LowSh"), (std::vector<Class*>{&low}));
  // Only methods that the class declares itself are listed; those inherited from Shelf are not.
  EXPECT_TRUE(equal(allMethodNamesForClass(low), arrayOf("rank", "setRank:")));
  EXPECT_FALSE(allMethodNamesForClass(NSMutableDictionary::theClass()));

  auto methods = allMethods(make<LowShelf>());
  ASSERT_EQ(methods->count(), 2u);
  const Method* setRank = nullptr;
  // The entry wraps the address of a Method, so the size is that of a pointer and the encoding
  // names a pointer type.
  ASSERT_TRUE(as<NSValue>(methods->objectAtIndex(1))->read(&setRank, sizeof setRank, "^{objc_method=}"));
  EXPECT_EQ(setRank->name, "setRank:");
}

TEST(Enumeration, TrimsItsLabels) {
  // The text is split at the commas and trimmed, then paired with the values by position: "Low "
  // goes with 1, " High" with 2 and "Top" with 4.
  auto labels = QWEnumDefinitionFunc("Rank", true, "Low , High,Top", {1, 2, 4})->valuesAndLabels();
  EXPECT_TRUE(equal(labels, dictionaryOf({{"Low", box(1)}, {"High", box(2)}, {"Top", box(4)}})));
  EXPECT_TRUE(equal(QWEnumDefinitionFunc("None", false, "", {7})->valuesAndLabels(), dictionaryOf({{"", box(7)}})));
}

TEST(ExtendedAttributes, AreProvidedByTheObject) {
  auto s = shelf("one");
  auto& rank = *make<QWProperty>(s, "rank")->extendedAttributes();
  EXPECT_FALSE(rank.editable());
  EXPECT_EQ(rank.contentType(), &Shelf::theClass());
  EXPECT_TRUE(rank.enumDescriptor()->isBitMask());
  auto& title = *make<QWProperty>(s, "title")->extendedAttributes();
  // A thread has a single attributes object, which is filled afresh for each request. After the
  // request for title, the reference named rank therefore shows the values of title, and the
  // settings of rank are gone.
  EXPECT_EQ(&rank, &title);
  EXPECT_TRUE(rank.editable() && rank.serializable() && !rank.creatable() && !rank.multiLineEnabled());
  EXPECT_EQ(rank.contentType(), nullptr);
  EXPECT_FALSE(rank.enumDescriptor());
  EXPECT_TRUE(equal(rank.dateFormat(), "yyyy-MM-dd"));
  // Another thread gets an object of its own. The join keeps the captured references alive until
  // the comparison is done.
  std::thread([&] { EXPECT_NE(make<QWProperty>(s, "title")->extendedAttributes(), &rank); }).join();
}

// Puts the extended attributes into the declarations, combined with | or given one after another.
// The cover is declared NotEditable but made editable by its method, which shows that the method
// runs later and wins.
class Declared : public Drawer {
  OBJECT(Declared, Drawer)
  PROPERTY(String, notes, setNotes, Copy, Transient | NotComparable, NotCopiable)
  PROPERTY(Ref<Shelf>, cover, setCover, Creatable, DeepCopy, NotEditable)
  PROPERTY(Array, shelves, setShelves, MultiLine, Holds<Drawer>)
  READONLY(Array, drawers, Holds<Drawer>)
  void coverExtendedAttributes(QWPropertyExtendedAttributes& a) { a.setEditable(true); }
  OPERATION("coverExtendedAttributes:", coverExtendedAttributes)
};
Array Declared::drawers() const { return {}; }
IMPLEMENT(Declared)

TEST(ExtendedAttributes, ComeFromTheDeclarationUnlessTheObjectChangesThem) {
  auto object = make<Declared>();
  // Returns a copy, because the shared attributes object is overwritten by the next request and
  // notes would otherwise show the values of cover.
  auto attributesOf = [&](Key name) { return *make<QWProperty>(object, name)->extendedAttributes(); };
  auto notes = attributesOf("notes"), cover = attributesOf("cover");
  EXPECT_FALSE(notes.serializable() || notes.comparable() || notes.copiable() || notes.deepCopy());
  EXPECT_TRUE(notes.editable() && notes.hashable());
  EXPECT_TRUE(cover.creatable() && cover.deepCopy() && cover.serializable() && cover.editable());
  EXPECT_TRUE(attributesOf("shelves").multiLineEnabled());
  EXPECT_EQ(attributesOf("shelves").contentType(), &Drawer::theClass());
  EXPECT_EQ(attributesOf("drawers").contentType(), &Drawer::theClass());
  // The extra options do not reach the attribute string of the runtime.
  EXPECT_EQ(Declared::theClass().property("notes")->attributes(), "T@\"NSString\",C,N,V_notes");
}

TEST(ExtendedAttributes, ConfigureEditors) {
  QWPropertyExtendedAttributes attributes;
  EXPECT_TRUE(attributes.editable());
  EXPECT_FALSE(attributes.multiLineEnabled() || attributes.multiSelectionEnabled() || attributes.minimumDate() ||
               attributes.placeholderValue() || attributes.textInputFormatterBlock());
  // The three unset numbers are checked together by their sum.
  EXPECT_EQ(attributes.minuteInterval() + attributes.minimumLength() + attributes.maximumLength(), -3);
  EXPECT_EQ(attributes.presentationStyle(), 0);
  // There is no dictionary until the first attribute is set.
  EXPECT_FALSE(attributes.attributes());

  attributes.setMinimumLength(3);
  attributes.setPlaceholderValue(as<NSNumber>(box(10)));
  size_t longest = 5;
  // The block captures its limit by value and the local variable is cleared below, so the later
  // call proves that the attributes hold their own copy. "Alba" has 4 characters, fewer than 5.
  QWTextInputFormatter isShort = [longest](auto&, NSRange, const String& text) { return text->length() < longest; };
  attributes.setTextInputFormatterBlock(isShort);
  isShort = nullptr;
  EXPECT_EQ(attributes.minimumLength(), 3);
  EXPECT_TRUE(equal(attributes.placeholderValue(), box(10)));
  EXPECT_TRUE(attributes.textInputFormatterBlock()(nullptr, {}, "Alba"));
  // Values are stored under a key made of the class, the editor and the attribute, so the getter
  // and the dictionary give the same number.
  auto key = "QWPropertyExtendedAttributes_QWNSStringPropertyCellController_minimumLength";
  EXPECT_TRUE(equal(attributes.attributes()->objectForKey(key), box(3)));
}

TEST(Property, KeepsTheObjectToWhichItsKeyPathFirstLed) {
  auto first = shelf("first"), second = shelf("second"), third = shelf("third");
  first->setNext(second);
  // The path is followed once, here. The property holds on to the second shelf, and moving the
  // first shelf on to the third does not redirect it.
  auto title = make<QWProperty>(first, "next.title");
  first->setNext(third);
  title->setValue("changed");
  EXPECT_TRUE(equal(second->title(), "changed"));
  EXPECT_TRUE(equal(title->value(), "changed"));
  EXPECT_TRUE(equal(title->name(), "title"));
  EXPECT_EQ(title->type(), &NSString::theClass());
  // Equality and hash depend on the object and property reached, not on the path that led there.
  EXPECT_TRUE(equal(title, make<QWProperty>(second, "title")));
  EXPECT_EQ(title->hash(), make<QWProperty>(second, "title")->hash());
  EXPECT_FALSE(equal(title, title->copy()));  // the key path leads to another object now

  auto objectProperty = make<QWProperty>(first);
  EXPECT_EQ(objectProperty->value(), first);
  EXPECT_EQ(objectProperty->type(), &Shelf::theClass());
  // The third shelf has no next, so the property has no target: writing does nothing and reading
  // gives null.
  auto missing = make<QWProperty>(third, "next.title");
  missing->setValue("x");
  EXPECT_FALSE(missing->value());

  Log log;
  auto unknown = make<QWProperty>(first, "nothing");
  EXPECT_FALSE(unknown->value());
  unknown->setValue("x");
  // Reading and writing an unknown key log one message each. The broken path below adds a single
  // one.
  EXPECT_EQ(log.lines.size(), 2u);
  EXPECT_TRUE(log.has("Shelf has no key nothing"));
  EXPECT_FALSE(make<QWProperty>(first, "nothing.title")->value());
  EXPECT_EQ(log.lines.size(), 3u);
}

class PriceTag : public NSObject {
  OBJECT(PriceTag, NSObject)
  PROPERTY(String, title, setTitle)
  PROPERTY(Ref<NSURL>, page, setPage)
  PROPERTY(Ref<NSNumber>, price, setPrice)
  PROPERTY(bool, isReduced, setIsReduced)
  PROPERTY(Ref<Drawer>, place, setPlace)
};
IMPLEMENT(PriceTag)

TEST(Property, ConvertsValuesOfOtherTypes) {
  // Each row sets a value of another type and gives the text of what is stored. "YES" becomes a
  // true boolean, which prints as 1.
  struct {
    const char* property;
    Object value;
    const char* expected;
  } cases[] = {{"title", box(7), "7"},
               {"page", "http://a.org/b", "http://a.org/b"},
               {"page", nullptr, "(null)"},
               {"price", "4.5", "4.5"},
               {"isReduced", "YES", "1"}};
  auto tag = make<PriceTag>();
  for (auto& c : cases) {
    auto property = make<QWProperty>(tag, c.property);
    property->setValue(c.value);
    // Formatting turns strings, numbers, URLs and null into text, so one column can hold every
    // expected result.
    EXPECT_EQ(format("%@", property->value())->utf8(), c.expected) << c.property;
  }
  Log log;
  make<QWProperty>(tag, "place")->setValue("no drawer");
  EXPECT_TRUE(log.has("object of type 'Drawer' can only be set from dictionary"));
  make<QWProperty>(tag, "title")->setValue(make<QWObject>());
  EXPECT_TRUE(log.has("PriceTag.title does not take QWObject"));
}

TEST(Property, CanOutliveItsObjectIfItIsWeak) {
  auto s = shelf("one");
  auto title = QWProperty::weakPropertyWithObjectKeyPath(s, "title");
  auto films = QWProperty::weakPropertyWithObjectKeyPath(s, "films");
  EXPECT_TRUE(equal(title->value(), "one"));
  // This drops the only strong reference. From here on writing and editing do nothing, reading
  // gives null and the count is 0.
  s = nullptr;
  title->setValue("two");
  EXPECT_FALSE(title->value());
  films->insertObjectsAtIndexes(arrayOf("a"), make<NSIndexSet>(0));
  films->removeAllObjects();
  EXPECT_EQ(films->count(), 0u);
}

TEST(Property, IsReadOnlyForAnEntryOfADictionary) {
  auto d = make<NSMutableDictionary>();
  d->setObjectForKey("Alba", "title");
  d->setObjectForKey(make<NSMutableArray>(), box(7));
  // An entry reached by a key path can be read but not changed; a write leaves the dictionary as
  // it was and logs a message.
  auto title = make<QWProperty>(d, "title");
  EXPECT_TRUE(equal(title->value(), "Alba"));
  EXPECT_EQ(title->type(), &NSString::theClass());
  Log log;
  title->setValue("Notte");
  EXPECT_TRUE(equal(d["title"], "Alba"));
  EXPECT_TRUE(log.has("Could not set property value cause it is readonly "));

  // Made with the key itself, the property can write to the dictionary. The key may be a number,
  // whose text then serves as the name.
  auto seven = QWProperty::propertyWithDictionaryKey(d, box(7));
  EXPECT_TRUE(equal(seven->name(), "7"));
  seven->setValue(arrayOf("a", "b"));
  EXPECT_TRUE(equal(d[box(7)], arrayOf("a", "b")));
}

TEST(Property, EditsListsWithTheOperationsOfTheirOwner) {
  auto owner = shelf("one"), parent = shelf("parent");
  parent->setNext(owner);

  auto films = make<QWProperty>(owner, "films");
  // The range gives the indexes 0, 1 and 2, one for each object. Removing index 1 afterwards takes
  // out "b".
  films->insertObjectsAtIndexes(arrayOf("a", "b", "c"), make<NSIndexSet>(NSRange{0, 3}));
  films->removeObjectsAtIndexes(make<NSIndexSet>(1));
  EXPECT_TRUE(equal(owner->films(), arrayOf("a", "c")));
  EXPECT_EQ(films->count(), 2u);
  films->removeAllObjects();
  EXPECT_EQ(films->count(), 0u);

  auto labels = make<QWProperty>(parent, "next.labels");
  labels->setValue(arrayOf("x", "y"));  // read-only, so the values are appended
  labels->setValue(arrayOf("z"));
  EXPECT_TRUE(equal(owner->labels(), arrayOf("x", "y", "z")));
  labels->removeAllObjects();
  EXPECT_EQ(owner->labels()->count(), 0u);
  // Two insertions and one removal make three calls, all on the shelf at the end of the path and
  // none on the parent where it starts.
  EXPECT_EQ(owner->calls, 3);
  EXPECT_EQ(parent->calls, 0);

  Log log;
  make<QWProperty>(owner, "genres")->setValue(arrayOf("drama"));  // the owner has no operations to edit this list
  EXPECT_TRUE(log.has("Shelf can't set the key genres"));
  // The title is text, so the list operations refuse it with a message.
  make<QWProperty>(owner, "title")->removeObjectsAtIndexes(make<NSIndexSet>(0));
  EXPECT_TRUE(log.has("invalid property type"));
}

}  // namespace
