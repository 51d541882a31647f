// How the focus goes from one row to the next that takes it.
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Views/UIWindow.h"

using Row = Ref<QWTableViewCellController>;

static Row rowAt(const Ref<QWTableViewController>& table, const IndexPath& path) {
  return as<QWTableViewCellController>(table->controllerAtIndexPath(path));
}

bool QWTableViewCellController::becomeFirstResponder() {
  auto first = nextResponder(nullptr);
  return first && first->becomeFirstResponder();
}

// ---- finding it

bool QWTableViewCellController::hasResponderAtIndexPathController(const IndexPath& path,
                                                                  const Ref<QWTableViewController>& table) {
  if (!is<QWTableCollectionViewController>(table)) {
    assertionFailure("QWTableViewCellNextResponder is supported only for QWTableCollectionViewController yet");
    return false;
  }
  auto row = rowAt(table, path);
  return row && row->hasResponder();
}
IndexPath QWTableViewCellController::findResponder(int way) const {
  auto table = parentTableViewController();
  if (!table || !indexPath()) return {};
  auto count = [&](int64_t section) { return int64_t(table->numberOfObjectsForSection(section)); };
  auto section = indexPath()->section(), row = indexPath()->row() + way, sections = int64_t(table->numberOfSections());
  for (;; row += way) {
    while (row < 0 || row >= count(section)) {
      section += way;
      if (section < 0 || section >= sections) return {};
      row = way > 0 ? 0 : count(section) - 1;
    }
    auto path = NSIndexPath::indexPathForRowInSection(row, section);
    if (hasResponderAtIndexPathController(path, table)) return path;
  }
}

// ---- going there

namespace {
// What is edited just now: a field, or a row with an editor of its own.
struct Edited {
  explicit Edited(const Row& row) : row(row), showsEditor(row->showsEditor()) {
    auto table = row->parentTableView();
    if (auto window = table ? table->window() : nullptr) focus = window->firstResponder();
  }
  bool operator==(const Edited& other) const {
    return row == other.row && focus == other.focus && showsEditor == other.showsEditor;
  }
  Row row;
  Ref<UIResponder> focus;
  bool showsEditor;
};
uint64_t latest = 0;  // of the rows that were asked for: a later one takes the place of those before it
}  // namespace

bool QWTableViewCellController::activateResponder(int way, const Row& edited) {
  auto path = findResponder(way);
  if (!path) return false;
  auto list = parentTableViewController();
  auto target = rowAt(list, path);
  auto focus = [=] {  // who doesn't take it is passed over
    if (!target->becomeFirstResponder()) target->activateResponder(way, edited);
  };
  auto isInSight = [=] { return bool(list->tableView()->cellForRowAtIndexPath(target->indexPath())); };
  auto scroll = [=](bool animated) {
    list->tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(target->indexPath(),
                                                                      UITableViewScrollPositionNone, animated);
  };
  auto asked = ++latest;
  bool isThere = isInSight();
  scroll(true);
  if (isThere) {
    focus();
    return true;
  }
  constexpr double scrolling = 0.3;
  auto later = [=, before = Edited(edited)] {
    bool isListed = rowAt(list, target->indexPath()) == target;
    if (asked != latest || !isListed || !(Edited(edited) == before)) return;
    if (!isInSight()) {
      scroll(false);
      list->tableView()->layoutIfNeeded();
    }
    focus();
  };
  performBlockAfterDelay(target, later, scrolling);
  return true;
}
