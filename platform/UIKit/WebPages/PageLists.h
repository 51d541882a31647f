// The lists of a web page. The browser would show the options of a `select` in a window of its own, that nobody sees:
// the device shows them beside it.
#pragma once
#include "platform/UIKit/Dialogs/ChoiceList.h"
#include "platform/UIKit/Dialogs/UIPopoverController.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageLists : public WebPagePart, public UIPopoverControllerDelegate {
  OBJECT(PageLists, WebPagePart)
  bool isOpen() const { return bool(list_); }
  bool press(const KeyInput& key);  // false while none is open

  void windowOpens() override;
  void pageArrives() override { choose(ChoiceList::none); }
  void pageGoes(const Ref<NSError>&) override { choose(ChoiceList::none); }
  void hears(const std::string& event, const Dictionary& values) override;
  void popoverControllerDidDismissPopover(const Ref<UIPopoverController>&) override { choose(ChoiceList::none); }

 private:
  void offer(const Array& told, int64_t current);
  void show(CGRect place);
  void choose(int64_t index);

  Object document_;                   // in which the script runs that tells of it
  Ref<ChoiceList> list_;              // while it is open
  Ref<UIPopoverController> popover_;  // once its place is known
};
