#include <gtest/gtest.h>

#include "app/Classes/Framework/QVDDocumentController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDDocument.h"
#include "tests/Folder.h"
#include "tests/SteppedClock.h"

namespace {

class Table : public NSObject, public QVDObjectControllerDelegate {
  OBJECT(Table, NSObject)
  bool objectControllerReloadData(Controller) override { return told += "reload ", true; }
  void objectControllerDidBeginUpdating(Controller) override { told += "< "; }
  void objectControllerDidEndUpdating(Controller) override { told += "> "; }
  void objectControllerInsertObjectAtIndexPath(Controller, const Object& object, const IndexPath& path) override {
    told += format("+%@:%d ", object, int(path->row()))->utf8();
  }
  void objectControllerRemoveObjectAtIndexPath(Controller, const Object& object, const IndexPath& path) override {
    told += format("-%@:%d ", object, int(path->row()))->utf8();
  }
  std::string told;
};
IMPLEMENT(Table)

class Source : public QWFeedSource {
  OBJECT(Source, QWFeedSource)
  bool fetchRange(NSRange range) override { return asked = range.length, true; }
  uint64_t asked = 0;
};
IMPLEMENT(Source)

class DocumentControllers : public testing::Test {
 protected:
  static IndexPath row(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }
  void add(std::initializer_list<const char*> names) {
    std::vector<Object> all;
    for (auto name : names) all.push_back(String(name));
    document->addObjectsForKey(make<NSArray>(std::move(all)), "list");
  }
  std::string took() { return std::exchange(table->told, ""); }

  Home home;
  SteppedClock clock;
  Ref<QVDPersistentDocument> document = make<QVDPersistentDocument>();
  Ref<Table> table = make<Table>();
  Ref<QVDDocumentController> rows = [this] {
    auto made = make<QVDDocumentController>(document, "list");
    made->setDelegate(table);
    return made;
  }();
};

TEST_F(DocumentControllers, TellTheTableOfEachRowWhileItShows) {
  rows->viewWillAppear();
  add({"a", "b"});
  EXPECT_EQ(took(), "< +a:0 +b:1 > ");
  rows->setAnimateFirstInsertion(false);
  add({"c", "d"});
  EXPECT_EQ(took(), "< +c:2 +d:3 > ") << "it isn't the first page";
  document->removeObjectsForKey(arrayOf("a", "c"), "list");
  EXPECT_EQ(took(), "< -a:0 -c:2 > ");
  document->removeAllObjectsForKey("list");
  took();
  add({"x"});
  EXPECT_EQ(took(), "reload ");
  rows->viewWillDisappear();
  add({"y"});
  EXPECT_EQ(took(), "");
}

TEST_F(DocumentControllers, MoveRowsWithoutAWord) {
  add({"a", "b", "c", "d"});
  rows->viewWillAppear();
  auto order = [&] { return document->objectsForKey("list")->componentsJoinedByString("")->utf8(); };
  const struct {
    int64_t from, to;
    const char* order;
  } moves[] = {{0, 3, "bcda"}, {1, 1, "bcda"}, {3, 0, "abcd"}, {0, 9, "bcda"}};
  for (auto& [from, to, expected] : moves) {
    rows->moveObjectFromIndexPathToIndexPath(row(from), row(to));
    EXPECT_EQ(order(), expected);
  }
  EXPECT_EQ(took(), "");
  rows->removeObjectAtIndexPath(row(0));
  EXPECT_EQ(took(), "< -b:0 > ") << "it follows again";
}

TEST_F(DocumentControllers, EndWithTheSourceOfTheList) {
  auto source = feedSourceWithDocumentForKey<Source>(document, "list");
  document->setDataSourceForKey(source, "list");
  EXPECT_EQ(rows->numberOfObjectsForSection(0), 1);
  EXPECT_EQ(rows->objectAtIndexPath(row(0)), source);
  add({"a", "b"});
  auto target = rows->targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(row(0), row(2));
  EXPECT_EQ(target->row(), 1) << "nothing is dropped below it";
  document->removeAllObjectsForKey("list");
  rows->viewWillAppear();
  EXPECT_EQ(source->asked, 10u);
}

}  // namespace
