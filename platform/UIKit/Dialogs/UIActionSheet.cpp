#include "platform/UIKit/Dialogs/UIActionSheet.h"

#include <algorithm>
#include <cmath>

#include "platform/Runtime/Log.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Dialogs/ChoicesPanel.h"
#include "platform/UIKit/Dialogs/DialogShade.h"
#include "platform/UIKit/Dialogs/DialogStyle.h"
#include "platform/UIKit/Dialogs/UIPopoverController.h"

IMPLEMENT(UIActionSheet)

UIActionSheet::UIActionSheet() {
  cancelButtonIndex_ = destructiveButtonIndex_ = -1;
  actionSheetStyle_ = UIActionSheetStyleAutomatic;
}

int64_t UIActionSheet::addButtonWithTitle(const String& title) {
  auto button = DialogStyle::createButton(title, DialogStyle::Role::Choice);
  button->setFrame({{}, {320, DialogStyle::buttonHeight}});
  button->setTag(int64_t(buttons_.size()));
  button->addTargetActionForControlEvents(this, "press:", UIControlEventTouchUpInside);
  buttons_.push_back(button);
  return button->tag();
}
Ref<UIButton> UIActionSheet::buttonAtIndex(int64_t index) const {
  return index >= 0 && size_t(index) < buttons_.size() ? buttons_[size_t(index)] : nullptr;
}
bool UIActionSheet::visible() const { return bool(selfWhileShown_); }

void UIActionSheet::press(const Ref<UIControl>& button) { chooseButton(button->tag()); }
void UIActionSheet::chooseButton(int64_t index) {
  if (!popover_ && !shade_) return;  // the sheet is already closing, so further presses are ignored
  Ref<UIActionSheet> self = this;
  if (auto listener = delegate()) listener->actionSheetClickedButtonAtIndex(this, index);
  dismissWithClickedButtonIndexAnimated(index, true);
}

std::vector<Ref<UIButton>> UIActionSheet::choices() const {
  auto remaining = buttons_;
  if (auto cancels = buttonAtIndex(cancelButtonIndex())) std::erase(remaining, cancels);
  return remaining;
}

// ---- showing and closing

namespace {
class ChoicePopover : public UIPopoverController {
  OBJECT(ChoicePopover, UIPopoverController)
  void dismissPopoverAnimated(bool animated) override {
    if (auto sheet = sheet_.get()) sheet->dismissWithClickedButtonIndexAnimated(sheet->cancelButtonIndex(), animated);
  }
  void closeByTouch() override {
    if (auto sheet = sheet_.get()) sheet->chooseButton(sheet->cancelButtonIndex());
  }
  void setSheet(const Ref<UIActionSheet>& sheet) { sheet_ = sheet; }
  using UIPopoverController::close;

 private:
  Weak<UIActionSheet> sheet_;
};
IMPLEMENT(ChoicePopover)
}  // namespace

void UIActionSheet::showFrom(const Ref<UIView>& from, bool animated,
                             FunctionRef<void(UIPopoverController&)> presentPopover) {
  auto window = from ? from->window() : nullptr;
  if (!window) return assertionFailure("an action sheet needs a view in a window");
  if (visible()) return;
  selfWhileShown_ = this;
  window->endEditing(true);
  if (auto listener = delegate()) listener->willPresentActionSheet(this);
  if (auto button = buttonAtIndex(cancelButtonIndex())) DialogStyle::setRole(*button, DialogStyle::Role::Preferred);
  if (auto button = buttonAtIndex(destructiveButtonIndex()))
    DialogStyle::setRole(*button, DialogStyle::Role::Destructive);
  auto screen = as<UIViewController>(from->nextResponder());
  setTintColor(screen ? DialogStyle::accentColorOf(screen) : from->tintColor());
  if (!isTablet()) return slideUpPanels(window, animated);

  auto content = make<UIViewController>();
  auto panel = make<ChoicesPanel>(title(), choices());
  panel->setTintColor(tintColor());
  content->setView(panel);
  constexpr CGFloat width = 304;
  content->setContentSizeForViewInPopover(panel->sizeThatFits({width, HUGE_VAL}));
  auto popover = make<ChoicePopover>(content);
  popover->setSheet(this);
  popover_ = popover;
  presentPopover(*popover);
}

