/*
 * Links layout nodes into a tree, keeps their size limits and caches what they measured. Adding or
 * removing a box updates two things that must agree: the container's list and the child's link
 * back to its container. Where they differ, the link decides who arranges the child. The setters
 * for limits and insets and the methods that edit the list end in `invalidateLayout`, which climbs
 * to the root and clears the cached sizes of the whole tree. `preferredSizeConstraintToSize` then
 * fills the cache again through the subclass's `measure`.
 */
#include "framework/Classes/Layout/QWLayoutBoxProtocol.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Layout/QWLayoutBox.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"

QWLayoutBoxProtocol* layoutBoxOf(const Object& object) {
  if (!object) return nullptr;
  auto& kind = object->isa();
  // The cast goes to the concrete class first, because `QWLayoutBoxProtocol` is a second base
  // class and can lie at another address than the NSObject.
  if (kind.isKindOf(QWLayoutBox::theClass())) return static_cast<QWLayoutBox*>(object.root());
  if (kind.isKindOf(UIView::theClass())) return &layoutBox(*static_cast<UIView*>(object.root()));
  return nullptr;
}

QWLayoutBoxProtocol::~QWLayoutBoxProtocol() {
  // All children share this cell, so a single write makes `container()` return null for each of
  // them instead of a dangling pointer.
  if (linkToSelf_) *linkToSelf_ = nullptr;
}

// ---- limits, margins and padding

static bool isValid(CGSize s) { return std::isfinite(s.width) && std::isfinite(s.height); }
static bool isValid(UIEdgeInsets i) { return isValid(CGSize{i.left, i.top}) && isValid(CGSize{i.right, i.bottom}); }
static String textOf(CGSize s) { return format("%g %g", s.width, s.height); }
static String textOf(UIEdgeInsets i) { return format("%g %g %g %g", i.top, i.left, i.bottom, i.right); }

// Ignores and logs invalid values, such as infinite lengths.
template <class T>
void QWLayoutBoxProtocol::setAndInvalidateLayout(T& member, const T& value, const char* key, bool isAllowed) {
  // FLT_MAX passes because it is finite, so it can still be set to remove a limit. Infinity and
  // NaN are refused, and the old value stays.
  if (!isAllowed || !isValid(value))
    return QWDebugLog(&object(), "'%@' can't be the %s of a layout box", textOf(value), key);
  object().change(key, [&] { member = value; });
  invalidateLayout();
}
void QWLayoutBoxProtocol::setMaximumSize(CGSize size) {
  // Only the maximum has to be zero or more. A minimum may be negative, because -FLT_MAX stands
  // for no limit.
  setAndInvalidateLayout(maximumSize_, size, "maximumSize", size.width >= 0 && size.height >= 0);
}
void QWLayoutBoxProtocol::setMinimumSize(CGSize size) { setAndInvalidateLayout(minimumSize_, size, "minimumSize"); }
void QWLayoutBoxProtocol::setMargins(UIEdgeInsets margins) { setAndInvalidateLayout(margins_, margins, "margins"); }
void QWLayoutBoxProtocol::setPadding(UIEdgeInsets padding) { setAndInvalidateLayout(padding_, padding, "padding"); }

// FLT_MAX as a minimum would force every size up to it. A fixed width of 40 gives the range 40 to
// 40, but FLT_MAX gives -FLT_MAX to FLT_MAX, which is no limit.
static CGFloat minimumFor(CGFloat fixed) { return fixed == FLT_MAX ? -FLT_MAX : fixed; }

