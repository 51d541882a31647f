// An action sheet that runs a block for each button. Buttons can have an image. The sheet retains itself while it is
// visible.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "platform/UIKit/Dialogs/UIActionSheet.h"

enum QWActionSheetImageAlignment : int32_t { QWActionSheetImageAlignmentLeft, QWActionSheetImageAlignmentRight };

class QWActionSheetAction : public NSObject {
  OBJECT(QWActionSheetAction, NSObject)
  void init() override {}
  void init(const String& title, const Ref<UIImage>& image, QWActionSheetImageAlignment alignment,
            const QWDialogBlock& block);
  PROPERTY(String, title, setTitle)
  PROPERTY(Ref<UIImage>, image, setImage)
  PROPERTY(QWActionSheetImageAlignment, imageAlignment, setImageAlignment)
  PROPERTY(QWDialogBlock, actionBlock, setActionBlock)
};

class QWActionSheet : public NSObject, public UIActionSheetDelegate {
  OBJECT(QWActionSheet, NSObject)
  void init() override { postInit(); }
  void init(const String& title) { postInit(), setTitle(title); }
  virtual void postInit();
  void dealloc() override;

  PROPERTY(Ref<UIActionSheet>, actionSheet, setActionSheet)  // created each time that the sheet is shown
  PROPERTY(String, title, setTitle)
  PROPERTY(int64_t, cancelButtonIndex, setCancelButtonIndex)            // -1 for none
  PROPERTY(int64_t, destructiveButtonIndex, setDestructiveButtonIndex)  // -1 for none
  PROPERTY(Ref<NSMutableArray>, actions, setActions)
  PROPERTY(UIActionSheetStyle, actionSheetStyle, setActionSheetStyle)
  PROPERTY(bool, cancelOnEnterBackground, setCancelOnEnterBackground)

  // These functions add buttons. Adding a second cancel button or a second destructive button throws an exception.
  using Alignment = QWActionSheetImageAlignment;
  void addButtonWithTitleAction(const String& title, const QWDialogBlock& action);
  void addCancelButtonWithTitleAction(const String& title, const QWDialogBlock& action);
  void addDestructiveButtonWithTitleAction(const String& title, const QWDialogBlock& action);
  void addButtonWithTitleImageImageAlignmentAction(const String& title, const Ref<UIImage>& image, Alignment alignment,
                                                   const QWDialogBlock& action);
  void addCancelButtonWithTitleImageImageAlignmentAction(const String& title, const Ref<UIImage>& image,
                                                         Alignment alignment, const QWDialogBlock& action);
  void addDestructiveButtonWithTitleImageImageAlignmentAction(const String& title, const Ref<UIImage>& image,
                                                              Alignment alignment, const QWDialogBlock& action);

  void setupActionSheet();
  void showFromTabBar(const Ref<UITabBar>& bar);
  void showFromToolbar(const Ref<UIToolbar>& bar);
  void showInView(const Ref<UIView>& view);
  void showFromBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated);
  void showFromRectInViewAnimated(CGRect rect, const Ref<UIView>& view, bool animated);

  void willPresentActionSheet(const Ref<UIActionSheet>& sheet) override;
  void actionSheetClickedButtonAtIndex(const Ref<UIActionSheet>& sheet, int64_t index) override;
  void actionSheetDidDismissWithButtonIndex(const Ref<UIActionSheet>& sheet, int64_t index) override;
  void applicationDidEnterBackground(const Object& notification);
  OPERATION("applicationDidEnterBackground:", applicationDidEnterBackground)

 private:
  void addImageToButton(const Ref<QWActionSheetAction>& action, const Ref<UIView>& button);
  Ref<QWActionSheet> selfWhileVisible_;  // retains the sheet while it is visible
};
