// The button with which a viewer begins to edit a list, and ends it. The list has both, as its editButton and
// doneButton.
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"

template <class List>
void showEditButton(List& list, bool animated) {
  if (!list.editButton()) list.setEditButton(make<UIBarButtonItem>(UIBarButtonSystemItemEdit, Object(&list), "edit:"));
  if (!list.doneButton()) list.setDoneButton(make<UIBarButtonItem>(UIBarButtonSystemItemDone, Object(&list), "edit:"));
  list.setLeftButtonAnimated(list.editing() ? list.doneButton() : list.editButton(), animated);
}