CGSize QWLayoutBoxProtocol::fixedSize() const {
  // Both lengths have to be fixed. After `setFixedWidth(40)` alone, `fixedWidth` returns 40, but
  // this returns FLT_MAX for both lengths because the heights still differ.
  return maximumSize() == minimumSize() ? minimumSize() : CGSize{FLT_MAX, FLT_MAX};
}
void QWLayoutBoxProtocol::setFixedSize(CGSize size) {
  object().change("fixedSize", [&] {
    setMaximumSize(size);
    setMinimumSize({minimumFor(size.width), minimumFor(size.height)});
  });
}
CGFloat QWLayoutBoxProtocol::fixedWidth() const { return maximumWidth() == minimumWidth() ? maximumWidth() : FLT_MAX; }
void QWLayoutBoxProtocol::setFixedWidth(CGFloat width) {
  object().change("fixedWidth", [&] {
    setMaximumWidth(width);
    setMinimumWidth(minimumFor(width));
  });
}
CGFloat QWLayoutBoxProtocol::fixedHeight() const {
  return maximumHeight() == minimumHeight() ? maximumHeight() : FLT_MAX;
}
void QWLayoutBoxProtocol::setFixedHeight(CGFloat height) {
  object().change("fixedHeight", [&] {
    setMaximumHeight(height);
    setMinimumHeight(minimumFor(height));
  });
}

CGSize QWLayoutBoxProtocol::withinLimits(CGSize size) const {
  // Read through the virtual getters, not the members, so that a proxy can report zero limits for
  // a hidden view.
  auto minimum = minimumSize(), maximum = maximumSize();
  // The maximum is applied last and therefore wins: a width of 50 with a minimum of 80 and a
  // maximum of 60 becomes 80, then 60.
  return {std::min(std::max(size.width, minimum.width), maximum.width),
          std::min(std::max(size.height, minimum.height), maximum.height)};
}
CGSize QWLayoutBoxProtocol::withoutPadding(CGSize size) const {
  // The result can be negative: a width of 10 with 8 of padding on each side gives -6.
  return {size.width - padding_.left - padding_.right, size.height - padding_.top - padding_.bottom};
}
CGSize QWLayoutBoxProtocol::withPadding(CGSize size) const {
  return {size.width + padding_.left + padding_.right, size.height + padding_.top + padding_.bottom};
}

CGSize QWLayoutBoxProtocol::withoutInfiniteLengths(CGSize size) const {
  auto needed = neededSize();
  // Each length is replaced on its own. FLT_MAX by 30 with a needed size of 50 by 20 becomes 50 by
  // 30.
  return {size.width < FLT_MAX ? size.width : needed.width, size.height < FLT_MAX ? size.height : needed.height};
}

// ---- the tree

std::vector<QWLayoutBoxProtocol*> QWLayoutBoxProtocol::children() const {
  std::vector<QWLayoutBoxProtocol*> nodes;
  if (!layoutBoxes_) return nodes;
  nodes.reserve(size_t(layoutBoxes_->count()));
  // A proxy that takes over a view changes the view's link but not this list. Without the check of
  // the link, two layouts would arrange the same view.
  for (auto& box : layoutBoxes_->allObjects())
    if (auto child = layoutBoxOf(box); child && child->container() == this) nodes.push_back(child);
  return nodes;
}

// Returns false for objects that are neither a view nor a box, for this node itself, and for nodes that contain it. A
// box isn't refused if this node is only a plain subview of one of its views.
bool QWLayoutBoxProtocol::canContain(const Object& box) const {
  auto child = layoutBoxOf(box);
  auto view = as<UIView>(box), host = containerLayoutView();
  // The first test prevents loops in the layout tree. The second prevents a view from becoming a
  // subview of its own subview, which the layout links alone don't reveal.
  if (child && !isDescendantOf(*child) && !(view && host && host->isDescendantOfView(view))) return true;
  QWDebugLog(&object(), "%@ can't be added to this layout box", box);
  return false;
}
// Removes the node from its previous container, because it can only be in one. If several views share one list of
// boxes, the boxes belong to the last view that has set the list.
void QWLayoutBoxProtocol::removeFromContainerUnlessIn(const Ref<QWArrayCollection>& boxes) {
  auto previous = container();
  // If both containers use the same list, removing the box would also take it out of the list that
  // is being set. A container without a list is possible too, since a proxy links its view without
  // one.
  if (!previous || !previous->layoutBoxes_ || previous->layoutBoxes_ == boxes) return;
  previous->layoutBoxes_->removeObject(&object());
  previous->invalidateLayout();
}
void QWLayoutBoxProtocol::attachChild(const Object& box) {
  // The node isn't checked for null here, so call this only for a box that `canContain` has
  // accepted.
  auto child = layoutBoxOf(box);
  child->setContainerLayoutBox(this);
  child->moveToContainerView(containerLayoutView());
}
void QWLayoutBoxProtocol::moveChildrenToContainerView() {
  for (auto child : children()) child->moveToContainerView(containerLayoutView());
}
void QWLayoutBoxProtocol::detachChildren(const Array& boxes) {
  for (auto& box : *boxes) {
    auto child = layoutBoxOf(box);
    // A child without a container is still cleaned up. Only one that is linked elsewhere, for
    // example to a proxy, keeps its views in place.
    if (!child || (child->container() && child->container() != this))
      continue;  // the child already belongs to another container
    child->removeViews();
    child->setContainerLayoutBox(nullptr);
    // Views don't need this, because `removeViews` has already taken them out of their superviews.
    if (is<QWLayoutBox>(box)) child->moveToContainerView(nullptr);
  }
}
void QWLayoutBoxProtocol::removeViews() {
  for (auto child : children()) child->removeViews();
}

