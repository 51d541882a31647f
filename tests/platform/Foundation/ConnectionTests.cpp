
#include <semaphore>
#include <thread>

#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Foundation/Web/WebTransfer.h"
#include "tests/Environment.h"
#include "tests/Folder.h"
#include "tests/HTTP2.h"
#include "tests/Log.h"
#include "tests/Packed.h"
#include "tests/Web.h"

namespace {

class ConnectionListener : public NSObject, public NSURLConnectionDelegate {
  OBJECT(ConnectionListener, NSObject)
  void connectionDidReceiveAuthenticationChallenge(const Ref<NSURLConnection>& connection,
                                                   const Ref<NSURLAuthenticationChallenge>& challenge) override {
    if (onChallenge) return onChallenge(challenge);
    NSURLConnectionDelegate::connectionDidReceiveAuthenticationChallenge(connection, challenge);
  }
  void connectionDidReceiveResponse(const Ref<NSURLConnection>&, const Ref<NSURLResponse>& answer) override {
    ++responses;
    response = answer;
  }
  void connectionDidReceiveData(const Ref<NSURLConnection>& connection, const Data& data) override {
    EXPECT_TRUE(response);
    body += data->string();
    if (onData) onData(connection);
  }
  void connectionDidFinishLoading(const Ref<NSURLConnection>&) override { ++ends; }
  void connectionDidFailWithError(const Ref<NSURLConnection>&, const Ref<NSError>& reason) override {
    ++ends;
    error = reason->code();
  }

  int64_t status() const {
    auto answer = as<NSHTTPURLResponse>(response);
    return answer ? answer->statusCode() : 0;
  }
  std::function<void(const Ref<NSURLAuthenticationChallenge>&)> onChallenge;
  std::function<void(const Ref<NSURLConnection>&)> onData;
  int responses = 0, ends = 0;
  int64_t error = 0;
  Ref<NSURLResponse> response;
  std::string body;
};
IMPLEMENT(ConnectionListener)

class Connections : public WebTests {
 protected:
  Ref<NSURLConnection> start(const Ref<NSURLRequest>& request) {
    connection = make<NSURLConnection>(request, listener);
    connection->start();
    return connection;
  }
  // Returns the listener with everything that the request has received, once the request has ended.
  Ref<ConnectionListener> load(const Ref<NSURLRequest>& request) {
    listener = make<ConnectionListener>();
    start(request);
    EXPECT_TRUE(clock.await([&] { return listener->ends; })) << request->URL()->absoluteString()->utf8();
    return listener;
  }
  Ref<ConnectionListener> load(const std::string& path) { return load(make<NSURLRequest>(at(path))); }

  Ref<NSMutableURLRequest> request(const std::string& path) { return make<NSMutableURLRequest>(at(path)); }

