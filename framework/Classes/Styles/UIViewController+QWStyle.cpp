/*
 * Resolves a style manager for a controller, then a style, and applies that to the controller's
 * views. `styleManager` caches what `findManager` picks; this may come from the container or the
 * previous screen, whose managers get cached in the same way. `controllerStyle` starts with that
 * manager and, if it holds nothing, turns to the style sheets of the containers and the previous
 * screen. An empty style counts as none in these searches.
 */
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/Styles/UIViewController+QWStyle.h"
#include "platform/Runtime/Computed.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

using Controller = const Ref<UIViewController>&;

static constexpr Attached<Ref<QWStyleManager>> cachedManager{"styleManager"};

static MutableDictionary nullIfEmpty(const MutableDictionary& style) {
  return style && !isEmpty(style) ? style : MutableDictionary();
}

// ---- the previous screen

static Ref<UIViewController> previousInStack(Controller controller) {
  auto navigation = controller->navigationController();
  auto stack = navigation ? navigation->viewControllers() : Array();
  auto index = stack ? stack->indexOfObjectIdenticalTo(controller) : NSNotFound;
  // In a stack of A, B and C, C has index 2 and gets B. The root has index 0 and gets null, as
  // does a controller that isn't in the stack itself.
  return index && index != NSNotFound ? as<UIViewController>(stack[index - 1]) : Ref<UIViewController>();
}

// ---- the style sheet

static Ref<QWStyleManager> findManager(Controller controller) {
  auto defaultManager = QWStyleManager::defaultManager();
  if (nullIfEmpty(defaultManager->styleForObjectPropertyName(controller, nullptr))) return defaultManager;
  String className = controller->isa().name();
  // A name that was set before takes precedence over the class name. Storing the class name lets a
  // contained controller copy it below.
  if (!stylesheetFileName(*controller) && QWResourceManager::pathForResourceOfType(className, "style"))
    stylesheetFileName.set(*controller, className);
  if (auto name = stylesheetFileName(*controller)) return QWStyleManager::styleManagerWithContentOfFileNamed(name);
  if (auto container = containerViewController(*controller)) {
    // Has to come before the next line, because this call may be what gives the container its file
    // name.
    auto manager = styleManager(container);
    stylesheetFileName.set(*controller, stylesheetFileName(*container));
    return manager;
  }
  auto previous = previousInStack(controller);
  return previous ? styleManager(previous) : defaultManager;
}
Ref<QWStyleManager> styleManager(Controller controller) {
  // Once a manager is cached, a new `stylesheetFileName` has no effect on it. Setting a null
  // manager makes the next call search again.
  if (!cachedManager(*controller)) setStyleManager(controller, findManager(controller));
  return cachedManager(*controller);
}
void setStyleManager(Controller controller, const Ref<QWStyleManager>& manager) {
  cachedManager.set(*controller, manager);
}

// ---- the controller's style

MutableDictionary controllerStyle(Controller controller) {
  if (auto ownStyle = nullIfEmpty(styleManager(controller)->styleForObjectPropertyName(controller, nullptr)))
    return ownStyle;
  std::vector<Ref<UIViewController>> parents;  // the outermost container first, the previous screen last
  for (auto container = containerViewController(*controller); container;
       container = containerViewController(*container))
    parents.insert(parents.begin(), container);
  if (auto previous = previousInStack(controller)) parents.push_back(previous);
  // The first match ends the search, so the style sheet of an outer container wins over that of an
  // inner one.
  for (auto& parent : parents) {
    auto style = stylesheet(*parent);
    if (auto ownStyle = style ? nullIfEmpty(styleForObjectPropertyName(style, controller, nullptr)) : nullptr)
      return ownStyle;
  }
  return {};
}

static MutableDictionary apply(Controller controller, const MutableDictionary& style) {
  applySubViewsStyleAppliedStackDelegate(controller, style, make<NSMutableSet>(), nullptr);
  return style;
}
MutableDictionary applyStyle(Controller controller) { return apply(controller, controllerStyle(controller)); }
// Unlike in `applyStyle`, a lookup that finds nothing isn't continued in the style sheets of the
// containers.
MutableDictionary applyStyleWithParentStyle(Controller controller, const MutableDictionary& parent) {
  auto style = parent ? styleForObjectPropertyName(parent, controller, nullptr)
                      : styleManager(controller)->styleForObjectPropertyName(controller, nullptr);
  if (QWStyleManager::logEnabled())
    QWDebugLog(controller,
               nullIfEmpty(style) ? "found style for controller %@" : "did not find style for controller %@",
               controller);
  return apply(controller, style);
}

static Ref<QWStyleManager> managerOf(UIViewController& controller) { return styleManager(&controller); }
[[maybe_unused]] static const bool extended =
    UIViewController::theClass().extend({property<stylesheetFileName>(), computed<managerOf>("styleManager")});
