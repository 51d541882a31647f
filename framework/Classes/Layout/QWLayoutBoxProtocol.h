// A node of a layout tree: either a view (see UIView+QWLayout.h) or a box that only arranges other nodes (see
// QWLayoutBox.h).
//
// The layout has two steps. First, each node returns the size that it prefers within a constraint. Then it gets its
// frame and arranges its children in it. A change that affects sizes clears the measurements of the complete tree, and
// the view at its root is laid out again in the next layout pass.
#pragma once
#include <cfloat>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "platform/UIKit/Views/UIView.h"

// Defines a property for one component of a size or of insets, such as `maximumWidth` for the width of `maximumSize`.
#define PART_OF(whole, setWhole, name, setName, part)    \
  CGFloat name() const { return whole().part; }          \
  void setName(CGFloat length) {                         \
    auto combined = whole##_;                            \
    combined.part = length;                              \
    object().change(#name, [&] { setWhole(combined); }); \
  }

class QWLayoutBoxProtocol {
 public:
  virtual ~QWLayoutBoxProtocol();
  virtual NSObject& object() const = 0;  // the view or the box itself

  // The preferred size is limited to this range. FLT_MAX as the maximum or -FLT_MAX as the minimum means no limit. If
  // the minimum is larger than the maximum, the maximum counts.
  virtual CGSize maximumSize() const { return maximumSize_; }
  virtual CGSize minimumSize() const { return minimumSize_; }
  void setMaximumSize(CGSize size);
  void setMinimumSize(CGSize size);
  PART_OF(maximumSize, setMaximumSize, maximumWidth, setMaximumWidth, width)
  PART_OF(maximumSize, setMaximumSize, maximumHeight, setMaximumHeight, height)
  PART_OF(minimumSize, setMinimumSize, minimumWidth, setMinimumWidth, width)
  PART_OF(minimumSize, setMinimumSize, minimumHeight, setMinimumHeight, height)

  // Sets the minimum and the maximum to the same size. Returns FLT_MAX if they differ; setting FLT_MAX removes both
  // limits.
  CGSize fixedSize() const;
  void setFixedSize(CGSize size);
  CGFloat fixedWidth() const;
  void setFixedWidth(CGFloat width);
  CGFloat fixedHeight() const;
  void setFixedHeight(CGFloat height);

  // `margins` is the space around the node, `padding` the space between its edges and its children.
  UIEdgeInsets margins() const { return margins_; }
  void setMargins(UIEdgeInsets margins);
  PART_OF(margins, setMargins, marginLeft, setMarginLeft, left)
  PART_OF(margins, setMargins, marginTop, setMarginTop, top)
  PART_OF(margins, setMargins, marginBottom, setMarginBottom, bottom)
  PART_OF(margins, setMargins, marginRight, setMarginRight, right)
  UIEdgeInsets padding() const { return padding_; }
  void setPadding(UIEdgeInsets padding);
  PART_OF(padding, setPadding, paddingLeft, setPaddingLeft, left)
  PART_OF(padding, setPadding, paddingTop, setPaddingTop, top)
  PART_OF(padding, setPadding, paddingBottom, setPaddingBottom, bottom)
  PART_OF(padding, setPadding, paddingRight, setPaddingRight, right)

  virtual String name() const = 0;
  virtual bool hidden() const = 0;
  virtual CGRect frame() const = 0;  // in the coordinates of the container view

  // The children, which are views or boxes. Views become subviews of the container view, even if there are boxes in
  // between.
  const Ref<QWArrayCollection>& layoutBoxes() const { return layoutBoxes_; }  // null before the first child is added
  void setLayoutBoxes(Ref<QWArrayCollection> boxes);
  void addLayoutBox(const Object& box);
  void insertLayoutBoxAtIndex(const Object& box, int64_t index);
  void removeLayoutBox(const Object& box);
  void removeAllLayoutBoxes();

  Object containerLayoutBox() const;  // null for the root
  void setContainerLayoutBox(QWLayoutBoxProtocol* container);
  QWLayoutBoxProtocol* container() const { return container_ ? *container_ : nullptr; }
  QWLayoutBoxProtocol& rootLayoutBox();
  // Returns true if `box` contains this node at any level, or is this node.
  bool isDescendantOf(const QWLayoutBoxProtocol& box) const;
  virtual Ref<UIView> containerLayoutView() const = 0;

  // Finds a node by its name. `layoutWithNameInSelf` searches only the direct children, `layoutWithName` searches them
  // before deeper nodes. A path such as "header.title" names a direct child at each level.
  Object layoutWithNameInSelf(const String& name) const;
  virtual Object layoutWithName(const String& name) const;
  virtual Object layoutWithKeyPath(const String& path) const;

  virtual CGSize preferredSizeConstraintToSize(CGSize size);
  virtual void performLayoutWithFrame(CGRect frame) = 0;
  virtual void setBoxFrameTakingCareOfTransform(CGRect frame) = 0;

  // The constraint and the result of the last measurement. Both are zero after a change.
  CGSize lastComputedSize() const { return lastComputedSize_; }
  void setLastComputedSize(CGSize size) { lastComputedSize_ = size; }
  CGSize lastPreferedSize() const { return lastPreferedSize_; }
  void setLastPreferedSize(CGSize size) { lastPreferedSize_ = size; }

  // The size that the stack around this node has calculated for it. Unlike `lastPreferedSize`, it stays the same when
  // the node is measured again with another constraint.
  CGSize allottedSize() const { return allottedSize_; }
  void setAllottedSize(CGSize size) { allottedSize_ = size; }

  // Clears the measurements of the complete tree, requests a new layout and calls the root's `invalidatedLayoutBlock`.
  // Does nothing if the tree hasn't been measured since the last call.
  virtual void invalidateLayout();
  virtual void clearMeasurements();  // of this node and all nodes below it
  using InvalidatedLayoutBlock = std::function<void(const Object& root)>;
  const InvalidatedLayoutBlock& invalidatedLayoutBlock() const { return invalidatedLayoutBlock_; }
  void setInvalidatedLayoutBlock(const InvalidatedLayoutBlock& block) { invalidatedLayoutBlock_ = block; }

  // Used by the nodes that arrange their children.
  std::vector<QWLayoutBoxProtocol*> children() const;  // excludes views that a proxy has moved to another layout
  CGSize withinLimits(CGSize size) const;
  CGSize withoutPadding(CGSize size) const;
  CGSize withPadding(CGSize size) const;
  virtual CGSize neededSize() const { return {}; }   // the size to use where the preferred size is infinite
  CGSize withoutInfiniteLengths(CGSize size) const;  // replaces infinite lengths by those of `neededSize`
  virtual CGSize smallestSize() const {
    return lastPreferedSize_;
  }  // the size in the last measurement if all flexible spaces inside shrink to zero
  virtual bool isFlexibleSpace() const { return false; }     // true for a QWLayoutFlexibleSpace
  virtual bool stacksVertically() const { return false; }    // arranges its children from top to bottom
  virtual bool stacksHorizontally() const { return false; }  // arranges its children from left to right

 protected:
  // Returns the size that the node prefers within the constraint. The result is cached until the constraint or the
  // layout changes.
  virtual CGSize measure(CGSize constraint) = 0;
  // Gives each child the complete rectangle.
  void layoutChildren(CGRect frame);
  void moveChildrenToContainerView();  // moves the views of all children into the container view
  // Moves this node into the container view `view`. A view becomes a subview of `view`; a box moves the views inside
  // it. Null detaches a box from its container view.
  virtual void moveToContainerView(const Ref<UIView>& view) = 0;
  virtual void removeViews();  // removes all views of this subtree from their superviews

  CGSize lastComputedSize_, lastPreferedSize_, allottedSize_;

 private:
  using Link = std::shared_ptr<QWLayoutBoxProtocol*>;
  bool canContain(const Object& box) const;
  void attachChild(const Object& box);
  void removeFromContainerUnlessIn(const Ref<QWArrayCollection>& boxes);
  void detachChildren(const Array& boxes);
  template <class T>
  void setAndInvalidateLayout(T& member, const T& value, const char* key, bool isAllowed = true);

  CGSize maximumSize_{FLT_MAX, FLT_MAX}, minimumSize_{-FLT_MAX, -FLT_MAX};
  UIEdgeInsets margins_, padding_;
  Ref<QWArrayCollection> layoutBoxes_;
  // Children store a shared pointer to their container's `linkToSelf_`. It is set to null when the container is
  // destroyed.
  Link container_, linkToSelf_;
  InvalidatedLayoutBlock invalidatedLayoutBlock_;
};
#undef PART_OF

// Returns the layout node of a view or a box, or null for any other object.
QWLayoutBoxProtocol* layoutBoxOf(const Object& object);

// Registers the sizes, margins, padding and `layoutBoxes` above as properties of a class of views or boxes, so style
// sheets can set them by name.
bool describeLayoutBoxes(Class& c);
// Creates the description of a single property for `Class::extend`:
//   boxProperty<&ViewLayoutBox::flexibleWidth, &ViewLayoutBox::setFlexibleWidth>("flexibleWidth")
template <auto get, auto set>
struct BoxProperty;
template <class B, class T, class V, T (B::*get)() const, void (B::*set)(V)>
struct BoxProperty<get, set> {
  using Value = std::decay_t<T>;
  static Object read(NSObject& o) { return box((static_cast<B*>(layoutBoxOf(&o))->*get)()); }
  static bool write(NSObject& o, const Object& value) {
    Value plain{};
    if (!Boxed<Value>::unbox(value, plain)) return false;
    (static_cast<B*>(layoutBoxOf(&o))->*set)(plain);
    return true;
  }
};
template <auto get, auto set>
const Property* boxProperty(const char* name) {
  using Access = BoxProperty<get, set>;
  using Value = typename Access::Value;
  static const Property definition{name,   Boxed<Value>::encoding, &Boxed<Value>::type,
                                   Retain, Access::read,           Access::write};
  return &definition;
}
