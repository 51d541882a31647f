/*
 * Tests web requests from their address to their report, mostly against routes of a local server
 * and a clock that the tests move on themselves. A test sets its routes, starts requests and
 * awaits a condition; a small record keeps what the completion block was given. The request
 * manager is shared by all tests, so limits that are changed and requests that are left over must
 * be cleaned up at the end. Since handlers and transformations may run on other threads, the flags
 * and counters that control them are atomic.
 */
#include <random>

#include "framework/Classes/Network/NSURLRequest+Upload.h"
#include "framework/Classes/Network/QWNetworkActivityManager.h"
#include "framework/Classes/Network/QWWebDataConverter.h"
#include "framework/Classes/Network/QWWebRequestManager.h"
#include "framework/Classes/Network/QWWebService.h"
#include "platform/Foundation/Web/HTTPClient.h"
#include "platform/Foundation/XML/NSXMLDocument.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "tests/Finger.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/Packed.h"
#include "tests/Web.h"

namespace {

// Records what a request reports.
struct Report {
  int count = 0;
  Object value;
  Ref<NSHTTPURLResponse> response;
  Ref<NSError> error;

  // The block points to this record, so the record must stay where it is until the request has
  // dropped the block or ended.
  QWWebRequestCompletion block() {
    return [this](auto& v, auto& r, auto& e) {
      EXPECT_TRUE(NSThread::isMainThread());
      ++count;
      value = v, response = r, error = e;
    };
  }
  // Data is returned byte by byte and other values by their description; a missing value gives an
  // empty string.
  std::string text() const {
    if (auto data = as<NSData>(value)) return data->string();
    return value ? value->description()->utf8() : "";
  }
  // A missing response or error counts as 0, so a code of 0 means that no error was reported.
  int64_t status() const { return response ? response->statusCode() : 0; }
  int64_t code() const { return error ? error->code() : 0; }
};

class WebRequests : public WebTests {
 protected:
  ~WebRequests() override { manager->cancelAllRequests(); }

  // Removes the block before the local record is returned, because the request may live on and be
  // started again.
  Report load(const Ref<QWWebRequest>& request) {
    Report report;
    request->setCompletionBlock(report.block());
    request->start();
    EXPECT_TRUE(clock.await([&] { return report.count; })) << request->URL()->description()->utf8();
    request->setCompletionBlock(nullptr);
    return report;
  }
  Report load(const std::string& path) { return load(make<QWWebRequest>(at(path), Dictionary())); }
  Ref<QWWebRequest> download(const std::string& path, const String& file) {
    return make<QWWebRequest>(at(path), nullptr, file, QWWebRequestCompletion());
  }
  // Goes through the HTTP client directly instead of a request, and returns 0 if it succeeds.
  int64_t failureOfClient(const std::string& path) {
    Report report;
    auto client = make<HTTPClient>();
    client->get(at(path), {}, [&](auto& error) { report.block()(nullptr, nullptr, error); });
    EXPECT_TRUE(clock.await([&] { return report.count; }));
    return report.code();
  }
  // Tells a missing file from an empty one, which matters to the tests of failed downloads.
  static std::string read(const String& file) {
    auto data = NSData::dataWithContentsOfFile(file);
    return data ? data->string() : "(no file)";
  }

