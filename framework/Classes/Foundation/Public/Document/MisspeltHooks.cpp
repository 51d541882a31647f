#include "framework/Classes/Foundation/Public/Document/MisspeltHooks.h"

#include <algorithm>

#include "platform/Runtime/Log.h"

// One letter more, less or other, or two that changed places.
static bool areNear(std::string_view a, std::string_view b) {
  if (std::min(a.size(), b.size()) < 3) return false;
  while (!a.empty() && !b.empty() && a.front() == b.front()) a.remove_prefix(1), b.remove_prefix(1);
  while (!a.empty() && !b.empty() && a.back() == b.back()) a.remove_suffix(1), b.remove_suffix(1);
  return std::max(a.size(), b.size()) <= 1 || (a.size() == 2 && b.size() == 2 && a[0] == b[1] && a[1] == b[0]);
}

// The hook that a name stands for, where no property fits it and one without such a hook nearly does.
static std::string meantBy(const Class& c, std::string_view name) {
  for (auto hook : {PropertyHook::Changed, PropertyHook::ExtendedAttributes, PropertyHook::ObjectsAdded,
                    PropertyHook::ObjectsRemoved, PropertyHook::ObjectsReplaced}) {
    auto ending = operationFor("", hook);
    if (!name.ends_with(ending)) continue;
    auto property = name.substr(0, name.size() - ending.size());
    if (c.property(property)) return "";
    for (auto declaring = &c; declaring; declaring = declaring->superclass())
      for (auto p : declaring->ownProperties())
        if (auto right = operationFor(p->name, hook); areNear(property, p->name) && !c.instanceOperation(right))
          return right;
  }
  return "";
}

MisspeltHooks::MisspeltHooks(const Class& c) {
  if (c.superclass()) c.superclass()->finding<MisspeltHooks>(*c.superclass());
  for (auto& method : c.ownMethods())
    if (auto meant = meantBy(c, method.name); !meant.empty())
      logLine(c.name() + " answers " + std::string(method.name) + ", which no property calls; is " + meant + " meant?");
}
