// A part of the picture: its place, its look, and the layers that lie in it. Every view shows itself through one.
#pragma once
#include "platform/CoreAnimation/CALayerDelegate.h"
#include "platform/Graphics/UIColor.h"

class CAAnimation;
class CALayer;
class CATransition;
class CGContext;
class LayerPainter;

// Where contents lie that are not stretched over the whole layer.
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

  // The bounds are the part of the layer's own space that shows. Their anchor, from 0 to 1 on each axis, lies at the
  // position in the superlayer; the transform turns and scales around it.
  ACCESSORS(CGRect, bounds, setBounds)
  PROPERTY(CGPoint, position, setPosition)
  PROPERTY(CGPoint, anchorPoint, setAnchorPoint)
  PROPERTY(CGFloat, zPosition, setZPosition)  // siblings are drawn by it, then in their order
  PROPERTY(CGAffineTransform, affineTransform, setAffineTransform)
  ACCESSORS(CGRect, frame, setFrame)  // the box around the transformed bounds, derived from the others

  PROPERTY(bool, hidden, setHidden)
  PROPERTY(CGFloat, opacity, setOpacity)
  PROPERTY(bool, masksToBounds, setMasksToBounds)
  PROPERTY(bool, opaque, setOpaque)
  PROPERTY(CGColorRef, backgroundColor, setBackgroundColor)
  PROPERTY(CGFloat, cornerRadius, setCornerRadius)
  PROPERTY(CGFloat, borderWidth, setBorderWidth)
  PROPERTY(CGColorRef, borderColor, setBorderColor)
  PROPERTY(CGColorRef, shadowColor, setShadowColor)
  PROPERTY(CGFloat, shadowOpacity, setShadowOpacity)  // no shadow unless it is set
  PROPERTY(CGSize, shadowOffset, setShadowOffset)
  PROPERTY(CGFloat, shadowRadius, setShadowRadius)
  ACCESSORS(Ref<CALayer>, mask, setMask)  // the layer shows where its mask is opaque

  // A bitmap: one that was given, or what the layer has drawn itself.
  ACCESSORS(Object, contents, setContents)
  PROPERTY(String, contentsGravity, setContentsGravity, Copy)
  PROPERTY(CGRect, contentsCenter, setContentsCenter)  // the part, in fractions, that stretches; all of it by default
  ACCESSORS(CGFloat, contentsScale, setContentsScale)
  PROPERTY(String, minificationFilter, setMinificationFilter, Copy)
  PROPERTY(String, magnificationFilter, setMagnificationFilter, Copy)
  PROPERTY(Object, compositingFilter, setCompositingFilter)
  PROPERTY(Array, filters, setFilters, Copy)
  PROPERTY(Array, backgroundFilters, setBackgroundFilters, Copy)

  // What it shows itself lies beneath the contents of its superlayer. What lies in it stays above them.
  PROPERTY(bool, showsBehindContents, setShowsBehindContents)

  READONLY(Array, sublayers)  // from back to front
  READONLY(Ref<CALayer>, superlayer)
  PROPERTY(Weak<CALayerDelegate>, delegate, setDelegate)
  PROPERTY(String, name, setName, Copy)

  // A layer that already lies somewhere moves; an index counts without it, and ends at the last place.
  void addSublayer(const Ref<CALayer>& layer);
  void insertSublayerAtIndex(const Ref<CALayer>& layer, size_t index);
  void insertSublayerBelow(const Ref<CALayer>& layer, const Ref<CALayer>& sibling);
  void removeFromSuperlayer();

  // From this layer's space to the other's; without one, to that of the outermost.
  CGAffineTransform transformToLayer(const CALayer* other) const;
  CGPoint convertPointToLayer(CGPoint point, const Ref<CALayer>& layer) const;
  CGRect convertRectToLayer(CGRect rect, const Ref<CALayer>& layer) const;

  // The sublayers are arranged later, once, however often it is asked for; layoutIfNeeded does it now.
  void setNeedsLayout() { markPending(Layout); }
  void layoutIfNeeded();
  virtual void layoutSublayers();

  // Draws anew later, once. Layers that nobody draws in have no bitmap.
  void setNeedsDisplay() { markPending(Display); }
  void displayIfNeeded();
  virtual void display();
  virtual void drawInContext(const Ref<CGContext>& context);
  virtual bool needsDisplayForKey(Key) const { return false; }
  PROPERTY(bool, needsDisplayOnBoundsChange, setNeedsDisplayOnBoundsChange)

  // The layer and what lies in it as it will finally look, in its own coordinates.
  void renderInContext(const Ref<CGContext>& context);

  // An animation under the key of another one takes its place.
  void addAnimationForKey(const Ref<CAAnimation>& animation, Key key);
  void removeAnimationForKey(Key key);
  void removeAllAnimations();
  Ref<CAAnimation> animationForKey(Key key) const;
  // The layer as it shows just now: a copy with the values on their way, or the layer itself when nothing is.
  Ref<CALayer> presentationLayer();
  Ref<CALayer> modelLayer() const;                                            // the other way round
  void showTransition(const Ref<CATransition>& transition, double progress);  // called by itself

 protected:
  virtual void drawSurface(LayerPainter& painter) const;  // beneath the contents

  void dealloc() override;

  // Every property's setter ends here.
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
  void markSuperlayers(uint8_t pending);
  void applyPropertyChange(const char* key, const Ref<CAAnimation>& action);
  void layoutTree();
  void markOutdatedContents(bool everywhere = false);
  void displayTree();
  bool displayUnlessHidden();
  CGAffineTransform transformToSuperlayer() const;
  bool castsShadow() const { return shadowOpacity_ > 0 && shadowColor_; }

  bool mayAnimate() const;
  Ref<CAAnimation> actionForKey(Key key);
  Ref<CAAnimation> animationFromShownValue(Key key);  // from what shows to what the property is set to
  void stopAnimation(size_t index);
  const CALayer& presentationOrSelf() const { return presentation_ ? *presentation_ : *this; }
  bool updatePresentation(double time);  // true while something moves
  void copyPropertiesToPresentation();

  std::vector<Ref<CALayer>> sublayers_;
  mutable Array sublayerArray_;  // the same for callers, made when it is asked for
  CALayer* superlayer_ = nullptr;
  Ref<CALayer> mask_;
  Object contents_;
  double drawnZoom_ = 0;  // the zoom for which it has drawn its contents; 0 where they were given
  CGRect bounds_;
  CGFloat contentsScale_ = 1;
  uint8_t pending_ = 0, pendingInside_ = 0;  // what is pending here, and further down

  CGRect screenArea_;   // the pixels of the screen that it touched last, with all that lies in it
  CGRect vacatedArea_;  // those that sublayers have left since

  struct CachedImage {  // as it was drawn last
    Ref<CGImage> image;
    CGPoint offset;  // in pixels, from the layer's origin
    CGAffineTransform space;
  };
  mutable CachedImage cachedShadow_, cachedSurface_;
  mutable bool isSurfaceUnchanged_ = false;

  struct RunningAnimation {
    std::string key;
    Ref<CAAnimation> animation;
    double beginTime;
    bool hasStarted = false, hasEnded = false;
  };
  std::vector<RunningAnimation> animations_;
  Ref<CALayer> presentation_;
  Ref<CATransition> transition_;  // that a presentation shows, and how far it is
  double transitionProgress_ = 0;
  CALayer* model_ = nullptr;                   // of a presentation
  bool arePropertiesCopied_ = false;           // since the layer changed last
  static inline int openAnimationBlocks_ = 0;  // of views, that are open just now
};
