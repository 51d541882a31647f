// A rectangular part of a window. It draws its content, arranges its subviews and receives touches.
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
// Bits 16 to 19 contain the curve, and bits 20 to 23 the transition.
enum UIViewAnimationOptions : uint64_t {
  UIViewAnimationOptionLayoutSubviews = 1,
  UIViewAnimationOptionAllowUserInteraction = 2,
  UIViewAnimationOptionBeginFromCurrentState = 4,  // no effect: animations always begin from the current state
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
  UIViewAnimationOptionTransitionCurlUp = 3 << 20,  // the page slides instead of bending
  UIViewAnimationOptionTransitionCurlDown = 4 << 20,
  UIViewAnimationOptionTransitionCrossDissolve = 5 << 20,
  UIViewAnimationOptionTransitionFlipFromTop = 6 << 20,
  UIViewAnimationOptionTransitionFlipFromBottom = 7 << 20
};

class UIColor;
class UIGestureRecognizer;

// Implemented by view controllers, so that a view can notify the one that owns it.
class UIViewOwner {
 public:
  virtual void viewWillLayoutSubviews() {}
  virtual void viewDidLayoutSubviews() {}
  // Called after `viewDidLayoutSubviews` and any code that was added to it. A controller also calls it when its view
  // has moved to another window.
  virtual void viewIsLaidOut() {}
  virtual void viewWillMoveToWindow(const Ref<UIWindow>&) {}
  virtual void viewDidMoveToWindow() {}
  // Both are true only during a visible transition, from the first notification until the end of the animation.
  virtual bool isTransitioningIn() const { return false; }
  virtual bool isTransitioningOut() const { return false; }
  // Returns whether the screen has just appeared by itself. If so, the user can't have meant to touch it yet.
  virtual bool hasJustAppearedByItself() const { return false; }

 protected:
  ~UIViewOwner() = default;
};

class UIView : public UIResponder, public CALayerDelegate {
  OBJECT(UIView, UIResponder)
  UIView();
  void init() override;  // calls `init(CGRect)`, as all initializers do
  virtual void init(CGRect frame);
  virtual Class& layerClass() const;
  READONLY(Ref<CALayer>, layer)

  // `frame` is the view's position and size in its superview. `bounds` is the part of the view's own coordinate system
  // that is visible there. The frame of a rotated or scaled view is its bounding box.
  ACCESSORS(CGRect, frame, setFrame)
  ACCESSORS(CGRect, bounds, setBounds)
  ACCESSORS(CGPoint, center, setCenter)
  ACCESSORS(CGAffineTransform, transform, setTransform)

  // The hierarchy. Adding a view that already has a superview moves it. `insertSubviewAtIndex` takes the position among
  // the other subviews; a position that is too large means the front.
  READONLY(Ref<UIView>, superview)
  READONLY(Array, subviews)  // from back to front; this array doesn't change when subviews are added or removed
  READONLY(Ref<UIWindow>, window)
  virtual void addSubview(const Ref<UIView>& view);
  virtual void insertSubviewAtIndex(const Ref<UIView>& view, int64_t index);
  void insertSubviewBelowSubview(const Ref<UIView>& view, const Ref<UIView>& sibling);
  void insertSubviewAboveSubview(const Ref<UIView>& view, const Ref<UIView>& sibling);
  void exchangeSubviewAtIndexWithSubviewAtIndex(int64_t one, int64_t other);
  void bringSubviewToFront(const Ref<UIView>& view);
  void sendSubviewToBack(const Ref<UIView>& view);
  virtual void removeFromSuperview();
  bool isDescendantOfView(const Ref<UIView>& view) const;  // also true for the view itself
  Ref<UIView> viewWithTag(int64_t tag) const;              // this view or one at any depth inside it

  virtual void willMoveToSuperview(const Ref<UIView>&) {}
  virtual void didMoveToSuperview() {}
  virtual void willMoveToWindow(const Ref<UIWindow>&) {}
  virtual void didMoveToWindow() {}
  virtual void didAddSubview(const Ref<UIView>&) {}
  virtual void willRemoveSubview(const Ref<UIView>&) {}

