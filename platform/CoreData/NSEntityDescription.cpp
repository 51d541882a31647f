#include "platform/CoreData/NSEntityDescription.h"

#include <algorithm>

size_t NSEntityDescription::indexOf(std::string_view property) const {
  return size_t(std::find_if(properties.begin(), properties.end(), [&](auto& p) { return p.name == property; }) -
                properties.begin());
}
const NSPropertyDescription* NSEntityDescription::property(std::string_view name) const {
  auto i = indexOf(name);
  return i < properties.size() ? &properties[i] : nullptr;
}
