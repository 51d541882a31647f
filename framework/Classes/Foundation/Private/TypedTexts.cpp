/*
 * Records the text fields and editable text views below a screen, and later writes their texts
 * into the fields that took their place. The constructor and restore() use the same depth-first
 * walk, so fields can be compared by position. An object must therefore be created before the
 * views are replaced and restored afterwards.
 */
#include "framework/Classes/Foundation/Private/TypedTexts.h"

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"

// Tables are compared by identity and rows by value. Fields outside of tables form a group of
// their own.
bool TypedTexts::TableRow::operator==(const TableRow& other) const {
  return table == other.table && equal(row, other.row);
}

TypedTexts::TypedTexts(const Ref<UIView>& screen) : screen_(screen) { collectFields(screen, {}, fields_); }

void TypedTexts::collectFields(const Ref<UIView>& view, const TableRow& tableRow, Fields& fields) {
  auto lines = as<UITextView>(view);
  // A field ends the descent, so views inside it aren't searched. Text views that can't be edited
  // are treated like other views.
  if (is<UITextField>(view) || (lines && lines->editable()))
    return fields.push_back(
        {view, tableRow, viewName(*view), as<NSString>(view->valueForKey("text")), view->isFirstResponder()});
  auto table = as<UITableView>(view->superview());
  // Only a direct subview of a table can start a new row. Views further down inherit the row
  // through `tableRow`, and a nested table replaces it with its own.
  auto row = table ? table->indexPathForCell(as<UITableViewCell>(view)) : nullptr;
  for (auto& part : view->subviews()->copied())
    collectFields(as<UIView>(part), row ? TableRow{table, row} : tableRow, fields);
}

// Finds the new field for a previous one by its name. A field without a name is found by its position among the fields
// in the same table row, or among those outside of tables.
const TypedTexts::Field* TypedTexts::findSuccessorOfField(const Field& previous, const Fields& all,
                                                          const Fields& currentFields) {
  std::vector<const Field*> previousInRow, candidates;
  for (auto& each : all)
    if (each.tableRow == previous.tableRow) previousInRow.push_back(&each);
  for (auto& each : currentFields)
    if (each.tableRow == previous.tableRow) candidates.push_back(&each);
  // `previous` must be an element of `all`, because its address is compared. With two unnamed
  // fields in a row before and after, the second one matches at i = 1. If there are now three,
  // positions say nothing and no field is returned.
  for (size_t i = 0; i < candidates.size(); ++i)
    if (previous.name ? equal(previous.name, candidates[i]->name)
                      : previousInRow.size() == candidates.size() && previousInRow[i] == &previous)
      return candidates[i];
  return nullptr;
}

void TypedTexts::restore() const {
  for (auto& previous : fields_)  // a row only has text fields while it is visible
    if (previous.hasFocus && previous.tableRow.table)
      previous.tableRow.table->scrollToRowAtIndexPathAtScrollPositionAnimated(previous.tableRow.row,
                                                                              UITableViewScrollPositionNone, false);
  // Lets the table create the cells of the rows scrolled to, before the fields are collected
  // again.
  screen_->layoutIfNeeded();
  Fields currentFields;
  collectFields(screen_, {}, currentFields);
  for (auto& previous : fields_) {
    auto found = findSuccessorOfField(previous, fields_, currentFields);
    if (!found) continue;
    // A field that is still the same object keeps its current text. An empty previous text isn't
    // written, so a new field keeps what it was created with.
    if (found->control != previous.control && previous.text && previous.text->length())
      found->control->setValueForKey(previous.text, "text");
    if (previous.hasFocus) found->control->becomeFirstResponder();
  }
}
