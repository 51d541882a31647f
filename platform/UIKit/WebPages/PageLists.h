// The lists of a web page. The browser would show the options of a `select` in a window of its own, that nobody sees:
// the device shows them beside it.
#pragma once
#include "platform/UIKit/Dialogs/ChoiceList.h"
#include "platform/UIKit/Dialogs/UIPopoverController.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageLists : public WebPagePart, public UIPopoverControllerDelegate {
  OBJECT(PageLists, WebPagePart)
  bool press(const KeyInput& key);  // false while none is open

  void windowOpens() override;
  void pageArrives() override { choose(ChoiceList::none); }
  void pageGoes(const Ref<NSError>&) override { choose(ChoiceList::none); }
  void hears(const std::string& event, const Dictionary& values) override;
  void popoverControllerDidDismissPopover(const Ref<UIPopoverController>&) override { choose(ChoiceList::none); }

 private:
  void show(CGRect place);
  void choose(int64_t index);

  Dictionary offered_;                // by the page's script
  Object document_;                   // in which that runs
  Ref<UIPopoverController> popover_;  // while a list is open
  Ref<ChoiceList> list_;
};
