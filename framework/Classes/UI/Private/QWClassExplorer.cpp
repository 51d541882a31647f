#include "framework/Classes/UI/Private/QWClassExplorer.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

IMPLEMENT(QWClassExplorer)

// ---- the places to search in

namespace {
struct Scope {
  const char* label;
  const char* prefix;  // of the names, in lower case
};
}  // namespace
static constexpr Scope scopes[] = {{"Duskwren", "qw"}, {"All", ""}, {"Instances", ""}};

// Of all explorers, one after the other.
static const Scope* currentScope = scopes;
static String& currentText() {
  static auto& text = *new String;
  return text;
}

void QWClassExplorer::postInit() {
  super::postInit();
  setClassesCollection(make<QWArrayCollection>());
  setSearchEnabled(true);
  setLiveSearchDelay(0.5);
  setName("QWClassExplorer");
  auto definition = make<NSMutableDictionary>();
  for (auto& scope : scopes)
    definition->setObjectForKey(QWCallback::callbackWithBlock([&scope](const Object& explorer) {
                                  currentScope = &scope;
                                  auto shown = as<QWClassExplorer>(explorer);
                                  shown->didSearch(shown->searchBar()->text());
                                  return Object();
                                }),
                                scope.label);
  setSearchScopeDefinition(definition);
  setDefaultSearchScope(currentScope->label);
}
void QWClassExplorer::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  searchBar()->setText(currentText());
}

// ---- the names

void QWClassExplorer::init(const Class* baseClass) {
  init();
  if (baseClass) setClassName(baseClass->name());
  show(allClassesKindOfClass(baseClass));
}
void QWClassExplorer::init(const Protocol& protocol) {
  init();
  show(allClassesConformToProtocol(&protocol));
}

void QWClassExplorer::show(std::vector<Class*> classes) {
  std::erase_if(classes, [](auto c) { return c->name().starts_with('_'); });
  auto names = make<NSMutableArray>();
  for (auto c : classes) names->addObject(String(c->name()));
  auto sorted = names->sortedArrayUsingComparator(
      [](auto& one, auto& other) { return as<NSString>(one)->compare(as<NSString>(other), NSCaseInsensitiveSearch); });
  classesCollection()->addObjectsFromArray(sorted);

  auto factory = QWCollectionCellControllerFactory::factory();
  factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [](auto& name, auto&) {
    auto row = make<QWTableViewCellController>();
    row->setName("QWClassExplorerCell");
    row->setFlags(QWItemViewFlagSelectable);
    row->setText(as<NSString>(name));
    return row;
  });
  setControllerFactory(factory);
  didSearch(currentText());
}

void QWClassExplorer::didSearch(const String& text) {
  currentText() = text;
  auto wanted = text ? text->lowercaseString()->utf8() : "";
  auto found = make<QWArrayCollection>();
  for (auto& name : classesCollection()->allObjects()) {
    auto lowercase = as<NSString>(name)->lowercaseString()->utf8();
    if (lowercase.starts_with(currentScope->prefix) && lowercase.find(wanted) != std::string::npos)
      found->addObject(name);
  }
  setObjectController(make<QWCollectionController>(found));
}
