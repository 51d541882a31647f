#include "app/Classes/Records/QVDStreamUrlResource.h"

#include <mutex>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QVDStreamUrlResource)

Ref<NSNumber> QVDStreamUrlResource::qualityNamed(const String& resolution) {
  // Thousands of films share these.
  static const auto& names = *new std::vector<std::pair<const char*, Object>>{{"360p", box(QVDMovieQuality360p)},
                                                                              {"480p", box(QVDMovieQuality480p)},
                                                                              {"480hq", box(QVDMovieQuality480pHQ)},
                                                                              {"720p", box(QVDMovieQuality720p)},
                                                                              {"1080p", box(QVDMovieQuality1080p)}};
  for (auto& [name, quality] : names)
    if (resolution->isEqualToString(name)) return as<NSNumber>(quality);
  return {};
}

void QVDStreamUrlResource::forgetDownload() {
  setLocalURL(nullptr);
  setDownloadedURL(nullptr);
  setDownloadedVersion(nullptr);
}

// ---- following the settings and the network

namespace {

// There may be thousands of them, of which each that followed by itself would make the others slower.
class Streams : public NSObject {
  OBJECT(Streams, NSObject)
  void init() override {
    for (auto notice : {kNetworkReachabilityChangedNotification, QVDMoviesQualityDidChangeNotification})
      NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(this, "update:", notice, nullptr);
  }
  void update(const Object&) {
    std::vector<Ref<QVDStreamUrlResource>> alive;
    {
      std::lock_guard guard(lock_);
      for (auto& [address, stream] : all_)
        if (auto one = stream.get()) alive.push_back(one);
    }
    for (auto& stream : alive) stream->updateRemoteUrl();
  }
  OPERATION("update:", update)

  void add(QVDStreamUrlResource& stream) {
    std::lock_guard guard(lock_);
    all_.emplace(&stream, &stream);
  }
  void remove(QVDStreamUrlResource& stream) {  // on whatever thread it ends
    std::lock_guard guard(lock_);
    all_.erase(&stream);
  }

 private:
  std::mutex lock_;
  std::unordered_map<QVDStreamUrlResource*, Weak<QVDStreamUrlResource>> all_;
};
IMPLEMENT(Streams)

}  // namespace

// On whatever thread it was filled: only then the main one may choose anew for it.
void QVDStreamUrlResource::resolutionsUrlsChanged() {
  updateRemoteUrl();
  setupBindings();
}
void QVDStreamUrlResource::setupBindings() { sharedInstance<Streams>()->add(*this); }
void QVDStreamUrlResource::dealloc() {
  sharedInstance<Streams>()->remove(*this);
  super::dealloc();
}
bool QVDStreamUrlResource::initWithCoder(NSCoder& coder) {
  if (!super::initWithCoder(coder)) return false;
  updateRemoteUrl();  // the settings may have changed since
  return true;
}

// ---- the choice

// The best one that is wanted on this network, or else the best of all.
Ref<NSURL> QVDStreamUrlResource::bestURL() const {
  auto bestUpTo = [&](int quality) {
    for (; quality >= 0; --quality)
      if (auto url = as<NSURL>(resolutionsUrls()[box(quality)])) return url;
    return Ref<NSURL>();
  };
  auto settings = sharedInstance<QVDUserDefaults>();
  auto status = ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability()->currentReachabilityStatus();
  int wanted = status == ReachableViaWiFi   ? settings->moviesWifiQuality()
               : status == ReachableViaWWAN ? settings->movies3GQuality()
                                            : -1;
  auto url = bestUpTo(std::min<int>(wanted, QVDMovieQuality1080p));
  return url ? url : bestUpTo(QVDMovieQuality1080p);
}
Ref<NSNumber> QVDStreamUrlResource::qualityOf(const Ref<NSURL>& url) const {
  Ref<NSNumber> similar;
  if (!url || !resolutionsUrls()) return similar;
  for (auto& [quality, each, hash] : resolutionsUrls()) {
    if (equal(each, url)) return as<NSNumber>(quality);
    if (equal(as<NSURL>(each)->path(), url->path())) similar = as<NSNumber>(quality);
  }
  return similar;
}
Ref<NSURL> QVDStreamUrlResource::urlInQuality(const Ref<NSNumber>& quality) const {
  auto same = quality && resolutionsUrls() ? as<NSURL>(resolutionsUrls()[quality]) : nullptr;
  return same ? same : remoteURL();
}
void QVDStreamUrlResource::updateRemoteUrl() {
  bool canChoose = resolutionsUrls() && resolutionsUrls()->count();
  if (std::exchange(isRemoteURLSelected_, canChoose) || canChoose) setRemoteURL(bestURL());
}
