#include "app/Classes/Framework/SA_ActionSheet.h"

IMPLEMENT(SA_ActionSheet)

void SA_ActionSheet::setButtonBlock(const ButtonBlock& block) {
  setActionButtonHit(block);
  setDelegate(this);
}
void SA_ActionSheet::showFromToolbarButtonBlock(const Ref<UIToolbar>& bar, const ButtonBlock& block) {
  setButtonBlock(block);
  showFromToolbar(bar);
}
void SA_ActionSheet::showFromTabBarButtonBlock(const Ref<UITabBar>& bar, const ButtonBlock& block) {
  setButtonBlock(block);
  showFromTabBar(bar);
}
void SA_ActionSheet::showFromBarButtonItemAnimatedButtonBlock(const Ref<UIBarButtonItem>& item, bool animated,
                                                              const ButtonBlock& block) {
  setButtonBlock(block);
  showFromBarButtonItemAnimated(item, animated);
}
void SA_ActionSheet::showFromRectInViewAnimatedButtonBlock(CGRect rect, const Ref<UIView>& view, bool animated,
                                                           const ButtonBlock& block) {
  setButtonBlock(block);
  showFromRectInViewAnimated(rect, view, animated);
}
void SA_ActionSheet::showInViewButtonBlockWillPresentBlock(const Ref<UIView>& view, const ButtonBlock& block,
                                                           const PresentBlock& willPresent) {
  setButtonBlock(block);
  setPresentBlock(willPresent);
  showInView(view);
}

void SA_ActionSheet::actionSheetClickedButtonAtIndex(const Ref<UIActionSheet>&, int64_t index) {
  if (auto block = actionButtonHit()) block(index);
}
void SA_ActionSheet::willPresentActionSheet(const Ref<UIActionSheet>&) {
  if (auto block = presentBlock()) block();
}
