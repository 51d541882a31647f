#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <random>

#include "tests/platform/CoreData/Library.h"

IMPLEMENT(StoredStudio)
IMPLEMENT(StoredFilm)
Ref<NSSet> StoredStudio::films() const { return relatedObjects("films"); }

namespace {

using Kind = NSPropertyDescription::Kind;
const NSEntityDescription studioEntity{
    "StoredStudio", {{"name", Kind::Text}, {"films", Kind::ToMany, "StoredFilm", "studio"}}, {{"name"}}};
const NSEntityDescription filmEntity{
    "StoredFilm",
    {{"title", Kind::Text}, {"shown", Kind::Date}, {"studio", Kind::ToOne, "StoredStudio", "films"}},
    {{"title"}}};
const bool isDeclared = NSManagedObjectModel::declare("Library", {&studioEntity, &filmEntity});

std::string titles(const Array& films) {
  std::string all;
  for (auto& film : *films) all += as<StoredFilm>(film)->title()->utf8() + " ";
  return all;
}

TEST(ManagedObjects, UpdateBothSidesOfARelation) {
  Library library(nullptr);
  auto nord = library.studio("Nord"), west = library.studio("West");
  auto alba = library.film("Alba", nord), brume = library.film("Brume", nord);
  EXPECT_EQ(nord->films()->count(), 2u);
  Library otherLibrary(nullptr);  // another library, whose objects have the same identifiers
  auto far = otherLibrary.studio("Far");
  brume->setStudio(far);
  EXPECT_EQ(brume->studio(), nord);
  library.context->deleteObject(far);
  EXPECT_FALSE(far->isDeleted());
  alba->setStudio(west);
  EXPECT_EQ(nord->films()->anyObject(), brume);
  library.context->save();
  EXPECT_EQ(west->films()->anyObject(), alba);
  library.context->deleteObject(alba);
  EXPECT_EQ(west->films()->count(), 0u);
  EXPECT_TRUE(alba->isDeleted());
  EXPECT_FALSE(alba->studio());
  library.context->deleteObject(nord);
  EXPECT_FALSE(brume->studio());
  EXPECT_EQ(titles(library.fetch("StoredFilm")), "Brume ");
}

// A predicate must find the same objects whether the database or the predicate itself evaluates it.
TEST(Fetching, AgreesWithThePredicate) {
  Library library(nullptr), otherLibrary(nullptr);
  std::mt19937 random(7);
  auto oneOf = [&](auto&... of) { return std::array{Object(of)...}[random() % sizeof...(of)]; };
  auto nord = library.studio("Nord"), none = library.studio(nullptr);
  String alba = "Alba", five = "5", quoted = "d'or\" --", empty;
  Object null = NSNull::null(), number = box(5), date = make<NSDate>(5);
  auto foreignStudio = otherLibrary.studio("Nord");
  auto list = arrayOf(alba, 5, nord, date, foreignStudio), emptyList = arrayOf();
  for (int i = 0; i < 60; ++i) {
    auto film =
        library.film(as<NSString>(oneOf(alba, five, quoted, empty)), as<StoredStudio>(oneOf(nord, none, empty)));
    if (i % 3) film->setShown(make<NSDate>(i % 7));
  }
  for (auto entity : {"StoredFilm", "StoredStudio"}) {
    bool isFilm = entity[6] == 'F';
    auto paths = isFilm
                     ? std::vector{"title",          "shown", "studio", "studio.name", "SELF", "ANY studio.films.title",
                                   "ANY studio.name"}
                     : std::vector{"name", "SELF", "ANY films.title", "ANY films", "ANY films.studio.name"};
    auto all = library.fetch(entity);
    auto last = all->lastObject();
    for (int i = 0; i < 300; ++i) {
      std::string text;
      auto arguments = make<NSMutableArray>();
      for (unsigned k = 0, parts = 1 + random() % 3; k < parts; ++k) {
        if (k) text += random() % 2 ? " AND " : " OR ";
        text += "(" + std::string(paths[random() % paths.size()]);
        text += std::array{" == %@)", " != %@)", " IN %@)", " == 'Alba')", " == 5)"}[random() % 5];
        if (text.find("%@", text.rfind('(')) != text.npos)
          arguments->addObject(
              oneOf(alba, five, quoted, null, number, date, nord, last, list, emptyList, foreignStudio));
      }
      auto predicate = NSPredicate::predicateWithFormatArgumentArray(text, arguments);
      auto found = library.fetch(entity, predicate);
      ASSERT_TRUE(found) << text;
      EXPECT_TRUE(found->isEqual(filteredArrayUsingPredicate(all, predicate)))
          << entity << ": " << text << " " << arguments->description()->utf8();
      EXPECT_EQ(library.context->countForFetchRequestError(library.request(entity, predicate)), found->count());
    }
  }
}

TEST(Fetching, SortsAndLimitsItsResult) {
  Library library(nullptr);
  for (auto title : {"c", "a", "e", "b", "d"}) library.film(title)->setShown(make<NSDate>(title[0] % 2));
  auto request = library.request("StoredFilm");
  request->setSortKeys(arrayOf("shown", "title"));
  auto found = [&] { return titles(library.context->executeFetchRequestError(request)); };
  EXPECT_EQ(found(), "b d a c e ");
  request->setFetchOffset(1);
  request->setFetchLimit(3);
  EXPECT_EQ(found(), "d a c ");
  request->setPredicate(NSPredicate::predicateWithBlock([](auto& film) {  // the database can't evaluate a block
    return !as<StoredFilm>(film)->title()->isEqualToString("d");
  }));
  EXPECT_EQ(found(), "a c e ");
  std::string text = "title == 'a'";
  for (int i = 0; i < 2000; ++i) text += " OR title == 'x'";  // more conditions than a database accepts
  EXPECT_EQ(titles(library.fetch("StoredFilm", NSPredicate::predicateWithFormat(text))), "a ");
  request->setSortKeys(arrayOf("unknown"));
  EXPECT_FALSE(library.context->executeFetchRequestError(request, &library.error));
}

TEST(StoreFiles, ThatCannotBeOpenedStayUnchanged) {
  Folder folder;
  auto intactFile = folder.at("whole");
  {
    Library library(intactFile);
    for (int i = 0; i < 500; ++i) library.film(format("film %d", i));
    library.context->save();
    EXPECT_FALSE(Library(intactFile).isOpen) << "another library has it open";
  }
  auto bytes = NSData::dataWithContentsOfFile(intactFile)->string();
  auto newer = bytes, torn = bytes, index = bytes;
  newer[63] = 9;  // the last byte of the version number
  std::fill(torn.begin() + 8000, torn.begin() + 12000, '\x55');
  index[index.rfind("film 250")] = 'F';  // the text is stored in two places; this changes the last one
  struct {
    const char* name;
    std::string bytes;
    bool isDamage;
  } cases[] = {
      {"text", std::string(3000, 'x'), true}, {"torn", torn, true}, {"index", index, true}, {"newer", newer, false}};
  for (auto& c : cases) {
    auto file = folder.write(c.name, c.bytes);
    Library library(file);
    EXPECT_FALSE(library.isOpen) << c.name;
    EXPECT_EQ(Database::isFileDamaged(*library.error), c.isDamage)
        << c.name << " " << library.error->description()->utf8();
    EXPECT_TRUE(NSData::dataWithContentsOfFile(file)->string() == c.bytes) << c.name;
  }
}

TEST(StoreFiles, CanBeReadByTheirOwnerAlone) {
  Folder folder;
  auto file = folder.write("films", "");
  chmod(file->utf8().c_str(), 0644);
  EXPECT_TRUE(Library(file).isOpen);
  struct stat state;
  ASSERT_EQ(stat(file->utf8().c_str(), &state), 0);
  EXPECT_EQ(state.st_mode & 0777, 0600u);
}

TEST(StoreFiles, SurviveAKilledProcess) {
  Folder folder;
  auto file = folder.at("films");
  for (int round = 0; round < 4; ++round) {
    int reportPipe[2];
    ASSERT_EQ(pipe(reportPipe), 0);
    auto child = fork();
    if (!child) {
      Library library(file);
      for (int saved = 0;; ++saved) {
        for (int i = 0; i < 10; ++i) library.film("film");
        if (!library.context->save() || write(reportPipe[1], &saved, sizeof saved) < 0) _exit(1);
      }
    }
    close(reportPipe[1]);
    int saves = 0, number;
    while (saves < 5 + round && read(reportPipe[0], &number, sizeof number) == sizeof number) ++saves;
    kill(child, SIGKILL);
    while (read(reportPipe[0], &number, sizeof number) == sizeof number) ++saves;
    close(reportPipe[0]);
    waitpid(child, nullptr, 0);
    Library library(file);
    ASSERT_TRUE(library.isOpen);
    auto count = library.fetch("StoredFilm")->count();
    EXPECT_EQ(count % 10, 0u);
    EXPECT_GE(count, uint64_t(saves) * 10);
    for (auto& film : library.fetch("StoredFilm")) library.context->deleteObject(as<NSManagedObject>(film));
    EXPECT_TRUE(library.context->save());
  }
}

// Limits the size of files, so writing beyond their first bytes fails as on a full disk.
class FullDisk {
 public:
  FullDisk() : previousHandler_(signal(SIGXFSZ, SIG_IGN)) {
    getrlimit(RLIMIT_FSIZE, &previousLimit_);
    rlimit small{10, previousLimit_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &previousLimit_);
    signal(SIGXFSZ, previousHandler_);
  }

 private:
  void (*previousHandler_)(int);
  rlimit previousLimit_;
};

TEST(StoreFiles, CanBeUsedWhileTheDiskIsFull) {
  Folder folder;
  auto file = folder.at("films");
  {
    Library library(file);
    auto alba = library.film("Alba", library.studio("Nord"));
    library.context->save();
    {
      FullDisk full;
      library.film("Brume", alba->studio());
      for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(titles(library.fetch("StoredFilm")), "Alba Brume ");
        EXPECT_FALSE(library.context->save(&library.error));
        EXPECT_TRUE(library.error && library.context->hasChanges());
      }
      library.context->deleteObject(alba);
      EXPECT_EQ(titles(library.fetch("StoredFilm")), "Brume ");
    }
    EXPECT_TRUE(library.context->save());
  }
  EXPECT_EQ(titles(Library(file).fetch("StoredFilm")), "Brume ");
}

}  // namespace
