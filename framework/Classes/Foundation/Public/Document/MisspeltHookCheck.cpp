#include "framework/Classes/Foundation/Public/Document/MisspeltHookCheck.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"

// Returns the hook that was probably meant: one for a property with a similar name that doesn't have this hook yet.
// Returns "" if there is none, or if `name` is correct.
static std::string similarHook(const Class& c, std::string_view name) {
  for (auto hook : {PropertyHook::Changed, PropertyHook::ExtendedAttributes, PropertyHook::ObjectsAdded,
                    PropertyHook::ObjectsRemoved, PropertyHook::ObjectsReplaced}) {
    auto ending = operationFor("", hook);
    if (!name.ends_with(ending)) continue;
    auto property = name.substr(0, name.size() - ending.size());
    if (c.property(property)) return "";
    for (auto declaring = &c; declaring; declaring = declaring->superclass())
      for (auto p : declaring->ownProperties())
        if (auto right = operationFor(p->name, hook);
            isLikelyMisspelling(property, p->name) && !c.instanceOperation(right))
          return right;
  }
  return "";
}

MisspeltHookCheck::MisspeltHookCheck(const Class& c) {
  if (c.superclass()) c.superclass()->cached<MisspeltHookCheck>(*c.superclass());
  for (auto& method : c.ownMethods())
    if (auto meant = similarHook(c, method.name); !meant.empty())
      logLine(c.name() + " implements " + std::string(method.name) + ", which isn't called for any property; is " +
              meant + " meant?");
}
