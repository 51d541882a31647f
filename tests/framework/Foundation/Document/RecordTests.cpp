/*
 * Exercises records derived from QWObject: their start values, the operations called by name when
 * properties change, and their description, copying, comparison and archiving. FilmRecord writes
 * its hook calls to a stream, and takeCalls returns and empties that text, so an expectation
 * covers just the calls since the previous one. The smaller record classes each provide a special
 * case, such as misspelt hooks, exchanged initialization, copies made during a copy, or two
 * versions of one archived class. Some tests change state that lasts for the whole process, so
 * they use static initializers or reset it at their end.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Archives/NSKeyedArchiver.h"
#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"
#include "platform/Runtime/Exchange.h"
#include "tests/Log.h"

namespace {

// Records which of its operations were called.
class FilmRecord : public QWObject {
  OBJECT(FilmRecord, QWObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(double, rating, setRating)  // has no operation that is called after its changes
  PROPERTY(Array, awards, setAwards, Copy)
  PROPERTY(Ref<QWArrayCollection>, actors, setActors)
  PROPERTY(Ref<QWArrayCollection>, scenes, setScenes)
  PROPERTY(Ref<FilmRecord>, sequel, setSequel)
  PROPERTY(Ref<NSMutableArray>, notes, setNotes)
  READONLY(String, label)

  void postInit() override {
    super::postInit();
    // With no ratingChanged operation in this class, this assignment leaves nothing in calls, and
    // a new record starts with an empty log.
    setRating(5);
  }
  // Reads the title back from the record, so the new value must already be stored when this runs:
  // setting "Alba" logs "title Alba; ".
  void titleChanged() { calls << "title " << title()->description()->utf8() << "; "; }
  OPERATION("titleChanged", titleChanged)
  void awardsChanged() { calls << "awards; "; }
  OPERATION("awardsChanged", awardsChanged)
  void awardsObjectsAddedAtIndexes(const Array& objects, const IndexSet& indexes) { recordEdit("+", objects, indexes); }
  OPERATION("awardsObjectsAdded:atIndexes:", awardsObjectsAddedAtIndexes)
  void awardsObjectsReplacedByObjectsAtIndexes(const Array& former, const Array& current, const IndexSet& indexes) {
    // A replacement is logged as a removal and an addition at the same indexes, so "B" in place of
    // "b" at 1 gives "-(b){1}; +(B){1}; ".
    recordEdit("-", former, indexes);
    recordEdit("+", current, indexes);
  }
  OPERATION("awardsObjectsReplaced:byObjects:atIndexes:", awardsObjectsReplacedByObjectsAtIndexes)
  void actorsObjectsAddedAtIndexes(const Array& objects, const IndexSet& indexes) { recordEdit("+", objects, indexes); }
  OPERATION("actorsObjectsAdded:atIndexes:", actorsObjectsAddedAtIndexes)
  void actorsObjectsRemovedAtIndexes(const Array& objects, const IndexSet& indexes) {
    recordEdit("-", objects, indexes);
  }
  OPERATION("actorsObjectsRemoved:atIndexes:", actorsObjectsRemovedAtIndexes)
  void scenesChanged() { calls << "scenes; "; }
  // Unlike actors, scenes has no operation for added or removed objects, so edits inside its list
  // leave no trace in the log.
  OPERATION("scenesChanged", scenesChanged)
  void notesExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    // Makes notes start as an empty list instead of null, and makes a copy of the record copy the
    // listed objects too.
    attributes.setCreatable(true);
    attributes.setDeepCopy(true);
  }
  OPERATION("notesExtendedAttributes:", notesExtendedAttributes)

  void recordEdit(const char* sign, const Array& objects, const IndexSet& indexes) {
    calls << sign << objects->description()->utf8() << indexes->description()->utf8() << "; ";
  }
  std::string takeCalls() {
    // The text has to be taken before the stream is emptied, or the calls would be lost.
    auto all = calls.str();
    calls.str("");
    return all;
  }
  std::ostringstream calls;
};
IMPLEMENT(FilmRecord)
String FilmRecord::label() const { return "film"; }

// Adds nothing of its own, which shows that inherited properties and hooks work in a subclass and
// lets comparison meet two different classes.
class ShortFilmRecord : public FilmRecord {
  OBJECT(ShortFilmRecord, FilmRecord)
};
IMPLEMENT(ShortFilmRecord)

class MisspeltRecord : public FilmRecord {
  OBJECT(MisspeltRecord, FilmRecord)
  void raitngChanged() {}
  // Two letters of the inherited property rating are swapped here, and the next name has one
  // letter too many for sequel. Both are close enough to get a suggestion.
  OPERATION("raitngChanged", raitngChanged)
  void sequellExtendedAttributes(QWPropertyExtendedAttributes&) {}
  OPERATION("sequellExtendedAttributes:", sequellExtendedAttributes)
  void listChanged() {}  // no property has a similar name, so this operation isn't reported
  OPERATION("listChanged", listChanged)
};
IMPLEMENT(MisspeltRecord)
TEST(Record, ReportsMisspeltHooks) {
  // Keeping the lines in a static lets the test pass again when it is repeated in the same
  // process.
  static const auto lines = [] {  // the mistakes are only logged once per process
    Log log;
    make<MisspeltRecord>();
    return log.lines;
  }();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_TRUE(lines[0].ends_with("is ratingChanged meant?"));
  EXPECT_TRUE(lines[1].ends_with("is sequelExtendedAttributes: meant?"));
}

TEST(Record, StartsWithItsCreatableProperties) {
  // The class is chosen by the argument at run time, so the call through FilmRecord still creates
  // a ShortFilmRecord.
  auto film = as<FilmRecord>(FilmRecord::object(ShortFilmRecord::theClass()));
  EXPECT_EQ(film->isa().name(), "ShortFilmRecord");
  EXPECT_EQ(film->actors()->count(), 0);
  EXPECT_EQ(film->notes()->count(), 0u);
  EXPECT_EQ(film->rating(), 5);
  // A plain array property isn't created in advance and starts as null. The next line shows that
  // an unknown key also gives null instead of an exception.
  EXPECT_FALSE(film->awards());
  EXPECT_FALSE(film->valueForKey("nothing"));
  EXPECT_EQ(film->takeCalls(), "");
}

// Another file may add a step to the initialization of all records of a class.
class PreparedRecord : public QWObject {
  OBJECT(PreparedRecord, QWObject)
  PROPERTY(String, title, setTitle)
  void preparedPostInit() {
    // Once the operations are exchanged, this name leads to the original postInit. Without the
    // exchange the call would reach this method again and never end.
    send(*this, "preparedPostInit");  // calls the former implementation
    setTitle("prepared");
  }
  OPERATION("preparedPostInit", preparedPostInit)
};
IMPLEMENT(PreparedRecord)

TEST(Record, CanBeInitializedByOtherFiles) {
  // A second exchange would swap the implementations back, so the static limits it to one per
  // process. The comma expression only supplies a value to store.
  static const bool areExchanged =
      (exchangeOperations(PreparedRecord::theClass(), "postInit", "preparedPostInit"), true);
  ASSERT_TRUE(areExchanged);
  EXPECT_TRUE(equal(make<PreparedRecord>()->title(), "prepared"));
}

TEST(Record, CallsTheOperationsNamedAfterItsProperties) {
  auto film = make<ShortFilmRecord>();
  film->setTitle("Alba");
  film->setRating(1);
  EXPECT_EQ(film->takeCalls(), "title Alba; ");

  // Edits made through this array reach the property itself, so they call the same operations as a
  // change of the record.
  auto awards = film->mutableArrayValueForKey("awards");
  awards->addObjectsFromArray(arrayOf("a", "b"));
  awards->replaceObjectAtIndexWithObject(1, "B");
  awards->removeObjectAtIndex(0);
  // The addition logs "+(a, b){0-1}; awards; " and the replacement "-(b){1}; +(B){1}; awards; ".
  // The removal logs only "awards; ", because the class has no operation for removed awards.
  EXPECT_EQ(film->takeCalls(), "+(a, b){0-1}; awards; -(b){1}; +(B){1}; awards; awards; ");

  auto first = film->actors(), second = make<QWArrayCollection>(arrayOf("x"));
  first->addObject("Eva");
  // Observation moves to the new list with this assignment: "lost" in the former list goes
  // unnoticed, while the removal of "x" from the new one is logged. The assignment itself logs
  // nothing, as there is no actorsChanged.
  film->setActors(second);
  first->addObject("lost");
  second->removeAllObjects();
  EXPECT_EQ(film->takeCalls(), "+(Eva){0}; -(x){0}; ");
  film->setActors(nullptr);
  second->addObject("lost");

  film->scenes()->addObject("one");  // only the property is observed, not the content of its list
  film->setScenes(second);
  EXPECT_EQ(film->takeCalls(), "scenes; ");

  // A notification with a null context calls no hook, even though its key and object match an
  // observed property.
  film->observeValueForKeyPathOfObjectChangeContext("title", film, {NSKeyValueChangeSetting, {}, {}, {}}, nullptr);
  EXPECT_EQ(film->takeCalls(), "");
  film->uninitializeKVO();
  film->setTitle("Notte");
  EXPECT_EQ(film->takeCalls(), "");
}

TEST(Record, CanStopObservingItsCollections) {
  auto film = make<FilmRecord>();
  // The hooks must also stay silent for a list that is first used after observation has ended.
  film->uninitializeKVO();
  film->actors()->addObject("Eva");
  EXPECT_EQ(film->takeCalls(), "");
}

TEST(Record, HasAnIdentityAndFlags) {
  auto film = make<FilmRecord>();
  film->setIsLoading(true);
  film->setUniqueId("7");
  // Receiving an identifier ends the loading state.
  EXPECT_FALSE(film->isLoading());
  film->setUniqueId("8");
  EXPECT_TRUE(equal(film->uniqueId(), "8"));
  // The first identifier also became the object's name, and the later one doesn't replace it.
  EXPECT_TRUE(equal(film->objectName(), "7"));
  send(*film, "setLoading:", {box(true)});
  EXPECT_TRUE(film->isLoading());
  // The loading flag has to be reset on the way out even if the action throws, and the exception
  // must still reach the caller.
  EXPECT_THROW(film->whileLoading([&] { throw NSException(NSGenericException, "unfit"); }), NSException);
  EXPECT_FALSE(film->isLoading());
}

TEST(Record, OnlyNamesOtherRecordsInItsDescription) {
  auto film = make<FilmRecord>(), other = make<FilmRecord>();
  film->setSequel(other);
  film->setTitle("Alba");
  film->setAwards(arrayOf(film));  // a circular reference
  auto named = [](auto& f) { return format("FilmRecord : <%p>", f.get())->utf8(); };
  auto text = film->description()->utf8();
  // Inside its own awards the record appears by name and address only; describing it in full there
  // would never end.
  EXPECT_TRUE(text.starts_with(named(film) + " {\ntitle = Alba\nrating = 5\nawards = (" + named(film) + ")\n")) << text;
  EXPECT_NE(text.find("\nsequel : {" + named(other) + "}\n"), text.npos) << text;
  EXPECT_NE(text.find("\nuniqueId = (null)\n"), text.npos) << text;
  // The record holds itself through its awards, so this cycle must be cut or the record would
  // never be destroyed.
  film->setAwards(nullptr);

  // Records that refer to each other are described only once each.
  std::vector<Object> all;
  // Each of the 12 records lists all 12, so expanding every path would multiply the text by
  // roughly 11, then 10, and so on. The length limit below rules that out.
  for (int i = 0; i < 12; ++i) all.push_back(make<FilmRecord>());
  for (auto& f : all) as<FilmRecord>(f)->setAwards(make<NSArray>(all));
  EXPECT_LT(all[0]->description()->length(), 20000u);
  for (auto& f : all) as<FilmRecord>(f)->setAwards(nullptr);
}

TEST(Record, IsCopiedWithCircularReferences) {
  auto film = make<FilmRecord>(), other = make<FilmRecord>();
  film->setTitle("Alba");
  other->setTitle("Notte");
  film->notes()->addObject(other);
  other->notes()->addObject(film);
  // While other is being copied, its reference to film must lead to the copy already begun, not to
  // the original or to a further copy.
  auto copy = as<FilmRecord>(film->copy()), otherCopy = as<FilmRecord>(copy->notes()->firstObject());
  EXPECT_NE(otherCopy, other);
  EXPECT_EQ(otherCopy->notes()->firstObject(), copy);
  film->notes()->removeAllObjects();
  copy->notes()->removeAllObjects();

  // Each record of a long chain refers to the next one, and the last to the first.
  std::vector<Ref<FilmRecord>> chain(3'000);
  for (auto& record : chain) {
    record = make<FilmRecord>();
    record->setTitle("Alba");
  }
  // The remainder closes the ring: record 2,999 gets (2,999 + 1) % 3,000 = 0 as its successor.
  for (size_t i = 0; i < chain.size(); ++i) chain[i]->notes()->addObject(chain[(i + 1) % chain.size()]);
  // A description of so deep a chain is cut short with an ellipsis.
  EXPECT_TRUE(chain[0]->description()->containsString("…"));
  auto first = as<FilmRecord>(chain[0]->copy()), last = first;
  size_t length = 1;
  // Walks the copied ring until it is back at first. Since last follows one step behind, it ends
  // as the record that refers to first, and length reaches 3,000.
  for (auto next = first; (next = as<FilmRecord>(next->notes()->firstObject())) != first; last = next) ++length;
  EXPECT_EQ(length, chain.size());
  // Emptying one list in each ring is enough to break its cycle of references.
  for (auto& record : {chain[0], last}) record->notes()->removeAllObjects();
}

class StampedRecord
    : public QWObject {  // copies `stamp` whenever it is created or changed, even while another copy is being made
  OBJECT(StampedRecord, QWObject)
  PROPERTY(Array, parts, setParts, DeepCopy)
  void postInit() override {
    super::postInit();
    takeStamp();
  }
  void partsChanged() {
    takeStamp();
    // The flag is cleared as it is read, so only one change throws and later copies succeed. The
    // stamp is taken before that, so even the failed copy leaves one behind.
    if (std::exchange(breaksOff, false)) throw NSException(NSGenericException, "broken off");
  }
  OPERATION("partsChanged", partsChanged)
  void takeStamp() {
    // Starts a separate copy from within initialization or a change hook, possibly while an outer
    // copy is still running. Nothing happens as long as stamp is null.
    if (stamp) stamps.push_back(stamp->copy());
  }
  static inline Object stamp;
  static inline std::vector<Object> stamps;
  static inline bool breaksOff = false;
};
IMPLEMENT(StampedRecord)

TEST(Record, IsCopiedOnceWithinACopy) {
  auto record = make<StampedRecord>(), part = make<StampedRecord>();
  auto film = make<FilmRecord>();
  film->setTitle("Alba");
  part->setParts(arrayOf(film));
  // The same part is listed twice, and film is reachable both directly and through part, so a copy
  // meets both of them repeatedly.
  record->setParts(arrayOf(part, film, part));

  StampedRecord::stamp = film;
  StampedRecord::breaksOff = true;
  // A copy that fails midway must leave nothing behind that the two copies below would reuse.
  EXPECT_THROW(record->copy(), NSException);
  auto films = make<NSMutableSet>();
  for (int i = 0; i < 2; ++i) {
    auto parts = as<StampedRecord>(record->copy())->parts();
    // Within one copy an original has one counterpart: the first and third part stay the same
    // object, and the film inside the part is the one listed beside it.
    EXPECT_EQ(parts[0], parts[2]);
    EXPECT_EQ(as<StampedRecord>(parts[0])->parts()[0], parts[1]);
    films->addObject(parts[1]);
  }
  for (auto& stamp : StampedRecord::stamps) films->addObject(stamp);
  // The 2 stands for the film copies of the two rounds. If a stamp shared its object with a round
  // or another stamp, the set would count fewer.
  EXPECT_EQ(films->count(), StampedRecord::stamps.size() + 2) << "each stamp is a separate copy";
  // These statics outlive the test, and a stamp left here would be copied by every StampedRecord
  // created later.
  StampedRecord::stamp = nullptr;
  StampedRecord::stamps.clear();
}

TEST(Record, IsCopiedAndComparedPropertyByProperty) {
  auto film = make<FilmRecord>();
  film->setTitle("Alba");
  film->setAwards(arrayOf("a"));
  film->setSequel(make<FilmRecord>());
  film->notes()->addObject(make<NSMutableString>());
  film->setIsSaving(true);
  film->setActors(nullptr);
  film->setScenes(nullptr);

  auto copy = as<FilmRecord>(film->copy());
  EXPECT_TRUE(isEqualToObject(film, copy));
  // The sequel is shared with the original, whereas notes is copied down to its elements. The
  // records still count as equal, so the comparison looks at the content of notes.
  EXPECT_EQ(copy->sequel(), film->sequel());
  EXPECT_NE(copy->notes(), film->notes());
  EXPECT_NE(copy->notes()->firstObject(), film->notes()->firstObject());
  EXPECT_FALSE(copy->isSaving());

  copy->setAwards(nullptr);
  EXPECT_FALSE(isEqualToObject(film, copy));
  auto shorter = make<ShortFilmRecord>();
  copyPropertiesFromObject(*shorter, film);
  // Copying from null changes nothing, so the record keeps the values it has just received.
  copyPropertiesFromObject(*shorter, nullptr);
  EXPECT_TRUE(isEqualToObject(film, shorter));
  // Comparison isn't symmetric: a FilmRecord accepts an object of its subclass, but the subclass
  // doesn't accept a plain FilmRecord.
  EXPECT_FALSE(isEqualToObject(shorter, film));
}

// The declarations of the properties determine what a copy shares with its original, and what is archived.
class CopiedRecord : public QWObject {
  OBJECT(CopiedRecord, QWObject)
  PROPERTY(Ref<FilmRecord>, shared, setShared)
  PROPERTY(Ref<FilmRecord>, own, setOwn, Creatable, DeepCopy)
  PROPERTY(Ref<QWCollection>, films, setFilms)
  PROPERTY(Object, anything, setAnything)
  PROPERTY(String, text, setText)
  PROPERTY(String, secret, setSecret, Transient)
  void postInit() override {
    super::postInit();
    // These start values reveal whether a null in the archive is restored or leaves the property
    // as initialization set it.
    setAnything("default");
    setText("default");
  }
};
IMPLEMENT(CopiedRecord)

TEST(Record, IsCopiedAndArchivedAsDeclared) {
  auto record = make<CopiedRecord>();
  ASSERT_TRUE(record->own());
  record->own()->setTitle("Alba");
  // Both properties now hold the same record, yet each follows its own declaration: the copy keeps
  // the original in shared and gets a new record in own.
  record->setShared(record->own());
  auto copy = as<CopiedRecord>(record->copy());
  EXPECT_EQ(copy->shared(), record->shared());
  EXPECT_NE(copy->own(), record->own());
  copy->own()->setTitle("Notte");
  EXPECT_TRUE(equal(record->own()->title(), "Alba"));

  record->films()->addObject("Alba");
  record->setAnything(nullptr);
  record->setText(nullptr);
  record->setSecret("secret");
  auto data = NSKeyedArchiver::archivedDataWithRootObject(record);
  auto restored = as<CopiedRecord>(NSKeyedUnarchiver::unarchiveObjectWithData(data));
  ASSERT_TRUE(restored);
  EXPECT_TRUE(equal(restored->films()->allObjects(), arrayOf("Alba")));
  EXPECT_EQ(restored->films()->count(), 1);
  EXPECT_FALSE(restored->anything());
  // The archived null replaces the start value of anything, but not that of text.
  EXPECT_TRUE(equal(restored->text(), "default"));
  EXPECT_FALSE(restored->secret());
}

// An older and a newer version of the same class, to read an archive of the older one.
class FormerRecord : public QWObject {
  OBJECT(FormerRecord, QWObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, year, setYear)
  PROPERTY(double, rating, setRating)
  PROPERTY(String, gone, setGone)
  PROPERTY(String, secret, setSecret)
  READONLY(String, label)
  READONLY(String, summary, Transient)
  void secretExtendedAttributes(QWPropertyExtendedAttributes& attributes) { attributes.setSerializable(false); }
  // Excludes secret from the archive through an operation, where other properties here use
  // Transient in their declaration.
  OPERATION("secretExtendedAttributes:", secretExtendedAttributes)
};
IMPLEMENT(FormerRecord)
String FormerRecord::label() const { return "label"; }
String FormerRecord::summary() const { return "summary"; }

// Compared with FormerRecord, year turns from a string into a number, rating from double into int,
// gone becomes transient and added is new.
class PresentRecord : public QWObject {
  OBJECT(PresentRecord, QWObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(Ref<NSNumber>, year, setYear)
  PROPERTY(int, rating, setRating)
  PROPERTY(String, added, setAdded)
  PROPERTY(String, gone, setGone, Transient)
  void postInit() override {
    super::postInit();
    setAdded("as it began");
  }
  void propertyChangedSerializedObject(const QWClassPropertyDescriptor& property, const Object& archived) override {
    super::propertyChangedSerializedObject(property, archived);
    // Converts the archived string "1960" to the number 1960. It sets year whatever property is
    // passed, so another property that changes its class would need a case of its own.
    setYear(as<NSNumber>(box(as<NSString>(archived)->intValue())));
  }
};
IMPLEMENT(PresentRecord)

TEST(Record, IsArchivedWithItsProperties) {
  auto film = make<FormerRecord>();
  film->setTitle("Alba");
  film->setUniqueId("7");
  film->setRating(4.5);
  film->setSecret("secret");
  film->setIsSaving(true);
  Log log;
  auto data = NSKeyedArchiver::archivedDataWithRootObject(film);
  // The name of a transient property still occurs in the archive.
  EXPECT_NE(data->text()->utf8().find("\"summary\""), std::string::npos);
  auto restored = as<FormerRecord>(NSKeyedUnarchiver::unarchiveObjectWithData(data));
  ASSERT_TRUE(restored);
  EXPECT_FALSE(restored->secret());
  EXPECT_FALSE(restored->isSaving());
  // The secret wasn't archived, so it has to be set again before the two records can be equal.
  restored->setSecret("secret");
  EXPECT_TRUE(isEqualToObject(film, restored));
  EXPECT_TRUE(log.lines.empty());  // missing properties without a setter don't cause a warning
}

TEST(Record, ReadsArchivesOfAnotherVersion) {
  auto film = make<FormerRecord>();
  film->setTitle("Alba");
  film->setYear("1960");
  film->setRating(4);
  film->setGone("x");
  auto text = NSKeyedArchiver::archivedDataWithRootObject(film)->text();
  // The archive is text that names the class, so replacing the name makes the unarchiver create a
  // PresentRecord from the older data.
  auto archive = text->stringByReplacingOccurrencesOfStringWithString("FormerRecord", "PresentRecord")->utf8();
  Log log;
  auto restored = as<PresentRecord>(NSKeyedUnarchiver::unarchiveObjectWithData(make<NSData>(archive)));
  ASSERT_TRUE(restored);
  EXPECT_TRUE(equal(restored->title(), "Alba"));
  EXPECT_TRUE(equal(restored->year(), box(1960)));
  EXPECT_EQ(restored->rating(), 4);
  EXPECT_TRUE(equal(restored->added(), "as it began"));
  // These fragments must match the logged wording letter for letter, including its spelling.
  EXPECT_TRUE(log.has("property year type NSString found in archive has differs from current property type NSNumber"));
  EXPECT_TRUE(log.has("property gone in archive disappeard in model object of type PresentRecord"));
  EXPECT_TRUE(log.has("property added not found in archive"));
  // An archive cut off in the middle gives null instead of a partly filled record.
  EXPECT_FALSE(NSKeyedUnarchiver::unarchiveObjectWithData(make<NSData>(archive.substr(0, archive.size() / 2))));
}

}  // namespace
