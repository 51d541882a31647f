#include "platform/CoreAnimation/CALayer.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/Animator.h"
#include "platform/CoreAnimation/CAPropertyAnimation.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/CoreAnimation/CATransition.h"
#include "platform/CoreAnimation/LayerPainter.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(CALayer)

CALayer::CALayer() {
  anchorPoint_ = {0.5, 0.5};
  opacity_ = 1;
  borderColor_ = shadowColor_ = UIColor::blackColor()->CGColor();
  shadowOffset_ = {0, -3};
  shadowRadius_ = 3;
  contentsCenter_ = {{0, 0}, {1, 1}};
}

CGFloat CALayer::contentsScale() const { return contentsScale_; }
void CALayer::setContentsScale(CGFloat scale) {
  if (!(scale > 0)) return assertionFailure("a scale must be greater than 0");
  write<0>(contentsScale_, scale, "contentsScale");
}

void CALayer::dealloc() {
  if (model_) return;
  removeAllAnimations();
  for (auto& l : sublayers_) l->superlayer_ = nullptr;
  if (mask_) mask_->superlayer_ = nullptr;
}

// ---- geometry

static constexpr CGAffineTransform identity;

// Removes the rounding errors that rotations by 90° leave, otherwise equal frames would compare as different.
static CGRect withoutRoundingErrors(CGRect r) {
  auto roundOff = [](CGFloat& v) {
    CGFloat near = std::round(v * 1024) / 1024;
    if (std::abs(v - near) < 1e-9) v = near;
  };
  roundOff(r.origin.x), roundOff(r.origin.y), roundOff(r.size.width), roundOff(r.size.height);
  return r;
}

// Returns the rectangle around the transformed bounds, relative to the layer's position.
static CGRect boxAround(CGSize size, CGPoint anchor, const CGAffineTransform& transform) {
  CGRect box{{-anchor.x * size.width, -anchor.y * size.height}, size};
  return transform == identity ? box : withoutRoundingErrors(CGRectApplyAffineTransform(box, transform));
}

// Returns true and logs an error if a number is infinite or undefined, such as the result of a division by 0. It would
// spread to every frame that is computed from this one.
static bool isInvalidRect(CGRect r) {
  bool hasNumbers = std::isfinite(r.origin.x + r.origin.y + r.size.width + r.size.height);
  if (!hasNumbers) assertionFailure("a frame must consist of finite numbers");
  return !hasNumbers;
}

CGRect CALayer::frame() const {
  return CGRectOffset(boxAround(bounds_.size, anchorPoint_, affineTransform_), position_.x, position_.y);
}
void CALayer::setFrame(CGRect frame) {
  if (isInvalidRect(frame)) return;
  change("frame", [&] {
    CGSize size = frame.size;
    if (affineTransform_ != identity) {
      auto back = CGAffineTransformInvert(affineTransform_);
      back.tx = back.ty = 0;
      size = withoutRoundingErrors(CGRectApplyAffineTransform({{0, 0}, size}, back)).size;
    }
    setBounds({bounds_.origin, size});
    auto box = boxAround(size, anchorPoint_, affineTransform_);
    setPosition({frame.origin.x - box.origin.x, frame.origin.y - box.origin.y});
  });
}

CGRect CALayer::bounds() const { return bounds_; }
void CALayer::setBounds(CGRect bounds) {
  if (isInvalidRect(bounds)) return;
  bool resized = bounds.size != bounds_.size;
  write<0>(bounds_, bounds, "bounds");
  if (resized && !model_) markPending(needsDisplayOnBoundsChange_ ? Layout | Display : Layout);
}

CGAffineTransform CALayer::transformToSuperlayer() const {
  CGFloat x = bounds_.origin.x + anchorPoint_.x * bounds_.size.width;
  CGFloat y = bounds_.origin.y + anchorPoint_.y * bounds_.size.height;
  if (affineTransform_ == identity) return CGAffineTransformMakeTranslation(position_.x - x, position_.y - y);
  auto transform = CGAffineTransformTranslate(affineTransform_, -x, -y);
  transform.tx += position_.x;
  transform.ty += position_.y;
  return transform;
}
CGAffineTransform CALayer::transformToLayer(const CALayer* other) const {
  auto t = identity;
  for (auto l = this; l != other; l = l->superlayer_) {
    if (!l) return CGAffineTransformConcat(t, CGAffineTransformInvert(other->transformToLayer(nullptr)));
    t = CGAffineTransformConcat(t, l->transformToSuperlayer());
  }
  return t;
}
CGPoint CALayer::convertPointToLayer(CGPoint point, const Ref<CALayer>& layer) const {
  return CGPointApplyAffineTransform(point, transformToLayer(layer.get()));
}
CGRect CALayer::convertRectToLayer(CGRect rect, const Ref<CALayer>& layer) const {
  auto t = transformToLayer(layer.get());
  if (CGAffineTransform{1, 0, 0, 1, t.tx, t.ty} == t) return CGRectOffset(rect, t.tx, t.ty);
  return withoutRoundingErrors(CGRectApplyAffineTransform(rect, t));
}

