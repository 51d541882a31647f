/*
 * Checks how dictionaries become records and how arrays fill their collections. festival() passes
 * a dictionary to objectFromDictionary, which looks for a living record with the same uniqueId
 * before it makes one; the identifiers are therefore state that the tests share, and they use
 * different ones. Other tests write through QWProperty, whose target decides what becomes of the
 * value.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/ModelObjectRegistry.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "tests/Log.h"

namespace {

class Festival : public QWObject {
  OBJECT(Festival, QWObject)
  PROPERTY(Ref<QWArrayCollection>, guests, setGuests)
  void guestsExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    // Makes the elements of guests festivals, so dictionaries in an array become records. The
    // prizes have no such method and keep their elements as they are.
    attributes.setContentType(&Festival::theClass());
  }
  OPERATION("guestsExtendedAttributes:", guestsExtendedAttributes)
  PROPERTY(Ref<QWArrayCollection>, prizes, setPrizes)

  PROPERTY(String, title, setTitle)
  void titleChanged() { wasLoading = isLoading(); }
  // Notes the loading state at the moment the title is set, because the record has finished
  // loading by the time objectFromDictionary returns.
  OPERATION("titleChanged", titleChanged)
  bool wasLoading = false;
};
class Fair : public QWObject {
  OBJECT(Fair, QWObject)
};
IMPLEMENT(Festival)
IMPLEMENT(Fair)

Ref<Festival> festival(const Dictionary& source) {
  return as<Festival>(objectFromDictionary(Festival::theClass(), source));
}

TEST(RecordConversion, FindsTheExistingRecordOfAnIdentifier) {
  auto alba = festival(dictionaryOf({{"uniqueId", "7"}, {"title", "Alba"}}));
  EXPECT_TRUE(alba->wasLoading);
  EXPECT_FALSE(alba->isLoading());
  EXPECT_EQ(objectWithUniqueId("7"), alba);
  EXPECT_EQ(festival(dictionaryOf({{"uniqueId", "7"}, {"title", "Notte"}})), alba);
  EXPECT_TRUE(equal(alba->title(), "Notte"));

  // A record of another class isn't used, and keeps its identifier.
  auto fair = objectFromDictionary(Fair::theClass(), dictionaryOf({{"uniqueId", "7"}}));
  EXPECT_TRUE(is<Fair>(fair));
  EXPECT_EQ(objectWithUniqueId("7"), alba);
}

TEST(RecordConversion, ARecordWithoutIdentifierIsANewOne) {
  auto unnamed = festival(dictionaryOf({{"uniqueId", ""}}));
  // The unnamed record is still alive here, so an empty identifier that was registered like others
  // could be found again.
  EXPECT_NE(festival(dictionaryOf({{"title", "Alba"}})), unnamed);
}

TEST(RecordConversion, IsStillLoadingAfterACircularReference) {
  auto circular = dictionaryOf({{"uniqueId", "8"}, {"title", "Alba"}});
  // The guest has the identifier of the record that is being filled, so it is that record. The end
  // of the inner load must not end the outer one, or a title set afterwards would see a record
  // that isn't loading.
  auto alba = festival(dictionaryOf({{"uniqueId", "8"}, {"guests", arrayOf(circular)}, {"title", "Notte"}}));
  EXPECT_EQ(alba->guests()->objectAtIndex(0), alba);
  EXPECT_TRUE(alba->wasLoading);
  EXPECT_FALSE(alba->isLoading());
  // The record is in its own list of guests. Emptying the list breaks this cycle of references.
  alba->guests()->removeAllObjects();
}

TEST(RecordConversion, FillsCollections) {
  auto one = make<Festival>();
  transformInProperty(arrayOf(dictionaryOf({{"title", "a"}}), dictionaryOf({{"title", "b"}})),
                      make<QWProperty>(one, "guests"));
  ASSERT_EQ(one->guests()->count(), 2);
  EXPECT_TRUE(equal(as<Festival>(one->guests()->objectAtIndex(1))->title(), "b"));
  transformInProperty(arrayOf("x", 5), make<QWProperty>(one, "prizes"));
  EXPECT_TRUE(equal(one->prizes()->allObjects(), arrayOf("x", 5)));
  EXPECT_EQ(as<QWCollection>(transformToClass(arrayOf("x"), &QWCollection::theClass()))->count(), 1);

  auto prizes = make<QWProperty>(one, "prizes");
  // Edits the collection through the property that holds it.
  prizes->insertObjectsAtIndexes(arrayOf("y"), make<NSIndexSet>(1));
  EXPECT_EQ(prizes->count(), 3u);
  prizes->removeAllObjects();
  EXPECT_EQ(one->prizes()->count(), 0);
  one->setPrizes(nullptr);
  // Without a collection there is nothing to insert into, and none is created.
  prizes->insertObjectsAtIndexes(arrayOf("y"), make<NSIndexSet>(0));
  EXPECT_FALSE(one->prizes());
}

TEST(RecordConversion, CopiesAllPropertiesOfAnotherRecord) {
  auto one = make<Festival>(), other = make<Festival>();
  other->setTitle("Alba");
  // A property without a key stands for the whole record, so setting it copies the values of the
  // other one.
  make<QWProperty>(one)->setValue(other);
  EXPECT_TRUE(equal(one->title(), "Alba"));
}

}  // namespace