void QWLayoutBoxProtocol::setLayoutBoxes(Ref<QWArrayCollection> boxes) {
  // This comes before the new links are made, so a box that is in both lists is released first and
  // then attached again by the loop below.
  if (layoutBoxes_) detachChildren(layoutBoxes_->allObjects());
  object().change("layoutBoxes", [&] { layoutBoxes_ = boxes; });
  auto newBoxes = boxes ? boxes->allObjects() : arrayOf();
  for (auto& box : newBoxes) {
    if (!canContain(box)) {
      // The collection is stored, not copied, so a refused object also disappears from the
      // caller's list.
      boxes->removeObject(box);
    } else {
      layoutBoxOf(box)->removeFromContainerUnlessIn(boxes);
      attachChild(box);
    }
  }
  invalidateLayout();
}
void QWLayoutBoxProtocol::addLayoutBox(const Object& box) {
  insertLayoutBoxAtIndex(box, layoutBoxes_ ? layoutBoxes_->count() : 0);
}
void QWLayoutBoxProtocol::insertLayoutBoxAtIndex(const Object& box, int64_t index) {
  if (!canContain(box)) return;
  if (!layoutBoxes_) setLayoutBoxes(make<QWArrayCollection>());
  Object retained = box;  // `box` may refer to an element of the list that is changed here
  // Null matches no existing list, so the box also leaves this node's own list if it is already
  // there. Inserting A at 2 into A, B, C first leaves B, C and then gives B, C, A.
  layoutBoxOf(retained)->removeFromContainerUnlessIn(nullptr);
  // The count is read after the removal above, which may have made the list shorter than the index
  // that the caller computed.
  layoutBoxes_->insertObjectAtIndex(retained, std::min(index, layoutBoxes_->count()));
  attachChild(retained);
  invalidateLayout();
}
void QWLayoutBoxProtocol::removeLayoutBox(const Object& box) {
  Object retained = box;
  if (layoutBoxes_) layoutBoxes_->removeObject(retained);
  detachChildren(arrayOf(retained));
  invalidateLayout();
}
void QWLayoutBoxProtocol::removeAllLayoutBoxes() {
  if (!layoutBoxes_) return;
  auto boxes = layoutBoxes_->allObjects();
  layoutBoxes_->removeAllObjects();
  detachChildren(boxes);
  invalidateLayout();
}

Object QWLayoutBoxProtocol::containerLayoutBox() const { return container() ? &container()->object() : Object(); }
void QWLayoutBoxProtocol::setContainerLayoutBox(QWLayoutBoxProtocol* container) {
  // The cell is created for the first child and shared by later ones. It doesn't own the
  // container, so a child never keeps its container alive.
  if (container && !container->linkToSelf_) container->linkToSelf_ = std::make_shared<QWLayoutBoxProtocol*>(container);
  container_ = container ? container->linkToSelf_ : nullptr;
}
QWLayoutBoxProtocol& QWLayoutBoxProtocol::rootLayoutBox() { return container() ? container()->rootLayoutBox() : *this; }
bool QWLayoutBoxProtocol::isDescendantOf(const QWLayoutBoxProtocol& box) const {
  return this == &box || (container() && container()->isDescendantOf(box));
}

