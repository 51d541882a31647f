#include <cstdio>

#include "pictures/Picture.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Graphics/UIGraphics.h"

Ref<UIColor> color(unsigned rgb, CGFloat alpha) {
  auto part = [&](int shift) { return (rgb >> shift & 255) / 255.0; };
  return UIColor::colorWithRedGreenBlueAlpha(part(16), part(8), part(0), alpha);
}

static bool write(const Picture& picture, CGFloat scale, const char* resources) {
  UIGraphicsBeginImageContextWithOptions(picture.size, false, scale);
  picture.draw(UIGraphicsGetCurrentContext());
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  String file = format("%s/%s/%s%s.png", resources, picture.folder, picture.name, scale > 1 ? "@2x" : "");
  if (UIImagePNGRepresentation(image)->writeToFileAtomically(file)) return true;
  return fprintf(stderr, "%s can't be written\n", file->utf8().c_str()), false;
}

int main(int argc, char** argv) {
  if (argc != 2) return fputs("Usage: pictures RESOURCES\n", stderr), 2;
  bool isWritten = true;
  for (auto& group : {icons(), controls(), artwork()})
    for (auto& picture : group)
      for (CGFloat scale : {1, 2}) isWritten &= write(picture, scale, argv[1]);
  return isWritten ? 0 : 1;
}
