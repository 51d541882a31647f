// Trees of files that a test writes, and what they hold, as JSON without the internal entries.
#pragma once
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

// The files lie in a bundle that is the main one meanwhile. They are written with ' in place of ".
class TreeFolder : public Folder {
 public:
  TreeFolder() { becomeMainBundle(); }
  ~TreeFolder() { NSBundle::setMainBundle(former_); }
  void becomeMainBundle() {
    NSBundle::setMainBundle(NSBundle::bundleWithPath(path));
  }  // with its Info list as it is now
  String write(const String& name, std::string text) const {
    std::replace(text.begin(), text.end(), '\'', '"');
    std::replace(text.begin(), text.end(), '`', '\'');
    return Folder::write(name, text);
  }

 private:
  Ref<NSBundle> former_ = NSBundle::mainBundle();
};
