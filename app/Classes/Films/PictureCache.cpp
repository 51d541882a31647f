#include "app/Classes/Films/PictureCache.h"

#include <algorithm>
#include <vector>

namespace {
struct Entry {
  Ref<UIImage> picture;
  Ref<NSURL> address;
  double pixels() const {
    auto size = picture->size();
    return size.width * size.height * picture->scale() * picture->scale();
  }
};
}  // namespace

static std::vector<Entry>& entries() {  // in the order in which they were stored
  static auto& all = *new std::vector<Entry>;
  return all;
}

void PictureCache::store(const Ref<UIImage>& picture, const Ref<NSURL>& address) {
  constexpr double mostPixels = 8e6;  // 32 MB, enough for a page of thumbnails and some large pictures
  auto& all = entries();
  std::erase_if(all, [&](auto& each) { return equal(each.address, address); });
  all.push_back({picture, address});
  double pixels = 0;
  auto firstTooOld =
      std::find_if(all.rbegin(), all.rend(), [&](auto& each) { return (pixels += each.pixels()) > mostPixels; });
  all.erase(all.begin(), firstTooOld.base());
}
Ref<UIImage> PictureCache::pictureFrom(const Ref<NSURL>& address) {
  for (auto& each : entries())
    if (equal(each.address, address)) return each.picture;
  return {};
}
