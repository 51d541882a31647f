#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/Styles/UIViewController+QWStyle.h"
#include "platform/Runtime/Computed.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

using Controller = const Ref<UIViewController>&;

static constexpr Attached<Ref<QWStyleManager>> keptManager{"styleManager"};

static MutableDictionary unlessEmpty(const MutableDictionary& style) {
  return style && !isEmpty(style) ? style : MutableDictionary();
}

// ---- who shows it

static Ref<UIViewController> previousInStack(Controller controller) {
  auto navigation = controller->navigationController();
  auto stack = navigation ? navigation->viewControllers() : Array();
  auto place = stack ? stack->indexOfObjectIdenticalTo(controller) : NSNotFound;
  return place && place != NSNotFound ? as<UIViewController>(stack[place - 1]) : Ref<UIViewController>();
}

// ---- its sheet

static Ref<QWStyleManager> findManager(Controller controller) {
  auto standard = QWStyleManager::defaultManager();
  if (unlessEmpty(standard->styleForObjectPropertyName(controller, nullptr))) return standard;
  String className = controller->isa().name();
  if (!stylesheetFileName(*controller) && QWResourceManager::pathForResourceOfType(className, "style"))
    stylesheetFileName.set(*controller, className);
  if (auto name = stylesheetFileName(*controller)) return QWStyleManager::styleManagerWithContentOfFileNamed(name);
  if (auto container = containerViewController(*controller)) {
    auto manager = styleManager(container);
    stylesheetFileName.set(*controller, stylesheetFileName(*container));
    return manager;
  }
  auto previous = previousInStack(controller);
  return previous ? styleManager(previous) : standard;
}
Ref<QWStyleManager> styleManager(Controller controller) {
  if (!keptManager(*controller)) setStyleManager(controller, findManager(controller));
  return keptManager(*controller);
}
void setStyleManager(Controller controller, const Ref<QWStyleManager>& manager) {
  keptManager.set(*controller, manager);
}

// ---- its style

MutableDictionary controllerStyle(Controller controller) {
  if (auto own = unlessEmpty(styleManager(controller)->styleForObjectPropertyName(controller, nullptr))) return own;
  std::vector<Ref<UIViewController>> around;  // the outermost first
  for (auto container = containerViewController(*controller); container;
       container = containerViewController(*container))
    around.insert(around.begin(), container);
  if (auto previous = previousInStack(controller)) around.push_back(previous);
  for (auto& parent : around) {
    auto style = stylesheet(*parent);
    if (auto own = style ? unlessEmpty(styleForObjectPropertyName(style, controller, nullptr)) : nullptr) return own;
  }
  return {};
}

static MutableDictionary apply(Controller controller, const MutableDictionary& style) {
  applySubViewsStyleAppliedStackDelegate(controller, style, make<NSMutableSet>(), nullptr);
  return style;
}
MutableDictionary applyStyle(Controller controller) { return apply(controller, controllerStyle(controller)); }
MutableDictionary applyStyleWithParentStyle(Controller controller, const MutableDictionary& parent) {
  auto style = parent ? styleForObjectPropertyName(parent, controller, nullptr)
                      : styleManager(controller)->styleForObjectPropertyName(controller, nullptr);
  if (QWStyleManager::logEnabled())
    QWDebugLog(controller,
               unlessEmpty(style) ? "found style for controller %@" : "did not find style for controller %@",
               controller);
  return apply(controller, style);
}

static Ref<QWStyleManager> managerOf(UIViewController& controller) { return styleManager(&controller); }
[[maybe_unused]] static const bool extended =
    UIViewController::theClass().extend({property<stylesheetFileName>(), computed<managerOf>("styleManager")});
