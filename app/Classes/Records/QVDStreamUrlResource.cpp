#include "app/Classes/Records/QVDStreamUrlResource.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QVDStreamUrlResource)

Ref<NSNumber> QVDStreamUrlResource::qualityNamed(const String& resolution) {
  // The numbers are shared, because there may be thousands of films.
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

// ---- changes of the settings and the network

namespace {

// Updates all streams when the settings or the network change. There is a single observer for all of them, because
// thousands of observers would be slow.
class StreamUpdater : public NSObject {
  OBJECT(StreamUpdater, NSObject)
  void init() override {
    for (auto notice : {kNetworkReachabilityChangedNotification, QVDMoviesQualityDidChangeNotification})
      NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(this, "update:", notice, nullptr);
  }
  void update(const Object&) {
    std::vector<Ref<QVDStreamUrlResource>> alive;
    {
      std::lock_guard guard(lock_);
      for (auto& [address, stream] : streams_)
        if (auto one = stream.get()) alive.push_back(one);
    }
    for (auto& stream : alive) stream->updateRemoteUrl();
  }
  OPERATION("update:", update)

  void add(QVDStreamUrlResource& stream) {
    std::lock_guard guard(lock_);
    streams_.emplace(&stream, &stream);
  }
  void remove(QVDStreamUrlResource& stream) {  // may be called on any thread
    std::lock_guard guard(lock_);
    streams_.erase(&stream);
  }

 private:
  std::mutex lock_;
  std::unordered_map<QVDStreamUrlResource*, Weak<QVDStreamUrlResource>> streams_;
};
IMPLEMENT(StreamUpdater)

}  // namespace

// Called on any thread. The stream is registered for updates last, because these happen on the main thread.
void QVDStreamUrlResource::resolutionsUrlsChanged() {
  updateRemoteUrl();
  setupBindings();
}
void QVDStreamUrlResource::setupBindings() { sharedInstance<StreamUpdater>()->add(*this); }
void QVDStreamUrlResource::dealloc() {
  sharedInstance<StreamUpdater>()->remove(*this);
  super::dealloc();
}
bool QVDStreamUrlResource::initWithCoder(NSCoder& coder) {
  if (!super::initWithCoder(coder)) return false;
  updateRemoteUrl();  // the settings may have changed since
  return true;
}

// ---- selecting the URL

// Returns the best resolution that the settings allow on this network, or the best of all if none is allowed.
Ref<NSURL> QVDStreamUrlResource::urlOfBestAllowedQuality() const {
  auto bestUpTo = [&](int quality) {
    for (; quality >= 0; --quality)
      if (auto url = as<NSURL>(resolutionsUrls()[box(quality)])) return url;
    return Ref<NSURL>();
  };
  auto settings = sharedInstance<QVDUserDefaults>();
  auto status = ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability()->currentReachabilityStatus();
  int allowed = status == ReachableViaWiFi   ? settings->moviesWifiQuality()
                : status == ReachableViaWWAN ? settings->movies3GQuality()
                                             : -1;
  auto url = bestUpTo(std::min<int>(allowed, QVDMovieQuality1080p));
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
  if (std::exchange(isRemoteURLSelected_, canChoose) || canChoose) setRemoteURL(urlOfBestAllowedQuality());
}
