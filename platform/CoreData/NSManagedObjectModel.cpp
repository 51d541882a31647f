/*
 * Keeps a process-wide table of entity lists under their model names, and builds model objects by
 * copying lists out of it. A model therefore doesn't contain what is declared after its creation.
 */
#include "platform/CoreData/NSManagedObjectModel.h"

#include <map>

#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(NSManagedObjectModel)

static auto& declaredModels() {
  // Created by the first call, so that static initialisers in other files can declare models in
  // whatever order they run.
  static std::map<std::string, NSManagedObjectModel::Entities> models;
  return models;
}

bool NSManagedObjectModel::declare(const char* name, const Entities& entities) {
  // A name that is already taken keeps its first list, and the result is false.
  return declaredModels().emplace(name, entities).second;
}
Ref<NSManagedObjectModel> NSManagedObjectModel::modelWithContentsOfURL(const Ref<NSURL>& url) {
  auto name = url->path()->lastPathComponent()->stringByDeletingPathExtension();
  auto found = declaredModels().find(name->utf8());
  if (found == declaredModels().end()) return {};
  auto model = make<NSManagedObjectModel>();
  model->entities_ = found->second;
  return model;
}
Ref<NSManagedObjectModel> NSManagedObjectModel::mergedModelFromBundles() {
  auto model = make<NSManagedObjectModel>();
  for (auto& [name, entities] : declaredModels())
    model->entities_.insert(model->entities_.end(), entities.begin(), entities.end());
  return model;
}

const NSEntityDescription* NSManagedObjectModel::entityNamed(Key name) const {
  for (auto entity : entities_)
    if (entity->name == name) return entity;
  return nullptr;
}
