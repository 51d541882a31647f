#include "framework/Classes/Debugger/Private/UIViewController+InlineDebugger.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/Styles/UIViewController+QWStyle.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

using Page = Ref<QWFormTableViewController>;

static constexpr char controllerHierarchy[] = "Controller Hierarchy";

// Returns the controller's name. Names that were generated for rows are ignored, because they don't help developers.
static String nameOf(const Object& controller) {
  auto name = hasOperation(*controller, "name") ? as<NSString>(controller->valueForKey("name")) : String();
  return name && name->length() && !name->utf8().starts_with("cellDescriptorWithTitle<") ? name : String();
}
Ref<QWTableViewCellController> cellControllerForController(const Object& controller) {
  auto name = nameOf(controller);
  String title = name ? name : String(controller->isa().name());
  auto details = name ? classNameWithAddress(controller) : format("<%p>", controller.root());
  return cellControllerWithTitleSubtitleAction(title, details, [=](auto& row) {
    auto page = inlineDebuggerForObject(controller->isa(), controller);
    page->setTitle(title);
    pushFromRow(row, page);
  });
}

Ref<QWFormSection> controllerHierarchyIn(const Page& page) {
  for (auto& section : page->sections())
    if (auto found = as<QWFormSection>(section); found && equal(found->headerTitle(), String(controllerHierarchy)))
      return found;
  return {};
}

static Page pageForSubView(UIViewController& owner, const Ref<UIView>& view) {
  auto page = inlineDebuggerForObject(view->isa(), view);
  auto section = QWFormSection::sectionWithHeaderTitle(controllerHierarchy);
  for (Ref<UIViewController> each = &owner; each; each = containerViewController.callIfImplemented(*each))
    section->insertCellControllerAtIndex(cellControllerForController(each), 0);
  if (auto navigation = owner.navigationController())
    section->insertCellControllerAtIndex(cellControllerForController(navigation), 0);
  insertBeforeClassHierarchy(page, section);
  return page;
}

// Leaves the view of a controller out of the page until it is loaded, because reading that property would load it.
static void hideUnlessLoaded(UIViewController& controller, QWPropertyExtendedAttributes& attributes) {
  if (!controller.isViewLoaded()) attributes.setEditable(false);
}
[[maybe_unused]] static const bool extended = UIViewController::theClass().extend(
    {inlineDebuggerForSubView.implementedBy<pageForSubView>(), operation<hideUnlessLoaded>("viewExtendedAttributes:"),
     operation<hideUnlessLoaded>("contentViewExtendedAttributes:")});