// ---- the tree

Array CALayer::sublayers() const {
  if (!sublayerArray_) sublayerArray_ = make<NSArray>(std::vector<Object>(sublayers_.begin(), sublayers_.end()));
  return sublayerArray_;
}
Ref<CALayer> CALayer::superlayer() const { return superlayer_; }

void CALayer::addSublayer(const Ref<CALayer>& layer) { insertSublayerAtIndex(layer, NSNotFound); }
void CALayer::insertSublayerAtIndex(const Ref<CALayer>& layer, size_t index) {
  for (auto l = this; l; l = l->superlayer_)
    if (l == layer.get()) return assertionFailure("a layer can't contain itself");
  auto moved = layer;  // `layer` may refer to an element of `sublayers_`, which is erased below
  moved->removeFromSuperlayer();
  sublayers_.insert(sublayers_.begin() + long(std::min(index, sublayers_.size())), moved);
  sublayerArray_ = nullptr;
  moved->superlayer_ = this;
  moved->markPendingInSuperlayers(moved->pending_ | moved->pendingInside_);
  moved->markPending(Appearance);
}
static size_t indexOf(const std::vector<Ref<CALayer>>& layers, const Ref<CALayer>& layer) {
  return size_t(std::find(layers.begin(), layers.end(), layer) - layers.begin());
}
void CALayer::insertSublayerBelow(const Ref<CALayer>& layer, const Ref<CALayer>& sibling) {
  if (layer == sibling) return;
  if (layer->superlayer_ == this) layer->removeFromSuperlayer();
  insertSublayerAtIndex(layer, indexOf(sublayers_, sibling));
}
void CALayer::removeFromSuperlayer() {
  auto parent = std::exchange(superlayer_, nullptr);
  if (!parent) return;
  if (parent->mask_.get() == this) return parent->setMask(nullptr);
  Ref<CALayer> removed = this;
  parent->sublayers_.erase(parent->sublayers_.begin() + long(indexOf(parent->sublayers_, removed)));
  parent->sublayerArray_ = nullptr;
  parent->vacatedArea_ = CGRectUnion(parent->vacatedArea_, std::exchange(screenArea_, {}));
  parent->pendingInside_ |= Appearance;
  parent->markPendingInSuperlayers(Appearance);
}

Ref<CALayer> CALayer::mask() const { return mask_; }
void CALayer::setMask(Ref<CALayer> mask) {
  if (mask == mask_) return;
  if (model_) return void(mask_ = std::move(mask));
  if (mask) mask->removeFromSuperlayer();
  if (mask_) mask_->superlayer_ = nullptr;
  if (mask) mask->superlayer_ = this;
  write<0>(mask_, std::move(mask), "mask");
  if (mask_) mask_->markPendingInSuperlayers(mask_->pending_ | mask_->pendingInside_);
}

// ---- pending layout, display and redrawing

// Sets `pending` flags for this layer, and marks all its superlayers as containing a pending layer.
void CALayer::markPending(uint8_t pending) {
  if (!NSThread::isMainThread() && !CGRectIsEmpty(screenArea_))
    assertionFailure("a layer on the screen was changed off the main thread");
  if ((pending_ & pending) == pending) return;
  pending_ |= pending;
  markPendingInSuperlayers(pending);
}
void CALayer::markPendingInSuperlayers(uint8_t pending) {
  for (auto l = superlayer_; l && (l->pendingInside_ & pending) != pending; l = l->superlayer_)
    l->pendingInside_ |= pending;
}
void CALayer::applyPropertyChange(const char* key, const Ref<CAAnimation>& action) {
  (model_ ? model_ : this)->markPending(needsDisplayForKey(key) ? Appearance | Display : Appearance);
  arePropertiesCopied_ = false;
  if (action) addAnimationForKey(action, key);
  if (!animations_.empty()) Animator::addLayer(*this);
}