  Ref<ConnectionListener> listener = make<ConnectionListener>();
  Ref<NSURLConnection> connection;
};

TEST_F(Connections, TransferTheCompleteRequestAndResponse) {
  routes["/echo"] = [](auto& e) {
    auto& r = e.request;
    e.send("HTTP/1.1 103 Early Hints\r\nX-Two: 0\r\n\r\n");  // an interim response, which only announces the final one
    e.answer(201, r.method + " " + r.query + " " + r.header("x-a") + " " + r.header("content-length") + " " + r.body,
             "content-type: Text/HTML; charset=\"ISO-8859-1\"\r\nX-Two: 1\r\nx-two: 2\r\n");
  };
  auto sentRequest = request("/echo?q=%C3%A9&r");
  sentRequest->setHTTPMethod("PUT");
  sentRequest->setHTTPBody(make<NSData>(std::string("body")));
  sentRequest->setValueForHTTPHeaderField("old", "X-A");
  sentRequest->setValueForHTTPHeaderField("1", "x-a");
  sentRequest->addValueForHTTPHeaderField("2\r\nX-Forged: 3", "X-A");
  sentRequest->setValueForHTTPHeaderField("99", "Content-Length");
  auto result = load(sentRequest);
  EXPECT_EQ(result->body, "PUT q=%C3%A9&r 1,2X-Forged: 3 4 body");
  EXPECT_EQ(result->status(), 201);
  EXPECT_EQ(result->responses, 1);
  EXPECT_TRUE(equal(result->response->MIMEType(), "text/html"));
  EXPECT_TRUE(equal(result->response->textEncodingName(), "ISO-8859-1"));
  EXPECT_EQ(result->response->expectedContentLength(), int64_t(result->body.size()));
  auto fields = as<NSHTTPURLResponse>(result->response)->allHeaderFields();
  EXPECT_TRUE(equal(fields["Content-Type"], "Text/HTML; charset=\"ISO-8859-1\""));
  EXPECT_TRUE(equal(fields["X-Two"], "1,2"));
}

TEST_F(Connections, DecompressOnlyCompleteResponses) {
  std::string text(5000, 'x');
  routes["/packed"] = [&](auto& e) {
    if (e.request.header("accept-encoding").find("gzip") == std::string::npos) return e.answerPart(text);
    e.answer(200, packed(text), "Content-Encoding: gzip\r\n");
  };
  routes["/more"] = [&](auto& e) { e.answer(200, packed(text) + "more", "Content-Encoding: gzip\r\n"); };
  routes["/damaged"] = [&](auto& e) { e.answer(200, "no gzip at all", "Content-Encoding: gzip\r\n"); };
  EXPECT_EQ(load("/packed")->body, text);
  EXPECT_EQ(listener->response->expectedContentLength(), -1);
  auto part = request("/packed");
  part->setValueForHTTPHeaderField("bytes=4000-", "Range");
  EXPECT_EQ(load(part)->body, text.substr(4000));
  auto range = as<NSHTTPURLResponse>(listener->response)->contentRange();
  ASSERT_TRUE(range);
  EXPECT_EQ(range->first, 4000);
  EXPECT_EQ(range->totalLength, 5000);
  for (auto path : {"/damaged", "/more"}) EXPECT_EQ(load(path)->error, NSURLErrorCannotDecodeContentData) << path;
}

TEST_F(Connections, DetectIncompleteResponses) {
  const std::string text = "a film, a film, a film", head = "HTTP/1.1 200 OK\r\nConnection: close\r\n";
  auto length = [](const std::string& body) { return "Content-Length: " + std::to_string(body.size()) + "\r\n"; };
  const std::string gzip = "Content-Encoding: gzip\r\n", deflate = "Content-Encoding: deflate\r\n";
  const std::string inChunks = "Transfer-Encoding: chunked\r\n";
  constexpr int zlib = 15, raw = -15;
  const auto chunks = "4\r\na fi\r\n12\r\n" + text.substr(4) + "\r\n0\r\n\r\n";
  const std::pair<std::string, std::string> answers[] = {
      {length(text), text},          {inChunks, chunks},
      {gzip, packed(text)},          {gzip + length(packed(text)), packed(text)},
      {deflate, packed(text, zlib)}, {deflate, packed(text, raw)}};
  std::string sent;
  routes["/"] = [&](auto& e) {
    auto answer = sent;  // a copy: the next response may be set while this one is still being sent
    e.send(answer), e.breakOff();
  };
  for (auto& [fields, body] : answers) {
    auto completeResponse = head + fields + "\r\n" + body;
    for (size_t count = 0; count <= completeResponse.size(); ++count) {
      if (body == chunks && count + 1 == completeResponse.size())
        continue;  // older libcurls don't notice a missing last byte
      sent = completeResponse.substr(0, count);
      auto result = load("/");
      EXPECT_TRUE(text.starts_with(result->body)) << sent;
      EXPECT_EQ(!result->error, result->body == text && count == completeResponse.size()) << sent;
    }
  }
  for (size_t count = 1; count < packed(text).size(); ++count) {  // the body is complete, its gzip data is not
    auto part = packed(text).substr(0, count);
    sent = head + gzip + length(part) + "\r\n" + part;
    EXPECT_EQ(load("/")->error, NSURLErrorNetworkConnectionLost) << count;
  }
  for (std::string empty : {"Content-Length: 0\r\n\r\n", "Transfer-Encoding: chunked\r\n\r\n0\r\n\r\n"}) {
    sent = head + gzip + empty;
    EXPECT_EQ(load("/")->error, 0) << empty;
  }
}

TEST_F(Connections, ReportEachErrorOnce) {
  static const std::string half(5000, 'x');  // static, because the endless response may outlast the test
  auto headAndHalf = [&](auto& e) {
    e.head(200, "Content-Length: 10000\r\n");
    e.send(half);
  };
  routes["/cut"] = [&](auto& e) { headAndHalf(e), e.breakOff(); };
  routes["/reset"] = [&](auto& e) { headAndHalf(e), e.reset(); };
  routes["/nothing"] = [](auto& e) { e.breakOff(); };
  routes["/garbage"] = [](auto& e) { e.send("SMTP ready\r\n\r\n"), e.breakOff(); };
  routes["/endless"] = [&](auto& e) {
    for (e.send("HTTP/1.1 200 OK\r\n"); e.isOpen();) e.send("X: " + half + "\r\n");
  };
  routes["/field"] = [](auto& e) { e.head(200, "X: " + std::string(1 << 18, 'x') + "\r\n"), e.breakOff(); };
  routes["/chunks"] = [](auto& e) {
    e.head(200, "Transfer-Encoding: chunked\r\n"), e.send("2\r\nab\r\n"), e.breakOff();
  };
  routes["/upgrade"] = [](auto& e) { e.send("HTTP/1.1 101 Other Protocol\r\n\r\nab"), e.breakOff(); };
  routes["/nowhere"] = [](auto& e) { e.answer(302, "ab", "Location: \r\n"); };
  routes["/longer"] = [&](auto& e) { e.head(200, "Content-Length: 10\r\n"), e.send(half), e.breakOff(); };
  routes["/open"] = [&](auto& e) { e.head(200, ""), e.send(half), e.breakOff(); };
  routes["/circle"] = [](auto& e) { e.redirect("/circle"); };
  routes["/file"] = [](auto& e) { e.redirect("file:///etc/hostname"); };
  routes["/lost"] = [](auto& e) { e.redirect("http://[bad"); };
  struct Case {
    const char* path;
    int error;
    size_t length;
  };
  for (auto& [path, error, length] : {Case{"/cut", NSURLErrorNetworkConnectionLost, 5000},
                                      {"/reset", NSURLErrorNetworkConnectionLost, 5000},
                                      {"/nothing", NSURLErrorNetworkConnectionLost, 0},
                                      {"/garbage", NSURLErrorBadServerResponse, 0},
                                      {"/endless", NSURLErrorNetworkConnectionLost, 0},
                                      {"/field", NSURLErrorBadServerResponse, 0},
                                      {"/chunks", NSURLErrorNetworkConnectionLost, 2},
                                      {"/upgrade", 0, 2},
                                      {"/nowhere", 0, 2},
                                      {"/longer", 0, 10},
                                      {"/open", 0, 5000},
                                      {"/circle", NSURLErrorHTTPTooManyRedirects, 0},
                                      {"/file", NSURLErrorRedirectToNonExistentLocation, 0},
                                      {"/lost", NSURLErrorRedirectToNonExistentLocation, 0}}) {
    auto result = load(path);
    EXPECT_EQ(result->error, error) << path;
    bool mayOvertakeData = std::string(path) == "/reset";
    EXPECT_TRUE(mayOvertakeData || result->body.size() == length) << path << result->body.size();
    clock.step();
    EXPECT_EQ(result->ends, 1) << path;
  }
  EXPECT_EQ(load("/upgrade")->status(), 101);
  EXPECT_EQ(load(make<NSURLRequest>(url("http://127.0.0.1:1/")))->error, NSURLErrorCannotConnectToHost);
  EXPECT_EQ(load(make<NSURLRequest>(url("ftp://127.0.0.1/")))->error, NSURLErrorUnsupportedURL);
  EXPECT_EQ(load(make<NSURLRequest>(url("films")))->error, NSURLErrorBadURL);
  NetworkReachability::setStatus(NotReachable);
  EXPECT_EQ(load(make<NSURLRequest>(url("http://127.0.0.1:1/")))->error, NSURLErrorNotConnectedToInternet);
}

TEST_F(Connections, TimeOutWhenTheServerIsSilent) {
  routes["/silent"] = [](auto& e) { e.stall(); };
  std::binary_semaphore more(0);
  routes["/half"] = [&](auto& e) {
    e.head(200, "Content-Length: 10\r\n"), e.send("ha");
    more.acquire(), e.send("lf"), e.stall();
  };
  auto slowRequest = request("/half");
  slowRequest->setTimeoutInterval(30);
  start(slowRequest);
  EXPECT_TRUE(clock.await([&] { return listener->body == "ha"; }));
  more.release();
  EXPECT_TRUE(clock.await([&] { return listener->body == "half"; })) << "each part must be reported when it arrives";
  clock.step(29);
  EXPECT_EQ(listener->ends, 0);
  clock.step(2);
  EXPECT_EQ(listener->error, NSURLErrorTimedOut);
  EXPECT_EQ(listener->ends, 1);
  EXPECT_EQ(listener->body, "half");

  auto handshake = "https" + server.address("/").substr(4);  // the server doesn't support HTTPS
  for (auto& address : {at("/silent"), url(handshake)}) {
    listener = make<ConnectionListener>();
    start(make<NSURLRequest>(address));
    clock.step(61);
    EXPECT_EQ(listener->error, NSURLErrorTimedOut) << address->description()->utf8();
  }
}

TEST_F(Connections, FollowRedirectsWithoutSendingSecretsToOtherHosts) {
  auto describeRequest = [](auto& e) {
    auto& r = e.request;
    e.answer(200, r.method + "|" + r.body + "|" + r.header("API_KEY") + r.header("Authorization") + r.header("Cookie") +
                      "|" + r.header("accept"));
  };
  HTTPServer other(describeRequest);
  routes["/here"] = describeRequest;
  routes["/near"] = [](auto& e) { e.redirect("/here"); };
  routes["/far"] = [&](auto& e) { e.redirect(other.address("/x y")); };
  routes["/same"] = [&](auto& e) { e.redirect("/here", 307); };
  routes["/form-elsewhere"] = [&](auto& e) { e.redirect(other.address("/"), 307); };
  for (auto& [path, expected] : std::map<std::string, std::string>{
           {"/near", "GET||key|all"}, {"/far", "GET|||all"}, {"/same", "POST|form|key|all"}, {"/form-elsewhere", ""}}) {
    auto loginRequest = request(path);
    loginRequest->setHTTPMethod("POST");
    loginRequest->setHTTPBody(make<NSData>(std::string("form")));
    loginRequest->setValueForHTTPHeaderField("key", "API_KEY");
    loginRequest->setValueForHTTPHeaderField("all", "Accept");
    EXPECT_EQ(load(loginRequest)->body, expected) << path;
    EXPECT_EQ(listener->responses, expected.empty() ? 0 : 1);
    EXPECT_EQ(listener->error, expected.empty() ? NSURLErrorRedirectToNonExistentLocation : 0);
  }
}

TEST(Redirects, KeepSecretsOnlyForTheSameServer) {
  const std::tuple<const char*, const char*, bool> cases[] = {{"http://a.org/x", "/y", true},
                                                              {"http://a.org/", "https://a.org/", true},
                                                              {"https://a.org/", "http://a.org/", false},
                                                              {"http://a.org/", "http://a.org:81/", false},
                                                              {"http://a.org:81/", "https://a.org:82/", false},
                                                              {"http://a.org/", "http://b.a.org/", false}};
  for (auto& [from, to, isSameServer] : cases) {
    auto secretRequest = make<NSMutableURLRequest>(NSURL::URLWithString(from));
    secretRequest->setValueForHTTPHeaderField("key", "API_KEY");
    auto redirected = redirectedRequest(secretRequest, 302, to);
    EXPECT_EQ(bool(redirected->valueForHTTPHeaderField("API_KEY")), isSameServer) << from << " " << to;
    auto address = WebAddress::of(redirected->URL());
    auto space = make<NSURLProtectionSpace>(address->host, address->port, address->scheme, "films");
    EXPECT_EQ(maySendCredential(secretRequest->URL(), space), isSameServer) << from << " " << to;
    secretRequest->setHTTPMethod("POST");
    secretRequest->setHTTPBody(make<NSData>(std::string("password")));
    EXPECT_EQ(bool(redirectedRequest(secretRequest, 307, to)), isSameServer) << from << " " << to;
    EXPECT_FALSE(redirectedRequest(secretRequest, 303, to)->HTTPBody()) << from << " " << to;
  }
}

TEST_F(Connections, LogInWithTheDelegatesCredential) {
  routes["/"] = [](auto& e) {
    if (e.request.header("authorization") == "Basic dTpw")              // "u:p" in Base64
      return e.answer(200, "inside", "Cache-Control: max-age=60\r\n");  // only reusable with this login
    e.answer(401, "outside", "WWW-Authenticate: Basic realm=\"Films\"\r\n");
  };
  routes["/moved"] = [&](auto& e) { e.request.header("authorization").empty() ? routes["/"](e) : e.redirect("/"); };
  std::vector<int64_t> failures;
  std::string password = "p";
  auto answerChallenge = [&](const Ref<NSURLAuthenticationChallenge>& challenge) {
    failures.push_back(challenge->previousFailureCount());
    EXPECT_TRUE(equal(challenge->protectionSpace()->realm(), "Films"));
    auto credential = make<NSURLCredential>("u", password);
    if (failures.back() == 0)
      challenge->sender()->useCredentialForAuthenticationChallenge(credential, challenge);
    else
      challenge->sender()->cancelAuthenticationChallenge(challenge);
  };
  auto login = [&](const char* path = "/") {
    listener = make<ConnectionListener>();
    listener->onChallenge = answerChallenge;
    start(request(path));
    return clock.await([&] { return listener->ends; });
  };
  EXPECT_TRUE(login("/moved"));
  EXPECT_EQ(listener->body, "inside") << "both requests must be authorized";
  failures.clear();
  EXPECT_TRUE(login());
  EXPECT_EQ(listener->body, "inside");
  password = "wrong";
  EXPECT_TRUE(login());
  EXPECT_EQ(listener->error, NSURLErrorUserCancelledAuthentication);
  EXPECT_EQ(failures, (std::vector<int64_t>{0, 0, 1}));
  EXPECT_EQ(load("/")->body, "outside") << "without a credential, the server's response counts";
  EXPECT_EQ(listener->status(), 401);
}

TEST_F(Connections, TrustOnlyCertificatesOfKnownAuthoritiesForTheRightHost) {
  auto known = Certificate::authority("Known"), unknown = Certificate::authority("Unknown");
  WebTransfer::trustAuthorities(known.certificate);
  auto handler = [](auto& e) { e.answer(200, "secret"); };
  struct Case {
    Certificate certificate;
    const char* reason;
  };
  for (auto& [certificate, reason] : {Case{known.signedFor({"127.0.0.1"}), nullptr},
                                      {known.signedFor({"127.0.0.2"}), "no alternative certificate subject name"},
                                      {known.signedFor({"127.0.0.1"}, 0), "certificate has expired (/CN=127.0.0.1"},
                                      {unknown.signedFor({"127.0.0.1"}), "issued by /CN=Unknown"}}) {
    Log log;
    HTTPServer secure(handler, certificate);
    auto result = load(make<NSURLRequest>(url(secure.address("/"))));
    EXPECT_EQ(result->error, reason ? NSURLErrorServerCertificateUntrusted : 0);
    EXPECT_EQ(result->body, reason ? "" : "secret");
    EXPECT_EQ(log.has("127.0.0.1:" + std::to_string(secure.port())), bool(reason));
    EXPECT_TRUE(!reason || log.has(reason)) << reason;
  }
  Log log;
  HTTPServer secure(handler, known.signedFor({"127.0.0.1"}));
  WebTransfer::trustAuthorities("-----BEGIN CERTIFICATE-----\ndamaged\n-----END CERTIFICATE-----\n");
  EXPECT_EQ(load(make<NSURLRequest>(url(secure.address("/"))))->error, NSURLErrorServerCertificateUntrusted);
  WebTransfer::trustAuthorities("");
}

TEST_F(Connections, LogThatTheProxyRefusedThem) {
  HTTPServer proxy([](auto&) {});  // a proxy that doesn't support CONNECT
  EnvironmentVariable variable{"https_proxy"}, exceptions{"no_proxy"};
  Log log;
  variable.set("127.0.0.1:" + std::to_string(proxy.port()));
  EXPECT_TRUE(load(make<NSURLRequest>(url("https://films.example/")))->error);
  EXPECT_TRUE(log.has("The proxy for films.example can't be used.") && log.has("response 400"));
}

// The rest of each response arrives while the network's thread is still processing its headers.
TEST_F(Connections, EndOverHTTP2AsSoonAsAllDataHasArrived) {
  auto authority = Certificate::authority("Known");
  WebTransfer::trustAuthorities(authority.certificate);
  std::binary_semaphore headIsRead{0}, restIsSent{0};
  auto answer = [&](auto& e) {
    e.head(200, "Content-Type: application/json\r\nContent-Length: 4\r\n");
    headIsRead.acquire();
    e.send("film");
    e.stall();
    restIsSent.release();
  };
  HTTPServer server(answer, authority.signedFor({"127.0.0.1"}));
  speakHTTP2(server);
  for (int i = 0; i < 20; ++i) {
    std::binary_semaphore hasEnded{0};
    auto arrived = [&](auto& transfer) {
      if (transfer->takeHead()) {
        headIsRead.release();
        restIsSent.acquire();
      }
      if (transfer->takeBody().ended) hasEnded.release();
    };
    auto transfer = WebTransfer::start(make<NSURLRequest>(url(server.address("/"))), nullptr, arrived);
    bool isInTime = hasEnded.try_acquire_for(std::chrono::seconds(20));
    transfer->cancel();
    ASSERT_TRUE(isInTime) << i;
  }
  WebTransfer::trustAuthorities("");
}

// Runs in a separate process, where the network hasn't been used before.
TEST(ConnectionsDeathTest, WorkAgainOnceFilesCanBeOpened) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto ask = [] {
    alarm(60);
    SteppedClock clock;
    HTTPServer server([](auto& e) { e.answer(200, "film"); });
    auto load = [&] {
      auto listener = make<ConnectionListener>();
      auto connection = make<NSURLConnection>(make<NSURLRequest>(NSURL::URLWithString(server.address("/"))), listener);
      connection->start();
      return clock.await([&] { return listener->ends; }) ? listener->body : "no answer";
    };
    {
      NoFreeHandles none;
      if (load() != "") _exit(1);
    }
    _exit(load() == "film" ? 0 : 2);
  };
  EXPECT_EXIT(ask(), testing::ExitedWithCode(0), "");
}

