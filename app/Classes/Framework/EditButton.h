// Shows the button that starts editing a list, or the one that ends it. The list stores them as its editButton and
// doneButton.
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"

template <class List>
void showEditButton(List& list, bool animated) {
  if (!list.editButton()) list.setEditButton(make<UIBarButtonItem>(UIBarButtonSystemItemEdit, Object(&list), "edit:"));
  if (!list.doneButton()) list.setDoneButton(make<UIBarButtonItem>(UIBarButtonSystemItemDone, Object(&list), "edit:"));
  list.setLeftButtonAnimated(list.editing() ? list.doneButton() : list.editButton(), animated);
}
