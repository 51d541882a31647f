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

// ---- the node of a view

static constexpr char key = 0;

ViewLayoutBox* layoutBoxIfAny(const UIView& view) { return static_cast<ViewLayoutBox*>(attachment(view, &key).get()); }
ViewLayoutBox& layoutBox(UIView& view) {
  if (auto known = layoutBoxIfAny(view)) return *known;
  attach(view, &key, newLayoutBox(view));
  return *layoutBoxIfAny(view);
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

// ---- its place among views

// A view that was taken out has lost the views of its own tree as well.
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
  NSLog("The sheet has no %s called '%@': a bare one takes its place", kind.name(), identifier);
  return as<UIView>(kind.create());
}

// ---- measuring

static CGFloat orNothing(CGFloat length) { return length >= FLT_MAX ? 0 : length; }

CGSize ViewLayoutBox::largestChildSize(CGSize constraint) const {
  CGSize largest;
  for (auto child : children()) {
    auto its = child->withoutInfiniteLengths(child->preferredSizeConstraintToSize(constraint));
    largest = {std::max(largest.width, its.width), std::max(largest.height, its.height)};
  }
  return largest;
}
CGSize ViewLayoutBox::measure(CGSize constraint) {
  auto size =
      hasChildren() ? withPadding(largestChildSize(withoutPadding(constraint))) : measureWithoutChildren(constraint);
  return withinLimits({orNothing(size.width), orNothing(size.height)});
}

// Spaces further inside give way too.
CGSize ViewLayoutBox::leastSize() const {
  if (!hasChildren()) return lastPreferedSize();
  CGSize largest;
  for (auto child : children()) {
    auto its = child->leastSize();
    largest = {std::max(largest.width, its.width), std::max(largest.height, its.height)};
  }
  return withinLimits(withPadding(largest));
}

CGFloat ViewLayoutBox::limitedWidth(CGFloat inner) const {
  return std::max(std::min(inner, maximumWidth()), minimumWidth());
}

namespace {
// Of views that know their own size.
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
    auto its = child->frame();
    extent = {std::max(extent.width, orNothing(CGRectGetMaxX(its))),
              std::max(extent.height, orNothing(CGRectGetMaxY(its)))};
  }
  return extent;
}

CGSize ViewLayoutBox::constraintForLayout(CGSize size) {
  if (!resizesToChildren()) return size;
  if (size != fittingSize_) offeredWidth_ = size.width;
  return {offeredWidth_, FLT_MAX};
}

// How the view became what it is in its table; null when it is neither the header nor the footer.
static void (UITableView::*setterInTable(const UIView& view))(Ref<UIView>) {
  auto table = as<UITableView>(view.superview());
  if (table && table->tableHeaderView().root() == &view) return &UITableView::setTableHeaderView;
  if (table && table->tableFooterView().root() == &view) return &UITableView::setTableFooterView;
  return nullptr;
}
void ViewLayoutBox::applyFittingSize(CGSize size) {
  Ref<UIView> view = &view_;
  auto former = view->frame();
  auto set = setterInTable(view_);
  if (set) size.width = former.size.width;  // it is as wide as the table
  setBoxFrameTakingCareOfTransform({former.origin, size});
  fittingSize_ = view->bounds().size;
  if (!set || size.height == former.size.height) return;
  auto table = as<UITableView>(view->superview());
  for (auto& edge : {Ref<UIView>(), view}) ((*table).*set)(edge);  // it takes the height when the view is set
}

void ViewLayoutBox::performLayoutWithFrame(CGRect frame) {
  auto former = lastPreferedSize();
  auto size = preferredSizeConstraintToSize(constraintForLayout(frame.size));
  layoutChildren({{padding().left, padding().top}, withoutPadding(size)});
  if (resizesToChildren()) {
    bool staysInBar = size == former && is<UINavigationBar>(view_.superview());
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

// The title and the image of a button are no nodes of their own: the button is.
static UIView& nodeOf(UIView& view) {
  auto around = view.superview();
  bool isPart = is<UIButton>(around) && (is<UILabel>(&view) || is<UIImageView>(&view));
  return isPart ? *around : view;
}
void invalidateLayout(UIView& view) {
  if (auto box = layoutBoxIfAny(nodeOf(view))) box->QWLayoutBoxProtocol::invalidateLayout();
}
void invalidateLayoutsInView(UIView& view) {
  invalidateLayout(view);
  auto subviews = view.subviews();
  for (auto& subview : subviews) invalidateLayoutsInView(*as<UIView>(subview));
}
void ViewLayoutBox::invalidateLayout() { ::invalidateLayout(view_); }

// ---- what the platform's views do besides

// Whoever hears of a new frame may take boxes out of the tree: they live on until it is laid out.
static void layoutTreeOf(UIView& view) {
  auto box = layoutBoxIfAny(view);
  if (!box || !box->layoutBoxes() || box->container()) return;
  std::optional<Turn> turn;
  if (!Turn::current) turn.emplace();
  box->performLayoutWithFrame(view.bounds());
}

[[maybe_unused]] static const bool hooked =
    exchange<UIView, &UIView::layoutSubviews>([](UIView& view, auto& former) {
      former();
      layoutTreeOf(view);
    }) &&
    exchange<UIView, &UIView::setHidden>([](UIView& view, auto& former, bool hidden) {
      if (hidden == view.hidden()) return;
      former(hidden);
      invalidateLayout(view);
    });

#define BOTH(name, setName) boxProperty<&ViewLayoutBox::name, &ViewLayoutBox::setName>(#name)
[[maybe_unused]] static const bool extended =
    describeLayoutBoxes(UIView::theClass()) &&
    UIView::theClass().extend({
        newLayoutBox.by<newLayoutBoxOf<ViewLayoutBox>>(),
        operation<&invalidateLayout>("invalidateLayout"),
        operation<&invalidateLayoutsInView>("invalidateLayoutsInView"),
        BOTH(sizeToFitLayoutBoxes, setSizeToFitLayoutBoxes),
    }) &&
    UIControl::theClass().extend({newLayoutBox.by<newLayoutBoxOf<SizedLayoutBox>>()}) &&
    UIActivityIndicatorView::theClass().extend({newLayoutBox.by<newLayoutBoxOf<SizedLayoutBox>>()});
