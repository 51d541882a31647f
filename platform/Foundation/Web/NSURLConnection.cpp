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
  ask();
}

void NSURLConnection::ask(const Ref<NSURLCredential>& credential) {
  auto cache = NSURLCache::sharedURLCache();
  auto policy = request_->cachePolicy();
  former_ = policy == NSURLRequestReloadIgnoringLocalCacheData ? nullptr : cache->cachedResponseForRequest(request_);
  if (former_ && (policy == NSURLRequestReturnCacheDataElseLoad || cache->isFresh(request_))) return repeat(former_);
  std::lock_guard guard(lock_);
  if (cancelled_) return;
  transfer_ = WebTransfer::start(former_ ? former_->questionFor(request_) : request_, credential, arrivals());
  awaitSign(transfer_, transfer_->lastSign());
}
void NSURLConnection::repeat(const Ref<NSCachedURLResponse>& answer) {
  std::lock_guard guard(lock_);
  if (cancelled_) return;
  isRepeated_ = true;
  transfer_ = WebTransfer::kept(answer->response()->headerFields(), answer->data(), arrivals());
}
std::function<void(const NSURLConnection::Transfer&)> NSURLConnection::arrivals() {
  return [weak = Weak<NSURLConnection>(this), loop = loop_, modes = modes_](const Transfer& transfer) {
    loop->performInModesBlock(modes, [weak, transfer] {
      if (auto self = weak.get()) self->take(transfer);
    });
  };
}

// ---- the end

NSURLConnection::Transfer NSURLConnection::current() const {
  std::lock_guard guard(lock_);
  return transfer_;
}
void NSURLConnection::cancel() {
  {
    std::lock_guard guard(lock_);
    cancelled_ = true;
  }
  drop();
}
void NSURLConnection::drop() {
  Transfer dropped;
  {
    std::lock_guard guard(lock_);
    dropped.swap(transfer_);
    if (silence_) loop_->calls().callOff(*std::exchange(silence_, {}));
  }
  if (dropped) dropped->cancel();
}
void NSURLConnection::fail(const Ref<NSError>& error) {
  drop();
  if (auto delegate = delegate_.get()) delegate->connectionDidFailWithError(this, error);
}

// ---- what arrives

void NSURLConnection::take(const Transfer& transfer) {
  if (!challenge_ && isCurrent(transfer) && takeHead(transfer)) takeRest(transfer);
}

// False where what follows is not for the delegate.
bool NSURLConnection::takeHead(const Transfer& transfer) {
  auto head = transfer->takeHead();
  if (!head) return true;
  auto response = make<NSHTTPURLResponse>(request_->URL(), head->status, head->fields);
  if (response->statusCode() == 304 && former_) {
    drop();
    NSURLCache::sharedURLCache()->storeCachedResponseForRequest(former_, request_);  // it is fresh again
    return repeat(former_), false;
  }
  if (followsRedirect(response) || challenges(response)) return false;
  if (!isRepeated_ && !refusals_) recording_.begin(request_, response);
  if (auto delegate = delegate_.get()) delegate->connectionDidReceiveResponse(this, response);
  return isCurrent(transfer);
}

void NSURLConnection::takeRest(const Transfer& transfer) {
  auto rest = transfer->takeRest();
  auto delegate = delegate_.get();
  if (!delegate) return cancel();
  for (auto& data : rest.data) {
    if (!isCurrent(transfer)) return;
    recording_.add(data);
    delegate->connectionDidReceiveData(this, data);
  }
  if (!rest.ended || !isCurrent(transfer)) return;
  if (rest.error) return fail(rest.error);
  drop();
  recording_.end();
  delegate->connectionDidFinishLoading(this);
}

// ---- redirects

bool NSURLConnection::followsRedirect(const Ref<NSHTTPURLResponse>& response) {
  constexpr int64_t redirecting[] = {301, 302, 303, 307, 308};
  constexpr int most = 16;
  auto location = response->headerFields().find("Location");
  if (!location || location->empty() ||
      !std::count(std::begin(redirecting), std::end(redirecting), response->statusCode()))
    return false;
  auto next = redirectedRequest(request_, response->statusCode(), *location);
  if (!next) return fail(urlError(NSURLErrorRedirectToNonExistentLocation)), true;
  if (++redirects_ > most) return fail(urlError(NSURLErrorHTTPTooManyRedirects)), true;
  drop();
  refusals_ = 0;  // whoever is asked next has not heard of us yet
  request_ = next;
  ask();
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

bool NSURLConnection::challenges(const Ref<NSHTTPURLResponse>& response) {
  auto realm = basicRealm(response);
  auto delegate = delegate_.get();
  if (!realm || !delegate) return false;
  auto address = WebAddress::of(request_->URL());
  auto space = make<NSURLProtectionSpace>(address->host, address->port, address->scheme, *realm);
  refusal_ = response;
  challenge_ = make<NSURLAuthenticationChallenge>(space, refusals_++, this);
  delegate->connectionDidReceiveAuthenticationChallenge(this, challenge_);
  return true;
}

// Each challenge is answered once, in the order of all else that the delegate hears.
void NSURLConnection::answer(const Ref<NSURLAuthenticationChallenge>& challenge,
                             std::function<void(const Transfer&)> how) {
  loop_->performInModesBlock(modes_, [self = Ref<NSURLConnection>(this), challenge, how = std::move(how)] {
    if (self->challenge_ != challenge) return;
    self->challenge_ = nullptr;
    if (auto transfer = self->current()) how(transfer);
  });
}
void NSURLConnection::useCredentialForAuthenticationChallenge(const Ref<NSURLCredential>& credential,
                                                              const Ref<NSURLAuthenticationChallenge>& challenge) {
  answer(challenge, [this, credential](auto&) {
    drop();
    ask(credential);
  });
}
void NSURLConnection::continueWithoutCredentialForAuthenticationChallenge(
    const Ref<NSURLAuthenticationChallenge>& challenge) {
  answer(challenge, [this](auto& transfer) {
    if (auto delegate = delegate_.get()) delegate->connectionDidReceiveResponse(this, refusal_);
    if (isCurrent(transfer)) takeRest(transfer);
  });
}
void NSURLConnection::cancelAuthenticationChallenge(const Ref<NSURLAuthenticationChallenge>& challenge) {
  answer(challenge, [this](auto&) { fail(urlError(NSURLErrorUserCancelledAuthentication)); });
}

// ---- silence

static int64_t nanoseconds(NSTimeInterval seconds) {
  constexpr double year = 3.2e7, usual = 60;
  return int64_t(std::min(seconds > 0 ? seconds : usual, year) * 1e9);
}

void NSURLConnection::awaitSign(const Transfer& transfer, int64_t since) {
  auto check = [weak = Weak<NSURLConnection>(this), transfer] {
    if (auto self = weak.get()) self->checkSilence(transfer);
  };
  silence_ = loop_->calls().add(since + nanoseconds(request_->timeoutInterval()), {check, modes_, {}, {}, {}});
}
void NSURLConnection::checkSilence(const Transfer& transfer) {
  if (!isCurrent(transfer)) return;
  auto now = Clock::current().uptime();
  // While something waits for us or for an answer to a challenge, it isn't the server that says nothing.
  auto last = transfer->holdsNews() ? now : transfer->lastSign();
  if (now - last >= nanoseconds(request_->timeoutInterval())) return fail(urlError(NSURLErrorTimedOut));
  std::lock_guard guard(lock_);
  if (transfer == transfer_) awaitSign(transfer, last);  // it may have been cancelled elsewhere meanwhile
}
