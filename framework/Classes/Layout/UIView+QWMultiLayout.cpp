#include <set>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Layout/QWLayoutViewProxy.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Layout/UIView+QWMultiLayout.h"

// ---- the layouts of a view

static constexpr Attached<Ref<QWArrayCollection>> storedDescriptions{"layoutDescriptions"};

Ref<QWArrayCollection> layoutDescriptions(const Ref<UIView>& view) {
  if (!storedDescriptions(*view)) storedDescriptions.set(*view, make<QWArrayCollection>());
  return storedDescriptions(*view);
}
void setLayoutDescriptions(const Ref<UIView>& view, const Ref<QWArrayCollection>& descriptions) {
  storedDescriptions.set(*view, descriptions);
}

Ref<QWLayoutDescription> layoutDescriptionNamed(const Ref<UIView>& view, const String& name) {
  auto descriptions = layoutDescriptions(view)->allObjects();
  for (auto& description : descriptions)
    if (auto layout = as<QWLayoutDescription>(description); layout && name && equal(layout->name(), name))
      return layout;
  return {};
}

// ---- boxes of a layout

template <class F>
static void forEachNamedBox(const Ref<QWArrayCollection>& boxes, const F& function) {
  if (!boxes) return;
  auto nodes = boxes->allObjects();
  for (auto& box : nodes)
    if (auto node = layoutBoxOf(box)) {
      if (node->name()) function(box, *node);
      forEachNamedBox(node->layoutBoxes(), function);
    }
}
template <class F>
static void forEachProxy(const Ref<QWLayoutDescription>& layout, const F& function) {
  if (layout)
    forEachNamedBox(layout->layoutBoxes(), [&](const Object& box, auto&) {
      if (auto proxy = as<QWLayoutViewProxy>(box)) function(*proxy);
    });
}

// Moves the views that the current layout's proxies have taken back into `host`, where the next layout finds them.
static void returnViewsFromProxies(const Ref<UIView>& host) {
  forEachProxy(currentLayout(*host), [&](QWLayoutViewProxy& proxy) {
    auto view = proxy.view();
    if (!view) return;
    host->insertSubviewAtIndex(view, 0);
    layoutBox(view).setContainerLayoutBox(nullptr);
    proxy.setView(nullptr);
  });
}

// ---- views that fade in or out

using Names = std::set<std::string>;

namespace {

struct Fades {
  Names fadeOut, fadeIn;
};

}  // namespace

static bool isInLayout(const Ref<UIView>& view, const Names& names) {
  for (auto ancestor = view; ancestor; ancestor = ancestor->superview())
    if (auto name = viewName(*ancestor); name && names.count(name->utf8())) return true;
  return false;
}
static void collectFades(const Ref<UIView>& view, const Names& names, Fades& fades) {
  auto subviews = view->subviews();
  for (auto& subview : subviews) {
    auto child = as<UIView>(subview);
    auto name = viewName(*child);
    if (name && !isInLayout(child, names))
      fades.fadeOut.insert(name->utf8());
    else if (name && child->alpha() <= 0)
      fades.fadeIn.insert(name->utf8());
    collectFades(child, names, fades);
  }
}
static Fades fadesForLayout(const Ref<UIView>& view, const Ref<QWLayoutDescription>& layout) {
  Names names;
  if (layout)
    forEachNamedBox(layout->layoutBoxes(), [&](const Object& box, auto& node) {
      if (is<UIView>(box) || is<QWLayoutViewProxy>(box)) names.insert(node.name()->utf8());
    });
  Fades fades;
  collectFades(view, names, fades);
  return fades;
}

static void setAlphaOfViews(const Ref<UIView>& view, const Names& names, CGFloat alpha) {
  for (auto& name : names)
    if (auto found = viewWithName(view, name)) found->setAlpha(alpha);
}

// ---- changing the layout

static void applyLayoutNow(const Ref<UIView>& view, const Ref<QWLayoutDescription>& layout) {
  if (layout && layout->viewAttributes()) transformToObject(layout->viewAttributes(), view);
  forEachProxy(layout, [](auto& proxy) { proxy.setupViewAttributes(); });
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
  constexpr double duration = 0.3;  // the duration of the movement, and also of the fade-in that follows
  auto previous = currentLayout(*view);
  if (layout == previous) return;
  auto fades = fadesForLayout(view, layout);
  returnViewsFromProxies(view);
  layoutBox(view).setLayoutBoxes(layout ? layout->layoutBoxes() : nullptr);
  currentLayout.set(*view, layout);

  auto change = [&] {
    setAlphaOfViews(view, fades.fadeOut, 0);
    if (!animated || !previous) setAlphaOfViews(view, fades.fadeIn, 1);
    applyLayoutNow(view, layout);
  };
  auto end = [completion](bool) {
    if (completion) completion();
  };
  if (!animated || !previous) {
    change();
    return end(true);
  }
  UIView::animateWithDurationAnimationsCompletion(duration, change, [=, view = Weak<UIView>(view)](bool) {
    auto target = view.get();
    if (!target || currentLayout(*target) != layout) return end(false);  // the layout was changed again meanwhile
    UIView::animateWithDurationAnimationsCompletion(
        duration, [&] { setAlphaOfViews(target, fades.fadeIn, 1); }, end);
  });
}

// ---- properties for style sheets

static const Property* descriptionsProperty() {
  using Access = Boxed<Ref<QWArrayCollection>>;
  static const Property definition{"layoutDescriptions",
                                   Access::encoding,
                                   &Access::type,
                                   Retain,
                                   [](NSObject& view) { return box(layoutDescriptions(static_cast<UIView*>(&view))); },
                                   property<storedDescriptions>()->set,
                                   &Boxed<Ref<QWLayoutDescription>>::type};
  return &definition;
}
[[maybe_unused]] static const bool extended =
    UIView::theClass().extend({descriptionsProperty(), property<currentLayout>()});
