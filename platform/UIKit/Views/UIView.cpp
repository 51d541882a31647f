#include "platform/UIKit/Views/UIView.h"

#include <algorithm>
#include <unordered_set>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UIView)

UIView::UIView() {
  clearsContextBeforeDrawing_ = autoresizesSubviews_ = userInteractionEnabled_ = true;
  awaitsInit_ = true;
}

static std::unordered_set<const Class*>& drawingClasses() {
  static auto& classes = *new std::unordered_set<const Class*>;
  return classes;
}
void UIView::registerDrawingClass(const Class& c) { drawingClasses().insert(&c); }

void UIView::init() {
  exchangeable<static_cast<void (UIView::*)()>(&UIView::init)>(*this, [&] { init(CGRect()); });
}
void UIView::init(CGRect frame) {
  exchangeable<static_cast<void (UIView::*)(CGRect)>(&UIView::init)>(
      *this,
      [&](CGRect frame) {
        awaitsInit_ = false;
        layer_ = as<CALayer>(layerClass().create());
        layer_->setDelegate(this);
        layer_->setOpaque(true);
        layer_->setContentsScale(UIScreen::mainScreen()->scale());
        layer_->setFrame(frame);
        drawsItself_ = drawingClasses().count(&isa());
        setNeedsDisplay();
        setNeedsLayout();
      },
      frame);
}
void UIView::dealloc() {
  for (auto& v : std::exchange(subviews_, {})) {
    if (window_) v->notifyWillMoveToWindow(nullptr);
    v->superview_ = nullptr;
    v->layer_->removeFromSuperlayer();
    if (window_) v->setWindowRecursively(nullptr);
  }
}

// ---- geometry

Class& UIView::layerClass() const { return CALayer::theClass(); }
Ref<CALayer> UIView::layer() const { return layer_; }

// Changes the frame or the bounds, and resizes the subviews. A new size affects both properties, so `otherKey` names
// the second one, whose observers have to be notified as well.
void UIView::changeGeometry(const char* key, const char* otherKey, FunctionRef<void()> apply) {
  if (otherKey) return change(otherKey, [&] { changeGeometry(key, nullptr, apply); });
  change(key, [&] {
    auto oldSize = layer_->bounds().size;
    apply();
    auto newSize = layer_->bounds().size;
    if (newSize == oldSize) return;
    if (CGRectIsEmpty({{}, oldSize})) setNeedsDisplay();  // an empty view has no bitmap yet
    if (!autoresizesSubviews_) return;
    for (auto& v : std::vector(subviews_)) v->autoresize(oldSize, newSize);
  });
}
CGRect UIView::frame() const { return layer_->frame(); }
void UIView::setFrame(CGRect frame) {
  changeGeometry("frame", frame.size == this->frame().size ? nullptr : "bounds", [&] { layer_->setFrame(frame); });
}
CGRect UIView::bounds() const { return layer_->bounds(); }
void UIView::setBounds(CGRect bounds) {
  changeGeometry("bounds", bounds.size == this->bounds().size ? nullptr : "frame", [&] { layer_->setBounds(bounds); });
}
CGPoint UIView::center() const { return layer_->position(); }
void UIView::setCenter(CGPoint center) {
  change("center", [&] { change("frame", [&] { layer_->setPosition(center); }); });
}
CGAffineTransform UIView::transform() const { return layer_->affineTransform(); }
void UIView::setTransform(CGAffineTransform transform) {
  change("transform", [&] { change("frame", [&] { layer_->setAffineTransform(transform); }); });
}

const UIView& UIView::rootView() const { return superview_ ? superview_->rootView() : *this; }

CGPoint UIView::convertPointToView(CGPoint point, const Ref<UIView>& view) const {
  return layer_->convertPointToLayer(point, (view ? *view : rootView()).layer_);
}
CGPoint UIView::convertPointFromView(CGPoint point, const Ref<UIView>& view) const {
  return (view ? *view : rootView()).layer_->convertPointToLayer(point, layer_);
}
CGRect UIView::convertRectToView(CGRect rect, const Ref<UIView>& view) const {
  return layer_->convertRectToLayer(rect, (view ? *view : rootView()).layer_);
}
CGRect UIView::convertRectFromView(CGRect rect, const Ref<UIView>& view) const {
  return (view ? *view : rootView()).layer_->convertRectToLayer(rect, layer_);
}

// ---- hierarchy

Ref<UIView> UIView::superview() const { return superview_; }
Ref<UIWindow> UIView::window() const { return window_; }
Array UIView::subviews() const {
  static const auto& none = *new Array(make<NSArray>());
  if (subviews_.empty()) return none;
  if (!subviewArray_) subviewArray_ = make<NSArray>(std::vector<Object>(subviews_.begin(), subviews_.end()));
  return subviewArray_;
}