TEST_F(Connections, ReportNothingAfterTheyWereCancelled) {
  routes["/"] = [](auto& e) { e.answer(200, std::string(1 << 20, 'x')); };
  listener->onData = [](auto& connection) { connection->cancel(); };
  start(request("/"));
  ASSERT_TRUE(clock.await([&] { return !listener->body.empty(); }));
  auto length = listener->body.size();
  load("/");
  clock.step(100);
  EXPECT_LT(length, size_t(1 << 20));
  start(request("/"));
  connection = nullptr;
  load("/");
}

TEST_F(Connections, WaitWhileTheRunLoopIsInAnotherMode) {
  std::string film(32 << 20, 'x');
  std::atomic<bool> isRequested{false};
  routes["/"] = [film, &isRequested](auto& e) {  // a copy: the server may still send when the test has ended
    isRequested = true;
    e.answer(200, film);
  };
  auto loop = NSRunLoop::mainRunLoop();
  start(request("/"));
  loop->setCurrentMode("scrolling");
  while (!isRequested) std::this_thread::yield();
  clock.step();
  EXPECT_EQ(listener->responses, 0);
  loop->setCurrentMode(NSDefaultRunLoopMode);
  EXPECT_TRUE(clock.await([&] { return listener->ends; }));
  EXPECT_EQ(listener->body.size(), film.size());
}

