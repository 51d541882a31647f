#include "framework/Classes/Foundation/Private/TypedTexts.h"

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"

bool TypedTexts::TableRow::operator==(const TableRow& other) const {
  return table == other.table && equal(row, other.row);
}

TypedTexts::TypedTexts(const Ref<UIView>& screen) : screen_(screen) { collectFields(screen, {}, fields_); }

void TypedTexts::collectFields(const Ref<UIView>& view, const TableRow& place, Fields& fields) {
  auto lines = as<UITextView>(view);
  if (is<UITextField>(view) || (lines && lines->editable()))
    return fields.push_back(
        {view, place, viewName(*view), as<NSString>(view->valueForKey("text")), view->isFirstResponder()});
  auto table = as<UITableView>(view->superview());
  auto row = table ? table->indexPathForCell(as<UITableViewCell>(view)) : nullptr;
  for (auto& part : view->subviews()->copied())
    collectFields(as<UIView>(part), row ? TableRow{table, row} : place, fields);
}

// Finds the new field for a previous one: by its name, or else by its position among the fields in the same table row
// or on the screen.
const TypedTexts::Field* TypedTexts::findSuccessorOfField(const Field& former, const Fields& all, const Fields& now) {
  std::vector<const Field*> before, here;
  for (auto& each : all)
    if (each.place == former.place) before.push_back(&each);
  for (auto& each : now)
    if (each.place == former.place) here.push_back(&each);
  for (size_t i = 0; i < here.size(); ++i)
    if (former.name ? equal(former.name, here[i]->name) : before.size() == here.size() && before[i] == &former)
      return here[i];
  return nullptr;
}

void TypedTexts::restore() const {
  for (auto& former : fields_)  // a row only has its fields while it is visible
    if (former.hasFocus && former.place.table)
      former.place.table->scrollToRowAtIndexPathAtScrollPositionAnimated(former.place.row,
                                                                         UITableViewScrollPositionNone, false);
  screen_->layoutIfNeeded();
  Fields now;
  collectFields(screen_, {}, now);
  for (auto& former : fields_) {
    auto found = findSuccessorOfField(former, fields_, now);
    if (!found) continue;
    if (found->control != former.control && former.text && former.text->length())
      found->control->setValueForKey(former.text, "text");
    if (former.hasFocus) found->control->becomeFirstResponder();
  }
}