void UIView::addSubview(const Ref<UIView>& view) { insertView(view, subviews_.size()); }
void UIView::insertSubviewAtIndex(const Ref<UIView>& view, int64_t index) {
  exchangeable<&UIView::insertSubviewAtIndex>(
      *this, [&](const Ref<UIView>& view, int64_t index) { insertView(view, size_t(std::max<int64_t>(index, 0))); },
      view, index);
}

static size_t indexOf(const std::vector<Ref<UIView>>& views, const Ref<UIView>& view) {
  return size_t(std::find(views.begin(), views.end(), view) - views.begin());
}
void UIView::insertSubviewBelowSubview(const Ref<UIView>& view, const Ref<UIView>& sibling) {
  if (view == sibling) return;
  auto index = indexOf(subviews_, sibling);
  insertView(view, indexOf(subviews_, view) < index ? index - 1 : index);
}
void UIView::insertSubviewAboveSubview(const Ref<UIView>& view, const Ref<UIView>& sibling) {
  if (view == sibling) return;
  auto index = indexOf(subviews_, sibling);
  insertView(view, indexOf(subviews_, view) < index ? index : index + 1);
}
void UIView::exchangeSubviewAtIndexWithSubviewAtIndex(int64_t one, int64_t other) {
  size_t first = size_t(std::min(one, other)), second = size_t(std::max(one, other));
  if (std::max(first, second) >= subviews_.size()) return assertionFailure("no subview has that index");
  Ref<UIView> lower = subviews_[first], upper = subviews_[second];
  insertView(lower, second);
  insertView(upper, first);
}
void UIView::bringSubviewToFront(const Ref<UIView>& view) {
  if (view && view->superview_ == this) insertView(view, subviews_.size());
}
void UIView::sendSubviewToBack(const Ref<UIView>& view) {
  if (view && view->superview_ == this) insertView(view, 0);
}

void UIView::insertView(const Ref<UIView>& newView, size_t index) {
  Ref<UIView> view = newView;  // the argument may be a reference into `subviews_`, which changes below
  if (!view) return;
  if (isDescendantOfView(view)) return assertionFailure("a view can't contain itself");

  bool isNewSubview = view->superview_ != this;
  auto tint = view->tintColor();
  bool changesWindow = view->window_ != window_;
  if (changesWindow) view->notifyWillMoveToWindow(window_);
  if (isNewSubview) view->willMoveToSuperview(this);
  if (isNewSubview && view->superview_) view->superview_->willRemoveSubview(view);
  if (auto oldSuperview = view->superview_) oldSuperview->detachSubview(view);

  auto position = subviews_.begin() + long(std::min(index, subviews_.size()));
  if (position == subviews_.end())
    layer_->addSublayer(view->layer_);
  else
    layer_->insertSublayerBelow(view->layer_, (*position)->layer_);
  subviews_.insert(position, view);
  subviewArray_ = nullptr;
  view->superview_ = this;

  if (changesWindow) view->setWindowRecursively(window_);
  if (!isNewSubview) return;
  if (view->tintColor() != tint) view->notifyTintColorChange();
  view->didMoveToSuperview();
  didAddSubview(view);
  if (!isLayingOut_) setNeedsLayout();
}
void UIView::detachSubview(const Ref<UIView>& view) {
  subviews_.erase(subviews_.begin() + long(indexOf(subviews_, view)));
  subviewArray_ = nullptr;
  view->superview_ = nullptr;
  view->layer_->removeFromSuperlayer();
}
void UIView::removeFromSuperview() {
  if (!superview_) return;
  KeepAlive alive(this);
  Ref<UIView> oldSuperview = superview_;
  bool leavesWindow = window_;
  if (leavesWindow) notifyWillMoveToWindow(nullptr);
  willMoveToSuperview(nullptr);
  oldSuperview->willRemoveSubview(this);
  if (superview_ == oldSuperview.get()) oldSuperview->detachSubview(this);
  if (leavesWindow) setWindowRecursively(nullptr);
  didMoveToSuperview();
  if (!oldSuperview->isLayingOut_) oldSuperview->setNeedsLayout();
}

void UIView::notifyWillMoveToWindow(UIWindow* window) {
  if (window_ && containsFirstResponder()) endEditing(true);
  willMoveToWindow(window);
  if (auto owner = owner_.get()) owner->viewWillMoveToWindow(window);
  for (auto& v : std::vector(subviews_))
    if (v->superview_ == this) v->notifyWillMoveToWindow(window);  // the calls above may have removed it
}
void UIView::setWindowRecursively(UIWindow* window) {
  window_ = window;
  didMoveToWindow();
  if (auto owner = owner_.get()) owner->viewDidMoveToWindow();
  for (auto& v : std::vector(subviews_))
    if (v->superview_ == this && window_ == window) v->setWindowRecursively(window);
}

