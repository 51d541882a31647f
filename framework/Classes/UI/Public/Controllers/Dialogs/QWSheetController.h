// Slides a controller's view up from the bottom of a rectangle, like a keyboard, and tells everybody what it covers. It
// makes way for the keyboard, for other sheets, and for whoever asks all editors to resign.
#pragma once
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Controllers/UIViewController.h"

// Posted by the sheet, with the first three keys; those of hiding have the last one too.
inline constexpr char QWSheetWillShowNotification[] = "QWSheetWillShowNotification";
inline constexpr char QWSheetDidShowNotification[] = "QWSheetDidShowNotification";
inline constexpr char QWSheetWillHideNotification[] = "QWSheetWillHideNotification";
inline constexpr char QWSheetDidHideNotification[] = "QWSheetDidHideNotification";
inline constexpr char QWSheetResignNotification[] = "QWSheetResignNotification";  // posted by others

inline constexpr char QWSheetFrameEndUserInfoKey[] = "QWSheetFrameEndUserInfoKey";  // in the window
inline constexpr char QWSheetAnimationDurationUserInfoKey[] = "QWSheetAnimationDurationUserInfoKey";
inline constexpr char QWSheetAnimationCurveUserInfoKey[] = "QWSheetAnimationCurveUserInfoKey";
inline constexpr char QWSheetKeyboardWillShowInfoKey[] =
    "QWSheetKeyboardWillShowInfoKey";  // the keyboard is the reason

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
  PROPERTY(Ref<UIView>, sheetView, setSheetView)  // while any of it is to be seen
  PROPERTY(bool, visible, setVisible)             // from the end of a call that shows it to the end of one that doesn't
  PROPERTY(bool, registeredToNotifications, setRegisteredToNotifications)

  // It stays alive while it shows, and goes with the view that it lies in. The title view of the content stands above
  // it.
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
  void setObservingNotifications(bool listens);
  void dismissIfVisible(bool forKeyboard);
  void dismissIfOutsideWindow();
  void startShowing(CGRect rect, const Ref<UIView>& view, bool animated);
  void startDismissing(bool animated, bool causedByKeyboard);
  void slideTo(CGRect to, bool animated, const ScreenChange::Step& end);
  void addContentTo(const Ref<UIView>& panel);
  void layOutContent();
  void postNotification(const char* name, const Movement& movement);

  Ref<UIView> titleView_;
  Ref<QWSheetController> selfWhileVisible_;  // itself, while it shows
  ScreenChange change_;
  NSRunLoop::PassCallback turnEnd_;  // looks whether it is still in a window, once it has been
};
