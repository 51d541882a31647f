#include <algorithm>

#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

// ---- the layout box of a view

static constexpr char attachmentKey = 0;

ViewLayoutBox* existingLayoutBox(const UIView& view) {
  return static_cast<ViewLayoutBox*>(attachment(view, &attachmentKey).get());
}
ViewLayoutBox& layoutBox(UIView& view) {
  if (auto existing = existingLayoutBox(view)) return *existing;
  attach(view, &attachmentKey, newLayoutBox(view));
  return *existingLayoutBox(view);
}

String ViewLayoutBox::name() const { return viewName(view_); }

static bool isContentOfCell(const UIView& view) {
  static const Class* contentView = Class::named("UITableViewCellContentView");
  return contentView && view.isa().isKindOf(*contentView);
}
bool ViewLayoutBox::sizeToFitLayoutBoxes() const {
  if (isContentOfCell(view_)) return false;
  return sizesToFit_.value_or(!view_.owner() && !view_.isa().isKindOf(UIScrollView::theClass()));
}
void ViewLayoutBox::setFlexibleSize(bool flexible) {
  setFlexibleHeight(flexible);
  setFlexibleWidth(flexible);
}

// ---- the view in its container

// Adds this view to the container view. Also adds the children's views again, because `removeViews` removes them
// together with this view.
void ViewLayoutBox::moveToContainerView(const Ref<UIView>& view) {
  view_.setAutoresizingMask(UIViewAutoresizingNone);
  if (!view || view_.superview() == view) return;
  if (!stylesheet(view_)) findAndApplyStyleFromStylesheetPropertyName(&view_, stylesheet(*view), nullptr);
  view->addSubview(&view_);
  moveChildrenToContainerView();
}
void ViewLayoutBox::removeViews() {
  view_.removeFromSuperview();
  QWLayoutBoxProtocol::removeViews();
}
bool ViewLayoutBox::isDirectChildOfView() const {
  return container() && container()->object().isa().isKindOf(UIView::theClass());
}

Ref<UIView> inflateViewFromStyleWithId(const String& identifier) {
  return inflateViewFromStyleWithIdFromStyleManager(identifier, QWStyleManager::defaultManager());
}
Ref<UIView> inflateViewFromStyleWithIdFromStyleManager(const String& identifier, const Ref<QWStyleManager>& manager) {
  auto style = as<NSMutableDictionary>(manager->dictionaryForKey(identifier));
  auto name = style ? as<NSString>(style[QWSerializerClassTag]) : String();
  auto type = name ? Class::named(name) : nullptr;
  auto view = type && type->isKindOf(UIView::theClass()) ? as<UIView>(type->create()) : Ref<UIView>();
  if (view)
    applyStyleToViewAppliedStackDelegate(*type, style, view, make<NSMutableSet>(), nullptr);
  else
    assertionFailure(format(name ? "the @class in style with id '%@' must specify a UIView subclass"
                                 : "Style with id '%@' must specify a @class attributes with a UIView subclass",
                            identifier)
                         ->utf8());
  return view;
}
Ref<UIView> inflatePartFromStyleWithId(const String& identifier, const Class& kind) {
  auto view = inflateViewFromStyleWithId(identifier);
  if (view && view->isa().isKindOf(kind)) return view;
  NSLog("The style sheet has no %s named '%@', so a plain one is used", kind.name(), identifier);
  return as<UIView>(kind.create());
}

// ---- measuring

static CGFloat zeroIfUnlimited(CGFloat length) { return length >= FLT_MAX ? 0 : length; }

CGSize ViewLayoutBox::largestChildSize(CGSize constraint) const {
  CGSize largest;
  for (auto child : children()) {
    auto childSize = child->withoutInfiniteLengths(child->preferredSizeConstraintToSize(constraint));
    largest = {std::max(largest.width, childSize.width), std::max(largest.height, childSize.height)};
  }
  return largest;
}
CGSize ViewLayoutBox::measure(CGSize constraint) {
  auto size =
      hasChildren() ? withPadding(largestChildSize(withoutPadding(constraint))) : measureWithoutChildren(constraint);
  return withinLimits({zeroIfUnlimited(size.width), zeroIfUnlimited(size.height)});
}

// Uses the children's smallest sizes, so flexible spaces inside them are not counted.
CGSize ViewLayoutBox::smallestSize() const {
  if (!hasChildren()) return lastPreferedSize();
  CGSize largest;
  for (auto child : children()) {
    auto childSize = child->smallestSize();
    largest = {std::max(largest.width, childSize.width), std::max(largest.height, childSize.height)};
  }
  return withinLimits(withPadding(largest));
}

CGFloat ViewLayoutBox::limitedWidth(CGFloat inner) const {
  return std::max(std::min(inner, maximumWidth()), minimumWidth());
}

namespace {
// The box of controls and activity indicators, which calculate their own size.
class SizedLayoutBox : public ViewLayoutBox {
  using ViewLayoutBox::ViewLayoutBox;
  CGSize measureWithoutChildren(CGSize constraint) override {
    return withPadding(view().sizeThatFits(withoutPadding(constraint)));
  }
};
}  // namespace

