#include "platform/Foundation/Web/NSURLCache.h"

#include <curl/curl.h>

#include <algorithm>

#include "platform/Foundation/Time/Clock.h"
#include "platform/Foundation/Web/WebAddress.h"

IMPLEMENT(NSCachedURLResponse)
IMPLEMENT(NSURLCache)

Ref<NSURLCache> NSURLCache::sharedURLCache() {
  static auto& cache = *new Ref<NSURLCache>(make<NSURLCache>());
  return cache;
}

// ---- caching rules of HTTP

static bool mentions(const std::string* field, std::string_view word) {
  return field && make<NSString>(*field)->lowercaseString()->containsString(word);
}

static constexpr size_t maxEntrySize = 1 << 20;  // in bytes

static bool mayUseCache(const NSURLRequest& request) {
  auto& fields = request.headerFields();
  return equal(request.HTTPMethod(), "GET") && !fields.find("Range") &&
         std::all_of(fields.begin(), fields.end(), [](auto& field) { return maySendToOtherServers(field.first); });
}
static bool mayBeStored(const NSURLRequest& request, const NSHTTPURLResponse& response) {
  auto& fields = response.headerFields();
  auto cacheControl = fields.find("Cache-Control"), vary = fields.find("Vary");
  bool canBeReused = cacheControl || fields.find("Expires") || fields.find("ETag") || fields.find("Last-Modified");
  return mayUseCache(request) && response.statusCode() == 200 && canBeReused && !mentions(cacheControl, "no-store") &&
         (!vary || equalIgnoringCase(*vary, "Accept-Encoding")) &&
         response.expectedContentLength() <= int64_t(maxEntrySize);
}

// Uses the time since the start of the device, because the user can change the date.
static double secondsSinceBoot() { return Clock::current().secondsSinceBoot(); }

// Returns when a response that arrives now expires, in seconds since the device was started. Until then, it can be used
// without a request to the server.
static double expiry(const HeaderFields& fields) {
  constexpr std::string_view maxAge = "max-age=";
  auto cacheControl = fields.find("Cache-Control"), expires = fields.find("Expires");
  if (mentions(cacheControl, "no-cache")) return 0;
  if (mentions(cacheControl, maxAge)) {
    auto text = make<NSString>(*cacheControl)->lowercaseString();
    return secondsSinceBoot() +
           double(make<NSString>(text->utf8().substr(text->utf8().find(maxAge) + maxAge.size()))->integerValue());
  }
  return expires ? secondsSinceBoot() + double(curl_getdate(expires->c_str(), nullptr)) - Clock::current().date() : 0;
}

Ref<NSURLRequest> NSCachedURLResponse::revalidationRequest(const Ref<NSURLRequest>& request) const {
  auto conditional = as<NSMutableURLRequest>(request->mutableCopy());
  conditional->setValueForHTTPHeaderField(response_->headerFields().value("ETag"), "If-None-Match");
  conditional->setValueForHTTPHeaderField(response_->headerFields().value("Last-Modified"), "If-Modified-Since");
  return conditional;
}

// ---- the entries

const NSURLCache::Entry* NSURLCache::findEntry(const Ref<NSURLRequest>& request) const {
  auto address = request->URL() ? request->URL()->absoluteString()->utf8() : "";
  auto found = std::find_if(entries_.begin(), entries_.end(), [&](auto& entry) { return entry.address == address; });
  return found == entries_.end() ? nullptr : &*found;
}
Ref<NSCachedURLResponse> NSURLCache::cachedResponseForRequest(const Ref<NSURLRequest>& request) const {
  std::lock_guard guard(lock_);
  auto entry = mayUseCache(*request) ? findEntry(request) : nullptr;
  return entry ? entry->cached : nullptr;
}
bool NSURLCache::isFresh(const Ref<NSURLRequest>& request) const {
  std::lock_guard guard(lock_);
  auto entry = findEntry(request);
  return entry && secondsSinceBoot() < entry->expiry;
}
void NSURLCache::storeCachedResponseForRequest(const Ref<NSCachedURLResponse>& cached,
                                               const Ref<NSURLRequest>& request) {
  constexpr size_t maxSize = 16 << 20;
  std::lock_guard guard(lock_);
  auto address = request->URL()->absoluteString()->utf8();
  auto removeEntry = [&](auto entry) {
    size_ -= entry->cached->data()->length();
    entries_.erase(entry);
  };
  if (auto existing =
          std::find_if(entries_.begin(), entries_.end(), [&](auto& entry) { return entry.address == address; });
      existing != entries_.end())
    removeEntry(existing);
  entries_.push_front({address, cached, expiry(cached->response()->headerFields())});
  size_ += cached->data()->length();
  while (size_ > maxSize) removeEntry(std::prev(entries_.end()));
}
void NSURLCache::removeAllCachedResponses() {
  std::lock_guard guard(lock_);
  entries_.clear();
  size_ = 0;
}

// ---- recording

void CacheRecording::startRecording(const Ref<NSURLRequest>& request, const Ref<NSHTTPURLResponse>& response) {
  request_ = request;
  response_ = response;
  data_ = mayBeStored(*request, *response) ? make<NSMutableData>() : nullptr;
}
void CacheRecording::addData(const Data& data) {
  if (data_) data_->appendData(data);
  if (data_ && data_->length() > maxEntrySize) data_ = nullptr;
}
void CacheRecording::storeInCache() {
  if (!data_) return;
  auto cached = make<NSCachedURLResponse>(response_, as<NSData>(data_->copy()));
  NSURLCache::sharedURLCache()->storeCachedResponseForRequest(cached, request_);
  data_ = nullptr;
}