// ---- lookup

Object QWLayoutBoxProtocol::layoutWithNameInSelf(const String& name) const {
  // A null name finds nothing, not even nodes without a name.
  for (auto child : children())
    if (name && equal(child->name(), name)) return &child->object();
  return {};
}
Object QWLayoutBoxProtocol::layoutWithName(const String& name) const {
  if (auto found = layoutWithNameInSelf(name)) return found;
  // Each child is searched completely before the next, so a deep match in the first child comes
  // before a shallower one in the second.
  for (auto child : children())
    if (auto found = child->layoutWithName(name)) return found;
  return {};
}
Object QWLayoutBoxProtocol::layoutWithKeyPath(const String& path) const {
  Object found = &object();
  if (!path) return found;
  // A name that isn't found makes `found` null, and the remaining names are skipped.
  for (auto& name : path->componentsSeparatedByString("."))
    if (found) found = layoutBoxOf(found)->layoutWithNameInSelf(as<NSString>(name));
  return found;
}

// ---- measuring and layout

CGSize QWLayoutBoxProtocol::preferredSizeConstraintToSize(CGSize size) {
  // Only the latest constraint is remembered. After clearing, both sizes are zero, so a zero
  // constraint returns zero without a call to `measure`.
  if (size == lastComputedSize_) return lastPreferedSize_;
  lastComputedSize_ = size;
  return lastPreferedSize_ = measure(size);
}
void QWLayoutBoxProtocol::layoutChildren(CGRect frame) {
  // Padding larger than the box would otherwise hand a negative size to the children.
  frame.size = {std::max(frame.size.width, 0.0), std::max(frame.size.height, 0.0)};
  for (auto child : children()) child->performLayoutWithFrame(frame);
}

void QWLayoutBoxProtocol::clearMeasurements() {
  lastComputedSize_ = lastPreferedSize_ = allottedSize_ = {};
  for (auto child : children()) child->clearMeasurements();
}
void QWLayoutBoxProtocol::invalidateLayout() {
  auto& root = rootLayoutBox();
  // A zero constraint at the root marks a tree that is already cleared, so a series of changes
  // costs one pass and one call of the block.
  if (root.lastComputedSize_ == CGSize()) return;
  // Cleared before the view and the block are told, so a block that measures the tree again gets
  // new sizes.
  root.clearMeasurements();
  if (auto view = root.containerLayoutView()) view->setNeedsLayout();
  if (auto block = root.invalidatedLayoutBlock_) block(&root.object());
}

// ---- properties for style sheets

#define BOTH(name, setName) boxProperty<&QWLayoutBoxProtocol::name, &QWLayoutBoxProtocol::setName>(#name)
// The getter's name is also the key in the style sheet. Parts such as `marginLeft` go through the
// setter of the whole, so they are validated in the same way.
bool describeLayoutBoxes(Class& c) {
  return c.extend({
      BOTH(maximumSize, setMaximumSize),   BOTH(maximumWidth, setMaximumWidth), BOTH(maximumHeight, setMaximumHeight),
      BOTH(minimumSize, setMinimumSize),   BOTH(minimumWidth, setMinimumWidth), BOTH(minimumHeight, setMinimumHeight),
      BOTH(fixedSize, setFixedSize),       BOTH(fixedWidth, setFixedWidth),     BOTH(fixedHeight, setFixedHeight),
      BOTH(margins, setMargins),           BOTH(marginLeft, setMarginLeft),     BOTH(marginTop, setMarginTop),
      BOTH(marginBottom, setMarginBottom), BOTH(marginRight, setMarginRight),   BOTH(padding, setPadding),
      BOTH(paddingLeft, setPaddingLeft),   BOTH(paddingTop, setPaddingTop),     BOTH(paddingBottom, setPaddingBottom),
      BOTH(paddingRight, setPaddingRight), BOTH(layoutBoxes, setLayoutBoxes),
  });
}
