#include "framework/Classes/Foundation/Public/Localization/QWLocalizedImage.h"

#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "platform/UIKit/Device/UIScreen.h"

Ref<UIImage> QWLocalizedImageNamed(const String& name) {
  if (!name) return {};
  String file = name->stringByDeletingPathExtension(), extension = name->pathExtension();
  if (UIScreen::mainScreen()->scale() == 2) file = file->stringByAppendingString("@2x");
  for (auto& bundle : {QWLocalizationManager::sharedManager()->localizedBundle(), NSBundle::mainBundle()})
    for (auto& type : {extension, String("png"), String()})
      if (auto path = bundle ? bundle->pathForResourceOfType(file, type) : nullptr)
        return UIImage::imageWithContentsOfFile(path);
  return {};
}