  ACCESSORS(Ref<UIColor>, backgroundColor, setBackgroundColor)
  String backgroundColorSystemColorName() const;  // null for all other colors
  OPERATION("backgroundColorSystemColorName", backgroundColorSystemColorName)
  ACCESSORS(CGFloat, alpha, setAlpha)
  ACCESSORS(bool, hidden, setHidden)
  ACCESSORS(bool, opaque, setOpaque)
  ACCESSORS(bool, clipsToBounds, setClipsToBounds)
  ACCESSORS(Ref<UIColor>, tintColor, setTintColor)  // inherited from the superview unless it is set
  virtual void tintColorDidChange() {}
  PROPERTY(int64_t, tag, setTag)

  // Drawing. The view retains what `drawRect` has drawn. `contentMode` determines whether that is stretched, moved or
  // drawn again when the size changes.
  virtual void drawRect(CGRect) {}
  void setNeedsDisplay();
  ACCESSORS(UIViewContentMode, contentMode, setContentMode)
  ACCESSORS(CGRect, contentStretch, setContentStretch)
  ACCESSORS(CGFloat, contentScaleFactor, setContentScaleFactor)
  PROPERTY(bool, clearsContextBeforeDrawing, setClearsContextBeforeDrawing)
  // Updates the appearance of this view and of all views inside it, for example after a change of the language.
  void refreshTree();

  // Layout. `setNeedsLayout` only marks the view, so that it is laid out at the end of the run loop's current pass.
  // `layoutIfNeeded` lays it out immediately. Adding or removing a subview also marks the view, except during a layout.
  void setNeedsLayout();
  void layoutIfNeeded();
  virtual void layoutSubviews();
  OPERATION("layoutSubviews", layoutSubviews)
  virtual CGSize sizeThatFits(CGSize size) const;
  virtual void sizeToFit();
  PROPERTY(bool, autoresizesSubviews, setAutoresizesSubviews)
  PROPERTY(UIViewAutoresizing, autoresizingMask, setAutoresizingMask)

