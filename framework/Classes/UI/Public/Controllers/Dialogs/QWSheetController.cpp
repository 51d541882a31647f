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

static constexpr float usualDuration = 0.3f;

struct QWSheetController::Movement {
  CGRect end;  // in the window
  bool animated;
  Object causedByKeyboard = {};  // of a hide
};
static CGRect inWindow(CGRect frame, const Ref<UIView>& from) {
  auto window = from ? from->window() : nullptr;
  return window ? from->convertRectToView(frame, window) : CGRect();
}
void QWSheetController::postNotification(const char* name, const Movement& movement) {
  auto told = make<NSMutableDictionary>();
  told->setObjectForKey(box(movement.end), QWSheetFrameEndUserInfoKey);
  told->setObjectForKey(box(movement.animated ? usualDuration : 0.0f), QWSheetAnimationDurationUserInfoKey);
  told->setObjectForKey(box(int32_t(UIViewAnimationCurveEaseInOut)), QWSheetAnimationCurveUserInfoKey);
  if (movement.causedByKeyboard) told->setObjectForKey(movement.causedByKeyboard, QWSheetKeyboardWillShowInfoKey);
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(name, this, told);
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

void QWSheetController::setObservingNotifications(bool listens) {
  static constexpr std::pair<const char*, const char*> notices[] = {
      {UIKeyboardWillShowNotification, "keyboardDidShow:"},
      {QWSheetResignNotification, "shouldResign:"},
      {QWSheetWillShowNotification, "otherSheetWillShow:"}};
  auto& center = *NSNotificationCenter::defaultCenter();
  for (auto [name, operation] : notices)
    if (listens)
      center.addObserverSelectorNameObject(this, operation, name, nullptr);
    else
      center.removeObserverNameObject(this, name, nullptr);
  setRegisteredToNotifications(listens);
}
void QWSheetController::otherSheetWillShow(const Ref<NSNotification>& notification) {
  if (notification->object().root() != this) dismissIfVisible(false);
}
// On its way in, it is the one that others make way for.
void QWSheetController::dismissIfVisible(bool forKeyboard) {
  if (visible()) dismissSheetAnimatedCausedByKeyboard(true, forKeyboard);
}
void QWSheetController::dismissIfOutsideWindow() {
  if (sheetView()->window()) return;
  NSRunLoop::mainRunLoop()->performBlock([self = Ref<QWSheetController>(this)] { self->dismissSheetAnimated(false); });
}

// ---- what lies in it

// A title view that comes later takes the place of the former one.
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
  auto former = std::exchange(titleView_, title);
  if (former && former != title && former->superview() == panel) former->removeFromSuperview();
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

// ---- coming and going. Whoever is told of one may ask for the other, which waits until the first has begun.

void QWSheetController::showFromRectInViewAnimated(CGRect rect, const Ref<UIView>& view, bool animated) {
  Ref<QWSheetController> self = this;
  change_.runInTurn([=] {
    self->startDismissing(false, false);
    self->startShowing(rect, view, animated);
  });
}
void QWSheetController::dismissSheetAnimatedCausedByKeyboard(bool animated, bool causedByKeyboard) {
  Ref<QWSheetController> self = this;
  change_.runInTurn([=] { self->startDismissing(animated, causedByKeyboard); });
}
void QWSheetController::slideTo(CGRect to, bool animated, const ScreenChange::Step& end) {
  auto slide = [&](const ScreenChange::Step& arrived) {
    auto place = [&] { sheetView()->setFrame(to); };
    if (animated)
      return UIView::animateWithDurationAnimationsCompletion(usualDuration, place, [arrived](bool) { arrived(); });
    place();
    arrived();
  };
  change_.runTransition(slide, end);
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
  Movement movement{inWindow(frame, view), animated};

  if (auto told = delegate()) told->sheetControllerWillShowSheet(this);
  panel->setFrame(CGRectMake(rect.origin.x, CGRectGetMaxY(rect), rect.size.width, height));
  content->beginAppearanceTransitionAnimated(true, animated);
  postNotification(QWSheetWillShowNotification, movement);
  view->addSubview(panel);
  if (auto window = view->window()) {
    window->endEditing(true);
    turnEnd_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { dismissIfOutsideWindow(); });
  }
  slideTo(frame, animated, [=] {
    if (auto told = self->delegate()) told->sheetControllerDidShowSheet(self);
    content->endAppearanceTransition();
    self->postNotification(QWSheetDidShowNotification, movement);
  });
  setVisible(true);
}

void QWSheetController::startDismissing(bool animated, bool causedByKeyboard) {
  if (!selfWhileVisible_) return;
  change_.finish();
  auto self = std::exchange(selfWhileVisible_, nullptr);
  setObservingNotifications(false);
  turnEnd_ = nullptr;
  clearBindingsContext(this);
  auto panel = sheetView();
  auto away = CGRectOffset(panel->frame(), 0, panel->frame().size.height);
  Movement movement{inWindow(away, panel->superview()), animated, box(causedByKeyboard)};
  auto content = contentViewController();

  if (auto told = delegate()) told->sheetControllerWillDismissSheet(this);
  content->beginAppearanceTransitionAnimated(false, animated);
  postNotification(QWSheetWillHideNotification, movement);
  slideTo(away, animated, [=] {
    UIDevice::currentDevice()->beginGeneratingDeviceOrientationNotifications();
    panel->removeFromSuperview();
    if (auto told = self->delegate()) told->sheetControllerDidDismissSheet(self);
    content->endAppearanceTransition();
    self->postNotification(QWSheetDidHideNotification, movement);
    if (self->sheetView() == panel) self->setSheetView(nullptr);  // unless somebody has it shown again
  });
  setVisible(false);
}
