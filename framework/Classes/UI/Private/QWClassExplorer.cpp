/*
 * Fills a table with class names and narrows it by a search text and a scope. The initializers
 * collect the classes and hand them to `showClasses`, which needs the collection made in
 * `postInit`, sorts the names into it and starts the first search. `didSearch` filters the full
 * list, or the saved objects, into a new collection for the table, so the full list stays intact
 * for the next search. Scope and text are kept outside the explorers.
 */
#include "framework/Classes/UI/Private/QWClassExplorer.h"

#include <algorithm>

#include "framework/Classes/CoreData/QWObject+QWStoreAddition.h"
#include "framework/Classes/CoreData/QWStore.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QWClassExplorer)

// ---- search scopes

namespace {
struct Scope {
  const char* label;
  const char* prefix;  // of the names to list, in lower case
  bool listsObjects = false;
};
}  // namespace
static constexpr Scope scopes[] = {{"Duskwren", "qw"}, {"All", ""}, {"Instances", "", true}};

// Shared by all explorers, so that the next one continues the last search.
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
  // The captured references stay valid after the loop because `scopes` is static. The callback
  // gets the explorer as its argument and sets the scope first, since `didSearch` reads it.
  for (auto& scope : scopes)
    definition->setObjectForKey(QWCallback::callbackWithBlock([&scope](const Object& explorer) {
                                  currentScope = &scope;
                                  auto self = as<QWClassExplorer>(explorer);
                                  self->didSearch(self->searchBar()->text());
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

// ---- the list

static String displayName(const Object& item) {
  if (auto className = as<NSString>(item)) return className;
  auto name = modelNameOf(item);
  return name ? name : "Unknown";
}
String modelNameOf(const Object& object) {
  // Checking the descriptor first avoids reading a key that the object doesn't have, or a value
  // that isn't a string.
  auto name = propertyDescriptorForKeyPath(object, "modelName");
  bool isText = name && name->type() && name->type()->isKindOf(NSString::theClass());
  return isText ? as<NSString>(object->valueForKey("modelName")) : nullptr;
}

void QWClassExplorer::init(const Class* baseClass) {
  super::init();
  if (baseClass) setClassName(baseClass->name());
  showClasses(allClassesKindOfClass(baseClass));
}
void QWClassExplorer::init(const Protocol& protocol) {
  super::init();
  showClasses(allClassesConformToProtocol(&protocol));
}

void QWClassExplorer::showClasses(std::vector<Class*> classes) {
  std::erase_if(classes, [](auto c) { return c->name().starts_with('_'); });
  auto names = make<NSMutableArray>();
  for (auto c : classes) names->addObject(String(c->name()));
  auto sorted = names->sortedArrayUsingComparator(
      [](auto& one, auto& other) { return as<NSString>(one)->compare(as<NSString>(other), NSCaseInsensitiveSearch); });
  classesCollection()->addObjectsFromArray(sorted);

  auto factory = QWCollectionCellControllerFactory::factory();
  // Registered for NSObject, so that one kind of row serves both class names and saved objects.
  factory->addItemForObjectOfClassWithControllerCreationBlock(NSObject::theClass(), [](auto& item, auto&) {
    auto row = make<QWTableViewCellController>();
    row->setName("QWClassExplorerCell");
    row->setFlags(QWItemViewFlagSelectable);
    row->setText(displayName(item));
    return row;
  });
  setControllerFactory(factory);
  didSearch(currentText());
}

static constexpr Open<String(NSObject&)> qwStoreDefaultDomain{"qwStoreDefaultDomain"};

// Runs again for each search among the saved objects, so the items of the domain are fetched each
// time. Without an application delegate or a domain, the list is empty.
Array QWClassExplorer::savedObjects() const {
  auto objects = make<NSMutableArray>();
  Object application = UIApplication::sharedApplication()->delegate();
  auto domain = application ? qwStoreDefaultDomain.callIfImplemented(*application) : nullptr;
  if (!domain) return objects;
  for (auto& item : QWStore::storeWithDomainName(domain)->fetchItems()) {
    auto id = as<QWItem>(item)->attributeNamedCreateIfNotFound("uniqueId", false);
    auto object = id ? loadObjectWithUniqueId(id->value()) : Object();
    // Compares the name of the object's exact class. Classes that `showClasses` left out, such as
    // those whose names start with an underscore, therefore have no objects here.
    if (object && classesCollection()->containsObject(String(object->isa().name()))) objects->addObject(object);
  }
  return objects;
}

// With the first scope and the text "View", "QWGridView" becomes "qwgridview", which starts with
// "qw" and contains "view", so it is listed; "UIView" isn't. A null or empty text leaves just the
// prefix to decide.
void QWClassExplorer::didSearch(const String& text) {
  currentText() = text;
  auto searchText = text ? text->lowercaseString()->utf8() : "";
  auto matches = make<QWArrayCollection>();
  for (auto& item : currentScope->listsObjects ? savedObjects() : classesCollection()->allObjects()) {
    auto lowercase = displayName(item)->lowercaseString()->utf8();
    if (lowercase.starts_with(currentScope->prefix) && lowercase.find(searchText) != std::string::npos)
      matches->addObject(item);
  }
  setObjectController(make<QWCollectionController>(matches));
}
