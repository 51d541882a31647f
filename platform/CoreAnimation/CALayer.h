// A layer is a rectangle with an appearance of its own, which can contain other layers. Every view draws into one.
#pragma once
#include "platform/CoreAnimation/CALayerDelegate.h"
#include "platform/Graphics/UIColor.h"

class CAAnimation;
class CALayer;
class CATransition;
class CGContext;
class LayerPainter;

// Values of `contentsGravity`: where contents are aligned, or how they are scaled to the bounds.
inline constexpr char kCAGravityCenter[] = "center";
inline constexpr char kCAGravityTop[] = "top";
inline constexpr char kCAGravityBottom[] = "bottom";
inline constexpr char kCAGravityLeft[] = "left";
inline constexpr char kCAGravityRight[] = "right";
inline constexpr char kCAGravityTopLeft[] = "topLeft";
inline constexpr char kCAGravityTopRight[] = "topRight";
inline constexpr char kCAGravityBottomLeft[] = "bottomLeft";
inline constexpr char kCAGravityBottomRight[] = "bottomRight";
inline constexpr char kCAGravityResize[] = "resize";
inline constexpr char kCAGravityResizeAspect[] = "resizeAspect";
inline constexpr char kCAGravityResizeAspectFill[] = "resizeAspectFill";

inline constexpr char kCAFilterNearest[] = "nearest";
inline constexpr char kCAFilterLinear[] = "linear";
inline constexpr char kCAFilterTrilinear[] = "trilinear";

class CALayer : public NSObject {
  OBJECT(CALayer, NSObject)
  CALayer();

  // `bounds` is the visible part of the layer's own coordinate system. `anchorPoint`, from 0 to 1 on each axis, is the
  // point of the bounds that lies at `position` in the superlayer; `affineTransform` rotates and scales around it.
  ACCESSORS(CGRect, bounds, setBounds)
  PROPERTY(CGPoint, position, setPosition)
  PROPERTY(CGPoint, anchorPoint, setAnchorPoint)
  // Siblings are drawn by ascending `zPosition`, and those with equal values in the order of `sublayers`.
  PROPERTY(CGFloat, zPosition, setZPosition)
  PROPERTY(CGAffineTransform, affineTransform, setAffineTransform)
  ACCESSORS(CGRect, frame, setFrame)  // the rectangle around the transformed bounds, computed from the properties above

  PROPERTY(bool, hidden, setHidden)
  PROPERTY(CGFloat, opacity, setOpacity)
  PROPERTY(bool, masksToBounds, setMasksToBounds)
  PROPERTY(bool, opaque, setOpaque)
  PROPERTY(CGColorRef, backgroundColor, setBackgroundColor)
  PROPERTY(CGFloat, cornerRadius, setCornerRadius)
  PROPERTY(CGFloat, borderWidth, setBorderWidth)
  PROPERTY(CGColorRef, borderColor, setBorderColor)
  PROPERTY(CGColorRef, shadowColor, setShadowColor)
  PROPERTY(CGFloat, shadowOpacity, setShadowOpacity)  // 0, the default, draws no shadow
  PROPERTY(CGSize, shadowOffset, setShadowOffset)
  PROPERTY(CGFloat, shadowRadius, setShadowRadius)
  ACCESSORS(Ref<CALayer>, mask, setMask)  // the layer is only visible where its mask is opaque

  // A bitmap, either set by a caller or drawn by display().
  ACCESSORS(Object, contents, setContents)
  PROPERTY(String, contentsGravity, setContentsGravity, Copy)
  // The part of the contents that is stretched, in fractions from 0 to 1. The borders around it keep their size. By
  // default, everything is stretched.
  PROPERTY(CGRect, contentsCenter, setContentsCenter)
  ACCESSORS(CGFloat, contentsScale, setContentsScale)
  PROPERTY(String, minificationFilter, setMinificationFilter, Copy)
  PROPERTY(String, magnificationFilter, setMagnificationFilter, Copy)
  PROPERTY(Object, compositingFilter, setCompositingFilter)
  PROPERTY(Array, filters, setFilters, Copy)
  PROPERTY(Array, backgroundFilters, setBackgroundFilters, Copy)

  // Draws this layer beneath the contents of its superlayer. Its sublayers stay above them.
  PROPERTY(bool, showsBehindContents, setShowsBehindContents)

  READONLY(Array, sublayers)  // from back to front
  READONLY(Ref<CALayer>, superlayer)
  PROPERTY(Weak<CALayerDelegate>, delegate, setDelegate)
  PROPERTY(String, name, setName, Copy)

  // Inserting a layer removes it from its previous superlayer first. `index` is its position among the remaining
  // sublayers; an index beyond the end appends it.
  void addSublayer(const Ref<CALayer>& layer);
  void insertSublayerAtIndex(const Ref<CALayer>& layer, size_t index);
  void insertSublayerBelow(const Ref<CALayer>& layer, const Ref<CALayer>& sibling);
  void removeFromSuperlayer();

  // Returns the transform from this layer's coordinates to those of `other`. If `other` is null, returns the transform
  // to the coordinates in which the root layer is positioned.
  CGAffineTransform transformToLayer(const CALayer* other) const;
  CGPoint convertPointToLayer(CGPoint point, const Ref<CALayer>& layer) const;
  CGRect convertRectToLayer(CGRect rect, const Ref<CALayer>& layer) const;