bool UIView::isDescendantOfView(const Ref<UIView>& view) const {
  for (auto v = this; v; v = v->superview_)
    if (v == view.get()) return true;
  return false;
}
Ref<UIView> UIView::viewWithTag(int64_t tag) const {
  if (tag_ == tag) return const_cast<UIView*>(this);
  for (auto& v : subviews_)
    if (auto found = v->viewWithTag(tag)) return found;
  return {};
}

// ---- appearance

void UIView::refreshTree() {
  updateAppearance();
  setNeedsDisplay();
  setNeedsLayout();
  for (auto& v : std::vector(subviews_)) v->refreshTree();
}
void UIView::setNeedsDisplay() {
  if (drawsItself_) layer_->setNeedsDisplay();
}
Ref<UIColor> UIView::backgroundColor() const { return backgroundColor_; }
void UIView::setBackgroundColor(Ref<UIColor> color) {
  change("backgroundColor", [&] {
    layer_->setBackgroundColor(color ? color->CGColor() : CGColorRef());
    backgroundColor_ = std::move(color);
  });
}
String UIView::backgroundColorSystemColorName() const {
  bool grouped = backgroundColor_ && backgroundColor_ == UIColor::groupTableViewBackgroundColor();
  return grouped ? "groupTableViewBackgroundColor" : nullptr;
}
CGFloat UIView::alpha() const { return layer_->opacity(); }
void UIView::setAlpha(CGFloat alpha) {
  change("alpha", [&] { layer_->setOpacity(std::clamp(alpha, 0.0, 1.0)); });
}
bool UIView::hidden() const { return layer_->hidden(); }
void UIView::setHidden(bool hidden) {
  exchangeable<&UIView::setHidden>(
      *this, [&](bool hidden) { change("hidden", [&] { layer_->setHidden(hidden); }); }, hidden);
}
bool UIView::opaque() const { return layer_->opaque(); }
void UIView::setOpaque(bool opaque) {
  change("opaque", [&] { layer_->setOpaque(opaque); });
  updateAppearance();
}
bool UIView::clipsToBounds() const { return layer_->masksToBounds(); }
void UIView::setClipsToBounds(bool clips) {
  change("clipsToBounds", [&] { layer_->setMasksToBounds(clips); });
}

Ref<UIColor> UIView::tintColor() const {
  static auto& standard = *new Ref<UIColor>(UIColor::colorWithRedGreenBlueAlpha(0, 122 / 255.0, 1, 1));
  return tintColor_ ? tintColor_ : superview_ ? superview_->tintColor() : standard;
}
void UIView::setTintColor(Ref<UIColor> color) {
  change("tintColor", [&] { tintColor_ = std::move(color); });
  notifyTintColorChange();
}
void UIView::notifyTintColorChange() {
  tintColorDidChange();
  for (auto& v : std::vector(subviews_))
    if (!v->tintColor_) v->notifyTintColorChange();
}

static constexpr const char* gravities[] = {  // in the order of `UIViewContentMode`
    kCAGravityResize,     kCAGravityResizeAspect, kCAGravityResizeAspectFill, kCAGravityResize,
    kCAGravityCenter,     kCAGravityTop,          kCAGravityBottom,           kCAGravityLeft,
    kCAGravityRight,      kCAGravityTopLeft,      kCAGravityTopRight,         kCAGravityBottomLeft,
    kCAGravityBottomRight};

UIViewContentMode UIView::contentMode() const { return contentMode_; }
void UIView::setContentMode(UIViewContentMode mode) {
  if (mode < 0 || size_t(mode) >= std::size(gravities)) return assertionFailure("there is no such content mode");
  change("contentMode", [&] {
    contentMode_ = mode;
    layer_->setContentsGravity(gravities[mode]);
    layer_->setNeedsDisplayOnBoundsChange(drawsItself_ && mode == UIViewContentModeRedraw);
  });
}
CGRect UIView::contentStretch() const { return layer_->contentsCenter(); }
void UIView::setContentStretch(CGRect stretch) {
  change("contentStretch", [&] { layer_->setContentsCenter(stretch); });
}
CGFloat UIView::contentScaleFactor() const { return layer_->contentsScale(); }
void UIView::setContentScaleFactor(CGFloat scale) {
  change("contentScaleFactor", [&] { layer_->setContentsScale(scale); });
  setNeedsDisplay();
}
void UIView::drawLayerInContext(const Ref<CALayer>&, const Ref<CGContext>& context) {
  UIGraphicsPushContext(context);
  drawRect(bounds());
  UIGraphicsPopContext();
}

