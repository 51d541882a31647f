#include "framework/Classes/Debugger/Private/DocumentsPage.h"

#include <set>

#include "framework/Classes/Debugger/Public/Additions/NSObject+InlineDebugger.h"
#include "framework/Classes/Debugger/Public/Additions/QWStoreExplorer.h"
#include "framework/Classes/Foundation/Public/Document/QWDocument.h"
#include "framework/Classes/Foundation/Public/Document/Settings/QWUserDefaults.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"

static Ref<QWTableViewCellController> rowForObject(const Object& object) {
  String name = object->isa().name();
  return cellControllerWithTitleAction(name, [=](auto& row) {
    auto page = inlineDebuggerForObject(object->isa(), object);
    page->setTitle(name);
    pushFromRow(row, page);
  });
}
// Lists the shared instances of a class and its subclasses. Several classes may share one instance, and some have none.
static Ref<QWFormSection> sharedInstancesOf(const Class& kind, const String& title) {
  std::set<const NSObject*> listed;
  auto section = QWFormSection::sectionWithHeaderTitle(title);
  for (auto c : allClassesKindOfClass(&kind)) {
    auto object = sharedInstance(*c);
    if (object && listed.insert(object.root()).second) section->addCellController(rowForObject(object));
  }
  return section;
}

Ref<QWFormTableViewController> documentsPage() {
  auto page = inlineDebuggerNamed("QWInlineDebugger");
  page->setTitle("Documents");
  auto store =
      cellControllerWithTitleAction("QWStore explorer", [](auto& row) { pushFromRow(row, make<QWStoreExplorer>()); });
  page->addSections(arrayOf(sharedInstancesOf(QWUserDefaults::theClass(), "User Defaults"),
                            sharedInstancesOf(QWDocument::theClass(), "Documents"),
                            QWFormSection::sectionWithCellControllersHeaderTitle(arrayOf(store), "Core Data")));
  return page;
}
