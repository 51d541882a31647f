// Moves the focus from a row to the next or the previous one that accepts it.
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

// ---- finding the row

bool QWTableViewCellController::hasResponderAtIndexPathController(const IndexPath& path,
                                                                  const Ref<QWTableViewController>& table) {
  if (!is<QWTableCollectionViewController>(table)) {
    assertionFailure("QWTableViewCellNextResponder is supported only for QWTableCollectionViewController yet");
    return false;
  }
  auto row = rowAt(table, path);
  return row && row->hasResponder();
}
IndexPath QWTableViewCellController::findResponder(int direction) const {
  auto table = parentTableViewController();
  if (!table || !indexPath()) return {};
  auto count = [&](int64_t section) { return int64_t(table->numberOfObjectsForSection(section)); };
  auto section = indexPath()->section(), row = indexPath()->row() + direction,
       sections = int64_t(table->numberOfSections());
  for (;; row += direction) {
    while (row < 0 || row >= count(section)) {
      section += direction;
      if (section < 0 || section >= sections) return {};
      row = direction > 0 ? 0 : count(section) - 1;
    }
    auto path = NSIndexPath::indexPathForRowInSection(row, section);
    if (hasResponderAtIndexPathController(path, table)) return path;
  }
}

// ---- focusing the row

namespace {
// Identifies what the user is editing in a row: the focused field, or an editor that the row has opened, such as a date
// picker.
struct EditingState {
  explicit EditingState(const Row& row) : row(row), showsEditor(row->showsEditor()) {
    auto table = row->parentTableView();
    if (auto window = table ? table->window() : nullptr) focus = window->firstResponder();
  }
  bool operator==(const EditingState& other) const {
    return row == other.row && focus == other.focus && showsEditor == other.showsEditor;
  }
  Row row;
  Ref<UIResponder> focus;
  bool showsEditor;
};
uint64_t latestRequest = 0;  // an earlier request is dropped if it is still waiting for the table to scroll
}  // namespace

bool QWTableViewCellController::activateResponder(int direction, const Row& editedRow) {
  auto path = findResponder(direction);
  if (!path) return false;
  auto list = parentTableViewController();
  auto target = rowAt(list, path);
  auto focus = [=] {  // a row that refuses the focus is skipped
    if (!target->becomeFirstResponder()) target->activateResponder(direction, editedRow);
  };
  auto isVisible = [=] { return bool(list->tableView()->cellForRowAtIndexPath(target->indexPath())); };
  auto scroll = [=](bool animated) {
    list->tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(target->indexPath(),
                                                                      UITableViewScrollPositionNone, animated);
  };
  auto request = ++latestRequest;
  bool wasVisible = isVisible();
  scroll(true);
  if (wasVisible) {
    focus();
    return true;
  }
  constexpr double scrollDuration = 0.3;
  auto focusAfterScrolling = [=, previousState = EditingState(editedRow)] {
    bool isListed = rowAt(list, target->indexPath()) == target;
    if (request != latestRequest || !isListed || !(EditingState(editedRow) == previousState)) return;
    if (!isVisible()) {
      scroll(false);
      list->tableView()->layoutIfNeeded();
    }
    focus();
  };
  performBlockAfterDelay(target, focusAfterScrolling, scrollDuration);
  return true;
}