// ---- layout

void UIView::setNeedsLayout() { layer_->setNeedsLayout(); }
void UIView::layoutIfNeeded() { layer_->layoutIfNeeded(); }
void UIView::layoutSublayersOfLayer(const Ref<CALayer>&) {
  KeepAlive alive(this);
  bool wasLayingOut = std::exchange(isLayingOut_, true);
  auto owner = owner_.get();
  if (owner) owner->viewWillLayoutSubviews();
  layoutSubviews();
  if (owner) owner->viewDidLayoutSubviews();
  isLayingOut_ = wasLayingOut;
  if (owner) owner->viewIsLaidOut();
}
void UIView::layoutSubviews() {
  exchangeable<&UIView::layoutSubviews>(*this, [] {});
}
CGSize UIView::sizeThatFits(CGSize) const { return bounds().size; }
void UIView::sizeToFit() { setFrame({frame().origin, sizeThatFits(bounds().size)}); }

// Resizes a view along one axis when the length of its superview changes. The difference is distributed among the
// flexible parts (`before`, `within` and `after`) in proportion to their lengths.
static void resizeAxis(CGFloat& start, CGFloat& length, CGFloat oldTotal, CGFloat newTotal, bool before, bool within,
                       bool after) {
  CGFloat lengths[] = {start, length, oldTotal - start - length};
  bool flexible[] = {before, within, after};
  CGFloat sum = 0;
  int count = 0;
  bool sharesEvenly = false;  // if some lengths are positive and others negative, there is no proportion
  for (int i = 0; i < 3; ++i)
    if (flexible[i]) {
      sharesEvenly |= lengths[i] * sum < 0;
      sum += lengths[i];
      ++count;
    }
  auto changeOf = [&](int i) {
    if (!flexible[i]) return 0.0;
    return (newTotal - oldTotal) * (sharesEvenly || sum == 0 ? 1.0 / count : lengths[i] / sum);
  };
  start += changeOf(0);
  length += changeOf(1);
}
void UIView::autoresize(CGSize from, CGSize to) {
  auto flexible = [&](UIViewAutoresizing part) { return (autoresizingMask_ & part) != 0; };
  const auto before = frameForAutoresizing();
  auto frame = before;
  resizeAxis(frame.origin.x, frame.size.width, from.width, to.width, flexible(UIViewAutoresizingFlexibleLeftMargin),
             flexible(UIViewAutoresizingFlexibleWidth), flexible(UIViewAutoresizingFlexibleRightMargin));
  resizeAxis(frame.origin.y, frame.size.height, from.height, to.height, flexible(UIViewAutoresizingFlexibleTopMargin),
             flexible(UIViewAutoresizingFlexibleHeight), flexible(UIViewAutoresizingFlexibleBottomMargin));
  if (frame != before) setFrame(frame);
}

// ---- touches and responders

Ref<UIResponder> UIView::nextResponder() const {
  if (auto owner = as<UIResponder>(Object(owner_.get()))) return owner;
  return superview_;
}

Ref<UIView> UIView::hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) {
  bool shows = !hidden() && std::max(alpha(), layer_->presentationLayer()->opacity()) >= 0.01;
  if (!shows || !userInteractionEnabled_ || !pointInsideWithEvent(point, event)) return {};
  auto views = subviews_;
  for (auto v = views.rbegin(); v != views.rend(); ++v)
    if (auto hit = (*v)->hitTestWithEvent((*v)->pointShownAt(point), event)) return hit;
  return this;
}
bool UIView::pointInsideWithEvent(CGPoint point, const Ref<UIEvent>&) {
  return CGRectContainsPoint(layer_->presentationLayer()->bounds(), point);
}
CGPoint UIView::pointShownAt(CGPoint pointInSuperview) const {
  auto toSuperview = layer_->presentationLayer()->transformToSuperlayer();
  return CGPointApplyAffineTransform(pointInSuperview, CGAffineTransformInvert(toSuperview));
}

bool UIView::containsFirstResponder() const {
  for (auto r = window_ ? window_->firstResponder() : nullptr; r; r = r->nextResponder())
    if (r.root() == this) return true;
  return false;
}
bool UIView::endEditing(bool force) {
  if (!containsFirstResponder()) return false;
  if (window_->firstResponder()->resignFirstResponder()) return true;
  if (force && window_) window_->setFirstResponder(nullptr);
  return force;
}
