// Lets developers inspect a screen while the application runs. A double tap on the navigation bar starts and ends the
// inspection. Meanwhile, a view is marked, and a caption shows its class and its frame. A tap marks the view under the
// finger, another tap at the same position the view behind it. After a long press, the mark follows the finger. Two
// buttons in the navigation bar open the page of the marked view and the documents of the application.
//
// Every QWViewController creates an inspector, and starts and stops it. The inspector does nothing unless
// `inlineDebuggerEnabled` is set in the configuration.
#pragma once
#include <set>

#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

enum class QWBarSide;
class QWViewController;
class TouchShield;
class UILabel;

class QWInlineDebuggerController : public NSObject {
  OBJECT(QWInlineDebuggerController, NSObject)
  void initWithViewController(const Ref<UIViewController>& controller);
  OPERATION("initWithViewController:", initWithViewController)
  void dealloc() override;

  PROPERTY(Ref<QWWeakRef>, viewControllerRef, setViewControllerRef)
  READONLY(Ref<UIViewController>, viewController)

  // While the inspector is started, the navigation bar recognizes the double tap. Call `start` again if the screen may
  // have another navigation bar.
  PROPERTY(bool, started, setStarted)
  PROPERTY(Ref<UITapGestureRecognizer>, mainGesture, setMainGesture)
  PROPERTY(String, configCheckBindingContext, setConfigCheckBindingContext)
  void start();
  void stop();
  OPERATION("start", start)
  OPERATION("stop", stop)

  // While a screen is inspected, only scroll views and the inspector react to touches.
  ACCESSORS(int64_t, state, setState)  // 1 during an inspection, otherwise 0; setting it starts or ends one
  PROPERTY(Ref<NSMutableArray>, customGestures, setCustomGestures)
  void setActiveWithView(bool active, const Ref<UIView>& view);  // marks the screen's view if `view` is null
  void twoTapGesture(const Ref<UIGestureRecognizer>& recognizer);
  void tapGesture(const Ref<UIGestureRecognizer>& recognizer);
  void longGesture(const Ref<UIGestureRecognizer>& recognizer);
  OPERATION("twoTapGesture:", twoTapGesture)
  OPERATION("tapGesture:", tapGesture)
  OPERATION("longGesture:", longGesture)

  // The buttons that the inspector has replaced. If the screen or a container sets other buttons meanwhile, those are
  // saved instead.
  PROPERTY(Array, oldRightButtonItems, setOldRightButtonItems)
  PROPERTY(Array, oldLeftButtonItems, setOldLeftButtonItems)
  PROPERTY(Ref<UIBarButtonItem>, oldRightButtonItem, setOldRightButtonItem)
  PROPERTY(Ref<UIBarButtonItem>, oldLeftButtonItem, setOldLeftButtonItem)
  void observerNavigationChanges(bool done);  // called before (false) and after (true) a style changes the bar
  OPERATION("observerNavigationChanges:", observerNavigationChanges)
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

  // These functions find the views at a point of the screen's view: either the frontmost one, or all of them, starting
  // with the frontmost.
  Ref<UIView> hitTest(CGPoint point) const;
  void hitTestStack(CGPoint point, const Ref<NSMutableArray>& stack) const;
  // Marks the view at the point. If it is marked already, `allowSuperView` lets this mark the view behind it.
  void updateGestureWithPointAllowSuperView(CGPoint point, bool allowSuperView);

  // The mark consists of a red overlay, outlines around `possibleSuperViews`, and the caption. `stop` keeps it.
  PROPERTY(Ref<UIView>, debuggingView, setDebuggingView)
  PROPERTY(Ref<UIView>, touchedView, setTouchedView)  // the frontmost view at the last touch
  PROPERTY(Ref<UIView>, debuggingHighlightView, setDebuggingHighlightView)
  PROPERTY(Ref<UILabel>, highlightLabel, setHighlightLabel)
  // The marked view, and the views in its superview that have no subviews.
  PROPERTY(Array, possibleSuperViews, setPossibleSuperViews)
  PROPERTY(Ref<NSMutableArray>, supperHighlightViews, setSupperHighlightViews)
  void highlightView(const Ref<UIView>& view);
  void computePossibleSuperViewfromView(const Ref<UIView>& view);
  void computeTopViewsInView(const Ref<NSMutableArray>& views, const Ref<UIView>& view);

  // The inspector's pages, which are presented over the screen.
  PROPERTY(Ref<QWViewController>, debugModalController, setDebugModalController)
  void inspector(const Object& sender);
  void documents(const Object& sender);
  void closeDebug(const Object& sender);
  OPERATION("inspector:", inspector)
  OPERATION("documents:", documents)
  OPERATION("closeDebug:", closeDebug)
  void presentInlineDebuggerForSubViewFromParentController(const Ref<UIView>& view,
                                                           const Ref<UIViewController>& parent);
  void presentInlineDebuggerForDocumentsfromParentController(const Ref<UIViewController>& parent);

 private:
  void applyEnabledSetting(bool isEnabled);
  bool isTopScreen() const;
  void beginInspection(const Ref<UIView>& inspected);
  void endInspection();

  void showInspectorButtons();
  void restoreBarButtons();
  void showInspectorButton(QWBarSide side);
  bool hasInspectorButton(const UINavigationItem& item, QWBarSide side) const;
  void saveAndReplaceButtons(const struct BarPart& part);

  Ref<UIView> viewForRepeatedTouch(const Array& stack, bool allowBehind) const;
  void outlinePossibleSuperViews();
  void showCaption(const Ref<UIView>& view);
  void updateCaption(UIView& view);
  Ref<UIViewController> topmostViewController() const;
  void presentPage(const Ref<QWViewController>& page, const Ref<UIViewController>& parent);

  Ref<TouchShield> shield_;
  bool isReplacingButtons_ = false, isApplyingStyle_ = false;
  std::set<QWBarSide> unstyledSides_;  // sides whose original buttons still need their style
};