  // Touches. Hidden, transparent and disabled views receive none, and neither do the views inside them. A view that is
  // being animated can be touched where it is currently visible.
  virtual Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event);
  virtual bool pointInsideWithEvent(CGPoint point, const Ref<UIEvent>& event);
  CGPoint pointShownAt(CGPoint pointInSuperview) const;  // the point of this view that is currently visible there
  PROPERTY(bool, userInteractionEnabled, setUserInteractionEnabled)
  PROPERTY(bool, multipleTouchEnabled, setMultipleTouchEnabled)
  READONLY(Array, gestureRecognizers)  // the recognizers for touches of this view and of all views inside it
  virtual void addGestureRecognizer(const Ref<UIGestureRecognizer>& recognizer);
  virtual void removeGestureRecognizer(const Ref<UIGestureRecognizer>& recognizer);
  // Called for the touched view and its superviews, up to the view of the recognizer. Each of them can prevent the
  // gesture by returning false.
  virtual bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>&) { return true; }
  // Overridden by views that scroll. `scrollingRecognizer` is null if no recognizer scrolls the view. `scrollByWheel`
  // returns false if the content can't move in that direction.
  virtual Ref<UIGestureRecognizer> scrollingRecognizer() const { return {}; }
  virtual bool scrollByWheel(CGPoint) { return false; }
  virtual bool isTooFastToTouch() const { return false; }  // true if it scrolls so fast that a touch only stops it
  bool endEditing(bool force);  // takes the keyboard focus from this view or a view inside it

  // Convert between this view's coordinates and those of `view`, or of the window if `view` is null.
  CGPoint convertPointToView(CGPoint point, const Ref<UIView>& view) const;
  CGPoint convertPointFromView(CGPoint point, const Ref<UIView>& view) const;
  CGRect convertRectToView(CGRect rect, const Ref<UIView>& view) const;
  CGRect convertRectFromView(CGRect rect, const Ref<UIView>& view) const;

  // Animations. The properties that `animations` changes get their new values immediately, but the screen shows a
  // gradual change. `completion` is always called, in a later pass of the run loop. `finished` is false if an animation
  // was interrupted.
  using Changes = const std::function<void()>&;
  using Completion = const std::function<void(bool finished)>&;
  static void animateWithDurationAnimations(double duration, Changes animations);
  static void animateWithDurationAnimationsCompletion(double duration, Changes animations, Completion completion);
  static void animateWithDurationDelayOptionsAnimationsCompletion(double duration, double delay, uint64_t options,
                                                                  Changes animations, Completion completion);
  static void animateWithDurationDelayUsingSpringWithDampingInitialSpringVelocityOptionsAnimationsCompletion(
      double duration, double delay, double damping, double velocity, uint64_t options, Changes animations,
      Completion completion);
  // Animates the view as a whole, from its previous appearance to the new one. Subviews that were added just before
  // this call belong to the new appearance.
  static void transitionWithViewDurationOptionsAnimationsCompletion(const Ref<UIView>& view, double duration,
                                                                    uint64_t options, Changes animations,
                                                                    Completion completion);
  // An animation in steps. Each step takes up a part of the total duration, and starts with the values that the
  // previous step has set.
  static void animateKeyframesWithDurationDelayOptionsAnimationsCompletion(double duration, double delay,
                                                                           uint64_t options, Changes animations,
                                                                           Completion completion);
  static void addKeyframeWithRelativeStartTimeRelativeDurationAnimations(double start, double duration,
                                                                         Changes animations);
  static void performWithoutAnimation(Changes changes);
  static bool areAnimationsEnabled();
  static void setAnimationsEnabled(bool enabled);  // if they are disabled, all changes are visible immediately

  // Older functions for animations. The settings apply to the changes that follow them, up to `commitAnimations`.
  static void beginAnimationsContext(const String& name, const Object& context);
  static void commitAnimations();
  static void setAnimationDuration(double duration);
  static void setAnimationDelegate(const Object& delegate);
  static void setAnimationDidStopSelector(Selector selector);  // called with the name, `finished` and the context

  Ref<UIResponder> nextResponder() const override;  // the view controller that owns this view, otherwise the superview
  Ref<UIViewOwner> owner() const { return owner_; }
  void setOwner(const Ref<UIViewOwner>& owner) { owner_ = owner; }

  void layoutSublayersOfLayer(const Ref<CALayer>& layer) override;
  void drawLayerInContext(const Ref<CALayer>& layer, const Ref<CGContext>& context) override;
  Ref<CAAnimation> actionForLayerForKey(const Ref<CALayer>& layer, Key key) override;

  // Called when each class is declared. Only classes that override `drawRect` or `drawLayerInContext` draw something,
  // so all others need no bitmap.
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

  // Returns the frame from which autoresizing calculates the new one when the superview changes its size.
  virtual CGRect frameForAutoresizing() const { return frame(); }

  // Called after `write` has set a property. Subclasses that draw or lay out their properties override this.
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
  void changeGeometry(const char* key, const char* otherKey, FunctionRef<void()> change);
  void autoresize(CGSize from, CGSize to);
  void notifyTintColorChange();
  bool containsFirstResponder() const;
  const UIView& rootView() const;

  Ref<CALayer> layer_;
  UIView* superview_ = nullptr;
  UIWindow* window_ = nullptr;
  std::vector<Ref<UIView>> subviews_;
  mutable Array subviewArray_;  // the subviews as an array, created on demand
  Array gestureRecognizers_;    // never changed, but replaced by a new array
  Weak<UIViewOwner> owner_;
  Ref<UIColor> backgroundColor_, tintColor_;
  UIViewContentMode contentMode_ = UIViewContentModeScaleToFill;
  bool drawsItself_ = false;
  bool isLayingOut_ = false;  // while `layoutSubviews` runs
  friend class UIWindow;
};

EXCHANGEABLE(static_cast<void (UIView::*)()>(&UIView::init))
EXCHANGEABLE(static_cast<void (UIView::*)(CGRect)>(&UIView::init))
EXCHANGEABLE(&UIView::insertSubviewAtIndex)
EXCHANGEABLE(&UIView::setHidden)
EXCHANGEABLE(&UIView::layoutSubviews)
