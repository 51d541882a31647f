#include "platform/Foundation/Web/NSURLCache.h"

#include <curl/curl.h>

#include <algorithm>

#include "platform/Foundation/Time/Clock.h"
#include "platform/Foundation/Web/WebAddress.h"

IMPLEMENT(NSCachedURLResponse)
IMPLEMENT(NSURLCache)

Ref<NSURLCache> NSURLCache::sharedURLCache() {
  static auto& one = *new Ref<NSURLCache>(make<NSURLCache>());
  return one;
}

// ---- what the protocol says

static bool says(const std::string* field, std::string_view word) {
  return field && make<NSString>(*field)->lowercaseString()->containsString(word);
}

static constexpr size_t longest = 1 << 20;  // an answer, in bytes

static bool mayBeAnswered(const NSURLRequest& request) {
  auto& fields = request.headerFields();
  return equal(request.HTTPMethod(), "GET") && !fields.find("Range") &&
         std::all_of(fields.begin(), fields.end(), [](auto& field) { return maySendToOtherServers(field.first); });
}
static bool mayBeKept(const NSURLRequest& request, const NSHTTPURLResponse& response) {
  auto& fields = response.headerFields();
  auto rule = fields.find("Cache-Control"), varies = fields.find("Vary");
  bool canBeUsed = rule || fields.find("Expires") || fields.find("ETag") || fields.find("Last-Modified");
  return mayBeAnswered(request) && response.statusCode() == 200 && canBeUsed && !says(rule, "no-store") &&
         (!varies || equalButForCapitals(*varies, "Accept-Encoding")) &&
         response.expectedContentLength() <= int64_t(longest);
}

// Whatever date somebody sets meanwhile.
static double now() { return Clock::current().secondsSinceBoot(); }

// Until when an answer that comes now needs no question.
static double goodUntil(const HeaderFields& fields) {
  constexpr std::string_view mark = "max-age=";
  auto rule = fields.find("Cache-Control"), expires = fields.find("Expires");
  if (says(rule, "no-cache")) return 0;
  if (says(rule, mark)) {
    auto text = make<NSString>(*rule)->lowercaseString();
    return now() + double(make<NSString>(text->utf8().substr(text->utf8().find(mark) + mark.size()))->integerValue());
  }
  return expires ? now() + double(curl_getdate(expires->c_str(), nullptr)) - Clock::current().date() : 0;
}

Ref<NSURLRequest> NSCachedURLResponse::revalidationRequest(const Ref<NSURLRequest>& request) const {
  auto question = as<NSMutableURLRequest>(request->mutableCopy());
  question->setValueForHTTPHeaderField(response_->headerFields().value("ETag"), "If-None-Match");
  question->setValueForHTTPHeaderField(response_->headerFields().value("Last-Modified"), "If-Modified-Since");
  return question;
}

// ---- the entries

const NSURLCache::Entry* NSURLCache::findEntry(const Ref<NSURLRequest>& request) const {
  auto address = request->URL() ? request->URL()->absoluteString()->utf8() : "";
  auto found = std::find_if(entries_.begin(), entries_.end(), [&](auto& each) { return each.address == address; });
  return found == entries_.end() ? nullptr : &*found;
}
Ref<NSCachedURLResponse> NSURLCache::cachedResponseForRequest(const Ref<NSURLRequest>& request) const {
  std::lock_guard guard(lock_);
  auto entry = mayBeAnswered(*request) ? findEntry(request) : nullptr;
  return entry ? entry->cached : nullptr;
}
bool NSURLCache::isFresh(const Ref<NSURLRequest>& request) const {
  std::lock_guard guard(lock_);
  auto entry = findEntry(request);
  return entry && now() < entry->freshUntil;
}
void NSURLCache::storeCachedResponseForRequest(const Ref<NSCachedURLResponse>& cached,
                                               const Ref<NSURLRequest>& request) {
  constexpr size_t room = 16 << 20;
  std::lock_guard guard(lock_);
  auto address = request->URL()->absoluteString()->utf8();
  auto drop = [&](auto entry) {
    size_ -= entry->cached->data()->length();
    entries_.erase(entry);
  };
  if (auto old = std::find_if(entries_.begin(), entries_.end(), [&](auto& e) { return e.address == address; });
      old != entries_.end())
    drop(old);
  entries_.push_front({address, cached, goodUntil(cached->response()->headerFields())});
  size_ += cached->data()->length();
  while (size_ > room) drop(std::prev(entries_.end()));
}
void NSURLCache::removeAllCachedResponses() {
  std::lock_guard guard(lock_);
  entries_.clear();
  size_ = 0;
}

// ----

void CacheRecording::startRecording(const Ref<NSURLRequest>& request, const Ref<NSHTTPURLResponse>& response) {
  request_ = request;
  response_ = response;
  data_ = mayBeKept(*request, *response) ? make<NSMutableData>() : nullptr;
}
void CacheRecording::addData(const Data& data) {
  if (data_) data_->appendData(data);
  if (data_ && data_->length() > longest) data_ = nullptr;
}
void CacheRecording::storeInCache() {
  if (!data_) return;
  auto cached = make<NSCachedURLResponse>(response_, as<NSData>(data_->copy()));
  NSURLCache::sharedURLCache()->storeCachedResponseForRequest(cached, request_);
  data_ = nullptr;
}