void CALayer::layoutIfNeeded() {
  auto topmost = this;
  for (auto l = superlayer_; l; l = l->superlayer_)
    if (l->pending_ & Layout) topmost = l;
  constexpr int maxRounds = 100;
  for (int rounds = 0; (topmost->pending_ | topmost->pendingInside_) & Layout; ++rounds) {
    if (rounds == maxRounds) return logLine("the layout of " + topmost->description()->utf8() + " doesn't settle");
    topmost->layoutTree();
  }
}
void CALayer::layoutTree() {
  KeepAlive alive(this);
  if (pending_ & Layout) {
    pending_ &= uint8_t(~Layout);
    layoutSublayers();
  }
  if (!(pendingInside_ & Layout)) return;
  pendingInside_ &= uint8_t(~Layout);
  for (auto& l : std::vector(sublayers_))
    if (l->superlayer_ == this && ((l->pending_ | l->pendingInside_) & Layout)) l->layoutTree();
  if (auto mask = mask_; mask && ((mask->pending_ | mask->pendingInside_) & Layout)) mask->layoutTree();
}
void CALayer::layoutSublayers() {
  if (auto listener = delegate()) listener->layoutSublayersOfLayer(this);
}

// ---- drawing

Object CALayer::contents() const { return contents_; }
void CALayer::setContents(Object contents) {
  drawnZoom_ = 0;
  write<0>(contents_, std::move(contents), "contents");
}

// Marks layers for display if their contents were drawn for another window size. Only layers that have changed, and
// everything inside them, are checked unless `everywhere` is true. That suffices, because a new window size marks the
// root layer as changed.
void CALayer::markOutdatedContentsForDisplay(bool everywhere) {
  everywhere |= pending_ & Appearance;
  if (!everywhere && !(pendingInside_ & Appearance)) return;
  if (drawnZoom_ && drawnZoom_ != LayerPainter::contentsZoom(*this)) markPending(Display);
  for (auto& l : sublayers_) l->markOutdatedContentsForDisplay(everywhere);
  if (mask_) mask_->markOutdatedContentsForDisplay(everywhere);
}
void CALayer::displayIfNeeded() {
  if (pending_ & Display) display();
}
void CALayer::displayTree() {
  KeepAlive alive(this);
  displayIfNeeded();
  if (!(pendingInside_ & Display)) return;
  pendingInside_ &= uint8_t(~Display);
  bool isPending = false;
  for (auto& l : std::vector(sublayers_)) isPending |= !l->tryToDisplay();
  if (auto mask = mask_) isPending |= !mask->tryToDisplay();
  if (isPending) pendingInside_ |= Display;
}
// Returns false if drawing is still pending, for example because a layer is hidden.
bool CALayer::tryToDisplay() {
  if (!hidden_ && ((pending_ | pendingInside_) & Display)) displayTree();
  return !((pending_ | pendingInside_) & Display);
}

// Halves the density until a bitmap of this size is possible: some texts are taller than the largest bitmap.
static double possibleDensity(CGSize size, double density) {
  auto pixels = [&](double length) { return std::max(std::ceil(length * density), 1.0); };
  while (!isBitmapSize(pixels(size.width), pixels(size.height))) density /= 2;
  return density;
}
void CALayer::display() {
  pending_ &= uint8_t(~Display);
  if (!animations_.empty() && !arePropertiesCopied_)
    updatePresentationLayer(CACurrentMediaTime());  // properties have changed since they were copied
  auto shown = presentation_ ? presentation_ : Ref<CALayer>(this);
  // While an animation changes the bounds, a layer that must be redrawn for each size is drawn at its current size, any
  // other layer at its final size.
  auto bounds = needsDisplayForKey("bounds") ? shown->bounds_ : bounds_;
  double zoom = LayerPainter::contentsZoom(*this), density = possibleDensity(bounds.size, contentsScale_ * zoom);
  double width = std::ceil(bounds.size.width * density - 1e-6);
  double height = std::ceil(bounds.size.height * density - 1e-6);
  CGImageRef drawn;
  if (isBitmapSize(width, height)) {
    QImage pixels(int(width), int(height), QImage::Format_ARGB32_Premultiplied);
    pixels.fill(0);
    {
      auto context = contextForPixels(pixels, density);
      CGContextTranslateCTM(context, -bounds.origin.x, -bounds.origin.y);
      shown->drawInContext(context);
    }
    drawn = imageOf(std::move(pixels), density / contentsScale_);
  }
  if (presentation_) presentation_->contents_ = drawn;
  change("contents", [&] { contents_ = drawn, drawnZoom_ = zoom; });
  markPending(Appearance);
}
void CALayer::drawInContext(const CGContextRef& context) {
  if (auto listener = delegate()) listener->drawLayerInContext(this, context);
}
void CALayer::drawBackground(LayerPainter& painter) const {
  if (backgroundColor_) painter.fillBounds(*this, brushOf(backgroundColor_));
}

