#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Layout/QWLayoutViewProxy.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Layout/UIView+QWMultiLayout.h"

// ---- the layouts of a view

static constexpr Attached<Ref<QWArrayCollection>> descriptions{"layoutDescriptions"};

Ref<QWArrayCollection> layoutDescriptions(const Ref<UIView>& view) {
  if (!descriptions(*view)) descriptions.set(*view, make<QWArrayCollection>());
  return descriptions(*view);
}
void setLayoutDescriptions(const Ref<UIView>& view, const Ref<QWArrayCollection>& all) { descriptions.set(*view, all); }

Ref<QWLayoutDescription> layoutDescriptionNamed(const Ref<UIView>& view, const String& name) {
  auto all = layoutDescriptions(view)->allObjects();
  for (auto& description : all)
    if (auto its = as<QWLayoutDescription>(description); its && name && equal(its->name(), name)) return its;
  return {};
}

// ---- what is in a layout

template <class F>
static void eachBox(const Ref<QWArrayCollection>& boxes, const F& use) {
  if (!boxes) return;
  auto all = boxes->allObjects();
  for (auto& box : all)
    if (auto node = layoutBoxOf(box)) {
      if (node->name()) use(box, *node);
      eachBox(node->layoutBoxes(), use);
    }
}
template <class F>
static void eachProxy(const Ref<QWLayoutDescription>& layout, const F& use) {
  if (layout)
    eachBox(layout->layoutBoxes(), [&](const Object& box, auto&) {
      if (auto proxy = as<QWLayoutViewProxy>(box)) use(*proxy);
    });
}

// The views that the stand-ins have moved lie in the view again.
static void giveBackViews(const Ref<UIView>& host) {
  eachProxy(currentLayout(*host), [&](QWLayoutViewProxy& proxy) {
    auto view = proxy.view();
    if (!view) return;
    host->insertSubviewAtIndex(view, 0);
    layoutBox(view).setContainerLayoutBox(nullptr);
    proxy.setView(nullptr);
  });
}

// ---- what comes and goes

using Names = std::set<std::string>;

namespace {

struct Difference {
  Names hide, show;
};

}  // namespace

static bool isCovered(const Ref<UIView>& view, const Names& names) {
  for (auto around = view; around; around = around->superview())
    if (auto name = viewName(*around); name && names.count(name->utf8())) return true;
  return false;
}
static void compare(const Ref<UIView>& view, const Names& names, Difference& difference) {
  auto subviews = view->subviews();
  for (auto& subview : subviews) {
    auto its = as<UIView>(subview);
    auto name = viewName(*its);
    if (name && !isCovered(its, names))
      difference.hide.insert(name->utf8());
    else if (name && its->alpha() <= 0)
      difference.show.insert(name->utf8());
    compare(its, names, difference);
  }
}
static Difference differenceTo(const Ref<UIView>& view, const Ref<QWLayoutDescription>& layout) {
  Names names;
  if (layout)
    eachBox(layout->layoutBoxes(), [&](const Object& box, auto& node) {
      if (is<UIView>(box) || is<QWLayoutViewProxy>(box)) names.insert(node.name()->utf8());
    });
  Difference difference;
  compare(view, names, difference);
  return difference;
}

static void fade(const Ref<UIView>& view, const Names& names, CGFloat alpha) {
  for (auto& name : names)
    if (auto found = viewWithName(view, name)) found->setAlpha(alpha);
}

// ---- changing

static void arrange(const Ref<UIView>& view, const Ref<QWLayoutDescription>& layout) {
  if (layout && layout->viewAttributes()) transformToObject(layout->viewAttributes(), view);
  eachProxy(layout, [](auto& proxy) { proxy.setupViewAttributes(); });
  view->setNeedsLayout();
  view->layoutIfNeeded();
}

void setLayoutNamedAnimatedCompletion(const Ref<UIView>& view, const String& name, bool animated,
                                      const LayoutCompletion& completion) {
  auto layout = layoutDescriptionNamed(view, name);
  if (name && !layout) QWDebugLog(view, "has no layout named '%@'", name);
  setLayoutAnimatedCompletion(view, layout, animated, completion);
}
void setLayoutAnimatedCompletion(const Ref<UIView>& view, const Ref<QWLayoutDescription>& layout, bool animated,
                                 const LayoutCompletion& completion) {
  constexpr double duration = 0.3;  // of the way, and of what fades in after it
  auto former = currentLayout(*view);
  if (layout == former) return;
  auto difference = differenceTo(view, layout);
  giveBackViews(view);
  layoutBox(view).setLayoutBoxes(layout ? layout->layoutBoxes() : nullptr);
  currentLayout.set(*view, layout);

  auto change = [&] {
    fade(view, difference.hide, 0);
    if (!animated || !former) fade(view, difference.show, 1);
    arrange(view, layout);
  };
  auto end = [completion](bool) {
    if (completion) completion();
  };
  if (!animated || !former) {
    change();
    return end(true);
  }
  UIView::animateWithDurationAnimationsCompletion(duration, change, [=, view = Weak<UIView>(view)](bool) {
    auto shown = view.get();
    if (!shown || currentLayout(*shown) != layout) return end(false);  // another one has overtaken it
    UIView::animateWithDurationAnimationsCompletion(
        duration, [&] { fade(shown, difference.show, 1); }, end);
  });
}

// ---- by name

static const Property* descriptionsProperty() {
  using Its = Boxed<Ref<QWArrayCollection>>;
  static const Property described{"layoutDescriptions",
                                  Its::encoding,
                                  &Its::type,
                                  Retain,
                                  [](NSObject& view) { return box(layoutDescriptions(static_cast<UIView*>(&view))); },
                                  property<descriptions>()->set,
                                  &Boxed<Ref<QWLayoutDescription>>::type};
  return &described;
}
[[maybe_unused]] static const bool extended =
    UIView::theClass().extend({descriptionsProperty(), property<currentLayout>()});
