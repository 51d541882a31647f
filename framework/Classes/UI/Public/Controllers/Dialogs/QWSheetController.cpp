#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Bars/UINavigationItem.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(QWSheetController)

static constexpr float animationDuration = 0.3f;

struct QWSheetController::Movement {
  CGRect end;  // in the window's coordinates
  bool animated;
  Object causedByKeyboard = {};  // a boolean for a dismissal, otherwise null
};
static CGRect frameInWindow(CGRect frame, const Ref<UIView>& from) {
  auto window = from ? from->window() : nullptr;
  return window ? from->convertRectToView(frame, window) : CGRect();
}
void QWSheetController::postNotification(const char* name, const Movement& movement) {
  auto userInfo = make<NSMutableDictionary>();
  userInfo->setObjectForKey(box(movement.end), QWSheetFrameEndUserInfoKey);
  userInfo->setObjectForKey(box(movement.animated ? animationDuration : 0.0f), QWSheetAnimationDurationUserInfoKey);
  userInfo->setObjectForKey(box(int32_t(UIViewAnimationCurveEaseInOut)), QWSheetAnimationCurveUserInfoKey);
  if (movement.causedByKeyboard) userInfo->setObjectForKey(movement.causedByKeyboard, QWSheetKeyboardWillShowInfoKey);
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(name, this, userInfo);
}

Ref<QWSheetControllerDelegate> QWSheetController::delegate() const {
  return as<QWSheetControllerDelegate>(delegateRef() ? Object(delegateRef()->object()) : Object());
}
void QWSheetController::setDelegate(Ref<QWSheetControllerDelegate> delegate) {
  setDelegateRef(QWWeakRef::weakRefWithObject(delegate));
}
void QWSheetController::dealloc() {
  if (registeredToNotifications()) setObservingNotifications(false);
  super::dealloc();
}

void QWSheetController::setObservingNotifications(bool observes) {
  static constexpr std::pair<const char*, const char*> notifications[] = {
      {UIKeyboardWillShowNotification, "keyboardDidShow:"},
      {QWSheetResignNotification, "shouldResign:"},
      {QWSheetWillShowNotification, "otherSheetWillShow:"}};
  auto& center = *NSNotificationCenter::defaultCenter();
  for (auto [name, operation] : notifications)
    if (observes)
      center.addObserverSelectorNameObject(this, operation, name, nullptr);
    else
      center.removeObserverNameObject(this, name, nullptr);
  setRegisteredToNotifications(observes);
}
void QWSheetController::otherSheetWillShow(const Ref<NSNotification>& notification) {
  if (notification->object().root() != this) dismissIfVisible(false);
}
// `visible` is false until the sheet has been set up, so it ignores notifications that its own appearance causes.
void QWSheetController::dismissIfVisible(bool forKeyboard) {
  if (visible()) dismissSheetAnimatedCausedByKeyboard(true, forKeyboard);
}
void QWSheetController::dismissIfOutsideWindow() {
  if (sheetView()->window()) return;
  NSRunLoop::mainRunLoop()->performBlock([self = Ref<QWSheetController>(this)] { self->dismissSheetAnimated(false); });
}

// ---- content

// Also observes the title view of the content, because another one may replace it while the sheet is visible.
void QWSheetController::addContentTo(const Ref<UIView>& panel) {
  if (QWOSVersion()->floatValue() >= 7) {
    auto backdrop = make<UIToolbar>(panel->bounds());
    backdrop->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    panel->insertSubviewAtIndex(backdrop, 0);
    panel->setBackgroundColor(UIColor::clearColor());
  }
  panel->addSubview(contentViewController()->view());
  QWBindingsContext context(this);
  bindWithBlock(contentViewController()->navigationItem(), "titleView", [this](auto&) { layOutContent(); });
  layOutContent();
}
void QWSheetController::layOutContent() {
  auto panel = sheetView();
  if (!panel) return;
  auto size = panel->bounds().size;
  auto title = contentViewController()->navigationItem()->titleView();
  auto oldTitle = std::exchange(titleView_, title);
  if (oldTitle && oldTitle != title && oldTitle->superview() == panel) oldTitle->removeFromSuperview();
  CGFloat height = title ? title->frame().size.height : 0;
  if (title) {
    title->setFrame(CGRectMake(0, 0, size.width, height));
    title->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
    panel->addSubview(title);
  }
  auto content = contentViewController()->view();
  content->setFrame(CGRectMake(0, height, size.width, size.height - height));
  content->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
}