  Folder folder;
  Ref<QWWebRequestManager> manager = QWWebRequestManager::sharedManager();
};

TEST_F(WebRequests, AppendTheirParameters) {
  auto address = [](const char* base, const Dictionary& parameters) {
    return make<QWWebRequest>(url(base), parameters)->URL()->absoluteString()->utf8();
  };
  auto a = dictionaryOf({{"a", "1"}});
  EXPECT_EQ(address("http://x/p", a), "http://x/p?a=1");
  // An empty dictionary still adds the question mark, while a null one leaves the address alone.
  EXPECT_EQ(address("http://x/p", make<NSDictionary>()), "http://x/p?");
  EXPECT_EQ(address("http://x/p?x=1", a), "http://x/p?x=1&a=1");
  EXPECT_EQ(address("http://x/p", nullptr), "http://x/p");
}

TEST_F(WebRequests, ConvertResponsesByTheirType) {
  UIGraphicsBeginImageContextWithOptions({2, 2}, true, 1);
  auto picture = UIImagePNGRepresentation(UIGraphicsGetImageFromCurrentImageContext())->string();
  UIGraphicsEndImageContext();
  std::string type, body;
  routes["/"] = [&](auto& e) { e.answer(200, body, "Content-Type: " + type + "\r\n"); };
  // The route reads type and body by reference when it answers, so both are set before the same
  // address is loaded again.
  auto get = [&](const char* t, const std::string& b) {
    type = t, body = b;
    return load("/");
  };
  // The byte E9 is "é" in ISO 8859-1 and would be invalid on its own in UTF-8. Without a usable
  // charset the text is read as UTF-8.
  EXPECT_TRUE(equal(get("text/plain; charset=iso-8859-1", "caf\xE9").value, "café"));
  for (auto withoutCharset : {"text/html", "text/html; charset="})
    EXPECT_TRUE(equal(get(withoutCharset, "café").value, "café"));
  // The comment behind the JSON value must not make the conversion fail.
  EXPECT_TRUE(
      equal(get("application/json", "{\"a\": [1, null]} // x").value->valueForKey("a"), arrayOf(1, NSNull::null())));
  EXPECT_TRUE(is<NSXMLDocument>(get("text/xml", "<a/>").value));
  EXPECT_TRUE(is<NSXMLDocument>(get("application/xml", "<a/>").value));
  auto image = as<UIImage>(get("image/png", picture).value);
  ASSERT_TRUE(image);
  EXPECT_EQ(image->scale(), UIScreen::mainScreen()->scale());
  EXPECT_TRUE(is<NSData>(get("application/octet-stream", "bytes").value));
  EXPECT_TRUE(is<NSData>(get("text/plain", "\xFF").value)) << "invalid UTF-8 stays data";
  // The value keeps the raw bytes beside the error, so a caller can still see what the server
  // sent.
  auto report = get("application/json", "[1, ");
  EXPECT_TRUE(report.error);
  EXPECT_EQ(report.text(), "[1, ");
  // An empty body announced as JSON is no damaged JSON. The same holds when the converter is
  // called directly with null data.
  routes["/no-content"] = [](auto& e) { e.head(204, "Content-Type: application/json\r\n"); };
  EXPECT_FALSE(load("/no-content").error);
  EXPECT_FALSE(QWWebDataConverter::convertDataFromResponseError(nullptr, report.response, nullptr));

  auto films = NSPredicate::predicateWithFormat("SELF = 'text/films'");
  // The two predicates are different objects with the same format, and the converter that was
  // added last is used.
  QWWebDataConverter::addConverterForMIMEPredicate([](auto&&...) { return Object("old"); }, films);
  QWWebDataConverter::addConverterForMIMEPredicate([](auto&&...) { return Object("new"); },
                                                   NSPredicate::predicateWithFormat("SELF = 'text/films'"));
  EXPECT_EQ(get("text/films", "x").text(), "new");
}

TEST_F(WebRequests, TransformValuesOffTheMainThread) {
  routes["/"] = [](auto& e) { e.answer(200, "a", "Content-Type: text/plain\r\n"); };
  bool isMain = true;
  auto twice = [&](const Object& value) {
    isMain = NSThread::isMainThread();
    return Object(format("%@%@", value, value));
  };
  EXPECT_EQ(load(make<QWWebRequest>(at("/"), QWWebRequestTransform(twice), QWWebRequestCompletion())).text(), "aa");
  EXPECT_FALSE(isMain);
  // An exception becomes the error of the request, with its reason as description, and the value
  // from before the transformation is reported.
  auto fails = [](const Object&) -> Object { throw NSException(NSGenericException, "no film"); };
  auto report = load(make<QWWebRequest>(at("/"), QWWebRequestTransform(fails), QWWebRequestCompletion()));
  EXPECT_TRUE(equal(report.error->localizedDescription(), "no film"));
  EXPECT_EQ(report.text(), "a");
  // A transformation that returns nothing leaves the value as it was, without turning it into an
  // empty one.
  auto nothing = [](const Object&) { return Object(); };
  EXPECT_EQ(load(make<QWWebRequest>(at("/"), QWWebRequestTransform(nothing), QWWebRequestCompletion())).text(), "a");
}

TEST_F(WebRequests, DownloadFilesAndContinueThem) {
  std::string film = "0123456789";
  std::vector<std::string> ranges;
  // Only this route notes the ranges, which are compared at the end of the test.
  auto serve = [&](auto& e) {
    ranges.push_back(e.request.header("range"));
    e.answerPart(film);
  };
  routes["/film"] = serve;
  routes["/whole"] = [&](auto& e) { e.answer(200, film); };
  routes["/always-packed"] = [&](auto& e) { e.answer(200, packed(film), "Content-Encoding: gzip\r\n"); };
  routes["/chunks"] = [&](auto& e) {  // the received bytes count, whatever length is announced
    e.head(200, "Content-Length: 50\r\nTransfer-Encoding: chunked\r\n");
    // The size of a chunk is hexadecimal, so "a" stands for the 10 bytes of the film.
    e.send("a\r\n" + film + "\r\n0\r\n\r\n");
  };
  // Answers a request for the rest with bytes 7 to 9, which would leave a gap after "0123". The
  // file comes out right if the whole is then fetched without a range.
  routes["/other-part"] = [&](auto& e) {
    if (e.request.header("range").empty()) return e.answer(200, film);
    e.answer(206, "789", "Content-Range: bytes 7-9/10\r\n");
  };
  // The range fits, but the part claims to be compressed, so its bytes cannot simply be appended.
  routes["/packed"] = [&](auto& e) {
    if (e.request.header("range").empty()) return e.answer(200, film);
    e.answer(206, "456789", "Content-Range: bytes 4-9/10\r\nContent-Encoding: gzip\r\n");
  };
  routes["/piecemeal"] = [&](auto& e) {
    // Reads the first digit after "bytes=", so "bytes=4-" gives 4 and the answer holds bytes 4 and
    // 5. An empty file needs five such answers: 0-1, 2-3, 4-5, 6-7 and 8-9. For "bytes=10-" the
    // digit is 1, and the answer does not fit.
    auto from = e.request.header("range").empty() ? 0 : e.request.header("range")[6] - '0';
    auto range = std::to_string(from) + "-" + std::to_string(from + 1);
    e.answer(206, film.substr(size_t(from), 2), "Content-Range: bytes " + range + "/10\r\n");
  };
  routes["/longer"] = [&](auto& e) {
    if (e.request.header("range").empty()) return e.answer(200, film);
    // Announces 6 bytes and sends 15; the surplus must not end up in the file.
    e.answer(206, "456789 and more", "Content-Range: bytes 4-9/10\r\n");
  };
  // The first answer is a part of an older version and later ones come from the new film. If they
  // were joined, the file would begin with "ab". The flag is used up once, so this concerns the
  // first of the three downloads.
  routes["/changed"] = [&, isOld = true](auto& e) mutable {
    if (!std::exchange(isOld, false)) return e.answerPart(film, "Last-Modified: today\r\n");
    e.answer(206, "ab", "Content-Range: bytes 0-1/10\r\nLast-Modified: yesterday\r\n");
  };
  for (auto path :
       {"/film", "/whole", "/always-packed", "/chunks", "/other-part", "/packed", "/piecemeal", "/longer", "/changed"})
    for (auto existing : {"", "0123", "0123456789"}) {
      auto file = folder.write("film", existing);
      auto request = download(path, file);
      // An existing part of 4 bytes asks for "bytes=4-", and an empty file asks for no range at
      // all.
      EXPECT_TRUE(equal(request->request()->valueForHTTPHeaderField("Range"),
                        *existing ? format("bytes=%d-", int(strlen(existing))) : nullptr));
      auto report = load(request);
      EXPECT_EQ(read(file), film) << path << " after " << existing;
      EXPECT_EQ(report.code(), 0) << path << " after " << existing;
      EXPECT_FALSE(report.value);
      EXPECT_EQ(request->progress(), 1);
    }
  // One entry for each existing file: the complete one costs a single request and is not
  // downloaded again.
  EXPECT_EQ(ranges, (std::vector<std::string>{"", "bytes=4-", "bytes=10-"}));
}

TEST_F(WebRequests, CompleteAFileAfterAnyInterruptions) {
  std::mt19937 random(1);
  std::string film(100000, 0);
  for (auto& c : film) c = char(random());
  routes["/film"] = [film, &random](auto& e) {  // a copy: the server may still send when the test has ended
    auto range = e.request.header("range");
    auto from = range.empty() ? 0 : size_t(std::stoul(range.substr(6)));
    // A file that is already complete must be answered here, since the remaining length of 0 would
    // be a divisor further down.
    if (random() % 4 == 0 || from == film.size()) return e.answerPart(film);
    // Sends everything although a part may have been asked for, so that downloads also have to
    // restart.
    if (random() % 4 == 0) return e.answer(200, film);
    auto remainingLength = std::to_string(film.size() - from), totalLength = std::to_string(film.size());
    auto part =
        "Content-Range: bytes " + std::to_string(from) + "-" + std::to_string(film.size() - 1) + "/" + totalLength;
    e.head(range.empty() ? 200 : 206, part + "\r\nContent-Length: " + remainingLength + "\r\n");
    // The remainder is smaller than the missing length, so at least one byte is lacking when the
    // connection ends.
    e.send(film.substr(from, random() % (film.size() - from)));
    random() % 2 ? e.breakOff() : e.reset();
  };
  // Each try makes a new request, which can build only on what earlier tries left behind. An
  // answer breaks with a chance of 3/4 * 3/4 = 9/16, about 26 times for 20 files, so the check for
  // more than 20 shows that interruptions did occur.
  int broken = 0;
  for (int i = 0; i < 20; ++i) {
    auto file = folder.at(format("%d", i));
    while (load(download("/film", file)).error) ++broken;
    EXPECT_TRUE(read(file) == film) << i;
  }
  EXPECT_GT(broken, 20);
}

TEST_F(WebRequests, CancelEndlessResponses) {
  // Sends a megabyte at a time until the other side closes the connection, so the handler ends
  // only if the client gives up.
  routes["/"] = [part = std::string(1 << 20, 'x')](auto& e) {
    for (e.head(200, ""); e.isOpen();) e.send(part);
  };
  EXPECT_EQ(load("/").code(), NSURLErrorDataLengthExceedsMaximum);
  EXPECT_EQ(failureOfClient("/"), NSURLErrorDataLengthExceedsMaximum);
}

TEST_F(WebRequests, OfAClientDistinguishARefusedMemberFromOtherFailures) {
  for (auto& [status, code] : std::map<int, int>{{401, NSURLErrorUserAuthenticationRequired},
                                                 {403, NSURLErrorBadServerResponse},
                                                 {500, NSURLErrorBadServerResponse}}) {
    // The status is copied into the handler, which is stored in the routes, and the route is
    // replaced in each round.
    routes["/"] = [status = status](auto& e) { e.answer(status, "{}"); };
    EXPECT_EQ(failureOfClient("/"), code) << status;
  }
}

TEST_F(WebRequests, FromOtherThreadsRunOnTheMainThreadWithAWarning) {
  Log log;
  routes["/"] = [](auto& e) { e.answer(200, "film"); };
  // Plain integers suffice because the blocks run on the main thread, even though the requests are
  // started elsewhere.
  int completed = 0, cancelled = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([&] {
      for (int n = 0; n < 25; ++n) {
        auto request = make<QWWebRequest>(at("/"), [&](auto&, auto&, auto&) { ++completed; });
        request->setCancelBlock([&] { ++cancelled; });
        request->start();
        if (n % 5 == 0) request->cancel();
      }
    });
  // The main thread is busy here until every start and cancel was called, so no request can
  // complete before its cancellation. With n = 0, 5, 10, 15 and 20, each of the 4 threads cancels
  // 5 of its 25 requests: 20 are cancelled and 80 complete.
  for (auto& thread : threads) thread.join();
  EXPECT_TRUE(clock.await([&] { return completed + cancelled == 100; }));
  EXPECT_EQ(cancelled, 20);
  EXPECT_TRUE(log.has("must be started on the main thread"));
}

TEST_F(WebRequests, NeverLeaveAnInvalidFile) {
  routes["/none"] = [](auto& e) { e.answer(404, "gone", "Content-Type: text/plain\r\n"); };
  routes["/shorter"] = [](auto& e) { e.answer(416, "", "Content-Range: bytes */2\r\n"); };
  routes["/cut"] = [](auto& e) { e.head(200, "Content-Length: 10\r\n"), e.send("0123"), e.breakOff(); };
  routes["/empty"] = [](auto& e) { e.answer(206, "", "Content-Range: bytes 4-9/10\r\n"); };
  routes["/nonsense"] = [](auto& e) { e.answer(206, "xyz"); };
  routes["/beginning"] = [](auto& e) { e.answer(206, "01", "Content-Range: bytes 0-1/10\r\n"); };
  routes["/moved"] = [](auto& e) { e.answer(302, "elsewhere"); };
  routes["/no-content"] = [](auto& e) { e.head(204, ""); };
  auto file = folder.write("film", "012");
  // Neither answer delivers a film, and the file that existed before is removed as well. It is not
  // written again for the second path.
  for (auto path : {"/moved", "/no-content"}) {
    load(download(path, file));
    EXPECT_EQ(read(file), "(no file)") << path;
  }
  // The body of the 404 is reported as value and not written to the file. A bad status is no error
  // here; the caller has to look at the response.
  auto report = load(download("/none", file));
  EXPECT_EQ(report.text(), "gone");
  EXPECT_EQ(report.status(), 404);
  EXPECT_FALSE(report.error);
  EXPECT_EQ(read(file), "(no file)");
  // The server has 2 bytes and the file 3, so the file cannot be a beginning of the server's
  // version.
  EXPECT_EQ(load(download("/shorter", folder.write("film", "012"))).status(), 416);
  EXPECT_EQ(read(file), "(no file)");
  EXPECT_EQ(load(download("/cut", file)).code(), NSURLErrorNetworkConnectionLost);
  EXPECT_EQ(read(file), "0123") << "the part is kept, so the download can be continued";
  // The range fits the 4 existing bytes, but none arrive. That counts as a lost connection, and
  // the part stays.
  EXPECT_EQ(load(download("/empty", file)).code(), NSURLErrorNetworkConnectionLost);
  EXPECT_EQ(read(file), "0123");
  // A 206 without a range, or one that repeats bytes 0 and 1 when later ones are needed, cannot
  // continue the file. It is emptied but not removed.
  for (auto path : {"/nonsense", "/beginning"}) {
    EXPECT_EQ(load(download(path, file)).code(), NSURLErrorBadServerResponse);
    EXPECT_EQ(read(file), "");
  }
  // Failures to write or open the file are reported with the error number of the system.
  EXPECT_EQ(load(download("/cut", "/dev/full")).code(), ENOSPC);
  EXPECT_EQ(load(download("/cut", folder.at("no/folder"))).code(), ENOENT);
}

TEST_F(WebRequests, AreRepeatedAfterATimeout) {
  std::atomic<int> requestCount{0};
  routes["/silent"] = [&](auto& e) { ++requestCount, e.stall(); };
  routes["/half"] = [&](auto& e) {
    ++requestCount;
    if (!e.request.header("range").empty()) return e.answerPart("0123456789");
    e.head(200, "Content-Length: 10\r\n"), e.send("0123"), e.stall();
  };
  struct Case {
    Ref<QWWebRequest> request;
    int times;
    int64_t code;
  };
  auto form = requestWithURLBody(at("/silent"), make<NSData>(std::string("a=1")));
  auto file = folder.at("film");
  auto page = make<QWWebRequest>(at("/silent"), Dictionary());
  // The number is how often the server is asked: once and three more times for a page. The form
  // has a body and is sent once. The download gets 4 bytes at first, then asks for the rest and
  // succeeds at the second try.
  for (auto& [request, times, code] : {Case{page, 4, NSURLErrorTimedOut},
                                       {page, 1, NSURLErrorTimedOut},  // all retries were used up before
                                       {make<QWWebRequest>(form, Dictionary()), 1, NSURLErrorTimedOut},
                                       {download("/half", file), 2, 0}}) {
    requestCount = 0;
    Report report;
    request->setCompletionBlock(report.block());
    request->start();
    for (int i = 1; i <= times; ++i) {
      // The clock may move on only after the server has seen this try; otherwise the time would
      // pass before the request was sent.
      ASSERT_TRUE(clock.await([&] { return report.count || requestCount == i; })) << i;
      // The 4 bytes must be in the file before the timeout, or the next try would not ask for a
      // range and would stall again.
      if (request->downloadPath()) clock.await([&] { return read(file).size() >= 4; });
      // The 61 seconds exceed the timeout. The last try of the download is spared, since it is
      // expected to succeed.
      if (code || i < times) clock.step(61);
    }
    EXPECT_TRUE(clock.await([&] { return report.count; }));
    EXPECT_EQ(report.code(), code);
    EXPECT_EQ(requestCount, times);
    // More time passes to show that no late timeout or retry reports a second time.
    clock.step(100);
    EXPECT_EQ(report.count, 1);
  }
  EXPECT_EQ(read(file), "0123456789");
}

TEST_F(WebRequests, ReportOnlyTheirCancellation) {
  routes["/"] = [](auto& e) { e.answer(200, "x"); };
  int cancelled = 0;
  Report report;
  auto request = make<QWWebRequest>(at("/"), report.block());
  request->setCancelBlock([&] { ++cancelled; });
  // Cancelling works before the start too, and a second call in a row stays silent.
  request->cancel();
  request->cancel();
  EXPECT_EQ(cancelled, 1);

  // Cancels requests while their response is being converted, and while their report is pending.
  std::atomic<bool> hasStarted{false}, mayContinue{false}, hasEnded{false};
  // Holds the conversion until the test has cancelled the request. The block uses local variables,
  // so the test later waits for hasEnded before it goes on.
  request->setTransformBlock([&](auto&) {
    hasStarted = true;
    while (!mayContinue) std::this_thread::yield();
    hasEnded = true;
    return Object();
  });
  request->start();
  ASSERT_TRUE(clock.await([&] { return hasStarted.load(); }));
  request->cancel();
  mayContinue = true;
  while (!hasEnded) std::this_thread::yield();
  EXPECT_EQ(cancelled, 2);
  // Loads something else to give a pending report of the cancelled request the time to arrive, if
  // there were one.
  load("/");
  EXPECT_EQ(report.count, 0);
  EXPECT_FALSE(request->connection());
}

TEST_F(WebRequests, UseTheirOwnCredentialOrTheStoredOne) {
  std::string offered;
  routes["/"] = [&](auto& e) {
    offered += e.request.header("authorization") + ";";
    e.answer(401, "no", "WWW-Authenticate: Basic realm=\"films\"\r\n");
  };
  // Host, port, scheme and realm must agree with the server and its challenge for the stored
  // credential to be found.
  auto space = make<NSURLProtectionSpace>("127.0.0.1", server.port(), "http", "films");
  auto storage = NSURLCredentialStorage::sharedCredentialStorage();
  storage->setDefaultCredentialForProtectionSpace(make<NSURLCredential>("a", "b"), space);
  EXPECT_EQ(load("/").status(), 401);
  auto request = make<QWWebRequest>(at("/"), Dictionary());
  request->setCredential(make<NSURLCredential>("c", "d"));
  EXPECT_EQ(load(request).text(), "no");
  storage->setDefaultCredentialForProtectionSpace(nullptr, space);
  // Each load asks first without a credential and then once with it; the second 401 is reported.
  // The credential of the request takes precedence over the stored one, which is still set during
  // the second load.
  EXPECT_EQ(offered, ";Basic YTpi;;Basic Yzpk;") << "each credential is used once";

  // The second server uses the same handler, so what it is offered is noted in the same string.
  // The single entry is empty and there is no second try.
  HTTPServer other([&](auto& e) { routes["/"](e); });
  routes["/elsewhere"] = [&](auto& e) { e.redirect(other.address("/")); };
  offered.clear();
  request = make<QWWebRequest>(at("/elsewhere"), Dictionary());
  request->setCredential(make<NSURLCredential>("c", "d"));
  EXPECT_EQ(load(request).status(), 401);
  EXPECT_EQ(offered, ";") << "the credential was meant for the first server";
}

TEST_F(WebRequests, RunTenAtATime) {
  std::atomic<int> received{0}, served{0};
  std::atomic<bool> mayRespond{false};
  routes["/"] = [&](auto& e) {
    ++received;
    while (!mayRespond) std::this_thread::yield();
    ++served;
    e.answer(200, "x");
  };
  // The blocks keep references to the elements, so the vector gets its full size at once.
  std::vector<Report> reports(13);
  std::vector<Ref<QWWebRequest>> requests;
  std::vector<uint64_t> waitingAtReport;
  for (auto& report : reports)
    requests.push_back(QWWebRequest::scheduledRequest(at("/"), [&](auto&, auto&, auto&) {
      ++report.count;
      waitingAtReport.push_back(manager->numberOfWaitingRequest());
    }));
  // The handlers hold their answers back, so all 10 permitted requests are open at the same time
  // and the other 3 of the 13 must wait.
  ASSERT_TRUE(clock.await([&] { return received == 10; }));
  EXPECT_EQ(manager->numberOfRunningRequest(), 10u);
  EXPECT_EQ(manager->numberOfWaitingRequest(), 3u);
  int cancelled = 0;
  requests[12]->setCancelBlock([&] { ++cancelled; });
  requests[12]->cancel();
  EXPECT_EQ(cancelled, 1);
  EXPECT_EQ(manager->numberOfRunningRequest(), 10u);
  EXPECT_EQ(manager->numberOfWaitingRequest(), 2u);
  mayRespond = true;
  ASSERT_TRUE(clock.await([&] { return waitingAtReport.size() == 12; }));
  // Two requests wait after the cancellation. If the first report sees just one, the freed place
  // was filled before the block was called.
  EXPECT_EQ(waitingAtReport.front(), 1u) << "the next one starts before the first one reports";
  EXPECT_EQ(manager->numberOfRunningRequest(), 0u);
  EXPECT_EQ(reports[12].count, 0);

  // Requests that have reported can be started, queued and cancelled again.
  mayRespond = false;
  // Again 10 run and 3 wait. The two that are cancelled are among the waiting ones, and only the
  // last has a cancel block, so the count rises from 1 to 2. The 11 others report: 12 + 11 = 23.
  for (auto& request : requests) request->start();
  EXPECT_EQ(manager->numberOfWaitingRequest(), 3u);
  requests[12]->cancel();
  requests[11]->cancel();
  EXPECT_EQ(cancelled, 2);
  EXPECT_EQ(manager->numberOfWaitingRequest(), 1u);
  mayRespond = true;
  EXPECT_TRUE(clock.await([&] { return waitingAtReport.size() == 23; }));
}

TEST_F(WebRequests, CanBeCancelledByAPredicateWhileTheyWait) {
  routes["/"] = [](auto& e) { e.stall(); };
  int cancelled = 0, others = 0;
  std::vector<Ref<QWWebRequest>> requests;
  for (int i = 0; i < 13; ++i) {
    auto request = make<QWWebRequest>(at(i % 2 ? "/?odd" : "/"), Dictionary());
    request->setCancelBlock([&, i] { ++(i < 10 ? cancelled : others); });
    request->start();
    requests.push_back(request);
  }
  manager->cancelRequestsMatchingToPredicate(
      NSPredicate::predicateWithBlock([](auto& r) { return bool(as<QWWebRequest>(r)->URL()->query()); }));
  // The odd ones among the first 10 are 1, 3, 5, 7 and 9. Request 11 matches too and leaves the
  // queue, so 10 and 12 move up and 5 + 2 = 7 are running.
  EXPECT_EQ(cancelled, 5);
  EXPECT_EQ(manager->numberOfRunningRequest(), 7u);
  EXPECT_EQ(manager->numberOfWaitingRequest(), 0u);
  manager->cancelAllRequests();
  EXPECT_EQ(cancelled + others, 12);
  EXPECT_EQ(manager->numberOfRunningRequest(), 0u);
}

class LostNetworks : public testing::Test, protected Screen, protected WebServer {
 protected:
  ~LostNetworks() override { clock.step(); }
};

TEST_F(LostNetworks, PauseRequestsUntilTheViewerRetries) {
  std::atomic<bool> isBack{false};
  routes["/"] = [&](auto& e) { isBack ? e.answer(200, "x") : e.stall(); };
  auto manager = QWWebRequestManager::sharedManager();
  // With two places the third request has to wait. The limit belongs to the shared manager and is
  // set back to 10 at the end, which other tests rely on.
  manager->setMaxCurrentRequest(2);
  Report reports[4];
  std::vector<Ref<QWWebRequest>> requests;
  auto schedule = [&] {
    // The number of requests before the new one is added serves as index of its report.
    requests.push_back(QWWebRequest::scheduledRequest(at("/"), reports[requests.size()].block()));
  };
  schedule(), schedule(), schedule();
  // Sets a working network first, so that each call is a real change from connected to lost. The
  // step lets the change arrive.
  auto loseNetwork = [&] {
    NetworkReachability::setStatus(ReachableViaWiFi);
    NetworkReachability::setStatus(NotReachable);
    clock.step(1);
  };
  loseNetwork(), loseNetwork();
  EXPECT_TRUE(requests[0]->isPaused());
  // Paused requests keep their places and still count as running.
  EXPECT_EQ(manager->numberOfRunningRequest(), 2u);
  requests[1]->cancel();
  EXPECT_EQ(manager->numberOfWaitingRequest(), 0u) << "the cancelled request makes room for the next one";
  EXPECT_TRUE(requests[2]->isPaused()) << "the next request is paused as well";
  // Dismissing the alert leaves the requests paused; they go on after a retry or when the network
  // is back.
  tapButton("Dismiss");
  clock.step(1);
  EXPECT_FALSE(manager->alertDisplayed()) << "the network was lost twice, but there is only one alert";
  EXPECT_TRUE(requests[0]->isPaused());

  loseNetwork();
  isBack = true;
  // Requests 0 and 2 hold both places, so this fourth one waits until one of them has ended.
  schedule();
  tapButton("Retry");
  clock.step(1);
  EXPECT_TRUE(manager->alertDisplayed()) << "the network is still missing";
  NetworkReachability::setStatus(ReachableViaWWAN);
  clock.step(1);
  EXPECT_FALSE(manager->alertDisplayed()) << "the alert is dismissed when the network is back";
  EXPECT_TRUE(clock.await([&] { return reports[0].count && reports[2].count && reports[3].count; }));
  EXPECT_EQ(reports[1].count, 0);
  manager->setMaxCurrentRequest(10);
  EXPECT_EQ(manager->numberOfRunningRequest(), 0u);
  // The window of the alert must be gone too, which leaves the one of the application.
  EXPECT_EQ(UIApplication::sharedApplication()->windows()->count(), 1u);
}

TEST_F(WebRequests, ShowTheNetworkIndicatorWhileTheyRun) {
  auto isIndicatorVisible = [] { return UIApplication::sharedApplication()->networkActivityIndicatorVisible(); };
  auto activities = QWNetworkActivityManager::defaultManager();
  Object film = String("film"), other = String("other");
  // The same object is added twice but listed once, and removing it once is enough. The order of
  // the list is not fixed, so two descriptions are accepted.
  for (auto& each : {film, film, other}) activities->addNetworkActivityForObject(each);
  // The indicator is checked after a step of the clock, since a change need not show at once.
  clock.step();
  EXPECT_TRUE(isIndicatorVisible());
  EXPECT_TRUE(equal(activities->description(), "QWNetworkActivityManager objects : {\nfilm\nother\n}\n") ||
              equal(activities->description(), "QWNetworkActivityManager objects : {\nother\nfilm\n}\n"));
  activities->removeNetworkActivityForObject(film);
  clock.step();
  EXPECT_TRUE(isIndicatorVisible());
  activities->removeNetworkActivityForObject(other);
  clock.step();
  EXPECT_FALSE(isIndicatorVisible());
  std::atomic<bool> mayRespond{false};
  // Keeps the request running until the test has seen the indicator.
  routes["/"] = [&](auto& e) {
    while (!mayRespond) std::this_thread::yield();
    e.answer(200, "");
  };
  auto request = QWWebRequest::scheduledRequest(at("/"), Dictionary());
  clock.step();
  EXPECT_TRUE(isIndicatorVisible());
  mayRespond = true;
  EXPECT_TRUE(clock.await([&] { return !isIndicatorVisible(); }));
}

// Two subclasses without members of their own, which show that each class has its own shared
// service.
class FilmService : public QWWebService {
  OBJECT(FilmService, QWWebService)
};
IMPLEMENT(FilmService)
class TicketService : public QWWebService {
  OBJECT(TicketService, QWWebService)
};
IMPLEMENT(TicketService)

TEST_F(WebRequests, OfAServiceShareItsAddressParametersAndHeaders) {
  auto films = as<QWWebService>(FilmService::sharedWebService(FilmService::theClass()));
  EXPECT_NE(Object(films), TicketService::sharedWebService(TicketService::theClass()));
  films->setBaseURL(url("http://x/api"));
  films->defaultParams()->setObjectForKey("1", "a");
  films->defaultHeaders()->setObjectForKey("key", "API_KEY");
  // The parameter of the request replaces the default with the same name, so the address holds
  // "a=2" and not both values.
  auto request = films->requestForPathParams("/films", dictionaryOf({{"a", "2"}}));
  EXPECT_TRUE(equal(request->URL()->absoluteString(), "http://x/api/films?a=2"));
  EXPECT_TRUE(equal(request->request()->valueForHTTPHeaderField("API_KEY"), "key"));
  // Even an empty body makes the request a POST and announces its length of 0.
  auto upload = requestWithURLBody(at("/"), make<NSData>());
  EXPECT_TRUE(equal(upload->valueForHTTPHeaderField("Content-Length"), "0"));
  EXPECT_TRUE(equal(upload->HTTPMethod(), "POST"));
}

}  // namespace
