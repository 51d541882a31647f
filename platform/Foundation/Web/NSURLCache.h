// Keeps recent responses in memory. Only stores what servers allow to be cached, and never the response to a request
// whose header contains a key, a token or a login.
#pragma once
#include <list>
#include <mutex>

#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/Foundation/Web/NSURLResponse.h"

class NSCachedURLResponse : public NSObject {
  OBJECT(NSCachedURLResponse, NSObject)
  void init(const Ref<NSHTTPURLResponse>& response, const Data& data) {
    response_ = response;
    data_ = data;
  }
  const Ref<NSHTTPURLResponse>& response() const { return response_; }
  const Data& data() const { return data_; }
  // Returns a copy of the request that asks the server to send a response only if it differs from this one.
  Ref<NSURLRequest> revalidationRequest(const Ref<NSURLRequest>& request) const;

 private:
  Ref<NSHTTPURLResponse> response_;
  Data data_;
};

class NSURLCache : public NSObject {
  OBJECT(NSURLCache, NSObject)
  static Ref<NSURLCache> sharedURLCache();

  Ref<NSCachedURLResponse> cachedResponseForRequest(const Ref<NSURLRequest>& request) const;
  void storeCachedResponseForRequest(const Ref<NSCachedURLResponse>& cached, const Ref<NSURLRequest>& request);
  void removeAllCachedResponses();

  // Returns whether the cached response can be used without a request to the server.
  bool isFresh(const Ref<NSURLRequest>& request) const;

 private:
  struct Entry {
    std::string address;
    Ref<NSCachedURLResponse> cached;
    double expiry;  // seconds since the device was started
  };
  const Entry* findEntry(const Ref<NSURLRequest>& request) const;

  mutable std::mutex lock_;
  std::list<Entry> entries_;  // the newest first
  size_t size_ = 0;
};

// Collects a response while it arrives. Stores it in the cache at the end, if the server allows that.
class CacheRecording {
 public:
  void startRecording(const Ref<NSURLRequest>& request, const Ref<NSHTTPURLResponse>& response);
  void addData(const Data& data);
  void storeInCache();

 private:
  Ref<NSURLRequest> request_;
  Ref<NSHTTPURLResponse> response_;
  Ref<NSMutableData> data_;  // null if the response won't be stored
};