TEST_F(Connections, StopReadingWhileNobodyTakesTheData) {
  routes["/film"] = [film = std::string(32 << 20, 'x')](auto& e) { e.answer(200, film); };
  routes["/"] = [](auto& e) { e.answer(200, ""); };
  auto transfer = WebTransfer::start(request("/film"), nullptr, [](auto&) {});
  for (int i = 0; i < 50; ++i) load("/");  // gives the network time to send more
  size_t length = 0;
  for (auto& data : transfer->takeBody().data) length += data->length();
  EXPECT_LT(length, size_t(4 << 20));
  transfer->cancel();
}

TEST_F(Connections, CacheResponsesIndependentlyOfTheSystemDate) {
  constexpr double day = 24 * 3600;
  int requests = 0;
  routes["/"] = [&](auto& e) { ++requests, e.answer(200, "film", "Cache-Control: max-age=60\r\n"); };
  load("/");
  clock.setDateWrongBy(day);
  load("/");
  EXPECT_EQ(requests, 1);
  clock.setDateWrongBy(-day);
  clock.step(61);
  load("/");
  EXPECT_EQ(requests, 2);
  NSURLCache::sharedURLCache()->removeAllCachedResponses();
}

TEST_F(Connections, UseCachedResponsesWhileTheyAreValid) {
  int requests = 0, confirmed = 0;
  auto serve = [&](const char* rule) {
    return [&, rule](auto& e) {
      ++requests;
      if (e.request.header("if-none-match") == "\"1\"") return ++confirmed, e.answer(304, "");
      e.answer(200, "film", std::string("ETag: \"1\"\r\n") + rule);
    };
  };
  routes["/lasting"] = serve("Cache-Control: max-age=60\r\n");
  routes["/dated"] = serve("Expires: Wed, 01 Apr 2015 12:01:00 GMT\r\n");  // expires in a minute
  routes["/checked"] = serve("");
  routes["/careful"] = serve("Cache-Control: no-cache, max-age=60\r\n");
  routes["/secret"] = serve("Cache-Control: no-store\r\n");
  routes["/translated"] = serve("Cache-Control: max-age=60\r\nVary: Accept-Language\r\n");
  auto count = [&](const Ref<NSURLRequest>& request) {
    requests = confirmed = 0;
    EXPECT_EQ(load(request)->body, "film");
    EXPECT_EQ(listener->status(), 200);
    EXPECT_EQ(listener->responses, 1);
    return std::pair(requests, confirmed);
  };
  for (auto path : {"/lasting", "/dated"}) {
    EXPECT_EQ(count(request(path)), std::pair(1, 0)) << path;
    EXPECT_EQ(count(request(path)), std::pair(0, 0)) << path;
  }
  EXPECT_TRUE(NSURLCache::sharedURLCache()->cachedResponseForRequest(request("/lasting")));
  clock.step(61);
  for (auto path : {"/lasting", "/dated"}) EXPECT_EQ(count(request(path)), std::pair(1, 1)) << path;
  EXPECT_EQ(count(request("/lasting")), std::pair(0, 0));
  auto reloaded = request("/lasting"), personal = request("/lasting"), partial = request("/lasting"),
       outdated = request("/checked");
  reloaded->setCachePolicy(NSURLRequestReloadIgnoringLocalCacheData);
  EXPECT_EQ(count(reloaded), std::pair(1, 0));
  personal->setValueForHTTPHeaderField("token", "UUID_USER");
  EXPECT_EQ(count(personal), std::pair(1, 0)) << "a response for one user must not come from the cache";
  partial->setValueForHTTPHeaderField("bytes=1-", "Range");
  EXPECT_EQ(count(partial), std::pair(1, 0));

  EXPECT_EQ(count(request("/checked")), std::pair(1, 0));
  EXPECT_EQ(count(request("/checked")), std::pair(1, 1));
  outdated->setCachePolicy(NSURLRequestReturnCacheDataElseLoad);
  EXPECT_EQ(count(outdated), std::pair(0, 0));
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(count(request("/careful")), std::pair(1, i));
    for (auto path : {"/secret", "/translated"}) EXPECT_EQ(count(request(path)), std::pair(1, 0)) << path;
  }
  NSURLCache::sharedURLCache()->removeAllCachedResponses();
}