void UIActionSheet::slideUpPanels(const Ref<UIWindow>& window, bool animated) {
  panels_.clear();
  if (auto cancels = buttonAtIndex(cancelButtonIndex()))
    panels_.push_back(make<ChoicesPanel>(String(), std::vector{cancels}));
  if (auto remaining = choices(); !remaining.empty() || title())
    panels_.push_back(make<ChoicesPanel>(title(), remaining));
  shade_ = make<DialogShade>();
  shade_->setTintColor(tintColor());
  shade_->setBackgroundColor(UIColor::colorWithWhiteAlpha(0, 0));
  for (auto& panel : panels_) shade_->addSubview(panel);
  shade_->onTouch = [this] { chooseButton(cancelButtonIndex()); };
  shade_->closesWithReturn = bool(buttonAtIndex(cancelButtonIndex()));
  shade_->coverWindow(window);
  placePanels(*shade_, PanelPosition::BelowWindow);
  change_.animate(
      animated,
      [&] {
        shade_->setBackgroundColor(UIColor::colorWithWhiteAlpha(0, 0.5));
        placePanels(*shade_, PanelPosition::InWindow);
      },
      nullptr);
  shade_->layOutDialog = [this] { placePanels(*shade_, PanelPosition::InWindow); };
}
void UIActionSheet::placePanels(const UIView& shade, PanelPosition position) {
  constexpr CGFloat spacing = 8, widest = 480;
  auto area = CGRectInset(shade.bounds(), spacing, spacing);
  CGFloat width = std::min(area.size.width, widest), bottom = CGRectGetMaxY(area);
  for (auto& panel : panels_) {
    auto size = panel->sizeThatFits({width, bottom - area.origin.y});
    bottom -= size.height;
    panel->setFrame({{CGRectGetMidX(area) - width / 2, bottom}, size});
    bottom -= spacing;
  }
  if (position == PanelPosition::InWindow) return;
  // This distance moves all panels just below the window's lower edge.
  CGFloat distance = shade.bounds().size.height - bottom;
  for (auto& panel : panels_) panel->setFrame(CGRectOffset(panel->frame(), 0, distance));
}

void UIActionSheet::dismissWithClickedButtonIndexAnimated(int64_t index, bool animated) {
  auto end = [this, index] {
    auto self = std::exchange(selfWhileShown_, nullptr);
    if (auto listener = delegate()) listener->actionSheetDidDismissWithButtonIndex(this, index);
  };
  if (auto popover = std::exchange(popover_, nullptr)) return as<ChoicePopover>(popover)->close(animated, end);
  auto shade = std::exchange(shade_, nullptr);
  if (!shade) return;
  change_.finish();
  shade->onTouch = shade->layOutDialog = nullptr;
  change_.animate(
      animated,
      [&] {
        shade->setBackgroundColor(UIColor::colorWithWhiteAlpha(0, 0));
        placePanels(*shade, PanelPosition::BelowWindow);
      },
      [shade, end] {
        shade->removeFromSuperview();
        end();
      });
}

void UIActionSheet::showFromRectInViewAnimated(CGRect rect, const Ref<UIView>& view, bool animated) {
  showFrom(view, animated, [&](UIPopoverController& popover) {
    popover.presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(rect, view, UIPopoverArrowDirectionAny,
                                                                         animated);
  });
}
void UIActionSheet::showFromBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated) {
  showFrom(item ? item->shownView() : nullptr, animated, [&](UIPopoverController& popover) {
    popover.presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(item, UIPopoverArrowDirectionAny, animated);
  });
}
// On a tablet, the popover is in the middle of the view and has no arrow.
void UIActionSheet::showInView(const Ref<UIView>& view) {
  showFrom(view, true, [&](UIPopoverController& popover) {
    popover.presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(view->bounds(), view,
                                                                         UIPopoverArrowDirectionNone, true);
  });
}
void UIActionSheet::showFromTabBar(const Ref<UITabBar>& bar) {
  showFromRectInViewAnimated(bar ? bar->bounds() : CGRect(), bar, true);
}
void UIActionSheet::showFromToolbar(const Ref<UIToolbar>& bar) {
  showFromRectInViewAnimated(bar ? bar->bounds() : CGRect(), bar, true);
}
