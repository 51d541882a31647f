#include "platform/Foundation/Web/NSURLConnection.h"

#include <algorithm>

#include "platform/Foundation/Time/Clock.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Foundation/Web/WebTransfer.h"

IMPLEMENT(NSURLConnection)

void NSURLConnectionDelegate::connectionDidReceiveAuthenticationChallenge(
    const Ref<NSURLConnection>&, const Ref<NSURLAuthenticationChallenge>& challenge) {
  challenge->sender()->continueWithoutCredentialForAuthenticationChallenge(challenge);
}

void NSURLConnection::init(const Ref<NSURLRequest>& request, const Ref<NSURLConnectionDelegate>& delegate) {
  request_ = as<NSURLRequest>(request->copy());
  delegate_ = delegate;
}
void NSURLConnection::scheduleInRunLoopForMode(const Ref<NSRunLoop>& loop, Key mode) {
  loop_ = loop;
  modes_ = arrayOf(std::string(mode));
}
void NSURLConnection::start() {
  if (!loop_) scheduleInRunLoopForMode(NSRunLoop::currentRunLoop(), NSDefaultRunLoopMode);
  cookies_ = WebTransfer::currentCookies();
  sendRequest();
}

void NSURLConnection::sendRequest(const Ref<NSURLCredential>& credential) {
  auto cache = NSURLCache::sharedURLCache();
  auto policy = request_->cachePolicy();
  cachedResponse_ =
      policy == NSURLRequestReloadIgnoringLocalCacheData ? nullptr : cache->cachedResponseForRequest(request_);
  if (cachedResponse_ && (policy == NSURLRequestReturnCacheDataElseLoad || cache->isFresh(request_)))
    return deliverCachedResponse(cachedResponse_);
  std::lock_guard guard(lock_);
  if (cancelled_) return;
  transfer_ = WebTransfer::start(cachedResponse_ ? cachedResponse_->revalidationRequest(request_) : request_,
                                 credential, arrivalCallback(), cookies_);
  scheduleTimeoutCheck(transfer_, transfer_->lastActivity());
}
void NSURLConnection::deliverCachedResponse(const Ref<NSCachedURLResponse>& cached) {
  std::lock_guard guard(lock_);
  if (cancelled_) return;
  isFromCache_ = true;
  transfer_ = WebTransfer::startFromCache(cached->response()->headerFields(), cached->data(), arrivalCallback());
}
std::function<void(const NSURLConnection::Transfer&)> NSURLConnection::arrivalCallback() {
  return [weakSelf = Weak<NSURLConnection>(this), loop = loop_, modes = modes_](const Transfer& transfer) {
    loop->performInModesBlock(modes, [weakSelf, transfer] {
      if (auto self = weakSelf.get()) self->processReceivedData(transfer);
    });
  };
}

// ---- ending

NSURLConnection::Transfer NSURLConnection::currentTransfer() const {
  std::lock_guard guard(lock_);
  return transfer_;
}
void NSURLConnection::cancel() {
  {
    std::lock_guard guard(lock_);
    cancelled_ = true;
  }
  endTransfer();
}
void NSURLConnection::endTransfer() {
  Transfer ended;
  {
    std::lock_guard guard(lock_);
    ended.swap(transfer_);
    if (timeoutCheck_) loop_->pendingCalls().cancel(*std::exchange(timeoutCheck_, {}));
  }
  if (ended) ended->cancel();
}
void NSURLConnection::failWithError(const Ref<NSError>& error) {
  endTransfer();
  if (auto delegate = delegate_.get()) delegate->connectionDidFailWithError(this, error);
}

// ---- receiving

void NSURLConnection::processReceivedData(const Transfer& transfer) {
  if (!pendingChallenge_ && isCurrentTransfer(transfer) && processHead(transfer)) processBody(transfer);
}

// Handles the status and the header fields. Returns false if the delegate must not receive the body that follows.
bool NSURLConnection::processHead(const Transfer& transfer) {
  auto head = transfer->takeHead();
  if (!head) return true;
  auto response = make<NSHTTPURLResponse>(request_->URL(), head->status, head->fields);
  if (response->statusCode() == 304 && cachedResponse_) {
    endTransfer();
    NSURLCache::sharedURLCache()->storeCachedResponseForRequest(cachedResponse_, request_);  // renews its lifetime
    return deliverCachedResponse(cachedResponse_), false;
  }
  if (followRedirect(response) || requestCredentialsFromDelegate(response)) return false;
  if (!isFromCache_ && !challengeCount_) recording_.startRecording(request_, response);
  if (auto delegate = delegate_.get()) delegate->connectionDidReceiveResponse(this, response);
  return isCurrentTransfer(transfer);
}

void NSURLConnection::processBody(const Transfer& transfer) {
  auto body = transfer->takeBody();
  auto delegate = delegate_.get();
  if (!delegate) return cancel();
  for (auto& data : body.data) {
    if (!isCurrentTransfer(transfer)) return;
    recording_.addData(data);
    delegate->connectionDidReceiveData(this, data);
  }
  if (!body.ended || !isCurrentTransfer(transfer)) return;
  if (body.error) return failWithError(body.error);
  endTransfer();
  recording_.storeInCache();
  delegate->connectionDidFinishLoading(this);
}