  // setNeedsLayout() only marks the layer, so that its sublayers are laid out before the next frame. layoutIfNeeded()
  // lays them out immediately.
  void setNeedsLayout() { markPending(Layout); }
  void layoutIfNeeded();
  virtual void layoutSublayers();

  // setNeedsDisplay() only marks the layer, so that its bitmap is redrawn before the layer is next shown. A layer that
  // is never marked has no bitmap of its own.
  void setNeedsDisplay() { markPending(Display); }
  void displayIfNeeded();
  virtual void display();
  virtual void drawInContext(const Ref<CGContext>& context);
  virtual bool needsDisplayForKey(Key) const { return false; }
  PROPERTY(bool, needsDisplayOnBoundsChange, setNeedsDisplayOnBoundsChange)

  // Draws the layer and its sublayers in their final state, ignoring running animations. Coordinates are those of the
  // layer.
  void renderInContext(const Ref<CGContext>& context);

  // Replaces a running animation that has the same key, unless the key is empty.
  void addAnimationForKey(const Ref<CAAnimation>& animation, Key key);
  void removeAnimationForKey(Key key);
  void removeAllAnimations();
  Ref<CAAnimation> animationForKey(Key key) const;
  // Returns a copy of the layer with the property values that running animations show at this moment, or the layer
  // itself if nothing is animated.
  Ref<CALayer> presentationLayer();
  Ref<CALayer> modelLayer() const;  // the layer that a presentation layer was copied from, otherwise this layer
  void showTransition(const Ref<CATransition>& transition, double progress);  // called by a running CATransition

 protected:
  virtual void drawBackground(LayerPainter& painter) const;  // draws the background, beneath the contents

  void dealloc() override;

  // Called by all property setters. Marks the layer for redrawing, and starts the animation that belongs to the
  // property, if there is one.
  template <int rules, class T, class V>
  void write(T& slot, V value, const char* key) {
    bool same = false;
    if constexpr (requires { slot == value; }) same = slot == value;
    auto action = same || !mayAnimate() ? nullptr : actionForKey(key);
    NSObject::write<rules>(slot, std::move(value), key);
    if (!same) applyPropertyChange(key, action);
  }

 private:
  friend class Animator;
  friend class LayerPainter;
  friend class ScreenPicture;
  friend class UIView;
  friend class UIViewAnimation;

  enum Pending : uint8_t { Layout = 1, Display = 2, Appearance = 4 };
  void markPending(uint8_t pending);
  void markPendingInSuperlayers(uint8_t pending);
  void applyPropertyChange(const char* key, const Ref<CAAnimation>& action);
  void layoutTree();
  void markOutdatedContentsForDisplay(bool everywhere = false);
  void displayTree();
  bool tryToDisplay();
  CGAffineTransform transformToSuperlayer() const;
  bool castsShadow() const { return shadowOpacity_ > 0 && shadowColor_; }

  bool mayAnimate() const;
  Ref<CAAnimation> actionForKey(Key key);
  Ref<CAAnimation> animationFromShownValue(Key key);  // from the value on the screen to the property's new value
  void stopAnimation(size_t index);
  const CALayer& presentationOrSelf() const { return presentation_ ? *presentation_ : *this; }
  bool updatePresentationLayer(double time);  // returns whether an animation is still running
  void copyPropertiesToPresentation();

  std::vector<Ref<CALayer>> sublayers_;
  mutable Array sublayerArray_;  // `sublayers_` as an array for callers, created on demand
  CALayer* superlayer_ = nullptr;
  Ref<CALayer> mask_;
  Object contents_;
  double drawnZoom_ = 0;  // the zoom at which display() has drawn the contents; 0 if a caller has set them
  CGRect bounds_;
  CGFloat contentsScale_ = 1;
  uint8_t pending_ = 0, pendingInside_ = 0;  // `Pending` flags of this layer, and of all layers inside it

  // The screen area, in pixels, that the layer touched in the last frame, including its sublayers and shadow.
  CGRect screenArea_;
  CGRect vacatedArea_;  // The screen area of sublayers that were removed since the last frame. It has to be redrawn.

  struct CachedImage {  // of the layer's shadow or background
    Ref<CGImage> image;
    CGPoint offset;  // in pixels, relative to the layer's origin
    CGAffineTransform space;
  };
  mutable CachedImage cachedShadow_, cachedBackground_;
  mutable bool isBackgroundUnchanged_ = false;

  struct RunningAnimation {
    std::string key;
    Ref<CAAnimation> animation;
    double beginTime;
    bool hasStarted = false, hasEnded = false;
  };
  std::vector<RunningAnimation> animations_;
  Ref<CALayer> presentation_;
  Ref<CATransition> transition_;  // only in presentation layers: the running transition and its progress
  double transitionProgress_ = 0;
  CALayer* model_ = nullptr;                   // only in presentation layers: the layer that they are copied from
  bool arePropertiesCopied_ = false;           // whether `presentation_` has the current values of all properties
  static inline int openAnimationBlocks_ = 0;  // the number of open animation blocks of views
};
