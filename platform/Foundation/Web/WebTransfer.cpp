#include "platform/Foundation/Web/WebTransfer.h"

#include <openssl/ssl.h>

#include <charconv>

#include "platform/Foundation/Time/Clock.h"
#include "platform/Foundation/Web/Network.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/Foundation/Web/WebAddress.h"

// ---- setting up libcurl

static std::mutex settingsLock;
static std::string& additionalAuthorities() {
  static auto& certificates = *new std::string;
  return certificates;
}
static WebTransfer::HostOverrides& currentOverrides() {
  static auto& overrides = *new WebTransfer::HostOverrides;
  return overrides;
}
WebTransfer::Cookies WebTransfer::currentCookies() { return Network::shared().cookies(); }
void WebTransfer::deleteCookies() { Network::shared().deleteCookies(); }
void WebTransfer::trustAuthorities(const std::string& certificates) {
  std::lock_guard guard(settingsLock);
  additionalAuthorities() = certificates;
}
std::string WebTransfer::trustedAuthorities() {
  std::lock_guard guard(settingsLock);
  return additionalAuthorities();
}
void WebTransfer::setHostOverrides(const HostOverrides& overrides) {
  std::lock_guard guard(settingsLock);
  currentOverrides() = overrides;
}
WebTransfer::HostOverrides WebTransfer::hostOverrides() {
  std::lock_guard guard(settingsLock);
  return currentOverrides();
}

// Checks a server's certificates as usual, and writes the name and issuer of a refused one to `refused`. libcurl's
// message lacks them, but without the issuer, a missing intermediate certificate looks like an unknown authority.
static int checkCertificates(X509_STORE_CTX* chain, void* refused) {
  if (X509_verify_cert(chain) == 1) return 1;
  auto certificate = X509_STORE_CTX_get_current_cert(chain);
  if (!certificate) return 0;
  char subject[256], issuer[256];
  X509_NAME_oneline(X509_get_subject_name(certificate), subject, sizeof subject);
  X509_NAME_oneline(X509_get_issuer_name(certificate), issuer, sizeof issuer);
  *static_cast<std::string*>(refused) = std::string(" (") + subject + ", issued by " + issuer + ")";
  return 0;
}

