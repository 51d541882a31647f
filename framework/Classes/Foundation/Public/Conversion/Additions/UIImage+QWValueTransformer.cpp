#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWCGTypes.h"
#include "platform/Foundation/NSURL.h"
#include "platform/Graphics/UIImage.h"

static Ref<UIImage> imageFromText(Class&, const String& name) { return UIImage::imageNamed(name); }
static Ref<UIImage> imageFromURL(Class&, const Ref<NSURL>& url) {
  if (url->isFileURL()) return UIImage::imageWithContentsOfFile(url->path());
  assertionFailure("Styles only supports file url yet");
  return {};
}
// The name and the size of the caps that don't stretch.
static Ref<UIImage> imageFromParts(Class& receiver, const Array& parts) {
  if (parts->count() != 2) assertionFailure("invalid format for image");
  auto name = parts->count() >= 2 ? as<NSString>(parts[0]) : String();
  auto image = name ? imageFromText(receiver, name) : Ref<UIImage>();
  if (!image) return {};
  auto caps = convertCGSizeFromObject(parts[1]);
  return image->stretchableImageWithLeftCapWidthTopCapHeight(int64_t(caps.width), int64_t(caps.height));
}
static String textFromImage(Class&, const Ref<UIImage>& image) { return image->description(); }

[[maybe_unused]] static const bool extended = UIImage::theClass().extend({
    operation<imageFromText>("convertFromNSString:"),
    operation<imageFromURL>("convertFromNSURL:"),
    operation<imageFromParts>("convertFromNSArray:"),
    operation<textFromImage>("convertToNSString:"),
});
