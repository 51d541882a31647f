#include <gtest/gtest.h>

#include "app/Classes/Framework/QVDDocumentController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDDocument.h"
#include "tests/Folder.h"
#include "tests/SteppedClock.h"

namespace {

class Table : public NSObject, public QVDObjectControllerDelegate {
  OBJECT(Table, NSObject)
  bool objectControllerReloadData(Controller) override { return updates += "reload ", true; }
  void objectControllerDidBeginUpdating(Controller) override { updates += "< "; }
  void objectControllerDidEndUpdating(Controller) override { updates += "> "; }
  void objectControllerInsertObjectAtIndexPath(Controller, const Object& object, const IndexPath& path) override {
    updates += format("+%@:%d ", object, int(path->row()))->utf8();
  }
  void objectControllerRemoveObjectAtIndexPath(Controller, const Object& object, const IndexPath& path) override {
    updates += format("-%@:%d ", object, int(path->row()))->utf8();
  }
  std::string updates;
};
IMPLEMENT(Table)

class Source : public QWFeedSource {
  OBJECT(Source, QWFeedSource)
  bool fetchRange(NSRange range) override { return requestedLength = range.length, true; }
  uint64_t requestedLength = 0;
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
  std::string takeUpdates() { return std::exchange(table->updates, ""); }

  Home home;
  SteppedClock clock;
  Ref<QVDPersistentDocument> document = make<QVDPersistentDocument>();
  Ref<Table> table = make<Table>();
  Ref<QVDDocumentController> rows = [this] {
    auto controller = make<QVDDocumentController>(document, "list");
    controller->setDelegate(table);
    return controller;
  }();
};

TEST_F(DocumentControllers, NotifyTheTableOfEachRowWhileItIsVisible) {
  rows->viewWillAppear();
  add({"a", "b"});
  EXPECT_EQ(takeUpdates(), "< +a:0 +b:1 > ");
  rows->setAnimateFirstInsertion(false);
  add({"c", "d"});
  EXPECT_EQ(takeUpdates(), "< +c:2 +d:3 > ") << "only the first page is inserted without animation";
  document->removeObjectsForKey(arrayOf("a", "c"), "list");
  EXPECT_EQ(takeUpdates(), "< -a:0 -c:2 > ");
  document->removeAllObjectsForKey("list");
  takeUpdates();
  add({"x"});
  EXPECT_EQ(takeUpdates(), "reload ");
  rows->viewWillDisappear();
  add({"y"});
  EXPECT_EQ(takeUpdates(), "");
}

TEST_F(DocumentControllers, MoveRowsWithoutNotifications) {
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
  EXPECT_EQ(takeUpdates(), "");
  rows->removeObjectAtIndexPath(row(0));
  EXPECT_EQ(takeUpdates(), "< -b:0 > ") << "later changes are reported again";
}

TEST_F(DocumentControllers, EndWithTheSourceOfTheList) {
  auto source = feedSourceWithDocumentForKey<Source>(document, "list");
  document->setDataSourceForKey(source, "list");
  EXPECT_EQ(rows->numberOfObjectsForSection(0), 1);
  EXPECT_EQ(rows->objectAtIndexPath(row(0)), source);
  add({"a", "b"});
  auto target = rows->targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(row(0), row(2));
  EXPECT_EQ(target->row(), 1) << "no row can be moved below the source's";
  document->removeAllObjectsForKey("list");
  rows->viewWillAppear();
  EXPECT_EQ(source->requestedLength, 10u);
}

}  // namespace
