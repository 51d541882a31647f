#include "framework/Classes/Layout/QWLayoutBox.h"

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"

IMPLEMENT(QWLayoutBox)

QWLayoutBox::QWLayoutBox() {
  verticalAlignment_ = QWLayoutVerticalAlignmentCenter;
  horizontalAlignment_ = QWLayoutHorizontalAlignmentCenter;
  // The box may be removed from the tree while it is laid out, so its destruction is delayed.
  defersDestruction_ = true;
}

void QWLayoutBox::setContainerLayoutView(const Ref<UIView>& view) {
  if (containerLayoutView() == view) return;
  containerLayoutView_ = view;
  if (view) return moveChildrenToContainerView();
  for (auto child : children())
    if (auto box = as<QWLayoutBox>(&child->object())) box->setContainerLayoutView(nullptr);
}

void QWLayoutBox::performLayoutWithFrame(CGRect frame) {
  setBoxFrameTakingCareOfTransform({frame.origin, preferredSizeConstraintToSize(frame.size)});
  layoutChildren(this->frame());
}
void QWLayoutBox::setBoxFrameTakingCareOfTransform(CGRect frame) {
  if (frame != this->frame()) setFrame(frame);
}

void QWLayoutBox::updateStylesheets() {
  if (container()) return;
  clearMeasurements();
  if (auto view = containerLayoutView()) view->setNeedsLayout();
}

Object QWLayoutBox::previousVisibleBoxFromIndex(int64_t index) const {
  for (; index >= 0; --index) {
    auto box = layoutBoxes()->objectAtIndex(index);
    if (!layoutBoxOf(box)->hidden()) return box;
  }
  return {};
}

// ---- in style sheets

static bool isBoxClass(Key name) {
  auto c = Class::named(name);
  return c && (c->isKindOf(UIView::theClass()) || c->isKindOf(QWLayoutBox::theClass()));
}

// In a style sheet, "VBox" : [ ... ] creates a box with these children, and "UILabel" : "title" creates a label with
// this name.
static bool registerStyleSheetForms() {
  using Node = NSMutableDictionary;
  auto replace = [](Key, Node& node, Key key, const Object& value) {
    String name = std::string(key);
    node.removeObjectForKey(name);
    node.setObjectForKey(name, QWSerializerClassTag);
    if (is<NSArray>(value))
      node.setObjectForKey(value->mutableCopy(), "layoutBoxes");
    else
      node.setObjectForKey(value, "name");
  };
  auto isForm = [](Key, Node& node, Key key, const Object& value) {
    return isBoxClass(key) &&
           (is<NSArray>(value) ||
            (is<NSString>(value) && !node.objectForKey(Key(QWSerializerClassTag)) && !node.objectForKey(Key("name"))));
  };
  QWCascadingTree::registerAliasForKey("layoutBoxes", "layout");
  QWCascadingTree::registerTransformerForPredicate(replace, isForm, [](Key key, bool) { return isBoxClass(key); });
  return true;
}

[[maybe_unused]] static const bool extended =
    describeLayoutBoxes(QWLayoutBox::theClass()) && registerStyleSheetForms() &&
    describe<QWLayoutBox>({
        {"verticalAlignment", LABELS(QWLayoutVerticalAlignment, QWLayoutVerticalAlignmentTop,
                                     QWLayoutVerticalAlignmentCenter, QWLayoutVerticalAlignmentBottom)},
        {"horizontalAlignment", LABELS(QWLayoutHorizontalAlignment, QWLayoutHorizontalAlignmentLeft,
                                       QWLayoutHorizontalAlignmentCenter, QWLayoutHorizontalAlignmentRight)},
    });
