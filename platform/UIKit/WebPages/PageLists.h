// Shows the options of a `select` element in a popover beside it. The browser would show them in a window of its own,
// which is invisible here.
#pragma once
#include "platform/UIKit/Dialogs/ChoiceList.h"
#include "platform/UIKit/Dialogs/UIPopoverController.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageLists : public WebPagePart, public UIPopoverControllerDelegate {
  OBJECT(PageLists, WebPagePart)
  bool isOpen() const { return bool(list_); }
  bool handleKey(const KeyInput& key);  // returns false if no list is open

  void windowWillOpen() override;
  void pageDidChange() override { closeList(ChoiceList::none); }
  void pageDidEnd(const Ref<NSError>&) override { closeList(ChoiceList::none); }
  void scriptDidReport(const ScriptReport& report) override;
  void popoverControllerDidDismissPopover(const Ref<UIPopoverController>&) override { closeList(ChoiceList::none); }

 private:
  void setOptions(const Array& options, int64_t selectedIndex);
  void locateList(const std::string& element);
  void showPopover(CGRect elementFrame);
  void closeList(int64_t selectedIndex);

  int64_t document_ = 0;              // the browser's ID of the document with the list
  Ref<ChoiceList> list_;              // null while no list is open
  Ref<UIPopoverController> popover_;  // null until the position of the list is known
};