TEST_F(Connections, RemoveTheOldestResponsesFromAFullCache) {
  routes["/long"] = [](auto& e) {  // the length isn't announced in the headers
    e.head(200, "Cache-Control: max-age=60\r\n"), e.send(std::string(2 << 20, 'x')), e.breakOff();
  };
  auto cache = NSURLCache::sharedURLCache();
  auto page = [&](int number) { return request("/" + std::to_string(number)); };
  for (int i = 0; i < 20; ++i) {
    auto response = make<NSHTTPURLResponse>(page(i)->URL(), 200, HeaderFields());
    cache->storeCachedResponseForRequest(make<NSCachedURLResponse>(response, make<NSData>(std::string(1 << 20, 'x'))),
                                         page(i));
  }
  EXPECT_FALSE(cache->cachedResponseForRequest(page(0)));
  load("/long");
  EXPECT_FALSE(cache->cachedResponseForRequest(request("/long")));
  EXPECT_TRUE(cache->cachedResponseForRequest(page(19)));
  cache->removeAllCachedResponses();
}

TEST_F(Connections, ReadFiles) {
  Folder folder;
  auto file = folder.write("a b", "text");
  auto result = load(make<NSURLRequest>(NSURL::fileURLWithPath(file)));
  EXPECT_EQ(result->body, "text");
  EXPECT_EQ(result->response->expectedContentLength(), 4);
  EXPECT_EQ(load(make<NSURLRequest>(NSURL::fileURLWithPath(folder.write("empty", ""))))->responses, 1);
  EXPECT_EQ(load(make<NSURLRequest>(NSURL::fileURLWithPath(folder.at("none"))))->error, NSURLErrorFileDoesNotExist);
}

