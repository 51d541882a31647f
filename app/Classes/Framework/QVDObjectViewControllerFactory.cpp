/*
 * Finds the row class for an object by the object's class, and the style by that row class. An
 * exact entry in the mappings wins; otherwise a base class is searched, and the result is stored
 * under the exact class, so that the next lookup is direct. The objects come from
 * objectController, which is held weakly: once it is gone, or without mappings, there is no row
 * class and no style.
 */
#include "app/Classes/Framework/QVDObjectViewControllerFactory.h"

#include "app/Classes/Framework/QVDFeedSourceViewCellController.h"
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"

IMPLEMENT(QVDObjectViewControllerFactory)

using Factory = QVDObjectViewControllerFactory;

MutableDictionary rowsFor(std::initializer_list<std::pair<Class*, Class*>> classes) {
  auto mappings = make<NSMutableDictionary>();
  for (auto& [object, row] : classes) mappings->setObjectForKey(row, object);
  return mappings;
}

Ref<Factory> Factory::factoryWithMappingsWithStyles(const MutableDictionary& mappings, const Dictionary& styles) {
  auto factory = make<Factory>();
  factory->setMappings(mappings);
  factory->setStyles(styles);
  return factory;
}
MutableDictionary Factory::mappings() const { return mappings_; }
void Factory::setMappings(MutableDictionary mappings) {
  change("mappings", [&] { mappings_ = mappings; });
  // The entry is written into the caller's own dictionary and replaces one the caller made for
  // feed sources.
  if (mappings) mappings->setObjectForKey(&QVDFeedSourceViewCellController::theClass(), &QWFeedSource::theClass());
}

static Class* classIn(const Dictionary& mappings, Class& key) {
  return dynamic_cast<Class*>(mappings->objectForKey(Object(&key)).root());
}
Class* Factory::controllerClassForIndexPath(const IndexPath& path) {
  auto objects = objectController();
  auto object = objects ? objects->objectAtIndexPath(path) : nullptr;
  if (!object || !mappings_) return nullptr;
  auto& exact = object->isa();
  if (auto row = classIn(mappings_, exact)) return row;
  // If several base classes match, the first in the dictionary's unspecified key order wins, so
  // overlapping entries need an exact one.
  for (auto& each : mappings_->allKeys()) {
    auto& base = dynamic_cast<Class&>(*each);
    if (!exact.isKindOf(base)) continue;
    auto row = classIn(mappings_, base);
    mappings_->setObjectForKey(row, &exact);
    return row;
  }
  return nullptr;
}
Object Factory::styleForIndexPath(const IndexPath& path) {
  // Goes through the virtual method, so a subclass that selects classes by path gets matching
  // styles.
  auto row = styles() ? controllerClassForIndexPath(path) : nullptr;
  return row ? styles()->objectForKey(Object(row)) : nullptr;
}
