/*
 * Drives web requests and file downloads against routes that each test defines on a local HTTP
 * server, and checks what they report and what ends up on disk. A shared listener turns the
 * delegate calls into words in one string, so a single comparison covers which reports came and in
 * which order. The helpers `run` and `load` empty that string, start the work, wait on the test
 * clock until the request is finished and return the string. Routes mostly capture local variables
 * by reference, so a test changes the server's next answer by assigning to them.
 */
#include "app/Classes/Library/QVDDownloader.h"
#include "platform/Foundation/RunLoops/NSOperationQueue.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/Packed.h"
#include "tests/Web.h"

namespace {

// Serves as delegate of both requests and downloaders. Every recorded word is followed by a space,
// so expected strings end with one, as in "10 done ".
class DownloadListener : public NSObject, public QVDWebRequestDelegate, public QVDDownloaderDelegate {
  OBJECT(DownloadListener, NSObject)
  void requestDidReceiveResponse(Request request, const Ref<NSURLResponse>&) override {
    record("response");
    // Cancelling from inside the callback comes after recording, so "response" stays in the
    // reports and anything later would show up behind it.
    if (cancels) request->cancel();
  }
  // Only the last value is kept, because the number of calls depends on the pieces in which the
  // data arrives.
  void requestDidReceivePartialDataProgress(Request, const Data&, float progress) override { lastProgress = progress; }
  void requestDidFinishLoading(Request) override { record("finish"); }
  void requestDidReceiveDataWithResponseHeaders(Request, const Data& data, const Dictionary& fields) override {
    // The header counts by its presence, not its value: the body "[1]" sent with "X-A: 1" becomes
    // "data:[1]/x-a".
    record("data:" + data->string() + (fields["X-A"] ? "/x-a" : ""));
  }
  void requestDidReceiveValue(Request, const Object& v) override {
    value = v;
    record("value");
  }
  // HTTP statuses and the negative error codes are both written as bare numbers, for example "401"
  // or "-1103".
  void requestDidFailWithError(Request, const Ref<NSError>& error) override { record(std::to_string(error->code())); }

  void downloaderDidReceivedLength(Downloader, uint64_t length) override { record(std::to_string(length)); }
  // Counted instead of recorded, so that the reports don't vary with the number of pieces. The
  // test with five downloads uses the count to see how many have received data.
  void downloaderProgress(Downloader, float) override { ++steps; }
  void downloaderDidDownloadContent(Downloader, const Object&) override { record("done"); }
  void downloaderDidFailWithError(Downloader, const Ref<NSError>& error) override {
    record(std::to_string(error->code()));
  }

  void record(const std::string& what) {
    // Delegates must be called on the main thread; a report from another thread fails the test
    // here.
    EXPECT_TRUE(NSThread::isMainThread());
    reports += what + " ";
  }
  std::string reports;
  Object value;
  // Starts outside the range 0 to 1, so a request that never reports progress can't pass for one
  // that did.
  float lastProgress = -1;
  int steps = 0;
  bool cancels = false;
};
IMPLEMENT(DownloadListener)

class Downloaders : public WebTests {
 protected:
  std::string run(const Ref<QVDWebRequest>& request) {
    listener->reports.clear();
    request->setDelegate(listener);
    request->startAsynchronous();
    EXPECT_TRUE(clock.await([&] { return request->isFinished(); }));
    // The request can be finished while reports still wait for the main thread; one more step lets
    // them arrive before the string is read.
    clock.step();
    return listener->reports;
  }
  std::string run(const std::string& path) { return run(QVDWebRequest::requestWithURL(at(path))); }

  // Downloads a file of which the device already has the part `held`, or no file if it is null. Returns everything that
  // the downloader reports.
  std::string load(const std::string& path, const char* existing, uint64_t expected = 0) {
    listener->reports.clear();
    // A null `existing` removes the file, while "" leaves an empty one. The casts to void give
    // both branches the same type.
    existing ? void(folder.write("film", existing)) : void(unlink(file->utf8().c_str()));
    // Set on each load because the downloader is shared by all loads of a test; otherwise the
    // length from the previous load could remain. 0 stands for a length that isn't known.
    downloader->setExpectedLength(expected);
    downloader->downloadContentOfURLToLocalURL(at(path), NSURL::fileURLWithPath(file));
    // The request is fetched again at each check, so the wait still holds if the downloader
    // replaces it, for example to start again.
    EXPECT_TRUE(clock.await([&] { return downloader->request()->isFinished(); }));
    clock.step();
    return listener->reports;
  }
  std::string content() { return NSData::dataWithContentsOfFile(file)->string(); }