TEST_F(Connections, KeepCookiesForTheirHost) {
  routes["/set"] = [](auto& e) { e.answer(200, "", "Set-Cookie: session=7; Path=/\r\n"); };
  routes["/get"] = [](auto& e) { e.answer(200, e.request.header("cookie")); };
  routes["/end"] = [](auto& e) { e.answer(200, "", "Set-Cookie: session=; Path=/; Max-Age=0\r\n"); };
  load("/set");
  EXPECT_EQ(load("/get")->body, "session=7");
  load("/end");
  EXPECT_EQ(load("/get")->body, "");
}

// A cookie that came back would identify the next member as the one who has logged out.
TEST_F(Connections, KeepCookiesDeletedIfAResponseIsLate) {
  std::binary_semaphore isRequested{0}, canAnswer{0};
  routes["/late"] = [&](auto& e) {
    isRequested.release();
    canAnswer.acquire();
    e.answer(302, "", "Location: /set\r\nSet-Cookie: first=1; Path=/\r\n");
  };
  routes["/set"] = [](auto& e) { e.answer(200, "set", "Set-Cookie: session=7; Path=/\r\n"); };
  routes["/get"] = [](auto& e) { e.answer(200, e.request.header("cookie")); };
  load("/set");
  auto late = listener = make<ConnectionListener>();
  auto lateConnection = start(request("/late"));
  isRequested.acquire();
  WebTransfer::deleteCookies();
  EXPECT_EQ(load("/get")->body, "");
  canAnswer.release();
  EXPECT_TRUE(clock.await([&] { return late->body == "set"; }));
  EXPECT_EQ(load("/get")->body, "");
}

