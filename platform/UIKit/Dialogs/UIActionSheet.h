// A choice between buttons. On a phone it comes up from the bottom, on a tablet it is a popover. A touch beside it
// cancels.
#pragma once
#include "platform/UIKit/Bars/UITabBar.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Views/ScreenChange.h"

class ChoicesPanel;
class DialogShade;
class UIActionSheet;
class UIPopoverController;

class UIActionSheetDelegate {
 public:
  virtual void willPresentActionSheet(const Ref<UIActionSheet>&) {}
  virtual void actionSheetClickedButtonAtIndex(const Ref<UIActionSheet>&, int64_t) {}       // then it closes
  virtual void actionSheetDidDismissWithButtonIndex(const Ref<UIActionSheet>&, int64_t) {}  // however it was closed

 protected:
  ~UIActionSheetDelegate() = default;
};

enum UIActionSheetStyle : int64_t { UIActionSheetStyleAutomatic = -1 };  // others look the same

class UIActionSheet : public UIView {
  OBJECT(UIActionSheet, UIView)
  UIActionSheet();
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(Weak<UIActionSheetDelegate>, delegate, setDelegate)
  PROPERTY(UIActionSheetStyle, actionSheetStyle, setActionSheetStyle)

  int64_t addButtonWithTitle(const String& title);   // its index
  Ref<UIButton> buttonAtIndex(int64_t index) const;  // takes further views, that follow its size
  PROPERTY(int64_t, cancelButtonIndex,
           setCancelButtonIndex)  // -1 for none, as below. A popover does without the button
  PROPERTY(int64_t, destructiveButtonIndex, setDestructiveButtonIndex)

  // It stays alive while it shows.
  virtual void showInView(const Ref<UIView>& view);
  virtual void showFromTabBar(const Ref<UITabBar>& bar);
  virtual void showFromToolbar(const Ref<UIToolbar>& bar);
  virtual void showFromBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated);
  virtual void showFromRectInViewAnimated(CGRect rect, const Ref<UIView>& view, bool animated);
  READONLY(bool, visible)
  void dismissWithClickedButtonIndexAnimated(int64_t index, bool animated);
  void chooseButton(int64_t index);  // as if its button was pressed

  void press(const Ref<UIControl>& button);
  OPERATION("press:", press)

 private:
  void showFrom(const Ref<UIView>& from, bool animated, Passing<void(UIPopoverController&)> asPopover);
  void slideUpPanels(const Ref<UIWindow>& window, bool animated);
  void placePanels(const UIView& room, bool away);
  std::vector<Ref<UIButton>> choices() const;  // without the button that cancels

  std::vector<Ref<UIButton>> buttons_;
  Ref<UIPopoverController> popover_;  // one of the two, while it shows
  Ref<DialogShade> shade_;
  std::vector<Ref<ChoicesPanel>> panels_;  // the lowest first
  ScreenChange change_;
  Ref<UIActionSheet> selfWhileShown_;  // itself, while it shows
};
