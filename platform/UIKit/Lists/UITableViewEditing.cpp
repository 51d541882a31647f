// Rows that the viewer removes and moves.
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

bool UITableView::editing() const { return editing_; }
void UITableView::setEditing(bool editing) { setEditingAnimated(editing, false); }
void UITableView::setEditingAnimated(bool editing, bool animated) {
  if (editing == editing_) return;
  confirmDeletion(nullptr);
  change("editing", [&] { editing_ = editing; });
  for (auto& [place, cell] : Cells(cells())) dress(as<UITableViewCell>(cell), place, animated);
}

void UITableView::confirmDeletion(const Ref<UITableViewCell>& cell) {
  auto former = confirming_.get();
  confirming_ = cell;
  if (former && former != cell) former->setConfirming(false, true);
  if (cell) cell->setConfirming(true, true);
}
void UITableView::commit(const Ref<UITableViewCell>& cell, UITableViewCellEditingStyle style) {
  KeepAlive alive(this);
  auto path = indexPathForCell(cell);
  if (auto source = dataSource(); source && path)
    source->tableViewCommitEditingStyleForRowAtIndexPath(this, style, path);
  if (confirming_.get() == cell) confirmDeletion(nullptr);
}
