// The buttons that begin and end the editing of a list.
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"

using List = QWTableCollectionViewController;

static constexpr auto left = QWTableCollectionViewControllerEditingTypeLeft;
static constexpr auto right = QWTableCollectionViewControllerEditingTypeRight;
static constexpr auto animates = QWTableCollectionViewControllerEditingTypeAnimateTransition;

void List::addEditButtons(bool animated) {
  auto button = [this](const char* title, UIBarButtonItemStyle style) {
    return make<UIBarButtonItem>(QWLocalizedStringWithString(title), style, Object(this), "edit:");
  };
  if (!editButton()) setEditButton(button("Edit", UIBarButtonItemStyleBordered));
  if (!doneButton()) setDoneButton(button("Done", UIBarButtonItemStyleDone));
  for (auto& [item, name] : {std::pair(editButton(), "editBarButtonItem"), {doneButton(), "doneBarButtonItem"}})
    if (auto style = barStyle() ? styleForObjectPropertyName(barStyle(), item, name) : nullptr) applyStyle(item, style);
  createsAndDisplayEditableButtonsWithTypeAnimated(editableType(), animated);
}
bool List::isEditButton(const Ref<UIBarButtonItem>& button) const {
  return button && (button == editButton() || button == doneButton());
}

// The place is taken first: what the screen itself had there is only remembered.
void List::createsAndDisplayEditableButtonsWithTypeAnimated(EditingType type, bool) {
  if (!(type & (left | right))) return;
  auto side = type & left ? QWBarSide::Left : QWBarSide::Right;
  auto former = buttonOnSide(*navigationItem(), side);
  editSide_ = side;
  replaceOutermostButton(side, editing() ? doneButton() : editButton(), type & animates);
  if (former && !isEditButton(former)) side == QWBarSide::Left ? setLeftButton(former) : setRightButton(former);
}
void List::restoreOwnButton(bool animated) {
  if (auto side = std::exchange(editSide_, std::nullopt))
    replaceOutermostButton(*side, side == QWBarSide::Left ? leftButton() : rightButton(), animated);
}
// The outermost one. Others stay beside it.
void List::replaceOutermostButton(QWBarSide side, const Ref<UIBarButtonItem>& next, bool animated) {
  auto buttons = next ? arrayOf(next) : make<NSArray>(), former = buttonsOnSide(*navigationItem(), side);
  if (former->count())
    buttons = buttons->arrayByAddingObjectsFromArray(former->subarrayWithRange({1, former->count() - 1}));
  setButtonsOnSide(*navigationItem(), side, buttons, animated);
  side == QWBarSide::Left ? applyStyleForLeftBarButtonItem() : applyStyleForRightBarButtonItem();
}

QWTableCollectionViewControllerEditingType List::editableType() const { return editableType_; }
void List::setEditableType(EditingType type) {
  auto former = editableType_;
  change("editableType", [&] { editableType_ = type; });
  if (type == former) return;
  restoreOwnButton(former & animates);
  if (!isViewDisplayed()) return;
  if (former & (left | right))
    createsAndDisplayEditableButtonsWithTypeAnimated(type, true);
  else if (editing())
    setEditingAnimated(false, true);
}

// ---- editing

void List::edit(const Object&) { setEditingAnimated(!editing(), true); }
void List::setEditingAnimated(bool editing, bool animated) {
  super::setEditingAnimated(editing, animated);
  if (editButton()) createsAndDisplayEditableButtonsWithTypeAnimated(editableType(), animated);
}

void List::tableViewCellControllerDisplaysDeletionAtIndexPath(const Ref<QWTableViewCellController>&, const IndexPath&) {
  if (editButton()) editButton()->setEnabled(false);
}
void List::tableViewCellControllerHidesDeletionAtIndexPath(const Ref<QWTableViewCellController>&, const IndexPath&) {
  if (editButton()) editButton()->setEnabled(true);
}
