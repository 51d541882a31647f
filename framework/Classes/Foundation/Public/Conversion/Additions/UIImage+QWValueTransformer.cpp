#include <algorithm>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWCGTypes.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceDependencyContext.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/UIImage.h"

// Loads an image, and reports its file to QWResourceDependencyContext, which collects the files that a style depends
// on.
static Ref<UIImage> imageFromFile(const String& path) {
  QWResourceDependencyContext::addDependency(path);
  return UIImage::imageWithContentsOfFile(path);
}
static Ref<UIImage> imageFromText(Class&, const String& name) {
  bool hasPaths = QWResourceManager::resourceManagerClass();
  auto path = hasPaths ? QWResourceManager::pathForImageNamed(name) : String();
  return path ? imageFromFile(path) : QWResourceManager::imageNamed(name);
}
static Ref<UIImage> imageFromURL(Class&, const Ref<NSURL>& url) {
  if (url->isFileURL()) return imageFromFile(url->path());
  assertionFailure("Styles only supports file url yet");
  return {};
}
// Expects the image's name, and the size of its caps: the edges that aren't stretched.
static Ref<UIImage> imageFromParts(Class& receiver, const Array& parts) {
  if (parts->count() != 2) assertionFailure("invalid format for image");
  auto name = parts->count() >= 2 ? as<NSString>(parts[0]) : String();
  auto image = name ? imageFromText(receiver, name) : Ref<UIImage>();
  if (!image) return {};
  auto caps = convertCGSizeFromObject(parts[1]), size = image->size();
  auto cap = [](double length, double most) { return int64_t(std::min(std::max(0., length), most)); };
  return image->stretchableImageWithLeftCapWidthTopCapHeight(cap(caps.width, size.width),
                                                             cap(caps.height, size.height));
}
static String textFromImage(Class&, const Ref<UIImage>& image) { return image->description(); }

[[maybe_unused]] static const bool extended = UIImage::theClass().extend({
    operation<imageFromText>("convertFromNSString:"),
    operation<imageFromURL>("convertFromNSURL:"),
    operation<imageFromParts>("convertFromNSArray:"),
    operation<textFromImage>("convertToNSString:"),
});
