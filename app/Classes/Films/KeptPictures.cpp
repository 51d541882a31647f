#include "app/Classes/Films/KeptPictures.h"

#include <algorithm>
#include <vector>

namespace {
struct Kept {
  Ref<UIImage> picture;
  Ref<NSURL> address;
  double pixels() const {
    auto size = picture->size();
    return size.width * size.height * picture->scale() * picture->scale();
  }
};
}  // namespace

static std::vector<Kept>& pictures() {  // the latest one is the last
  static auto& all = *new std::vector<Kept>;
  return all;
}

void KeptPictures::keep(const Ref<UIImage>& picture, const Ref<NSURL>& address) {
  constexpr double mostPixels = 8e6;  // 32 MB: a page of thumbnails and some large ones
  auto& all = pictures();
  std::erase_if(all, [&](auto& each) { return equal(each.address, address); });
  all.push_back({picture, address});
  double pixels = 0;
  auto tooMuch =
      std::find_if(all.rbegin(), all.rend(), [&](auto& each) { return (pixels += each.pixels()) > mostPixels; });
  all.erase(all.begin(), tooMuch.base());
}
Ref<UIImage> KeptPictures::pictureFrom(const Ref<NSURL>& address) {
  for (auto& each : pictures())
    if (equal(each.address, address)) return each.picture;
  return {};
}