class WebTransfer::Handle {
 public:
  Handle(std::shared_ptr<WebTransfer> transfer, Ref<NSURLRequest> request, const Ref<NSURLCredential>& credential,
         Cookies cookies)
      : transfer_(std::move(transfer)), request_(std::move(request)), cookies_(std::move(cookies)) {
    set(CURLOPT_URL, request_->URL()->absoluteString()->utf8().c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https,file");
    set(CURLOPT_PRIVATE, transfer_.get());
    setTransport();
    setFields();
    setBody();
    setCallbacks();
    if (credential) {
      set(CURLOPT_HTTPAUTH, CURLAUTH_BASIC);
      set(CURLOPT_USERNAME, credential->user()->utf8().c_str());
      set(CURLOPT_PASSWORD, credential->password()->utf8().c_str());
    }
  }
  ~Handle() {
    curl_multi_remove_handle(Network::shared().transfers(), easy_);
    curl_easy_cleanup(easy_);
    curl_slist_free_all(fields_);
    curl_slist_free_all(overrides_);
  }
  // Returns false if libcurl doesn't accept the transfer.
  bool start() { return curl_multi_add_handle(Network::shared().transfers(), easy_) == CURLM_OK; }
  // Returns whether this response may really be the rest of the previous one on the same connection, and the request
  // can be repeated. Such a rest remains if a server sends more bytes than it has announced.
  bool mayHaveReadPreviousResponse() const {
    long connections = 0;
    curl_easy_getinfo(easy_, CURLINFO_NUM_CONNECTS, &connections);
    return connections == 0 && equal(request_->HTTPMethod(), "GET");
  }
  void restartOnNewConnection() {
    curl_multi_remove_handle(Network::shared().transfers(), easy_);
    set(CURLOPT_FRESH_CONNECT, 1L);
    start();
  }
  void resume() { curl_easy_pause(easy_, CURLPAUSE_CONT); }
  const NSURLRequest& request() const { return *request_; }
  void logUntrustedCertificate() const {
    auto address = WebAddress::of(request_->URL());
    logLine("The certificate of " + address->host + ":" + std::to_string(address->port) + " can't be trusted. " +
            errorMessage_ + refusedCertificate_);
  }
  // Logs the reason if the proxy's name is unknown or the proxy refused the connection. The error that the caller gets
  // doesn't mention a proxy.
  void logProxyFailure(int result) const {
    long status = 0;
    curl_easy_getinfo(easy_, CURLINFO_HTTP_CONNECTCODE, &status);
    if (result == CURLE_COULDNT_RESOLVE_PROXY || status >= 400)
      logLine("The proxy for " + WebAddress::of(request_->URL())->host + " can't be used. " + errorMessage_);
  }
  std::string length() const {
    curl_off_t length = -1;
    curl_easy_getinfo(easy_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    return std::to_string(length);
  }

 private:
  void set(CURLoption option, auto value) { curl_easy_setopt(easy_, option, value); }

  void setTransport() {
    constexpr long bufferSize = 128 * 1024, day = 24 * 3600;
    set(CURLOPT_BUFFERSIZE, bufferSize);
    set(CURLOPT_CONNECTTIMEOUT, day);  // the caller has its own timeout
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // cancelling a transfer doesn't wait for its DNS lookup
    set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
    set(CURLOPT_SHARE, cookies_.get());
    set(CURLOPT_COOKIEFILE, "");
    set(CURLOPT_ERRORBUFFER, errorMessage_);
    if (auto address = WebAddress::of(request_->URL()); address && address->isOnThisMachine()) set(CURLOPT_PROXY, "");
    // The connection may be reused after this handle has been destroyed, and `refusedCertificate_` with it. Forbidding
    // renegotiation makes sure that the certificates aren't checked again then.
    curl_ssl_ctx_callback prepare = [](CURL*, void* context, void* refused) {
      SSL_CTX_set_options(static_cast<SSL_CTX*>(context), SSL_OP_NO_RENEGOTIATION);
      SSL_CTX_set_cert_verify_callback(static_cast<SSL_CTX*>(context), checkCertificates, refused);
      return CURLE_OK;
    };
    set(CURLOPT_SSL_CTX_FUNCTION, prepare);
    set(CURLOPT_SSL_CTX_DATA, &refusedCertificate_);
    if (auto pem = trustedAuthorities(); !pem.empty()) {
      curl_blob certificates{pem.data(), pem.size(), CURL_BLOB_COPY};
      set(CURLOPT_CAINFO_BLOB, &certificates);  // the system's authorities remain trusted
    }
    for (auto& [host, target] : hostOverrides())
      overrides_ = curl_slist_append(overrides_, (host + "::" + target).c_str());
    set(CURLOPT_CONNECT_TO, overrides_);
  }
  void setFields() {
    auto& fields = request_->headerFields();
    for (auto& [name, value] : fields)
      if (!equalIgnoringCase(name, "Content-Length") && !equalIgnoringCase(name, "Accept-Encoding"))
        addField(name + (value.empty() ? ";" : ": " + value));
    addField("Expect:");  // makes libcurl send the body at once, without asking the server first
    // A part of a compressed response can't be decompressed, so a request for a range asks for uncompressed data.
    auto acceptEncoding = fields.find("Accept-Encoding");
    addField("Accept-Encoding: " + (fields.find("Range") ? "identity"
                                    : acceptEncoding     ? *acceptEncoding
                                                         : "gzip, deflate"));
    set(CURLOPT_HTTPHEADER, fields_);
  }
  void addField(const std::string& line) { fields_ = curl_slist_append(fields_, line.c_str()); }

  void setBody() {
    auto& method = request_->HTTPMethod()->utf8();
    auto& body = request_->HTTPBody();
    if (method == "HEAD") return set(CURLOPT_NOBODY, 1L);
    if (body || method == "POST" || method == "PUT") {
      set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body ? body->length() : 0));
      set(CURLOPT_POSTFIELDS, body ? body->string().c_str() : "");
    }
    set(CURLOPT_CUSTOMREQUEST, method.c_str());
  }

  void setCallbacks() {
    curl_write_callback head = [](char* bytes, size_t, size_t count, void* transfer) {
      return static_cast<WebTransfer*>(transfer)->receiveHeadLine({bytes, count});
    };
    curl_write_callback data = [](char* bytes, size_t, size_t count, void* transfer) {
      return static_cast<WebTransfer*>(transfer)->receiveData({bytes, count});
    };
    set(CURLOPT_HEADERFUNCTION, head);
    set(CURLOPT_HEADERDATA, transfer_.get());
    set(CURLOPT_WRITEFUNCTION, data);
    set(CURLOPT_WRITEDATA, transfer_.get());
    if (!request_->HTTPBody()) return;
    curl_xferinfo_callback sent = [](void* handle, curl_off_t, curl_off_t, curl_off_t, curl_off_t count) {
      auto& self = *static_cast<Handle*>(handle);
      if (std::exchange(self.sent_, count) != count) self.transfer_->recordActivity();
      return 0;
    };
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, sent);
    set(CURLOPT_XFERINFODATA, this);
  }

  CURL* easy_ = curl_easy_init();
  std::shared_ptr<WebTransfer> transfer_;
  Ref<NSURLRequest> request_;  // owns the body while it is sent
  Cookies cookies_;
  curl_slist *fields_ = nullptr, *overrides_ = nullptr;
  curl_off_t sent_ = 0;
  char errorMessage_[CURL_ERROR_SIZE] = "";
  std::string refusedCertificate_;
};

