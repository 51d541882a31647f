/*
 * Looks up images by name and remembers missing names in a set that lives as long as the process.
 */
#include "framework/Classes/UI/Private/FrameworkImage.h"

#include <set>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"

Ref<UIImage> frameworkImage(const String& name) {
  auto image = UIImage::imageNamed(name);
  static auto& missing = *new std::set<std::string>;
  if (!image && missing.insert(name->utf8()).second)
    NSLog("The application's bundle doesn't contain the image '%@'", name);
  return image;
}
