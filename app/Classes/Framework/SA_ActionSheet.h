// An action sheet that calls a block instead of a delegate.
#pragma once
#include "platform/UIKit/Dialogs/UIActionSheet.h"

class SA_ActionSheet : public UIActionSheet, public UIActionSheetDelegate {
  OBJECT(SA_ActionSheet, UIActionSheet)
  using ButtonBlock = std::function<void(int64_t index)>;
  using PresentBlock = std::function<void()>;
  PROPERTY(ButtonBlock, actionButtonHit, setActionButtonHit)
  PROPERTY(PresentBlock, presentBlock, setPresentBlock)  // called before the sheet appears

  void showFromToolbarButtonBlock(const Ref<UIToolbar>& bar, const ButtonBlock& block);
  void showFromTabBarButtonBlock(const Ref<UITabBar>& bar, const ButtonBlock& block);
  void showFromBarButtonItemAnimatedButtonBlock(const Ref<UIBarButtonItem>& item, bool animated,
                                                const ButtonBlock& block);
  void showFromRectInViewAnimatedButtonBlock(CGRect rect, const Ref<UIView>& view, bool animated,
                                             const ButtonBlock& block);
  void showInViewButtonBlockWillPresentBlock(const Ref<UIView>& view, const ButtonBlock& block,
                                             const PresentBlock& willPresent);

  void actionSheetClickedButtonAtIndex(const Ref<UIActionSheet>& sheet, int64_t index) override;
  void willPresentActionSheet(const Ref<UIActionSheet>& sheet) override;

 private:
  void setButtonBlock(const ButtonBlock& block);
};
