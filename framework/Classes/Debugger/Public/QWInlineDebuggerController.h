// Looks into one screen while the application runs. Two taps on the navigation bar begin and end it. A view is marked
// then, with its class and its frame in words: first the one under the finger, a further tap goes on to the one behind
// it, and a finger that has rested takes the mark along. Two buttons in the bar lead to the page of that view, and to
// the documents of the application.
//
// Every QWViewController makes one, and starts and stops it. It does nothing unless the configuration says
// inlineDebuggerEnabled.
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

  // While it is started, the bar hears the two taps. Whoever starts it again may have another bar by now.
  PROPERTY(bool, started, setStarted)
  PROPERTY(Ref<UITapGestureRecognizer>, mainGesture, setMainGesture)
  PROPERTY(String, configCheckBindingContext, setConfigCheckBindingContext)
  void start();
  void stop();
  OPERATION("start", start)
  OPERATION("stop", stop)

  // Nothing but its own recognizers and what scrolls hears the touches of a screen that is inspected.
  ACCESSORS(int64_t, state, setState)  // 1 while it is. Writing it begins and ends that
  PROPERTY(Ref<NSMutableArray>, customGestures, setCustomGestures)
  void setActiveWithView(bool active, const Ref<UIView>& view);  // without a view, that of the screen is marked
  void twoTapGesture(const Ref<UIGestureRecognizer>& recognizer);
  void tapGesture(const Ref<UIGestureRecognizer>& recognizer);
  void longGesture(const Ref<UIGestureRecognizer>& recognizer);
  OPERATION("twoTapGesture:", twoTapGesture)
  OPERATION("tapGesture:", tapGesture)
  OPERATION("longGesture:", longGesture)

  // The bar's own buttons. What the screen or a container puts there meanwhile takes their place.
  PROPERTY(Array, oldRightButtonItems, setOldRightButtonItems)
  PROPERTY(Array, oldLeftButtonItems, setOldLeftButtonItems)
  PROPERTY(Ref<UIBarButtonItem>, oldRightButtonItem, setOldRightButtonItem)
  PROPERTY(Ref<UIBarButtonItem>, oldLeftButtonItem, setOldLeftButtonItem)
  void observerNavigationChanges(bool done);  // around those that a style makes, which don't count
  OPERATION("observerNavigationChanges:", observerNavigationChanges)
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

  // The views at a point of the screen's view: the front one, or all with that one first.
  Ref<UIView> hitTest(CGPoint point) const;
  void hitTestStack(CGPoint point, const Ref<NSMutableArray>& stack) const;
  void updateGestureWithPointAllowSuperView(CGPoint point, bool allowSuperView);  // allowed for taps

  // The mark: a red overlay, outlines around the views beside it, and the words. They stay when it is stopped.
  PROPERTY(Ref<UIView>, debuggingView, setDebuggingView)
  PROPERTY(Ref<UIView>, touchedView, setTouchedView)  // what lay in front when a finger was there last
  PROPERTY(Ref<UIView>, debuggingHighlightView, setDebuggingHighlightView)
  PROPERTY(Ref<UILabel>, highlightLabel, setHighlightLabel)
  PROPERTY(Array, possibleSuperViews, setPossibleSuperViews)  // the marked view, and what lies on top beside it
  PROPERTY(Ref<NSMutableArray>, supperHighlightViews, setSupperHighlightViews)
  void highlightView(const Ref<UIView>& view);
  void computePossibleSuperViewfromView(const Ref<UIView>& view);
  void computeTopViewsInView(const Ref<NSMutableArray>& views, const Ref<UIView>& view);

  // Its pages, each in a navigation of its own over the screen.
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

  void replaceBarButtons();
  void restoreBarButtons();
  void showInspectorButton(QWBarSide side);
  bool hasInspectorButton(const UINavigationItem& item, QWBarSide side) const;
  void saveAndReplaceButtons(const struct BarPart& part);

  Ref<UIView> viewForRepeatedTouch(const Array& stack, bool goesOn) const;
  void outlinePossibleSuperViews();
  void showCaption(const Ref<UIView>& view);
  void updateCaption(UIView& view);
  Ref<UIViewController> topScreen() const;
  void presentPage(const Ref<QWViewController>& page, const Ref<UIViewController>& parent);

  Ref<TouchShield> shield_;
  bool isReplacingButtons_ = false, isApplyingStyle_ = false;
  std::set<QWBarSide> unstyledSides_;  // where a style has met the inspector's button in place of the others
};
