/*
 * Fills new objects with sample values from a file, chosen by the name of their class. The values
 * apply from the import until the manager is emptied, so the test looks at objects made before,
 * during and after.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Mock/Public/QWMockManager.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

class MockedFilm : public QWObject {
  OBJECT(MockedFilm, QWObject)
  PROPERTY(String, title, setTitle)
  PROPERTY(int, year, setYear)
  PROPERTY(Ref<MockedFilm>, sequel, setSequel)
  void yearChanged() { ++changes; }
  OPERATION("yearChanged", yearChanged)
  int changes = 0;
};
// Has no entry in the file, so it gets the values of MockedFilm.
class MockedShortFilm : public MockedFilm {
  OBJECT(MockedShortFilm, MockedFilm)
};
// Has its own entry, which replaces that of MockedFilm: it gets no title.
class MockedSilentFilm : public MockedFilm {
  OBJECT(MockedSilentFilm, MockedFilm)
};
IMPLEMENT(MockedFilm)
IMPLEMENT(MockedShortFilm)
IMPLEMENT(MockedSilentFilm)

TEST(Mocks, SetTheValuesOfNewObjects) {
  TreeFolder folder;
  folder.write("films.mock",
               "{'MockedFilm':{'title':'Alba','year':'1960','other':1,'sequel':{'year':1962}},'MockedSilentFilm':{'"
               "year':1920}}");
  EXPECT_FALSE(make<MockedFilm>()->title());
  auto manager = QWMockManager::defaultManager();
  EXPECT_TRUE(manager->importContentOfFileNamed("films"));
  folder.write("none.mock", "{}");
  // Loading another file keeps the values of the first.
  manager->loadContentOfFileNamed("none");

  auto film = make<MockedShortFilm>();
  EXPECT_TRUE(equal(film->title(), "Alba"));
  EXPECT_EQ(film->year(), 1960);
  EXPECT_EQ(film->changes, 1);
  EXPECT_FALSE(film->isLoading());
  EXPECT_EQ(film->sequel()->year(), 1962);
  EXPECT_FALSE(film->sequel()->sequel());  // otherwise the chain of sequels would never end
  EXPECT_FALSE(make<MockedSilentFilm>()->title());

  // The manager is shared, so later tests would get these values too.
  manager->setTree(nullptr);
  manager->loadedFiles()->removeAllObjects();
  EXPECT_FALSE(make<MockedFilm>()->title());
}

}  // namespace
