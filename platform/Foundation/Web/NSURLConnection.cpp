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
                                 credential, arrivalCallback());
  scheduleTimeoutCheck(transfer_, transfer_->lastActivity());
}
void NSURLConnection::deliverCachedResponse(const Ref<NSCachedURLResponse>& answer) {
  std::lock_guard guard(lock_);
  if (cancelled_) return;
  isFromCache_ = true;
  transfer_ = WebTransfer::startFromCache(answer->response()->headerFields(), answer->data(), arrivalCallback());
}
std::function<void(const NSURLConnection::Transfer&)> NSURLConnection::arrivalCallback() {
  return [weak = Weak<NSURLConnection>(this), loop = loop_, modes = modes_](const Transfer& transfer) {
    loop->performInModesBlock(modes, [weak, transfer] {
      if (auto self = weak.get()) self->processReceivedData(transfer);
    });
  };
}

// ---- the end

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
  Transfer dropped;
  {
    std::lock_guard guard(lock_);
    dropped.swap(transfer_);
    if (timeoutCheck_) loop_->pendingCalls().cancel(*std::exchange(timeoutCheck_, {}));
  }
  if (dropped) dropped->cancel();
}
void NSURLConnection::failWithError(const Ref<NSError>& error) {
  endTransfer();
  if (auto delegate = delegate_.get()) delegate->connectionDidFailWithError(this, error);
}

// ---- what arrives

void NSURLConnection::processReceivedData(const Transfer& transfer) {
  if (!pendingChallenge_ && isCurrentTransfer(transfer) && processHead(transfer)) processBody(transfer);
}

// False where what follows is not for the delegate.
bool NSURLConnection::processHead(const Transfer& transfer) {
  auto head = transfer->takeHead();
  if (!head) return true;
  auto response = make<NSHTTPURLResponse>(request_->URL(), head->status, head->fields);
  if (response->statusCode() == 304 && cachedResponse_) {
    endTransfer();
    NSURLCache::sharedURLCache()->storeCachedResponseForRequest(cachedResponse_, request_);  // it is fresh again
    return deliverCachedResponse(cachedResponse_), false;
  }
  if (followRedirect(response) || challengeDelegate(response)) return false;
  if (!isFromCache_ && !challengeCount_) recording_.startRecording(request_, response);
  if (auto delegate = delegate_.get()) delegate->connectionDidReceiveResponse(this, response);
  return isCurrentTransfer(transfer);
}

void NSURLConnection::processBody(const Transfer& transfer) {
  auto rest = transfer->takeBody();
  auto delegate = delegate_.get();
  if (!delegate) return cancel();
  for (auto& data : rest.data) {
    if (!isCurrentTransfer(transfer)) return;
    recording_.addData(data);
    delegate->connectionDidReceiveData(this, data);
  }
  if (!rest.ended || !isCurrentTransfer(transfer)) return;
  if (rest.error) return failWithError(rest.error);
  endTransfer();
  recording_.storeInCache();
  delegate->connectionDidFinishLoading(this);
}

// ---- redirects

bool NSURLConnection::followRedirect(const Ref<NSHTTPURLResponse>& response) {
  constexpr int64_t redirecting[] = {301, 302, 303, 307, 308};
  constexpr int most = 16;
  auto location = response->headerFields().find("Location");
  if (!location || location->empty() ||
      !std::count(std::begin(redirecting), std::end(redirecting), response->statusCode()))
    return false;
  auto next = redirectedRequest(request_, response->statusCode(), *location);
  if (!next) return failWithError(urlError(NSURLErrorRedirectToNonExistentLocation)), true;
  if (++redirectCount_ > most) return failWithError(urlError(NSURLErrorHTTPTooManyRedirects)), true;
  endTransfer();
  challengeCount_ = 0;  // whoever is asked next has not heard of us yet
  request_ = next;
  sendRequest();
  return true;
}

// ---- log-ins

// The realm of a challenge that a name and a password answer.
static std::optional<std::string> basicRealm(const Ref<NSHTTPURLResponse>& response) {
  auto field = response->statusCode() == 401 ? response->headerFields().find("WWW-Authenticate") : nullptr;
  if (!field) return {};
  auto text = make<NSString>(*field)->lowercaseString();
  if (!text->containsString("basic")) return {};
  constexpr std::string_view mark = "realm=\"";
  auto from = text->utf8().find(mark);
  if (from == std::string::npos) return "";
  from += mark.size();
  return field->substr(from, field->find('"', from) - from);
}

bool NSURLConnection::challengeDelegate(const Ref<NSHTTPURLResponse>& response) {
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

// Each challenge is answered once, in the order of all else that the delegate hears.
void NSURLConnection::answerChallenge(const Ref<NSURLAuthenticationChallenge>& challenge,
                                      std::function<void(const Transfer&)> how) {
  loop_->performInModesBlock(modes_, [self = Ref<NSURLConnection>(this), challenge, how = std::move(how)] {
    if (self->pendingChallenge_ != challenge) return;
    self->pendingChallenge_ = nullptr;
    if (auto transfer = self->currentTransfer()) how(transfer);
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

// ---- silence

static int64_t nanoseconds(NSTimeInterval seconds) {
  constexpr double year = 3.2e7, usual = 60;
  return int64_t(std::min(seconds > 0 ? seconds : usual, year) * 1e9);
}

void NSURLConnection::scheduleTimeoutCheck(const Transfer& transfer, int64_t since) {
  auto check = [weak = Weak<NSURLConnection>(this), transfer] {
    if (auto self = weak.get()) self->checkTimeout(transfer);
  };
  timeoutCheck_ =
      loop_->pendingCalls().add(since + nanoseconds(request_->timeoutInterval()), {check, modes_, {}, {}, {}});
}
void NSURLConnection::checkTimeout(const Transfer& transfer) {
  if (!isCurrentTransfer(transfer)) return;
  auto now = Clock::current().uptime();
  // While something waits for us or for an answer to a challenge, it isn't the server that says nothing.
  auto last = transfer->isWaitingForReader() ? now : transfer->lastActivity();
  if (now - last >= nanoseconds(request_->timeoutInterval())) return failWithError(urlError(NSURLErrorTimedOut));
  std::lock_guard guard(lock_);
  if (transfer == transfer_) scheduleTimeoutCheck(transfer, last);  // it may have been cancelled elsewhere meanwhile
}