// ---- redirects

bool NSURLConnection::followRedirect(const Ref<NSHTTPURLResponse>& response) {
  constexpr int64_t redirectStatuses[] = {301, 302, 303, 307, 308};
  constexpr int maxRedirects = 16;
  auto location = response->headerFields().find("Location");
  if (!location || location->empty() ||
      !std::count(std::begin(redirectStatuses), std::end(redirectStatuses), response->statusCode()))
    return false;
  auto next = redirectedRequest(request_, response->statusCode(), *location);
  if (!next) return failWithError(urlError(NSURLErrorRedirectToNonExistentLocation)), true;
  if (++redirectCount_ > maxRedirects) return failWithError(urlError(NSURLErrorHTTPTooManyRedirects)), true;
  endTransfer();
  challengeCount_ = 0;  // no login has failed at the new address yet
  request_ = next;
  sendRequest();
  return true;
}

// ---- logins

// Returns the realm if the response asks for a login by name and password (basic authentication). The realm may be
// empty.
static std::optional<std::string> basicRealm(const Ref<NSHTTPURLResponse>& response) {
  auto field = response->statusCode() == 401 ? response->headerFields().find("WWW-Authenticate") : nullptr;
  if (!field) return {};
  auto challenge = make<NSString>(*field)->lowercaseString();
  if (!challenge->containsString("basic")) return {};
  constexpr std::string_view realmStart = "realm=\"";
  auto start = challenge->utf8().find(realmStart);
  if (start == std::string::npos) return "";
  start += realmStart.size();
  return field->substr(start, field->find('"', start) - start);
}

bool NSURLConnection::requestCredentialsFromDelegate(const Ref<NSHTTPURLResponse>& response) {
  auto realm = basicRealm(response);
  auto delegate = delegate_.get();
  if (!realm || !delegate) return false;
  auto address = WebAddress::of(request_->URL());
  auto space = make<NSURLProtectionSpace>(address->host, address->port, address->scheme, *realm);
  challengeResponse_ = response;
  pendingChallenge_ = make<NSURLAuthenticationChallenge>(space, challengeCount_++, this);
  delegate->connectionDidReceiveAuthenticationChallenge(this, pendingChallenge_);
  return true;
}

// Each challenge can be answered only once. The answer is handled on the connection's run loop, like all calls to the
// delegate.
void NSURLConnection::answerChallenge(const Ref<NSURLAuthenticationChallenge>& challenge,
                                      std::function<void(const Transfer&)> respond) {
  loop_->performInModesBlock(modes_, [self = Ref<NSURLConnection>(this), challenge, respond = std::move(respond)] {
    if (self->pendingChallenge_ != challenge) return;
    self->pendingChallenge_ = nullptr;
    if (auto transfer = self->currentTransfer()) respond(transfer);
  });
}
void NSURLConnection::useCredentialForAuthenticationChallenge(const Ref<NSURLCredential>& credential,
                                                              const Ref<NSURLAuthenticationChallenge>& challenge) {
  answerChallenge(challenge, [this, credential](auto&) {
    endTransfer();
    sendRequest(credential);
  });
}
void NSURLConnection::continueWithoutCredentialForAuthenticationChallenge(
    const Ref<NSURLAuthenticationChallenge>& challenge) {
  answerChallenge(challenge, [this](auto& transfer) {
    if (auto delegate = delegate_.get()) delegate->connectionDidReceiveResponse(this, challengeResponse_);
    if (isCurrentTransfer(transfer)) processBody(transfer);
  });
}
void NSURLConnection::cancelAuthenticationChallenge(const Ref<NSURLAuthenticationChallenge>& challenge) {
  answerChallenge(challenge, [this](auto&) { failWithError(urlError(NSURLErrorUserCancelledAuthentication)); });
}

// ---- timeouts

static int64_t nanoseconds(NSTimeInterval seconds) {
  constexpr double year = 3.2e7, defaultTimeout = 60;
  return int64_t(std::min(seconds > 0 ? seconds : defaultTimeout, year) * 1e9);
}

void NSURLConnection::scheduleTimeoutCheck(const Transfer& transfer, int64_t lastActivity) {
  auto check = [weakSelf = Weak<NSURLConnection>(this), transfer] {
    if (auto self = weakSelf.get()) self->checkTimeout(transfer);
  };
  timeoutCheck_ =
      loop_->pendingCalls().add(lastActivity + nanoseconds(request_->timeoutInterval()), {check, modes_, {}, {}, {}});
}
void NSURLConnection::checkTimeout(const Transfer& transfer) {
  if (!isCurrentTransfer(transfer)) return;
  auto now = Clock::current().uptime();
  // The timeout counts the server's silence only, not the time that our side takes to read data or to answer a
  // challenge.
  auto lastActive = transfer->isWaitingForReader() ? now : transfer->lastActivity();
  if (now - lastActive >= nanoseconds(request_->timeoutInterval())) return failWithError(urlError(NSURLErrorTimedOut));
  std::lock_guard guard(lock_);
  // Another thread may have cancelled the transfer meanwhile.
  if (transfer == transfer_) scheduleTimeoutCheck(transfer, lastActive);
}
