// Shows the options of a `select` element in a popover beside it. The browser would show them in a window of its own,
// which is invisible here.
#pragma once
#include "platform/UIKit/Dialogs/ChoiceList.h"
#include "platform/UIKit/Dialogs/UIPopoverController.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageLists : public WebPagePart, public UIPopoverControllerDelegate {
  OBJECT(PageLists, WebPagePart)
  bool isOpen() const { return bool(list_); }
  bool press(const KeyInput& key);  // returns false if no list is open

  void windowOpens() override;
  void pageArrives() override { choose(ChoiceList::none); }
  void pageGoes(const Ref<NSError>&) override { choose(ChoiceList::none); }
  void hears(const std::string& event, const Dictionary& values) override;
  void popoverControllerDidDismissPopover(const Ref<UIPopoverController>&) override { choose(ChoiceList::none); }

 private:
  void offer(const Array& told, int64_t current);
  void show(CGRect place);
  void choose(int64_t index);

  Object document_;                   // the browser's ID of the document with the list
  Ref<ChoiceList> list_;              // null while no list is open
  Ref<UIPopoverController> popover_;  // null until the position of the list is known
};