  Folder folder;
  // Members are initialised in the order of their declaration: `folder` has to come before `file`,
  // and `listener` before `downloader`.
  String file = folder.at("film");
  Ref<DownloadListener> listener = make<DownloadListener>();
  Ref<QVDDownloader> downloader = make<QVDDownloader>(listener);
};

TEST_F(Downloaders, RequestsReportEachStepAndDecodeTheResponse) {
  std::string type = "application/json", body = "[1]";
  int status = 200;
  routes["/"] = [&](auto& e) {
    EXPECT_EQ(e.request.header("accept-encoding"), "gzip");
    e.answer(status, body, "X-A: 1\r\nContent-Type: " + type + "\r\n");
  };
  EXPECT_EQ(run("/"), "response finish data:[1]/x-a value ");
  EXPECT_TRUE(equal(listener->value, arrayOf(1)));
  EXPECT_EQ(listener->lastProgress, 1);
  EXPECT_FALSE(QVDWebRequest::cachedResponseForURL(at("/"))) << "the server hasn't allowed caching";
  // JSON that ends too early is still reported as data, but then an error with code 7 takes the
  // place of the value.
  body = "[1";
  EXPECT_EQ(run("/"), "response finish data:[1/x-a 7 ");
  // Text becomes a string value, even with status 400. Status 401, in contrast, ends the request
  // with an error and without data.
  type = "text/html; charset=UTF-8", body = "film", status = 400;
  EXPECT_EQ(run("/"), "response finish data:film/x-a value ");
  EXPECT_TRUE(equal(listener->value, "film"));
  status = 401;
  EXPECT_EQ(run("/"), "response 401 ");
  routes["/endless"] = [part = std::string(1 << 20, 'x')](auto& e) {
    // Sends pieces of 1 MiB until the client closes the connection, so the test ends only if the
    // request itself gives up on a body that grows too large.
    for (e.head(200, ""); e.isOpen();) e.send(part);
  };
  EXPECT_EQ(run("/endless"), "response -1103 ");
}

TEST_F(Downloaders, StartAgainIfTheFilmOnTheServerHasChanged) {
  std::string film = "old!", etag = "ETag: \"1\"\r\n";
  routes["/"] = [&](auto& e) {
    bool wantsRest = !e.request.header("range").empty();
    // Answers every range request with 206 and ignores If-Range, so noticing the change is left to
    // the downloader. From "old!" the rest is "d!", which completes the held "ol".
    wantsRest ? e.answer(206, film.substr(2), etag + "Content-Range: bytes 2-3/4\r\n") : e.answer(200, film, etag);
  };
  load("/", nullptr);
  load("/", "ol", 4);
  EXPECT_EQ(content(), "old!");
  film = "new!", etag = "ETag: \"2\"\r\n";
  // Simply appending the new rest "w!" to "ol" would give "olw!", a mixture of both films. The
  // different ETag has to lead to a complete download.
  load("/", "ol", 4);
  EXPECT_EQ(content(), "new!");
}

TEST_F(Downloaders, RequestsTryAPasswordOnce) {
  int requests = 0;
  routes["/"] = [&](auto& e) {
    ++requests;
    e.answer(401, "", "WWW-Authenticate: Basic realm=\"x\"\r\n");
  };
  auto request = QVDWebRequest::requestWithURL(at("/"));
  request->setBasicAuthWithUsernamePassword("u", "p");
  EXPECT_EQ(run(request), "-1012 ");
  // The first 401 asks for the password and the second one refuses it; a third request would mean
  // that the same password is tried again.
  EXPECT_EQ(requests, 2);
  // Passes requests on to the same route, so `requests` counts both servers together. The redirect
  // itself isn't counted: one request to the second server makes 3, and sending the password there
  // would make 4.
  HTTPServer other([&](auto& e) { routes["/"](e); });
  routes["/elsewhere"] = [&](auto& e) { e.redirect(other.address("/")); };
  request = QVDWebRequest::requestWithURL(at("/elsewhere"));
  request->setBasicAuthWithUsernamePassword("u", "p");
  EXPECT_EQ(run(request), "-1012 ");
  EXPECT_EQ(requests, 3) << "the log-in was meant for the first server";
}

TEST_F(Downloaders, RequestsSendFormsAndAUserAgent) {
  std::string received;
  routes["/"] = [&](auto& e) {
    received = e.request.method + " " + e.request.query + " " + e.request.header("content-type") + " " + e.request.body;
    EXPECT_NE(e.request.header("user-agent").find("; Linux; 8.1)"), std::string::npos);
    e.answer(200, "");
  };
  // URL parameters end up in the query, with the space as %20. Body parameters turn the request
  // into a POST, with "é" written as its two UTF-8 bytes, %C3%A9.
  auto request = QVDWebRequest::requestWithURLStringParams(server.address("/"), dictionaryOf({{"q", "a b"}}));
  request->setBodyParams(dictionaryOf({{"name", "é"}}));
  run(request);
  EXPECT_EQ(received, "POST q=a%20b application/x-www-form-urlencoded name=%C3%A9");
  Log log;
  EXPECT_FALSE(QVDWebRequest::requestWithURL(url("ftp://x/")));
  EXPECT_TRUE(log.has("QVDWebRequest supports only http and https requests. Provided URL was ftp://x/"));
}

TEST_F(Downloaders, CancelledRequestsReportNothing) {
  // The answer never comes, so a request stays in execution until it is cancelled.
  routes["/"] = [](auto& e) { e.stall(); };
  routes["/whole"] = [](auto& e) { e.answer(200, "film"); };
  auto queue = make<NSOperationQueue>();
  // With one operation at a time, the second and third requests are certain to be waiting while
  // the first is running.
  queue->setMaxConcurrentOperationCount(1);
  std::vector<Ref<QVDWebRequest>> requests;
  for (int i = 0; i < 3; ++i) {
    requests.push_back(QVDWebRequest::requestWithURL(at("/")));
    requests.back()->setDelegate(listener);
    queue->addOperation(requests.back());
  }
  ASSERT_TRUE(clock.await([&] { return requests[0]->isExecuting(); }));
  requests[1]->cancel();
  // A cancelled request that is still waiting isn't finished until the queue reaches it, whereas a
  // running one finishes at once. The third request can start only after both, which is why the
  // second is checked again then.
  EXPECT_FALSE(requests[1]->isFinished());
  requests[0]->cancel();
  EXPECT_TRUE(requests[0]->isFinished());
  EXPECT_TRUE(clock.await([&] { return requests[2]->isExecuting(); }));
  EXPECT_TRUE(requests[1]->isFinished());
  requests[2]->cancel();
  clock.step();
  EXPECT_EQ(listener->reports, "");
  listener->cancels = true;
  EXPECT_EQ(run("/whole"), "response ") << "data that has already been received isn't reported, either";
}

TEST_F(Downloaders, ContinueFilesOrStartAgain) {
  const std::string film = "0123456789";
  routes["/film"] = [&](auto& e) {
    // Films are requested unpacked, unlike other requests, because an offset in a packed answer
    // wouldn't match the number of bytes in the file.
    EXPECT_EQ(e.request.header("accept-encoding"), "identity");
    e.answerPart(film);
  };
  routes["/whole"] = [&](auto& e) { e.answer(200, film); };
  // Packs the film although the request didn't ask for it. The length of the packed answer says
  // nothing about the film, so 0 is reported, and the file must contain the unpacked bytes.
  routes["/packed"] = [&](auto& e) { e.answer(200, packed(film), "Content-Encoding: gzip\r\n"); };
  // Without a Content-Length, the end of the connection is the only sign that the film is
  // complete, so this counts as done.
  routes["/unknown-length"] = [&](auto& e) { e.head(200, ""), e.send(film), e.breakOff(); };
  routes["/other-part"] = [&](auto& e) {
    if (e.request.header("range").empty()) return e.answer(200, film);
    // After "0123" the rest should begin at byte 4. Appending this part would give "0123789", so
    // the film has to be loaded afresh.
    e.answer(206, "789", "Content-Range: bytes 7-9/10\r\n");
  };
  routes["/longer"] = [&](auto& e) {
    if (e.request.header("range").empty()) return e.answer(200, film);
    // The header announces six bytes but the body has more; none of the surplus may remain in the
    // file.
    e.answer(206, "456789 and more", "Content-Range: bytes 4-9/10\r\n");
  };
  // Status 416 says that no bytes exist at the requested offset, as when 14 bytes are held of a
  // film of 10. The request without a range then gets the whole film.
  routes["/nothing-left"] = [&](auto& e) { e.answer(e.request.header("range").empty() ? 200 : 416, film); };
  struct Case {
    const char *path, *existing;
    uint64_t expected;
    const char* reports;
  };
  // A held part is continued only if the expected length agrees with the server's: "old" with 99
  // expected meets a film of 10 bytes, and continuing would give "old3456789". A file that is
  // already complete reports "done" without a length. An expected length of 0 doesn't prevent
  // continuing.
  for (auto& [path, existing, expected, reports] : {Case{"/film", nullptr, 0, "10 done "},
                                                    {"/film", "0123", 10, "10 done "},
                                                    {"/film", "0123", 0, "10 done "},
                                                    {"/film", "0123456789", 10, "done "},
                                                    {"/film", "old", 99, "10 done "},  // another version of the film
                                                    {"/film", "old and longer", 99, "10 done "},
                                                    {"/nothing-left", "old and longer", 99, "10 done "},
                                                    {"/whole", "0123", 10, "10 done "},
                                                    {"/packed", "0123", 10, "0 done "},
                                                    {"/unknown-length", nullptr, 0, "0 done "},
                                                    {"/other-part", "0123", 10, "10 done "},
                                                    {"/longer", "0123", 10, "10 done "}}) {
    // `existing` may be null, which must not be appended to a string.
    auto name = path + std::string(" after ") + (existing ? existing : "nothing");
    EXPECT_EQ(load(path, existing, expected), reports) << name;
    EXPECT_EQ(content(), film) << name;
    EXPECT_EQ(downloader->progress()->floatValue(), 1) << name;
  }
}

// A site that is being repaired, for example, sends a page instead of the film. The part that was already downloaded
// can be continued later.
TEST_F(Downloaders, DoNotStoreAPageAsAFilm) {
  std::string type, body;
  routes["/"] = [&](auto& e) { e.answer(200, body, type.empty() ? "" : "Content-Type: " + type + "\r\n"); };
  routes["/page-with-parts"] = [](auto& e) { e.answerPart("<p>", "Content-Type: text/html\r\n"); };
  // Both the type and the body count. A page is refused even when it is called video/mp4 or has no
  // type, and a line break before its first tag doesn't hide it. An empty body gives a different
  // code, -1005.
  for (auto& [contentType, page] :
       std::initializer_list<std::pair<std::string, std::string>>{{"text/html; charset=utf-8", "Back soon"},
                                                                  {"application/problem+json", "[503]"},
                                                                  {"application/xml", "Back soon"},
                                                                  {"text/plain", "Back soon"},
                                                                  {"video/mp4", "\n<!doctype html>"},
                                                                  {"", "{\"error\": 503}"},
                                                                  {"video/mp4", ""}})
    for (auto existing : {"", "0123"}) {
      type = contentType, body = page;
      EXPECT_EQ(load("/", existing, 10), body.empty() ? "-1005 " : "-1011 ") << type << " after " << existing;
      // The server answers 200 with a whole body, which would normally replace the held part; it
      // must be recognised as a page before anything is written.
      EXPECT_EQ(content(), existing) << type;
    }
  type = "application/vnd.apple.mpegurl", body = "#EXTM3U\n1.ts";
  EXPECT_EQ(load("/", "0123", 10), "-1016 ") << "a playlist only names the film's parts";
  EXPECT_EQ(load("/page-with-parts", "0123", 10), "-1011 ");
  EXPECT_EQ(content(), "0123");

  // The length is given because the text begins with zero bytes, at which the string would
  // otherwise end. The type is the same as for the refused "Back soon", so here the beginning of
  // the body decides.
  type = "text/plain", body = std::string("\0\0\0 ftyp", 8);  // some servers use this type for every unknown file
  EXPECT_EQ(load("/", nullptr), "8 done ");
  // The rest after "0123" begins with "<{", which would look like a page at the start of a file.
  // In the middle of a film such bytes are ordinary data.
  routes["/rest"] = [](auto& e) { e.answerPart("0123<{6789", "Content-Type: video/mp4\r\n"); };
  EXPECT_EQ(load("/rest", "0123", 10), "10 done ");
}

TEST_F(Downloaders, NeverReportABrokenFileAsDone) {
  std::string half = "Content-Length: 10\r\n";
  // Promises 10 bytes and breaks off after 4. The error comes after the length, and the four bytes
  // stay on disk with a progress of 0.4, ready to be continued.
  routes["/cut"] = [&](auto& e) { e.head(200, half), e.send("0123"), e.breakOff(); };
  routes["/bad"] = [](auto& e) { e.answer(400, "bad"); };
  routes["/empty"] = [](auto& e) { e.answer(204, ""); };
  routes["/busy"] = [](auto& e) { e.answer(503, "later"); };
  // A valid part, but only byte 4 of the missing bytes 4 to 9, so the film is still incomplete
  // when the answer ends.
  routes["/less"] = [](auto& e) { e.answer(206, "4", "Content-Range: bytes 4-4/10\r\n"); };
  routes["/shorter"] = [](auto& e) { e.answer(416, "", "Content-Range: bytes */2\r\n"); };
  EXPECT_EQ(load("/cut", nullptr), "10 -1005 ");
  EXPECT_EQ(content(), "0123");
  EXPECT_FLOAT_EQ(downloader->progress()->floatValue(), 0.4f);
  // No route exists for "/none", so the server answers 404. `load` writes "0123" anew each time,
  // so the cases don't affect each other.
  for (auto& [path, reports] : std::map<std::string, std::string>{
           {"/none", "404 "}, {"/busy", "503 "}, {"/less", "10 -1005 "}, {"/shorter", "416 "}})
    EXPECT_EQ(load(path, "0123"), reports) << path;
  // Looks only for the status, so other reports beside it don't matter.
  EXPECT_NE(load("/bad", "0123").find("400 "), std::string::npos);
  EXPECT_NE(load("/empty", "0123").find("204 "), std::string::npos);
  EXPECT_EQ(content(), "0123");
}

TEST_F(Downloaders, ContinueAfterATimeoutAndRunFourAtOnce) {
  // Atomic because the server may handle several connections at the same time as the test reads
  // the count.
  std::atomic<int> requests{0};
  routes["/"] = [&](auto& e) {
    ++requests;
    if (!e.request.header("range").empty()) return e.answerPart("0123456789");
    // The first request for each film delivers 4 of 10 bytes and then hangs; only a request for
    // the rest is answered in full.
    e.head(200, "Content-Length: 10\r\n"), e.send("0123"), e.stall();
  };
  std::vector<Ref<QVDDownloader>> downloaders;
  for (int i = 0; i < 5; ++i) {
    downloaders.push_back(make<QVDDownloader>(listener));
    // Each download needs a file of its own, as they run at the same time.
    downloaders[size_t(i)]->downloadContentOfURLToLocalURL(at("/"), NSURL::fileURLWithPath(folder.at(format("%d", i))));
  }
  // Each running download reports progress once for its four bytes and then hangs, so 4 steps mean
  // that four are running and the fifth has to wait.
  ASSERT_TRUE(clock.await([&] { return listener->steps == 4; }));
  EXPECT_EQ(requests, 4);
  EXPECT_FALSE(downloaders[4]->request()->isExecuting());
  // Cancelling one makes room for the fifth, whose first bytes bring the count to 5.
  downloaders[0]->cancel();
  ASSERT_TRUE(clock.await([&] { return listener->steps == 5; }));
  // Moves the test clock beyond the timeout, so the stalled requests fail and the downloaders ask
  // for the rest on their own. The listener must not hear of the timeout, -1001.
  clock.step(61);
  // The cancelled download never reaches 1 and is left out, or the wait couldn't succeed.
  auto isDone = [&](auto& each) { return each == downloaders[0] || each->progress()->floatValue() == 1; };
  EXPECT_TRUE(clock.await([&] { return std::all_of(downloaders.begin(), downloaders.end(), isDone); }));
  EXPECT_EQ(NSData::dataWithContentsOfFile(folder.at("4"))->string(), "0123456789");
  EXPECT_EQ(listener->reports.find("-1001"), std::string::npos);
}

}  // namespace