// ---- layout

CGSize ViewLayoutBox::extentOfChildren() const {
  CGSize extent;
  for (auto child : children()) {
    auto childSize = child->frame();
    extent = {std::max(extent.width, zeroIfUnlimited(CGRectGetMaxX(childSize))),
              std::max(extent.height, zeroIfUnlimited(CGRectGetMaxY(childSize)))};
  }
  return extent;
}

CGSize ViewLayoutBox::constraintForLayout(CGSize size) {
  if (!resizesToChildren()) return size;
  if (size != fittingSize_) offeredWidth_ = size.width;
  return {offeredWidth_, FLT_MAX};
}

// Returns the setter that makes this view the header or footer of its table view, or null if it is neither.
static void (UITableView::*tableSetterFor(const UIView& view))(Ref<UIView>) {
  auto table = as<UITableView>(view.superview());
  if (table && table->tableHeaderView().root() == &view) return &UITableView::setTableHeaderView;
  if (table && table->tableFooterView().root() == &view) return &UITableView::setTableFooterView;
  return nullptr;
}
void ViewLayoutBox::applyFittingSize(CGSize size) {
  Ref<UIView> view = &view_;
  auto previousFrame = view->frame();
  auto setInTable = tableSetterFor(view_);
  if (setInTable) size.width = previousFrame.size.width;  // the table determines the width
  setBoxFrameTakingCareOfTransform({previousFrame.origin, size});
  fittingSize_ = view->bounds().size;
  if (!setInTable || size.height == previousFrame.size.height) return;
  auto table = as<UITableView>(view->superview());
  for (auto& newValue : {Ref<UIView>(), view})
    ((*table).*setInTable)(newValue);  // sets the view again, because the table reads its height only then
}

void ViewLayoutBox::performLayoutWithFrame(CGRect frame) {
  auto previousSize = lastPreferedSize();
  auto size = preferredSizeConstraintToSize(constraintForLayout(frame.size));
  layoutChildren({{padding().left, padding().top}, withoutPadding(size)});
  if (resizesToChildren()) {
    bool staysInBar = size == previousSize && is<UINavigationBar>(view_.superview());
    auto extent = extentOfChildren();
    if (!staysInBar) applyFittingSize({extent.width + padding().right, extent.height + padding().bottom});
  } else if (isDirectChildOfView()) {
    setBoxFrameTakingCareOfTransform({frame.origin, size});
  }
}
void ViewLayoutBox::setBoxFrameTakingCareOfTransform(CGRect frame) {
  frame.size = {std::max(frame.size.width, 0.0), std::max(frame.size.height, 0.0)};
  if (frame != view_.frame()) view_.setFrame(frame);
}

// ---- changes

// The label and the image view inside a button aren't part of a layout tree, so the button's box is used.
static UIView& layoutViewFor(UIView& view) {
  auto parent = view.superview();
  bool isPart = is<UIButton>(parent) && (is<UILabel>(&view) || is<UIImageView>(&view));
  return isPart ? *parent : view;
}
void invalidateLayout(UIView& view) {
  if (auto box = existingLayoutBox(layoutViewFor(view))) box->QWLayoutBoxProtocol::invalidateLayout();
}
void invalidateLayoutsInView(UIView& view) {
  invalidateLayout(view);
  auto subviews = view.subviews();
  for (auto& subview : subviews) invalidateLayoutsInView(*as<UIView>(subview));
}
void ViewLayoutBox::invalidateLayout() { ::invalidateLayout(view_); }

// ---- layout passes and hidden views

// Lays out the tree below a root view. Setting frames may remove boxes from the tree, so their destruction is delayed
// until the layout is complete.
static void layOutTree(UIView& view) {
  auto box = existingLayoutBox(view);
  if (!box || !box->layoutBoxes() || box->container()) return;
  std::optional<Turn> turn;
  if (!Turn::current) turn.emplace();
  box->performLayoutWithFrame(view.bounds());
}

[[maybe_unused]] static const bool hooked =
    exchange<UIView, &UIView::layoutSubviews>([](UIView& view, auto& original) {
      original();
      layOutTree(view);
    }) &&
    exchange<UIView, &UIView::setHidden>([](UIView& view, auto& original, bool hidden) {
      if (hidden == view.hidden()) return;
      original(hidden);
      invalidateLayout(view);
    });

#define BOTH(name, setName) boxProperty<&ViewLayoutBox::name, &ViewLayoutBox::setName>(#name)
[[maybe_unused]] static const bool extended =
    describeLayoutBoxes(UIView::theClass()) &&
    UIView::theClass().extend({
        newLayoutBox.implementedBy<newLayoutBoxOf<ViewLayoutBox>>(),
        operation<&invalidateLayout>("invalidateLayout"),
        operation<&invalidateLayoutsInView>("invalidateLayoutsInView"),
        BOTH(sizeToFitLayoutBoxes, setSizeToFitLayoutBoxes),
    }) &&
    UIControl::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<SizedLayoutBox>>()}) &&
    UIActivityIndicatorView::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<SizedLayoutBox>>()});