class Watcher : public NSObject {
  OBJECT(Watcher, NSObject)
  void receive(const Ref<NSNotification>& notification) {
    statuses.push_back(as<NetworkReachability>(notification->object())->currentReachabilityStatus());
  }
  OPERATION("receive:", receive)
  std::vector<NetworkStatus> statuses;
};
IMPLEMENT(Watcher)

TEST(Reachability, CanBeObservedFromAnyThread) {
  std::vector<Ref<NetworkReachability>> monitors(100);
  std::thread starting([&] {
    for (auto& monitor : monitors) {
      monitor = NetworkReachability::reachabilityForInternetConnection();
      monitor->startNotifier();
    }
  });
  for (int i = 0; i < 100; ++i) NetworkReachability::setStatus(i % 2 ? ReachableViaWiFi : ReachableViaWWAN);
  starting.join();
  int notifications = 0;
  auto observer = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
      kNetworkReachabilityChangedNotification, nullptr, [&](auto&) { ++notifications; });
  NetworkReachability::setStatus(NotReachable);
  EXPECT_GE(notifications, 100);
  NSNotificationCenter::defaultCenter()->removeObserver(observer);
  NetworkReachability::setStatus({});
}

TEST(Reachability, ReportsChangesOnly) {
  NetworkReachability::setStatus(ReachableViaWiFi);
  auto monitor = NetworkReachability::reachabilityForInternetConnection();
  monitor->startNotifier();
  auto watcher = make<Watcher>();
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      watcher, "receive:", kNetworkReachabilityChangedNotification, monitor);
  for (auto status : {ReachableViaWiFi, NotReachable, NotReachable, ReachableViaWWAN})
    NetworkReachability::setStatus(status);
  EXPECT_EQ(watcher->statuses, (std::vector{NotReachable, ReachableViaWWAN}));
  NetworkReachability::setStatus({});
  NetworkReachability::setServiceIsOnThisMachine(true);
  EXPECT_NE(monitor->currentReachabilityStatus(), NotReachable) << "the machine's routes must not matter";
  NetworkReachability::setServiceIsOnThisMachine(false);
}

}  // namespace
