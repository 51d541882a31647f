/*
 * Looks up classes by name and logs unknown names with the first similar one, if there is any. The
 * order of Class::all() decides between several similar class names.
 */
#include "framework/Classes/Foundation/Private/UnknownNames.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/Runtime/Values/Format.h"

void reportUnknownName(Key name, const std::string& problem, Key meant) {
  meant.empty() ? NSLog("'%@' %@.", name, problem) : NSLog("'%@' %@. Is '%@' meant?", name, problem, meant);
}
Key similarClassName(Key name) {
  for (auto c : Class::all())
    if (isLikelyMisspelling(name, c->name())) return c->name();
  return nullptr;
}
// Goes from the class up to its root, so a similar property of the class itself is preferred to an
// inherited one. An exact match isn't looked for separately; callers use this after a lookup has
// failed.
Key similarPropertyName(const Class& c, Key name) {
  for (auto declaring = &c; declaring; declaring = declaring->superclass())
    for (auto property : declaring->ownProperties())
      if (isLikelyMisspelling(name, property->name)) return property->name;
  return nullptr;
}
Class* findClassOrReport(Key name) {
  auto found = Class::named(name);
  if (!found) reportUnknownName(name, "names no class", similarClassName(name));
  return found;
}
