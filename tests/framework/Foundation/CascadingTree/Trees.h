// Creates trees from files that a test writes, and returns their content as JSON without the internal entries.
#pragma once
#include <algorithm>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "tests/Folder.h"

inline std::string json(const Object& value) {
  auto text = NSJSONSerialization::dataWithJSONObject(copyWithoutInternalEntries(value))->string();
  std::replace(text.begin(), text.end(), '\'', '`');
  std::replace(text.begin(), text.end(), '"', '\'');
  return text;
}

// A folder that is the main bundle while the object exists. In the files' content, ' stands for ".
class TreeFolder : public Folder {
 public:
  TreeFolder() { becomeMainBundle(); }
  ~TreeFolder() { NSBundle::setMainBundle(previousBundle_); }
  void becomeMainBundle() {
    NSBundle::setMainBundle(NSBundle::bundleWithPath(path));
  }  // reads the bundle's Info list again
  String write(const String& name, std::string text) const {
    std::replace(text.begin(), text.end(), '\'', '"');
    std::replace(text.begin(), text.end(), '`', '\'');
    return Folder::write(name, text);
  }

 private:
  Ref<NSBundle> previousBundle_ = NSBundle::mainBundle();
};
