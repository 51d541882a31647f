// A node of a layout tree. Every view is one (UIView+QWLayout.h), and so are the boxes that only arrange others
// (QWLayoutBox.h).
//
// Asked for its preferred size within a constraint, a node answers what it would like to have; laid out in a frame, it
// takes its place and arranges its children. Whatever changes a size clears the measurements of the whole tree, and the
// view at its root is laid out again later, once.
#pragma once
#include <cfloat>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "platform/UIKit/Views/UIView.h"

// A length of one side, written as a part of the whole that it belongs to.
#define PART_OF(whole, setWhole, name, setName, part) \
  CGFloat name() const { return whole().part; }       \
  void setName(CGFloat length) {                      \
    auto all = whole##_;                              \
    all.part = length;                                \
    object().change(#name, [&] { setWhole(all); });   \
  }

class QWLayoutBoxProtocol {
 public:
  virtual ~QWLayoutBoxProtocol();
  virtual NSObject& object() const = 0;  // the view or the box itself

  // The limits of the preferred size. FLT_MAX and -FLT_MAX stand for none; the maximum wins over a larger minimum.
  virtual CGSize maximumSize() const { return maximumSize_; }
  virtual CGSize minimumSize() const { return minimumSize_; }
  void setMaximumSize(CGSize size);
  void setMinimumSize(CGSize size);
  PART_OF(maximumSize, setMaximumSize, maximumWidth, setMaximumWidth, width)
  PART_OF(maximumSize, setMaximumSize, maximumHeight, setMaximumHeight, height)
  PART_OF(minimumSize, setMinimumSize, minimumWidth, setMinimumWidth, width)
  PART_OF(minimumSize, setMinimumSize, minimumHeight, setMinimumHeight, height)

  // Both limits at once; FLT_MAX where they differ, and to set none.
  CGSize fixedSize() const;
  void setFixedSize(CGSize size);
  CGFloat fixedWidth() const;
  void setFixedWidth(CGFloat width);
  CGFloat fixedHeight() const;
  void setFixedHeight(CGFloat height);

  // Room around the node inside its container, and between its own edges and its children.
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
  virtual CGRect frame() const = 0;  // in the container view

  // The children: views and boxes. Views become subviews of the container view, at any depth of boxes.
  const Ref<QWArrayCollection>& layoutBoxes() const { return layoutBoxes_; }  // nothing before the first child
  void setLayoutBoxes(Ref<QWArrayCollection> boxes);
  void addLayoutBox(const Object& box);
  void insertLayoutBoxAtIndex(const Object& box, int64_t index);
  void removeLayoutBox(const Object& box);
  void removeAllLayoutBoxes();

  Object containerLayoutBox() const;  // nothing for a root
  void setContainerLayoutBox(QWLayoutBoxProtocol* container);
  QWLayoutBoxProtocol* container() const { return container_ ? *container_ : nullptr; }
  QWLayoutBoxProtocol& rootLayoutBox();
  bool liesIn(const QWLayoutBoxProtocol& box) const;  // at any depth; true for itself
  virtual Ref<UIView> containerLayoutView() const = 0;

  // By name: a direct child comes before a deeper one. A path has the names of direct children with points between
  // them.
  Object layoutWithNameInSelf(const String& name) const;
  virtual Object layoutWithName(const String& name) const;
  virtual Object layoutWithKeyPath(const String& path) const;

  virtual CGSize preferredSizeConstraintToSize(CGSize size);
  virtual void performLayoutWithFrame(CGRect frame) = 0;
  virtual void setBoxFrameTakingCareOfTransform(CGRect frame) = 0;

  // The last constraint that was measured, and the answer. Both are nothing since the last change.
  CGSize lastComputedSize() const { return lastComputedSize_; }
  void setLastComputedSize(CGSize size) { lastComputedSize_ = size; }
  CGSize lastPreferedSize() const { return lastPreferedSize_; }
  void setLastPreferedSize(CGSize size) { lastPreferedSize_ = size; }

  // The size that its stack has found for it. It lasts when somebody else measures the node in between.
  CGSize allottedSize() const { return allottedSize_; }
  void setAllottedSize(CGSize size) { allottedSize_ = size; }

  // Does nothing for a tree that has not been measured since the last time. The block runs with the root, on the root.
  virtual void invalidateLayout();
  virtual void clearMeasurements();  // of this node and of all below it
  using InvalidatedLayoutBlock = std::function<void(const Object& root)>;
  const InvalidatedLayoutBlock& invalidatedLayoutBlock() const { return invalidatedLayoutBlock_; }
  void setInvalidatedLayoutBlock(const InvalidatedLayoutBlock& block) { invalidatedLayoutBlock_ = block; }

  // For those who arrange.
  std::vector<QWLayoutBoxProtocol*> children() const;  // without those that a stand-in has taken
  CGSize withinLimits(CGSize size) const;
  CGSize withoutPadding(CGSize size) const;
  CGSize withPadding(CGSize size) const;
  virtual CGSize neededSize() const { return {}; }   // in place of a size that has no end
  CGSize withoutInfiniteLengths(CGSize size) const;  // with the needed lengths where it has none of its own
  virtual CGSize leastSize() const { return lastPreferedSize_; }  // as measured last, with flexible spaces left out
  virtual bool isFlexibleSpace() const { return false; }          // a flexible space
  virtual bool stacksVertically() const { return false; }         // its children lie below one another
  virtual bool stacksHorizontally() const { return false; }       // or side by side

 protected:
  // What the node would like to have; asked once for each constraint.
  virtual CGSize measure(CGSize constraint) = 0;
  // Each child takes the whole rectangle.
  void layoutChildren(CGRect frame);
  void moveChildrenToContainerView();  // their views belong to the container view now
  // A view goes there, a box takes its views there. Nothing means nowhere.
  virtual void moveToContainerView(const Ref<UIView>& view) = 0;
  virtual void removeViews();  // of the whole subtree, from their superviews

  CGSize lastComputedSize_, lastPreferedSize_, allottedSize_;

 private:
  using Link = std::shared_ptr<QWLayoutBoxProtocol*>;
  bool canContain(const Object& box) const;
  void attachChild(const Object& box);
  void removeFromPreviousContainer(const Ref<QWArrayCollection>& boxes);
  void detachChildren(const Array& boxes);
  template <class T>
  void setAndInvalidate(T& slot, const T& value, const char* key, bool fits = true);

  CGSize maximumSize_{FLT_MAX, FLT_MAX}, minimumSize_{-FLT_MAX, -FLT_MAX};
  UIEdgeInsets margins_, padding_;
  Ref<QWArrayCollection> layoutBoxes_;
  Link container_, linkToSelf_;  // children share the link to their container, which leads nowhere once that is gone
  InvalidatedLayoutBlock invalidatedLayoutBlock_;
};
#undef PART_OF

// The node that an object is; null when it is neither a view nor a box.
QWLayoutBoxProtocol* layoutBoxOf(const Object& object);

// The properties above, known by their names on the objects of a class of views or boxes.
bool describeLayoutBoxes(Class& c);
// One more, to be handed to Class::extend:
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
  using Its = BoxProperty<get, set>;
  using Value = typename Its::Value;
  static const Property described{name, Boxed<Value>::encoding, &Boxed<Value>::type, Retain, Its::read, Its::write};
  return &described;
}
