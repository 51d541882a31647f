/*
 * Looks up classes by name and logs a name that is unknown, together with the first near one
 * found. Classes are compared in the order of Class::all(). An empty suggestion shortens the log
 * line.
 */
#include "framework/Classes/Foundation/Private/Misspelt.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/Runtime/Values/Format.h"

void reportName(Key name, const std::string& problem, Key meant) {
  meant.empty() ? NSLog("'%@' %@.", name, problem) : NSLog("'%@' %@. Is '%@' meant?", name, problem, meant);
}
Key classMeantBy(Key name) {
  for (auto c : Class::all())
    if (areNear(name, c->name())) return c->name();
  return nullptr;
}
// Starts with the properties of the class itself, so a near name there wins over one in a
// superclass.
Key propertyMeantBy(const Class& c, Key name) {
  for (auto declaring = &c; declaring; declaring = declaring->superclass())
    for (auto property : declaring->ownProperties())
      if (areNear(name, property->name)) return property->name;
  return nullptr;
}
Class* classOfName(Key name) {
  auto found = Class::named(name);
  if (!found) reportName(name, "names no class", classMeantBy(name));
  return found;
}
