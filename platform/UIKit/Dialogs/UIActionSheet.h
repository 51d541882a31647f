// Lets the user choose one of several buttons. The buttons slide up from the bottom on a phone, and are in a popover on
// a tablet. A touch outside cancels.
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
  virtual void actionSheetClickedButtonAtIndex(const Ref<UIActionSheet>&, int64_t) {}  // called before the sheet closes
  // Also called if the program closed the sheet.
  virtual void actionSheetDidDismissWithButtonIndex(const Ref<UIActionSheet>&, int64_t) {}

 protected:
  ~UIActionSheetDelegate() = default;
};

enum UIActionSheetStyle : int64_t { UIActionSheetStyleAutomatic = -1 };  // other styles look the same

class UIActionSheet : public UIView {
  OBJECT(UIActionSheet, UIView)
  UIActionSheet();
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(Weak<UIActionSheetDelegate>, delegate, setDelegate)
  PROPERTY(UIActionSheetStyle, actionSheetStyle, setActionSheetStyle)

  int64_t addButtonWithTitle(const String& title);   // returns the button's index
  Ref<UIButton> buttonAtIndex(int64_t index) const;  // the application can add subviews with an autoresizing mask to it
  // -1 if there is no cancel button. Popovers don't show it.
  PROPERTY(int64_t, cancelButtonIndex, setCancelButtonIndex)
  PROPERTY(int64_t, destructiveButtonIndex, setDestructiveButtonIndex)

  // The sheet retains itself while it is shown.
  virtual void showInView(const Ref<UIView>& view);
  virtual void showFromTabBar(const Ref<UITabBar>& bar);
  virtual void showFromToolbar(const Ref<UIToolbar>& bar);
  virtual void showFromBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated);
  virtual void showFromRectInViewAnimated(CGRect rect, const Ref<UIView>& view, bool animated);
  READONLY(bool, visible)
  void dismissWithClickedButtonIndexAnimated(int64_t index, bool animated);
  void chooseButton(int64_t index);  // has the same effect as pressing the button

  void press(const Ref<UIControl>& button);
  OPERATION("press:", press)

 private:
  void showFrom(const Ref<UIView>& from, bool animated, FunctionRef<void(UIPopoverController&)> presentPopover);
  void slideUpPanels(const Ref<UIWindow>& window, bool animated);
  enum class PanelPosition { InWindow, BelowWindow };
  void placePanels(const UIView& shade, PanelPosition position);
  std::vector<Ref<UIButton>> choices() const;  // all buttons except the cancel button

  std::vector<Ref<UIButton>> buttons_;
  Ref<UIPopoverController> popover_;  // either the popover or the shade is set while the sheet is shown
  Ref<DialogShade> shade_;
  std::vector<Ref<ChoicesPanel>> panels_;  // from bottom to top
  ScreenChange change_;
  Ref<UIActionSheet> selfWhileShown_;  // the sheet itself while it is shown, so that it isn't destroyed
};
