// A rectangle on the screen: it shows itself, arranges the views that lie in it, and is touched.
#pragma once

#include "platform/CoreAnimation/CALayerDelegate.h"
#include "platform/Graphics/CGGeometry.h"
#include "platform/UIKit/Views/UIResponder.h"

enum UIViewContentMode : int64_t {
  UIViewContentModeScaleToFill,
  UIViewContentModeScaleAspectFit,
  UIViewContentModeScaleAspectFill,
  UIViewContentModeRedraw,
  UIViewContentModeCenter,
  UIViewContentModeTop,
  UIViewContentModeBottom,
  UIViewContentModeLeft,
  UIViewContentModeRight,
  UIViewContentModeTopLeft,
  UIViewContentModeTopRight,
  UIViewContentModeBottomLeft,
  UIViewContentModeBottomRight
};
enum UIViewAutoresizing : int64_t {
  UIViewAutoresizingNone = 0,
  UIViewAutoresizingFlexibleLeftMargin = 1,
  UIViewAutoresizingFlexibleWidth = 2,
  UIViewAutoresizingFlexibleRightMargin = 4,
  UIViewAutoresizingFlexibleTopMargin = 8,
  UIViewAutoresizingFlexibleHeight = 16,
  UIViewAutoresizingFlexibleBottomMargin = 32
};
constexpr UIViewAutoresizing operator|(UIViewAutoresizing a, UIViewAutoresizing b) {
  return UIViewAutoresizing(int64_t(a) | int64_t(b));
}

enum UIViewAnimationCurve : int64_t {
  UIViewAnimationCurveEaseInOut,
  UIViewAnimationCurveEaseIn,
  UIViewAnimationCurveEaseOut,
  UIViewAnimationCurveLinear
};
// Bits 16 to 19 hold the curve, bits 20 to 23 the transition.
enum UIViewAnimationOptions : uint64_t {
  UIViewAnimationOptionLayoutSubviews = 1,
  UIViewAnimationOptionAllowUserInteraction = 2,
  UIViewAnimationOptionBeginFromCurrentState = 4,  // as they always do here
  UIViewAnimationOptionRepeat = 8,
  UIViewAnimationOptionAutoreverse = 16,
  UIViewAnimationOptionOverrideInheritedDuration = 32,
  UIViewAnimationOptionOverrideInheritedCurve = 64,
  UIViewAnimationOptionCurveEaseInOut = 0 << 16,
  UIViewAnimationOptionCurveEaseIn = 1 << 16,
  UIViewAnimationOptionCurveEaseOut = 2 << 16,
  UIViewAnimationOptionCurveLinear = 3 << 16,
  UIViewAnimationOptionTransitionNone = 0 << 20,
  UIViewAnimationOptionTransitionFlipFromLeft = 1 << 20,
  UIViewAnimationOptionTransitionFlipFromRight = 2 << 20,
  UIViewAnimationOptionTransitionCurlUp = 3 << 20,  // pages that slide: they don't bend
  UIViewAnimationOptionTransitionCurlDown = 4 << 20,
  UIViewAnimationOptionTransitionCrossDissolve = 5 << 20,
  UIViewAnimationOptionTransitionFlipFromTop = 6 << 20,
  UIViewAnimationOptionTransitionFlipFromBottom = 7 << 20
};

class UIColor;
class UIGestureRecognizer;

// What a view tells the controller that owns it.
class UIViewOwner {
 public:
  virtual void viewWillLayoutSubviews() {}
  virtual void viewDidLayoutSubviews() {}
  virtual void viewIsLaidOut() {}  // after all that others may have added to the former
  virtual void viewWillMoveToWindow(const Ref<UIWindow>&) {}
  virtual void viewDidMoveToWindow() {}
  // On the way, from the first word of it until all has arrived.
  virtual bool isComing() const { return false; }
  virtual bool isLeaving() const { return false; }
  // What shows there has come by itself, a moment ago: nobody can have meant to touch it yet.
  virtual bool isUnseen() const { return false; }

 protected:
  ~UIViewOwner() = default;
};

class UIView : public UIResponder, public CALayerDelegate {
  OBJECT(UIView, UIResponder)
  UIView();
  void init() override;  // ends in the one below, as every way of making a view does
  virtual void init(CGRect frame);
  virtual Class& layerClass() const;
  READONLY(Ref<CALayer>, layer)

  // The frame is the place in the superview, the bounds the part of the view's own space that shows there. A turned or
  // scaled view's frame is the box around it.
  ACCESSORS(CGRect, frame, setFrame)
  ACCESSORS(CGRect, bounds, setBounds)
  ACCESSORS(CGPoint, center, setCenter)
  ACCESSORS(CGAffineTransform, transform, setTransform)

