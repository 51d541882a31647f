// The Edit and Done buttons of a list.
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
    if (auto style = navigationBarStyle() ? styleForObjectPropertyName(navigationBarStyle(), item, name) : nullptr)
      applyStyle(item, style);
  createsAndDisplayEditableButtonsWithTypeAnimated(editableType(), animated);
}
bool List::isEditButton(const Ref<UIBarButtonItem>& button) const {
  return button && (button == editButton() || button == doneButton());
}

// Shows the Edit or Done button, and stores the screen's own button. `editSide_` is set first, because setLeftButton
// and setRightButton would otherwise show the screen's button again.
void List::createsAndDisplayEditableButtonsWithTypeAnimated(EditingType type, bool) {
  if (!(type & (left | right))) return;
  auto side = type & left ? QWBarSide::Left : QWBarSide::Right;
  auto previousButton = buttonOnSide(*navigationItem(), side);
  editSide_ = side;
  replaceOutermostButton(side, editing() ? doneButton() : editButton(), type & animates);
  if (previousButton && !isEditButton(previousButton))
    side == QWBarSide::Left ? setLeftButton(previousButton) : setRightButton(previousButton);
}
void List::restoreScreenButton(bool animated) {
  if (auto side = std::exchange(editSide_, std::nullopt))
    replaceOutermostButton(*side, side == QWBarSide::Left ? leftButton() : rightButton(), animated);
}
// Replaces the button that is closest to the edge of the bar. Other buttons on that side stay.
void List::replaceOutermostButton(QWBarSide side, const Ref<UIBarButtonItem>& next, bool animated) {
  auto buttons = next ? arrayOf(next) : make<NSArray>(), previousButtons = buttonsOnSide(*navigationItem(), side);
  if (previousButtons->count())
    buttons =
        buttons->arrayByAddingObjectsFromArray(previousButtons->subarrayWithRange({1, previousButtons->count() - 1}));
  setButtonsOnSide(*navigationItem(), side, buttons, animated);
  side == QWBarSide::Left ? applyStyleForLeftBarButtonItem() : applyStyleForRightBarButtonItem();
}

QWTableCollectionViewControllerEditingType List::editableType() const { return editableType_; }
void List::setEditableType(EditingType type) {
  auto previousType = editableType_;
  change("editableType", [&] { editableType_ = type; });
  if (type == previousType) return;
  restoreScreenButton(previousType & animates);
  if (!isViewDisplayed()) return;
  if (previousType & (left | right))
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
