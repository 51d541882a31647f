#include "framework/Classes/Foundation/Public/Helpers/Objects/QWAggregateError.h"

Ref<NSError> aggregateError(const Ref<NSError>& error, const String& domain, int64_t code, const Object& details) {
  auto all = error ? error : make<NSError>(domain, code, dictionaryOf({{QWErrorsKey, make<NSMutableArray>()}}));
  auto failure = make<NSMutableDictionary>();
  failure->setObjectForKey(box(code), QWErrorCodeKey);
  if (details) failure->setObjectForKey(details, QWErrorDetailsKey);
  if (auto failures = as<NSMutableArray>(all->userInfo() ? all->userInfo()[QWErrorsKey] : Object()))
    failures->addObject(failure);
  return all;
}
