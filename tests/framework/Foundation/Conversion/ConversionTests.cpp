/*
 * Converts loose values such as texts, numbers, lists and dictionaries to the types of properties
 * and classes, and back to text. transformInProperty() stores a value in the property that a
 * QWProperty describes, while transformToClass() returns a new value. LooseFilm offers properties
 * of many types, and its methods ending in ExtendedAttributes add labels, enum names and content
 * types. LoosePerson brings a converter from text, and LooseActor counts the calls that follow a
 * conversion. The conversion counter and registered converters outlive a single test.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Time/NSTimeZone.h"
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"
#include "tests/Log.h"

namespace {

// The values 1, 2 and 4 differ from the positions 0, 1 and 2, so mixing up the two would be
// noticed.
enum Quality : int32_t { Low = 1, High, Best = 4 };

class LoosePerson : public NSObject {
  OBJECT(LoosePerson, NSObject)
  PROPERTY(String, name, setName)

  static Object convertFromNSString(Class& receiver, const String& name) {
    // Counts for subclasses too, and over all tests, so a test has to reset it before it compares.
    ++conversions;
    // Creates an object of the receiving class, which lets LooseActor use this converter and still
    // get a LooseActor.
    auto person = as<LoosePerson>(receiver.create());
    person->setName(name);
    return person;
  }
  OPERATION("convertFromNSString:", convertFromNSString)
  static inline int conversions = 0;
};
class LooseActor : public LoosePerson {
  OBJECT(LooseActor, LoosePerson)
  void finish() { ++finished; }
  // Called by this name once an object is filled. A counter instead of a flag also reveals a
  // second call.
  OPERATION("postProcessAfterConversion", finish)
  int finished = 0;
};

// Some properties are here for the limits: 'path' has a type that can't be converted, 'anything'
// names no class, and 'credits' doesn't say what its elements are.
class LooseFilm : public NSObject {
  OBJECT(LooseFilm, NSObject)
  PROPERTY(String, title, setTitle)
  PROPERTY(Ref<NSMutableString>, notes, setNotes)
  PROPERTY(int, year, setYear)
  PROPERTY(bool, isNew, setIsNew)
  PROPERTY(float, rating, setRating)
  PROPERTY(Quality, quality, setQuality)
  PROPERTY(uint64_t, formats, setFormats)
  PROPERTY(CGSize, posterSize, setPosterSize)
  PROPERTY(Class*, kind, setKind)
  PROPERTY(Selector, action, setAction)
  PROPERTY(const char*, path, setPath)
  PROPERTY(Date, released, setReleased)
  PROPERTY(Ref<LoosePerson>, director, setDirector)
  PROPERTY(Array, actors, setActors)
  PROPERTY(Ref<NSMutableSet>, tags, setTags)
  PROPERTY(Array, credits, setCredits)
  PROPERTY(Object, anything, setAnything)

  static Object newFilm(Class& receiver, const String&) { return receiver.create(); }
  // The name doesn't follow the pattern 'convertFrom...', so this method is used only after it has
  // been registered as a converter.
  OPERATION("newFilm:", newFilm)

  void qualityExtendedAttributes(QWPropertyExtendedAttributes& a) {
    // Names and values belong together by position.
    a.setEnumDescriptor(QWEnumDefinitionFunc("Quality", false, "Low, High, Best", {Low, High, Best}));
  }
  OPERATION("qualityExtendedAttributes:", qualityExtendedAttributes)
  void formatsExtendedAttributes(QWPropertyExtendedAttributes& a) {
    // Here several names can apply at once. 'Sides' is 3 and thus covers the bits of 'Left' and
    // 'Right'.
    a.setEnumDescriptor(QWEnumDefinitionFunc("Formats", true, "None, Left, Right, Top, Sides", {0, 1, 2, 4, 3}));
  }
  OPERATION("formatsExtendedAttributes:", formatsExtendedAttributes)
  void actorsExtendedAttributes(QWPropertyExtendedAttributes& a) { a.setContentType(&LoosePerson::theClass()); }
  // With this type, a plain text in the list can become a LoosePerson.
  OPERATION("actorsExtendedAttributes:", actorsExtendedAttributes)
  void ratingExtendedAttributes(QWPropertyExtendedAttributes& a) {
    a.setValuesAndLabels(dictionaryOf({{"kBest", box(5)}}));
  }
  OPERATION("ratingExtendedAttributes:", ratingExtendedAttributes)
  void titleExtendedAttributes(QWPropertyExtendedAttributes& a) {
    a.setValuesAndLabels(dictionaryOf({{"kFirst", "Alba"}}));
  }
  OPERATION("titleExtendedAttributes:", titleExtendedAttributes)
};
IMPLEMENT(LoosePerson)
IMPLEMENT(LooseActor)
IMPLEMENT(LooseFilm)

Ref<QWProperty> property(const Object& object, Key name) { return make<QWProperty>(object, name); }

TEST(Conversion, ConvertsToTheTypeOfTheProperty) {
  auto film = make<LooseFilm>();
  // The rows share one film and run in order, so a row may replace the value of an earlier one.
  // Null isn't the same as NSNull: it sets 'isNew' to true, while NSNull sets it to false.
  // 'Left|Top | Nothing' gives 1 + 4 = 5, because the unknown name is ignored. A dictionary
  // without 'height' gives 0, not the 70 from the row before.
  struct {
    const char* property;
    Object value, expected;
  } cases[] = {
      {"year", "1960 or so", box(1960)},
      {"year", box(1961.7), box(1961)},
      {"year", nullptr, box(0)},
      {"isNew", " Yes\t", box(true)},
      {"isNew", "false", box(false)},
      {"isNew", box(256), box(false)},
      {"isNew", nullptr, box(true)},
      {"isNew", NSNull::null(), box(false)},
      {"rating", "0.3", box(0.3f)},
      {"rating", "kBest", box(5)},
      {"rating", nullptr, box(0)},
      {"quality", " Best ", box(4)},
      {"quality", "best", box(0)},
      {"quality", "2", box(0)},
      {"quality", box(2), box(2)},
      {"formats", "Left|Top | Nothing", box(5)},
      {"posterSize", "46 70", box(CGSize{46, 70})},
      {"posterSize", dictionaryOf({{"width", "3"}}), box(CGSize{3, 0})},
      {"posterSize", nullptr, box(CGSize{10, 10})},
      {"kind", "LoosePerson", &LoosePerson::theClass()},
      {"action", "play:", box(Selector("play:"))},
      {"title", "Notte", "Notte"},
      {"title", "kFirst", "Alba"},  // "kFirst" is a label of this value
      {"title", box(1234567.25), "1234567.25"},
      {"title", arrayOf(7), "7"},
      {"title", NSNull::null(), nullptr},
      {"notes", "n", "n"},
      {"notes", box(5), "5"},
  };
  for (auto& c : cases) {
    transformInProperty(c.value, property(film, c.property));
    EXPECT_TRUE(equal(film->valueForKey(c.property), c.expected))
        << c.property << " " << format("%@ gives %@", c.value, film->valueForKey(c.property))->utf8();
  }
  // Comparing contents wouldn't show whether the string can be changed, so the class itself is
  // checked.
  EXPECT_EQ(&film->notes()->isa(), &NSMutableString::theClass());

  transformInProperty("Eva", property(film, "director"));
  EXPECT_TRUE(equal(film->director()->name(), "Eva"));
  // The date is compared after conversion back to text, which avoids a point in time that depends
  // on the time zone.
  transformInProperty("1970-01-02", property(film, "released"));
  EXPECT_TRUE(equal(transformPropertyToClass(property(film, "released"), &NSString::theClass()), "1970-01-02"));
}

TEST(Conversion, ThrowsForUnsupportedTypes) {
  auto film = make<LooseFilm>();
  auto reason = [&](const char* name, const Object& value) -> std::string {
    try {
      transformInProperty(value, property(film, name));
    } catch (const NSException& e) {
      return e.reason;
    }
    // Reached when nothing is thrown; the empty text then fails the comparison.
    return "";
  };
  EXPECT_EQ(reason("path", "x"), "Not supported");
  EXPECT_EQ(reason("released", box(1)), "object of type 'NSDate' can only be set from dictionary");
  // The property is declared as a plain Object, so there is no class name to put into the message.
  EXPECT_EQ(reason("anything", "x"), "object of type '(null)' can only be set from dictionary");
}

TEST(Conversion, WritesLabelsBackAsTheyAreRead) {
  auto film = make<LooseFilm>();
  auto text = [&](const char* name) { return transformPropertyToClass(property(film, name), &NSString::theClass()); };
  film->setQuality(High);
  EXPECT_TRUE(equal(text("quality"), "High"));
  film->setFormats(6);
  // 6 is 2 + 4, hence 'Right' and 'Top'.
  EXPECT_TRUE(equal(text("formats"), "Right | Top"));
  film->setFormats(3);
  // Every name whose bits are all set is written, so 3 also gives 'Sides'. Reading this back
  // combines 1, 2 and 3 to 3 again, so the overlap does no harm.
  EXPECT_TRUE(equal(text("formats"), "Left | Right | Sides"));
  transformInProperty(text("formats"), property(film, "formats"));
  EXPECT_EQ(film->formats(), 3u);
  film->setFormats(0);
  // 'None' is never written for 0; the text stays empty.
  EXPECT_TRUE(equal(text("formats"), ""));
}

TEST(Conversion, ConvertsListsElementByElement) {
  auto film = make<LooseFilm>();
  auto eva = make<LooseActor>();
  // Each element takes a different way: the text uses the converter, the existing actor is kept as
  // it is, NSNull is dropped, and '@class' selects a subclass. Four elements therefore give three.
  transformInProperty(arrayOf("Ada", eva, NSNull::null(), dictionaryOf({{"name", "Bo"}, {"@class", "LooseActor"}})),
                      property(film, "actors"));
  ASSERT_EQ(film->actors()->count(), 3u);
  EXPECT_TRUE(equal(as<LoosePerson>(film->actors()[0])->name(), "Ada"));
  EXPECT_EQ(film->actors()[1], eva);
  auto bo = as<LooseActor>(film->actors()[2]);
  EXPECT_TRUE(equal(bo->name(), "Bo"));
  EXPECT_EQ(bo->finished, 1);

  transformInProperty(arrayOf("a", "b", "a"), property(film, "tags"));
  // The target is a set, so the second 'a' is lost.
  EXPECT_EQ(film->tags()->count(), 2u);

  Log log;
  transformInProperty(arrayOf(dictionaryOf({{"@class", "LoosePerson"}}), 5, dictionaryOf({{"name", "x"}})),
                      property(film, "credits"));
  // Without a content type, a dictionary must name its class. The last one doesn't, so it is left
  // out with a message, while the number 5 stays.
  EXPECT_EQ(film->credits()->count(), 2u);
  EXPECT_TRUE(is<LoosePerson>(film->credits()[0]));
  EXPECT_TRUE(log.has("No @class defined in "));
  // A list can stand for a single value only if it has one element; two give null and a message.
  EXPECT_FALSE(transformToClass(arrayOf("a", "b"), &LoosePerson::theClass()));
  EXPECT_TRUE(log.has("too much elements in array"));
}

TEST(Conversion, FillsObjectsFromDictionaries) {
  auto film = make<LooseFilm>();
  auto director = property(film, "director");
  // 'unknown' matches no property and must not stop the others from being set.
  transformInProperty(dictionaryOf({{"@class", "LooseActor"}, {"name", "Eva"}, {"unknown", "x"}}), director);
  auto eva = as<LooseActor>(film->director());
  ASSERT_TRUE(eva);
  EXPECT_EQ(eva->finished, 1);
  transformInProperty(dictionaryOf({{"name", "Ada"}}), director);  // fills the existing object
  EXPECT_EQ(film->director(), eva);
  EXPECT_TRUE(equal(eva->name(), "Ada"));

  // No class is declared for this property, so '@class' alone decides what is created.
  transformInProperty(dictionaryOf({{"@class", "LoosePerson"}}), property(film, "anything"));
  EXPECT_TRUE(is<LoosePerson>(film->anything()));
  transformInProperty(NSNull::null(), director);
  EXPECT_FALSE(film->director());
}

TEST(Conversion, CreatesUsableObjectsOfAnyClass) {
  for (auto type : Class::all()) {
    // The second letter tells them apart: it is a capital in 'NSDate' but not in 'LoosePerson'.
    bool hasPrefix = isupper(type->name()[1]);  // the test classes have no prefix
    auto object = hasPrefix ? transformToClass(dictionaryOf({{"@class", type->name()}}), nullptr) : nullptr;
    // Classes that can't be created from an empty description give null and are skipped.
    if (!object) continue;
    // The results don't matter here. An object without any values must survive being described and
    // hashed.
    format("%@", object);
    object->hash();
    EXPECT_TRUE(equal(object, object)) << type->name();
  }
}

TEST(Conversion, RejectsObjectsOfOtherClasses) {
  auto film = make<LooseFilm>();
  auto eva = make<LoosePerson>();
  Log log;
  // A wrong '@class' is only logged, whereas a finished object of the wrong class, as in the list
  // below, raises an exception. In that case the property keeps its former value.
  transformInProperty(dictionaryOf({{"@class", "LooseFilm"}}), property(film, "director"));
  EXPECT_TRUE(log.has("class 'LooseFilm' can't be used where 'LoosePerson' is expected"));
  film->setDirector(eva);
  EXPECT_THROW(transformInProperty(arrayOf(film), property(film, "director")), NSException);
  EXPECT_EQ(film->director(), eva);
  EXPECT_FALSE(objectFromDictionary(LoosePerson::theClass(), dictionaryOf({{"@class", "NobodyIsCalledThis"}})));
}

TEST(Conversion, UsesTheConverterOfASuperclass) {
  // Other tests use the same converter, so the count has to start again here.
  LoosePerson::conversions = 0;
  EXPECT_TRUE(is<LooseActor>(transformToClass("Eva", &LooseActor::theClass())));
  EXPECT_TRUE(is<LoosePerson>(transformToClass("Ada", &LoosePerson::theClass())));
  EXPECT_EQ(LoosePerson::conversions, 2);
  EXPECT_TRUE(equal(convertFromObject(NSNumber::theClass(), "3.5"), box(3.5)));
  // The whole text must be a number: '3,5' is rejected, not cut down to 3.
  EXPECT_FALSE(convertFromObject(NSNumber::theClass(), "3,5"));
}

TEST(Conversion, PrefersRegisteredConverters) {
  // Takes the class from an actual string, because the identifier needs the class that such
  // objects really have.
  auto fromText = identifierForSourceClassTargetClass(&String("Eva")->isa(), &LooseActor::theClass());
  // The first conversion finds the method and stores it, so that the lookup below has an entry to
  // return.
  transformToClass("Eva", &LooseActor::theClass());
  auto found = converterWithIdentifier(fromText);
  EXPECT_EQ(found[QWNSValueTransformerCacheClassTag], Object(&LooseActor::theClass()));
  EXPECT_EQ(unboxed<Selector>(found[QWNSValueTransformerCacheSelectorTag]), Selector("convertFromNSString:"));

  auto toFilm = identifierForSourceClassTargetClass(fromText.sourceClass, &LooseFilm::theClass());
  static bool isRegistered = false;  // the converter stays registered when the tests are repeated
  // exchange() returns the former value: the first run expects no converter, and repeated runs in
  // the same process expect one.
  EXPECT_EQ(bool(converterWithIdentifier(toFilm)), std::exchange(isRegistered, true));
  registerConverterWithIdentifierSelectorClassSelector(toFilm, LooseFilm::theClass(), "newFilm:");
  EXPECT_TRUE(is<LooseFilm>(transformToClass("Notte", &LooseFilm::theClass())));
}

TEST(Conversion, WritesValuesAsTexts) {
  constexpr double noon = 43200;  // 12:00 on January 1, 1970; `offset` adjusts it to the local time zone
  // In a zone two hours ahead, the offset is 7200, and 43200 - 7200 = 36000 is 10:00 GMT or 12:00
  // local time. The local date is therefore January 1 in any zone.
  auto offset = NSTimeZone::defaultTimeZone()->secondsFromGMTForDate(make<NSDate>(noon));
  struct {
    Object value;
    const char* text;
  } cases[] = {
      {box(CGSize{0.5, 1234567}), "0.5 1234567"},
      {box(CGRect{{1, 2}, {float(0.3), 4}}), "1 2 0.3 4"},
      {box(CGAffineTransform()), "1 0 0 1 0 0"},
      {make<NSIndexPath>(std::vector<int64_t>{1, 2, 3}), "1 2 3"},
      {&LoosePerson::theClass(), "LoosePerson"},
      {box(12345678), "12345678"},
      {box(0.1f), "0.1"},
      {make<NSDate>(noon - double(offset)), "01 January 1970"},
  };
  for (auto& c : cases) {
    auto text = transformToClass(c.value, &NSString::theClass());
    EXPECT_TRUE(equal(text, c.text)) << text->description()->utf8();
  }
  // Two spaces in a row enclose an empty part, which is read as 0, so the path gets four indexes
  // instead of three.
  EXPECT_TRUE(
      equal(transformToClass("1 2  3", &NSIndexPath::theClass()), make<NSIndexPath>(std::vector<int64_t>{1, 2, 0, 3})));
  EXPECT_TRUE(equal(transformToClass("", &NSIndexPath::theClass()), make<NSIndexPath>()));
  EXPECT_TRUE(equal(send(NSValue::theClass(), "convertCGPointToNSString:", {box(CGPoint{1, 2})}), "1 2"));
  auto day = send(NSDate::theClass(), "convertFromNSString:withFormat:", {"2.1.1970", "d.M.yyyy"});
  EXPECT_TRUE(equal(send(NSDate::theClass(), "convertToNSString:withFormat:", {day, "yyyy-MM-dd"}), "1970-01-02"));
  // This number doesn't fit into a signed 64-bit integer, so both directions have to treat it as
  // unsigned.
  auto largest = transformToClass(box(UINT64_MAX), &NSString::theClass());
  EXPECT_EQ(convertUnsignedLongLongFromObject(largest), UINT64_MAX);
  Log log;
  // A struct without a converter gives an empty text, and the message names the method that was
  // looked for.
  EXPECT_TRUE(equal(transformToClass(box(NSRange{1, 2}), &NSString::theClass()), ""));
  EXPECT_TRUE(log.has("convertFormat_QQ_toNSString:"));
  auto person = make<LoosePerson>();
  // A class without a converter to text falls back to the object's description, followed by the
  // address of its class, not of the object.
  EXPECT_TRUE(
      equal(transformToClass(person, &NSString::theClass()), format("%@ : <%p>", person, &LoosePerson::theClass())));
}

}  // namespace