  // The hierarchy. A view that already lies somewhere moves; an index counts without it, and ends at the last place.
  READONLY(Ref<UIView>, superview)
  READONLY(Array, subviews)  // from back to front; stays as it is while the view changes
  READONLY(Ref<UIWindow>, window)
  virtual void addSubview(const Ref<UIView>& view);
  virtual void insertSubviewAtIndex(const Ref<UIView>& view, int64_t index);
  void insertSubviewBelowSubview(const Ref<UIView>& view, const Ref<UIView>& sibling);
  void insertSubviewAboveSubview(const Ref<UIView>& view, const Ref<UIView>& sibling);
  void exchangeSubviewAtIndexWithSubviewAtIndex(int64_t one, int64_t other);
  void bringSubviewToFront(const Ref<UIView>& view);
  void sendSubviewToBack(const Ref<UIView>& view);
  virtual void removeFromSuperview();
  bool isDescendantOfView(const Ref<UIView>& view) const;  // true for itself
  Ref<UIView> viewWithTag(int64_t tag) const;              // this one or one at any depth

  virtual void willMoveToSuperview(const Ref<UIView>&) {}
  virtual void didMoveToSuperview() {}
  virtual void willMoveToWindow(const Ref<UIWindow>&) {}
  virtual void didMoveToWindow() {}
  virtual void didAddSubview(const Ref<UIView>&) {}
  virtual void willRemoveSubview(const Ref<UIView>&) {}

  // The look.
  ACCESSORS(Ref<UIColor>, backgroundColor, setBackgroundColor)
  String backgroundColorSystemColorName() const;  // nothing unless it is one of the system's own
  OPERATION("backgroundColorSystemColorName", backgroundColorSystemColorName)
  ACCESSORS(CGFloat, alpha, setAlpha)
  ACCESSORS(bool, hidden, setHidden)
  ACCESSORS(bool, opaque, setOpaque)
  ACCESSORS(bool, clipsToBounds, setClipsToBounds)
  ACCESSORS(Ref<UIColor>, tintColor, setTintColor)  // the superview's unless it has its own
  virtual void tintColorDidChange() {}
  PROPERTY(int64_t, tag, setTag)

  // Drawing. What was drawn is kept, and follows the bounds as the content mode says.
  virtual void drawRect(CGRect) {}
  void setNeedsDisplay();
  ACCESSORS(UIViewContentMode, contentMode, setContentMode)
  ACCESSORS(CGRect, contentStretch, setContentStretch)
  ACCESSORS(CGFloat, contentScaleFactor, setContentScaleFactor)
  PROPERTY(bool, clearsContextBeforeDrawing, setClearsContextBeforeDrawing)
  // It looks at all that it shows once more, and so does what lies in it: texts may say something else by now.
  void refreshTree();

  // Layout. It comes later, once, however often it is asked for; layoutIfNeeded does it now. What a view changes on its
  // subviews meanwhile asks for no further one.
  void setNeedsLayout();
  void layoutIfNeeded();
  virtual void layoutSubviews();
  OPERATION("layoutSubviews", layoutSubviews)
  virtual CGSize sizeThatFits(CGSize size) const;
  virtual void sizeToFit();
  PROPERTY(bool, autoresizesSubviews, setAutoresizesSubviews)
  PROPERTY(UIViewAutoresizing, autoresizingMask, setAutoresizingMask)