// ---- for the caller

std::shared_ptr<WebTransfer> WebTransfer::start(const Ref<NSURLRequest>& request,
                                                const Ref<NSURLCredential>& credential, ArrivalCallback onArrival,
                                                const Cookies& cookies) {
  auto transfer = std::make_shared<WebTransfer>();
  transfer->onArrival_ = std::move(onArrival);
  transfer->recordActivity();
  Network::shared().runOnNetworkThread([=] {
    auto address = WebAddress::of(request->URL());
    if (!address) return transfer->finish(urlError(NSURLErrorBadURL));
    if (address->scheme != "http" && address->scheme != "https" && address->scheme != "file")
      return transfer->finish(urlError(NSURLErrorUnsupportedURL));
    transfer->handle_ = std::make_unique<Handle>(transfer, request, credential, cookies);
    if (!transfer->handle_->start()) transfer->finish(CURLE_COULDNT_CONNECT);
  });
  return transfer;
}
std::shared_ptr<WebTransfer> WebTransfer::startFromCache(const HeaderFields& fields, const Data& data,
                                                         const ArrivalCallback& onArrival) {
  auto transfer = std::make_shared<WebTransfer>();
  transfer->head_ = {200, fields};
  transfer->body_ = {{data}, true, nullptr};
  transfer->hasEnded_ = true;
  transfer->recordActivity();
  onArrival(transfer);
  return transfer;
}
void WebTransfer::cancel() {
  ArrivalCallback callback;
  {
    std::lock_guard guard(lock_);
    callback.swap(onArrival_);
    if (hasEnded_) return;
  }
  Network::shared().runOnNetworkThread([self = shared_from_this()] { self->handle_ = nullptr; });
}

std::optional<WebTransfer::Head> WebTransfer::takeHead() {
  std::lock_guard guard(lock_);
  return std::exchange(head_, {});
}
WebTransfer::Body WebTransfer::takeBody() {
  std::lock_guard guard(lock_);
  hasNotified_ = false;
  unreadBytes_ = 0;
  if (!lastPart_.empty()) body_.data.push_back(make<NSData>(std::exchange(lastPart_, {})));
  if (std::exchange(paused_, false)) {
    recordActivity();  // the server was silent only because the transfer was paused
    Network::shared().runOnNetworkThread([self = shared_from_this()] {
      if (self->handle_) self->handle_->resume();
    });
  }
  return std::exchange(body_, {});
}
bool WebTransfer::isWaitingForReader() const {
  std::lock_guard guard(lock_);
  return hasNotified_;
}

// ---- on the network thread

void WebTransfer::recordActivity() { lastActivity_ = Clock::current().uptime(); }

void WebTransfer::notifyReader() {
  ArrivalCallback callback;
  {
    std::lock_guard guard(lock_);
    bool isEverythingRead = !head_ && !unreadBytes_ && !body_.ended;
    if (isEverythingRead || std::exchange(hasNotified_, true)) return;
    callback = onArrival_;
  }
  if (callback) callback(shared_from_this());
}

// Returns whether another response follows this one. After status 101, the connection uses another protocol.
static bool isInterimStatus(int status) { return status < 200 && status != 101; }

size_t WebTransfer::receiveHeadLine(std::string_view line) {
  auto count = line.size();
  recordActivity();
  if (headIsComplete_) return count;        // ignores fields that follow the body
  if (!line.ends_with('\n')) return count;  // ignores a line that was cut off when the connection was lost
  if (line.starts_with("HTTP/")) {
    incomingHead_ = {};
    auto status = line.substr(std::min(line.find(' ') + 1, count));
    std::from_chars(status.data(), status.data() + status.size(), incomingHead_.status);
  } else if (auto colon = line.find(':'); colon != line.npos) {
    incomingHead_.fields.add(trimmed(line.substr(0, colon)), trimmed(line.substr(colon + 1)));
  } else if (trimmed(line).empty() && !isInterimStatus(incomingHead_.status)) {
    headIsComplete_ = true;
    prepareDecompression();
    std::lock_guard guard(lock_);
    head_ = std::move(incomingHead_);
    Network::shared().notifyReaderLater(shared_from_this());
  }
  return count;
}

