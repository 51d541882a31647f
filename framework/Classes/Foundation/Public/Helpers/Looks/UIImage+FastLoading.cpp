#include <fstream>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+FastLoading.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Text/NSStringEncoding.h"
#include "platform/Graphics/CGBitmapContext.h"

namespace {
// The start of the file, in little-endian order. The pixels follow it.
struct Header {
  int32_t width, height, scale, reserved1;
  uint64_t bitsPerComponent, bitsPerPixel, bytesPerRow;
  uint32_t bitmapInfo, reserved2;
};
static_assert(sizeof(Header) == 48);
}  // namespace

void writeFastLoadingContentsToFile(const Ref<UIImage>& image, const String& path) {
  if (!image || !image->CGImage()) return;
  auto& bitmap = image->CGImage();
  Header header{int32_t(CGImageGetWidth(bitmap)),
                int32_t(CGImageGetHeight(bitmap)),
                int32_t(image->scale()),
                0,
                CGImageGetBitsPerComponent(bitmap),
                CGImageGetBitsPerPixel(bitmap),
                CGImageGetBytesPerRow(bitmap),
                CGImageGetBitmapInfo(bitmap),
                0};
  auto pixels = CGImageGetData(bitmap);
  std::string all(reinterpret_cast<const char*>(&header), sizeof header);
  all.append(reinterpret_cast<const char*>(pixels.data()), pixels.size());
  make<NSData>(std::move(all))->writeToFileAtomically(path);
}

// Creates a bitmap context for the pixels. Returns null if the file is shorter than the header says.
static CGContextRef createPixelContext(const Header& h, uint64_t length) {
  if (h.width <= 0 || h.height <= 0 || !h.bytesPerRow || h.bytesPerRow > length / uint64_t(h.height)) return {};
  return CGBitmapContextCreate(size_t(h.width), size_t(h.height), h.bitsPerComponent, h.bytesPerRow,
                               CGBitmapInfo(h.bitmapInfo));
}
Ref<UIImage> fastLoadingImageWithContentsOfFile(const String& path) {
  if (!path || !dataUsingEncodingAllowLossyConversion(path, NSASCIIStringEncoding, false)) return {};
  std::ifstream file(path->utf8(), std::ios::binary | std::ios::ate);
  if (!file) return {};
  auto length = uint64_t(file.tellg());
  Header header{};
  file.seekg(0);
  file.read(reinterpret_cast<char*>(&header), sizeof header);
  auto context = file ? createPixelContext(header, length - sizeof header) : nullptr;
  if (context)
    file.read(reinterpret_cast<char*>(CGBitmapContextGetData(context)),
              std::streamsize(header.bytesPerRow * uint64_t(header.height)));
  if (!context || !file) {
    NSLog("Not an image file: %@", path);
    return {};
  }
  return make<UIImage>(CGBitmapContextCreateImage(context), CGFloat(header.scale));
}
