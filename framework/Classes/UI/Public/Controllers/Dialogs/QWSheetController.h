// Slides a controller's view up from the bottom of a rectangle, like a keyboard. Notifications report which area it
// covers. The sheet is dismissed when the keyboard or another sheet appears, or when QWSheetResignNotification is
// posted.
#pragma once
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Controllers/UIViewController.h"

// The sheet posts the first four notifications, and their user info contains the first three keys below. When the sheet
// is dismissed, it also contains the fourth key.
inline constexpr char QWSheetWillShowNotification[] = "QWSheetWillShowNotification";
inline constexpr char QWSheetDidShowNotification[] = "QWSheetDidShowNotification";
inline constexpr char QWSheetWillHideNotification[] = "QWSheetWillHideNotification";
inline constexpr char QWSheetDidHideNotification[] = "QWSheetDidHideNotification";
inline constexpr char QWSheetResignNotification[] =
    "QWSheetResignNotification";  // post this to dismiss the visible sheet

inline constexpr char QWSheetFrameEndUserInfoKey[] = "QWSheetFrameEndUserInfoKey";  // in the window's coordinates
inline constexpr char QWSheetAnimationDurationUserInfoKey[] = "QWSheetAnimationDurationUserInfoKey";
inline constexpr char QWSheetAnimationCurveUserInfoKey[] = "QWSheetAnimationCurveUserInfoKey";
inline constexpr char QWSheetKeyboardWillShowInfoKey[] =
    "QWSheetKeyboardWillShowInfoKey";  // true if the keyboard replaces the sheet

class QWSheetController;

class QWSheetControllerDelegate {
 public:
  using Sheet = const Ref<QWSheetController>&;
  virtual void sheetControllerWillShowSheet(Sheet) {}
  virtual void sheetControllerDidShowSheet(Sheet) {}
  virtual void sheetControllerWillDismissSheet(Sheet) {}
  virtual void sheetControllerDidDismissSheet(Sheet) {}

 protected:
  ~QWSheetControllerDelegate() = default;
};

class QWSheetController : public NSObject {
  OBJECT(QWSheetController, NSObject)
  void init() override {}
  void init(const Ref<UIViewController>& contentViewController) { setContentViewController(contentViewController); }
  void dealloc() override;

  ACCESSORS(Weak<QWSheetControllerDelegate>, delegate, setDelegate)
  PROPERTY(Ref<QWWeakRef>, delegateRef, setDelegateRef)
  PROPERTY(Ref<UIViewController>, contentViewController, setContentViewController)
  PROPERTY(Ref<UIView>, sheetView, setSheetView)  // null before the sheet is shown and after its closing animation
  PROPERTY(bool, visible, setVisible)             // changes when an animation starts, not when it ends
  PROPERTY(bool, registeredToNotifications, setRegisteredToNotifications)

  // The sheet retains itself while it is visible, and is dismissed when `view` is removed from its window. The title
  // view of the content's navigation item is shown above the content.
  void showFromRectInViewAnimated(CGRect rect, const Ref<UIView>& view, bool animated);
  void dismissSheetAnimated(bool animated) { dismissSheetAnimatedCausedByKeyboard(animated, false); }
  void dismissSheetAnimatedCausedByKeyboard(bool animated, bool causedByKeyboard);

  void keyboardDidShow(const Object&) { dismissIfVisible(true); }
  void shouldResign(const Object&) { dismissIfVisible(false); }
  void otherSheetWillShow(const Ref<class NSNotification>& notification);
  OPERATION("keyboardDidShow:", keyboardDidShow)
  OPERATION("shouldResign:", shouldResign)
  OPERATION("otherSheetWillShow:", otherSheetWillShow)

 private:
  struct Movement;
  void setObservingNotifications(bool observes);
  void dismissIfVisible(bool forKeyboard);
  void dismissIfOutsideWindow();
  void startShowing(CGRect rect, const Ref<UIView>& view, bool animated);
  void startDismissingAnimatedCausedByKeyboard(bool animated, bool causedByKeyboard);
  void slideTo(CGRect to, bool animated, const ScreenChange::Step& completion);
  void addContentTo(const Ref<UIView>& panel);
  void layOutContent();
  void postNotification(const char* name, const Movement& movement);

  Ref<UIView> titleView_;
  Ref<QWSheetController> selfWhileVisible_;  // retains the sheet while it is visible
  ScreenChange change_;
  NSRunLoop::PassCallback windowCheck_;  // dismisses the sheet if its view has left the window
};
