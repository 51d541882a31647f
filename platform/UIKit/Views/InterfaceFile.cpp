#include "platform/UIKit/Views/InterfaceFile.h"

#include <map>
#include <string>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/NSString.h"

static std::map<std::string, InterfaceFile>& files() {
  static auto& files = *new std::map<std::string, InterfaceFile>;
  return files;
}
bool registerInterfaceFile(const char* name, const InterfaceFile& make) { return files().emplace(name, make).second; }
bool hasInterfaceFile(const String& name) { return name && files().count(name->utf8()); }
Array loadInterfaceFile(const String& name, const Object& owner) {
  if (hasInterfaceFile(name)) return files().at(name->utf8())(owner);
  assertionFailure("there is no interface file " + (name ? name->utf8() : "without a name"));
  return make<NSArray>();
}