// Prepares to decompress the body. libcurl could do that, too, but it treats a truncated response as complete.
void WebTransfer::prepareDecompression() {
  auto& fields = incomingHead_.fields;
  auto& request = handle_->request();
  auto contentEncoding = fields.find("Content-Encoding");
  if (!contentEncoding || equalIgnoringCase(*contentEncoding, "identity") || request.headerFields().find("Range"))
    return;
  decompressor_ = std::make_unique<Decompressor>(equalIgnoringCase(*contentEncoding, "deflate"));
  bool hasContent = incomingHead_.status == 200 && equal(request.HTTPMethod(), "GET");
  mayBodyBeEmpty_ = !hasContent || fields.find("Content-Length") || fields.find("Transfer-Encoding");
}
bool WebTransfer::isTruncated() const {
  if (!headIsComplete_) return !handle_->request().URL()->isFileURL();
  return decompressor_ && !decompressor_->hasEnded() && !(mayBodyBeEmpty_ && decompressor_->isEmpty());
}

// Creates the header fields for a file, as if a server had sent it successfully.
void WebTransfer::createResponseHeadForFile() {
  headIsComplete_ = true;
  head_ = {200, {}};
  head_->fields.set("Content-Length", handle_->length());
}

size_t WebTransfer::receiveData(std::string_view bytes) {
  constexpr size_t maxUnread = 2 << 20;
  recordActivity();
  std::lock_guard guard(lock_);
  if (unreadBytes_ >= maxUnread) {
    paused_ = true;
    return CURL_WRITEFUNC_PAUSE;
  }
  if (!headIsComplete_) createResponseHeadForFile();
  // Collects small pieces into larger ones, because each one costs a system call when a film is written to a file.
  auto store = [this](std::string_view part) {
    constexpr size_t partSize = 256 << 10;
    if (!lastPart_.empty()) lastPart_.reserve(partSize);
    lastPart_ += part;
    unreadBytes_ += part.size();
    if (lastPart_.size() >= partSize) body_.data.push_back(make<NSData>(std::exchange(lastPart_, {})));
  };
  Network::shared().notifyReaderLater(shared_from_this());
  if (decompressor_) return decompressor_->decompress(bytes, store) ? bytes.size() : 0;
  store(bytes);
  return bytes.size();
}

static NSURLErrorCode errorCode(int result) {
  bool isOffline = make<NetworkReachability>()->currentReachabilityStatus() == NotReachable;
  switch (result) {
    case CURLE_URL_MALFORMAT: return NSURLErrorBadURL;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY: return isOffline ? NSURLErrorNotConnectedToInternet : NSURLErrorCannotFindHost;
    case CURLE_COULDNT_CONNECT: return isOffline ? NSURLErrorNotConnectedToInternet : NSURLErrorCannotConnectToHost;
    case CURLE_OPERATION_TIMEDOUT: return NSURLErrorTimedOut;
    case CURLE_PARTIAL_FILE:
    case CURLE_GOT_NOTHING:
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR:
    case CURLE_HTTP2:
    case CURLE_HTTP2_STREAM: return NSURLErrorNetworkConnectionLost;
    case CURLE_OUT_OF_MEMORY:         // a header field is too long
    case 100:                         // CURLE_TOO_LARGE, which replaces CURLE_OUT_OF_MEMORY since libcurl 8.6
    case CURLE_UNSUPPORTED_PROTOCOL:  // the response uses another protocol; URLs with one have been refused before
    case CURLE_WEIRD_SERVER_REPLY: return NSURLErrorBadServerResponse;
    case CURLE_WRITE_ERROR: return NSURLErrorCannotDecodeContentData;
    case CURLE_FILE_COULDNT_READ_FILE: return NSURLErrorFileDoesNotExist;
    case CURLE_SSL_CONNECT_ERROR: return NSURLErrorSecureConnectionFailed;
    case CURLE_SSL_CACERT_BADFILE:  // the certificates given to `trustAuthorities` can't be read
    case CURLE_PEER_FAILED_VERIFICATION: return NSURLErrorServerCertificateUntrusted;
    default: return NSURLErrorUnknown;
  }
}

void WebTransfer::finish(int result) {
  auto code = result ? errorCode(result) : NSURLErrorCode();
  if (code == NSURLErrorBadServerResponse && !headIsComplete_ && handle_->mayHaveReadPreviousResponse())
    return handle_->restartOnNewConnection();
  if (code == NSURLErrorServerCertificateUntrusted) handle_->logUntrustedCertificate();
  if (result) {
    handle_->logProxyFailure(result);
    return finish(urlError(code));
  }
  if (isTruncated()) return finish(urlError(NSURLErrorNetworkConnectionLost));
  if (!headIsComplete_) {  // an empty file calls no other callback
    std::lock_guard guard(lock_);
    createResponseHeadForFile();
  }
  finish(nullptr);
}
void WebTransfer::finish(const Ref<NSError>& error) {
  Network::shared().notifyReaderLater(shared_from_this());
  handle_ = nullptr;
  std::lock_guard guard(lock_);
  body_.ended = hasEnded_ = true;
  body_.error = error;
}