void CALayer::renderInContext(const CGContextRef& context) {
  layoutIfNeeded();
  // The image has the device's scale, not that of the window.
  auto previousZoom = std::exchange(LayerPainter::windowZoom, 1);
  markOutdatedContentsForDisplay(true);
  displayTree();
  LayerPainter::windowZoom = previousZoom;
  auto visible = CGContextGetClipBoundingBox(context);
  paint(context, visible, [&](QPainter& painter) {
    auto space = painter.worldTransform();
    auto area = space.mapRect(qt(visible)).toAlignedRect();
    auto image =
        LayerPainter::drawIntoImage(area, false, [&](auto& layers) { layers.drawWithoutEffects(*this, space); });
    painter.setTransform({});
    drawUnscaledPixels(painter, area.topLeft(), image);
    painter.setTransform(space);
  });
}

// ---- animations

static constexpr std::string_view animatable[] = {"bounds",          "position",     "anchorPoint",     "zPosition",
                                                  "affineTransform", "opacity",      "backgroundColor", "cornerRadius",
                                                  "borderWidth",     "borderColor",  "shadowColor",     "shadowOpacity",
                                                  "shadowOffset",    "shadowRadius", "contentsCenter"};

bool CALayer::mayAnimate() const {
  if (model_ || CATransaction::disableActions()) return false;
  // The layer of a view is only animated inside an animation block.
  return openAnimationBlocks_ || (!CGRectIsEmpty(screenArea_) && !delegate_);
}
Ref<CAAnimation> CALayer::actionForKey(Key key) {
  if (auto listener = delegate()) return listener->actionForLayerForKey(this, key);
  return std::find(std::begin(animatable), std::end(animatable), key) == std::end(animatable)
             ? nullptr
             : animationFromShownValue(key);
}
Ref<CAAnimation> CALayer::animationFromShownValue(Key key) {
  auto animation = make<CABasicAnimation>(String(std::string(key)));
  animation->setFromValue(presentationLayer()->valueForKey(key));
  return animation;
}

void CALayer::addAnimationForKey(const Ref<CAAnimation>& animation, Key key) {
  animation->beginOnLayer(*this);
  removeAnimationForKey(key);
  if (!animation->duration()) animation->setDuration(CATransaction::animationDuration());
  double now = CACurrentMediaTime();
  animations_.push_back({std::string(key), animation, animation->beginTime() ? animation->beginTime() : now});
  Animator::addLayer(*this);
}
void CALayer::removeAnimationForKey(Key key) {
  for (size_t i = 0; i < animations_.size(); ++i)
    if (!key.empty() && animations_[i].key == key) return stopAnimation(i);
}
void CALayer::removeAllAnimations() {
  while (!animations_.empty()) stopAnimation(0);
}
void CALayer::stopAnimation(size_t index) {
  auto stopped = animations_[index];
  animations_.erase(animations_.begin() + long(index));
  if (!stopped.hasEnded) Animator::notifyStopLater(stopped.animation);
  arePropertiesCopied_ = false;
  if (!animations_.empty()) return;
  Animator::removeLayer(*this);
  if (presentation_) presentation_->model_ = presentation_.get();
  presentation_ = nullptr;
  markPending(Appearance);
}
Ref<CAAnimation> CALayer::animationForKey(Key key) const {
  for (auto& r : animations_)
    if (r.key == key) return r.animation;
  return {};
}

Ref<CALayer> CALayer::presentationLayer() {
  if (animations_.empty()) return this;
  updatePresentationLayer(CACurrentMediaTime());
  return presentation_;
}
Ref<CALayer> CALayer::modelLayer() const { return model_ ? model_ : const_cast<CALayer*>(this); }

bool CALayer::updatePresentationLayer(double time) {
  bool isAnimating = false;
  std::vector<CAAnimation::State> states;
  for (auto& r : animations_) {
    states.push_back(r.animation->stateAt(time - r.beginTime));
    isAnimating |= !states.back().hasEnded;
    if (!states.back().isShown)
      arePropertiesCopied_ = false;  // copies all properties again, which undoes the changes of this animation
  }
  if (!arePropertiesCopied_) copyPropertiesToPresentation();
  for (size_t i = 0; i < states.size(); ++i)
    if (states[i].isShown) animations_[i].animation->applyToLayerProgress(*presentation_, states[i].progress);
  return isAnimating;
}
void CALayer::showTransition(const Ref<CATransition>& transition, double progress) {
  transition_ = transition;
  transitionProgress_ = progress;
  (model_ ? model_ : this)->markPending(Appearance);
}
void CALayer::copyPropertiesToPresentation() {
  if (!presentation_) {
    presentation_ = as<CALayer>(isa().create());
    presentation_->model_ = this;
  }
  for (auto c = &isa(); c != &NSObject::theClass(); c = c->superclass())
    for (auto p : c->ownProperties())
      if (p->set && std::string_view(p->name) != "frame") p->set(*presentation_, p->get(*this));
  presentation_->transition_ = nullptr;
  arePropertiesCopied_ = true;
}
