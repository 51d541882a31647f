// The parts of a URL, as libcurl parses them. Include this only in source files, because it includes libcurl.
#pragma once
#include <curl/curl.h>

#include <string>

class URLParts {
 public:
  explicit URLParts(const std::string& text, unsigned flags = 0) { valid_ = set(text, flags); }
  URLParts(const URLParts&) = delete;
  ~URLParts() { curl_url_cleanup(parts_); }

  // Replaces the URL. A relative one is resolved against the previous URL.
  bool set(const std::string& text, unsigned flags = 0) {
    return !curl_url_set(parts_, CURLUPART_URL, text.c_str(), CURLU_NON_SUPPORT_SCHEME | flags);
  }
  std::string part(CURLUPart which, unsigned flags = 0) const {  // empty if the URL has no such part
    char* text = nullptr;
    if (!valid_ || curl_url_get(parts_, which, &text, flags)) return "";
    std::string result = text;
    curl_free(text);
    return result;
  }
  bool valid() const { return valid_; }

 private:
  CURLU* parts_ = curl_url();
  bool valid_;
};