// ---- showing and dismissing. Delegates and observers may show the sheet while it is being dismissed, or dismiss it
// while it is being shown. The second change then starts after the animation of the first one has started, and ends
// that animation.

void QWSheetController::showFromRectInViewAnimated(CGRect rect, const Ref<UIView>& view, bool animated) {
  Ref<QWSheetController> self = this;
  change_.runWhenIdle([=] {
    self->startDismissingAnimatedCausedByKeyboard(false, false);
    self->startShowing(rect, view, animated);
  });
}
void QWSheetController::dismissSheetAnimatedCausedByKeyboard(bool animated, bool causedByKeyboard) {
  Ref<QWSheetController> self = this;
  change_.runWhenIdle([=] { self->startDismissingAnimatedCausedByKeyboard(animated, causedByKeyboard); });
}
void QWSheetController::slideTo(CGRect to, bool animated, const ScreenChange::Step& completion) {
  auto runAnimation = [&](const ScreenChange::Step& endTransition) {
    auto setFrame = [&] { sheetView()->setFrame(to); };
    if (animated)
      return UIView::animateWithDurationAnimationsCompletion(animationDuration, setFrame,
                                                             [endTransition](bool) { endTransition(); });
    setFrame();
    endTransition();
  };
  change_.runTransition(runAnimation, completion);
}

void QWSheetController::startShowing(CGRect rect, const Ref<UIView>& view, bool animated) {
  change_.finish();
  Ref<QWSheetController> self = selfWhileVisible_ = this;
  UIDevice::currentDevice()->endGeneratingDeviceOrientationNotifications();
  setObservingNotifications(true);

  auto content = contentViewController();
  auto title = content->navigationItem()->titleView();
  CGFloat height = content->contentSizeForViewInPopover().height + (title ? title->frame().size.height : 0);
  auto frame = CGRectMake(rect.origin.x, CGRectGetMaxY(rect) - height, rect.size.width, height);
  auto panel = make<UIView>(frame);
  setSheetView(panel);
  addContentTo(panel);
  Movement movement{frameInWindow(frame, view), animated};

  if (auto observer = delegate()) observer->sheetControllerWillShowSheet(this);
  panel->setFrame(CGRectMake(rect.origin.x, CGRectGetMaxY(rect), rect.size.width, height));
  content->beginAppearanceTransitionAnimated(true, animated);
  postNotification(QWSheetWillShowNotification, movement);
  view->addSubview(panel);
  if (auto window = view->window()) {
    window->endEditing(true);
    windowCheck_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { dismissIfOutsideWindow(); });
  }
  slideTo(frame, animated, [=] {
    if (auto observer = self->delegate()) observer->sheetControllerDidShowSheet(self);
    content->endAppearanceTransition();
    self->postNotification(QWSheetDidShowNotification, movement);
  });
  setVisible(true);
}

void QWSheetController::startDismissingAnimatedCausedByKeyboard(bool animated, bool causedByKeyboard) {
  if (!selfWhileVisible_) return;
  change_.finish();
  auto self = std::exchange(selfWhileVisible_, nullptr);
  setObservingNotifications(false);
  windowCheck_ = nullptr;
  clearBindingsContext(this);
  auto panel = sheetView();
  auto hiddenFrame = CGRectOffset(panel->frame(), 0, panel->frame().size.height);
  Movement movement{frameInWindow(hiddenFrame, panel->superview()), animated, box(causedByKeyboard)};
  auto content = contentViewController();

  if (auto observer = delegate()) observer->sheetControllerWillDismissSheet(this);
  content->beginAppearanceTransitionAnimated(false, animated);
  postNotification(QWSheetWillHideNotification, movement);
  slideTo(hiddenFrame, animated, [=] {
    UIDevice::currentDevice()->beginGeneratingDeviceOrientationNotifications();
    panel->removeFromSuperview();
    if (auto observer = self->delegate()) observer->sheetControllerDidDismissSheet(self);
    content->endAppearanceTransition();
    self->postNotification(QWSheetDidHideNotification, movement);
    if (self->sheetView() == panel) self->setSheetView(nullptr);  // unless the sheet has been shown again
  });
  setVisible(false);
}