  // Touches. Hidden, transparent and disabled views are not found, nor what lies in them. What is on its way is found
  // where it shows at the moment.
  virtual Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event);
  virtual bool pointInsideWithEvent(CGPoint point, const Ref<UIEvent>& event);
  CGPoint pointShownAt(CGPoint pointInSuperview) const;  // the view's own point that shows there
  PROPERTY(bool, userInteractionEnabled, setUserInteractionEnabled)
  PROPERTY(bool, multipleTouchEnabled, setMultipleTouchEnabled)
  READONLY(Array, gestureRecognizers)  // they see the touches of this view and of all that lies in it
  virtual void addGestureRecognizer(const Ref<UIGestureRecognizer>& recognizer);
  virtual void removeGestureRecognizer(const Ref<UIGestureRecognizer>& recognizer);
  // Touched views are asked, and those around them as far as the recognizer's own.
  virtual bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>&) { return true; }
  // What can be scrolled: the gesture that does it, while there is something to scroll, and the wheel of a mouse over
  // it. False when its content can't move that way.
  virtual Ref<UIGestureRecognizer> scrollingRecognizer() const { return {}; }
  virtual bool scrollByWheel(CGPoint) { return false; }
  bool endEditing(bool force);  // resigns the first responder when it is here

  // From the view's space to another's, or to the window's where none is given.
  CGPoint convertPointToView(CGPoint point, const Ref<UIView>& view) const;
  CGPoint convertPointFromView(CGPoint point, const Ref<UIView>& view) const;
  CGRect convertRectToView(CGRect rect, const Ref<UIView>& view) const;
  CGRect convertRectFromView(CGRect rect, const Ref<UIView>& view) const;

  // Animations: what the block changes has its new value at once, and shows it after the duration. The completion
  // always comes, on a later turn of the run loop; it tells whether everything arrived undisturbed.
  using Changes = const std::function<void()>&;
  using Completion = const std::function<void(bool finished)>&;
  static void animateWithDurationAnimations(double duration, Changes animations);
  static void animateWithDurationAnimationsCompletion(double duration, Changes animations, Completion completion);
  static void animateWithDurationDelayOptionsAnimationsCompletion(double duration, double delay, uint64_t options,
                                                                  Changes animations, Completion completion);
  static void animateWithDurationDelayUsingSpringWithDampingInitialSpringVelocityOptionsAnimationsCompletion(
      double duration, double delay, double damping, double velocity, uint64_t options, Changes animations,
      Completion completion);
  // From what the view showed last to what it shows after the changes, which may also have been made before.
  static void transitionWithViewDurationOptionsAnimationsCompletion(const Ref<UIView>& view, double duration,
                                                                    uint64_t options, Changes animations,
                                                                    Completion completion);
  // In steps: each begins and lasts for a part of the whole, and finds the values that the one before has set.
  static void animateKeyframesWithDurationDelayOptionsAnimationsCompletion(double duration, double delay,
                                                                           uint64_t options, Changes animations,
                                                                           Completion completion);
  static void addKeyframeWithRelativeStartTimeRelativeDurationAnimations(double start, double duration,
                                                                         Changes animations);
  static void performWithoutAnimation(Changes changes);
  static bool areAnimationsEnabled();
  static void setAnimationsEnabled(bool enabled);  // while they are off, changes show at once

  // The older form. What is set between the two counts for what is changed after it.
  static void beginAnimationsContext(const String& name, const Object& context);
  static void commitAnimations();
  static void setAnimationDuration(double duration);
  static void setAnimationDelegate(const Object& delegate);
  static void setAnimationDidStopSelector(Selector selector);  // its arguments: name, finished, context

  Ref<UIResponder> nextResponder() const override;  // the controller whose view this is, else the superview
  Ref<UIViewOwner> owner() const { return owner_; }
  void setOwner(const Ref<UIViewOwner>& owner) { owner_ = owner; }

  void layoutSublayersOfLayer(const Ref<CALayer>& layer) override;
  void drawLayerInContext(const Ref<CALayer>& layer, const Ref<CGContext>& context) override;
  Ref<CAAnimation> actionForLayerForKey(const Ref<CALayer>& layer, Key key) override;

  // Called as each class is declared: those that draw nothing need no bitmap.
  template <class T>
  static void declared(Class& c) {
    constexpr bool inherits = requires {
      requires std::is_same_v<decltype(&T::drawRect), decltype(&UIView::drawRect)>;
      requires std::is_same_v<decltype(&T::drawLayerInContext), decltype(&UIView::drawLayerInContext)>;
    };
    if (!inherits) registerDrawingClass(c);
  }

 protected:
  void dealloc() override;

  // What the frame is worked out from when the superview has another size.
  virtual CGRect frameToResize() const { return frame(); }

  // Runs after each write of a property: views that show theirs look at them again here.
  virtual void updateAppearance() {}
  template <int rules, class T, class V>
  void write(T& slot, V value, const char* key) {
    NSObject::write<rules>(slot, std::move(value), key);
    updateAppearance();
  }

 private:
  static void registerDrawingClass(const Class& c);
  void insertView(const Ref<UIView>& view, size_t index);
  void detachSubview(const Ref<UIView>& view);
  void notifyWillMoveToWindow(UIWindow* window);
  void setWindowRecursively(UIWindow* window);
  void changeGeometry(const char* key, const char* other, Passing<void()> change);
  void autoresize(CGSize from, CGSize to);
  void notifyTintColorChange();
  bool containsFirstResponder() const;
  const UIView& rootView() const;

  Ref<CALayer> layer_;
  UIView* superview_ = nullptr;
  UIWindow* window_ = nullptr;
  std::vector<Ref<UIView>> subviews_;
  mutable Array subviewArray_;  // the same for callers, made when it is asked for
  Array gestureRecognizers_;    // another list after each change
  Weak<UIViewOwner> owner_;
  Ref<UIColor> backgroundColor_, tintColor_;
  UIViewContentMode contentMode_ = UIViewContentModeScaleToFill;
  bool drawsItself_ = false;
  bool isLayingOut_ = false;  // its subviews, just now
  friend class UIWindow;
};

EXCHANGEABLE(static_cast<void (UIView::*)()>(&UIView::init))
EXCHANGEABLE(static_cast<void (UIView::*)(CGRect)>(&UIView::init))
EXCHANGEABLE(&UIView::insertSubviewAtIndex)
EXCHANGEABLE(&UIView::setHidden)
EXCHANGEABLE(&UIView::layoutSubviews)
