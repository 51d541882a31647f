/*
 * Tests a source that loads lists page by page over HTTP, and requests that turn JSON answers into
 * mapped films. The tests store a handler under `routes["/"]`, start a request and mostly let
 * `clock.await` run until a callback has left its mark in the fixture. For the page source, that
 * mark is the text in `events`, the `reports` counter and the last `failure`; for the film
 * requests it is a single `result`, compared as text.
 */
#include "framework/Classes/Mappings/QWMappingContext.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "framework/Classes/Network/QWWebRequest+StandardRequests.h"
#include "framework/Classes/Network/QWWebRequestManager.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "tests/Log.h"
#include "tests/Web.h"
#include "tests/framework/Mappings/Films.h"

namespace {

constexpr char json[] = "Content-Type: application/json\r\n";

// A delegate that records its calls in one line.
class PageReader : public NSObject, public QWFeedSourceDelegate, public QWWebSourceDelegate {
  OBJECT(PageReader, NSObject)
  void feedSourceDidFetchItemsRange(const Ref<QWFeedSource>& source, const Array& items, NSRange range) override {
    events += format("items %lu at %lu; ", items->count(), range.location)->utf8();
    // Asks for one item right behind the delivered page, so {0, 2} is followed by {2, 1}. The
    // source has to accept this inside its own callback, so it may no longer count the delivered
    // page as running.
    EXPECT_TRUE(!fetchesNextPage || source->fetchRange({range.location + range.length, 1}));
  }
  Ref<QWWebRequest> webSourceRequestForRange(const Ref<QWWebSource>&, NSRange) override { return next; }
  Array webSourceTransform(const Ref<QWWebSource>&, const Object& value) override {
    return as<NSArray>(value)->subarrayWithRange({0, 1});
  }
  void webSourceDidSuccess(const Ref<QWWebSource>&) override { events += "success; "; }

  std::string events;
  Ref<QWWebRequest> next;
  bool fetchesNextPage = false;
};
IMPLEMENT(PageReader)

class WebSources : public WebTests {
 protected:
  WebSources() {
    source->setDelegate(reader);
    source->setRequestBlock([this](NSRange) { return make<QWWebRequest>(at("/"), Dictionary()); });
    // A failed fetch adds nothing to `events`, but it still counts as a report. Each report
    // overwrites `failure`.
    source->setCompletionBlock([this](auto& value, auto& error) {
      reader->events += value ? "value; " : "";
      failure = error;
      ++reports;
    });
  }
  void answer(int status, const std::string& body) {
    routes["/"] = [=](auto& e) { e.answer(status, body, json); };
  }
  bool fetch(NSRange range) {
    // A count left from an earlier fetch would end the wait at once. A refused range returns false
    // without waiting.
    reports = 0;
    return source->fetchRange(range) && clock.await([&] { return reports; });
  }
  std::string state() const {
    return std::string(source->hasMore() ? "more" : "end") + (source->isFetching() || source->request() ? " busy" : "");
  }

  Ref<PageReader> reader = make<PageReader>();
  Ref<QWWebSource> source = make<QWWebSource>();
  Ref<NSError> failure;
  int reports = 0;
};

TEST_F(WebSources, DetectTheLastPageByItsLength) {
  // Two items fill the range, so more may follow; one or none mark the end. A source at its end
  // refuses further ranges, hence the reset in each row.
  for (auto [body, state, events] : {std::tuple("[1,2]", "more", "items 2 at 5; value; "),
                                     {"[1]", "end", "items 1 at 5; value; "},
                                     {"[]", "end", "items 0 at 5; value; "}}) {
    source->reset();
    reader->events.clear();
    answer(200, body);
    EXPECT_TRUE(fetch({5, 2}));
    EXPECT_EQ(this->state(), state) << body;
    EXPECT_EQ(reader->events, events) << body;
  }
  // The refused range must not replace the stored one, so the location stays 5 and does not become
  // 9.
  EXPECT_FALSE(source->fetchRange({9, 9}));
  EXPECT_EQ(source->range().location, 5u);
}

TEST_F(WebSources, CanFetchTheNextPageWhileOneIsDelivered) {
  answer(200, "[1,2]");
  reader->fetchesNextPage = true;
  EXPECT_TRUE(fetch({0, 2}));
  EXPECT_EQ(state(), "more busy");
  // The second page is still on its way here. When it arrives, it would ask for a third if this
  // stayed set.
  reader->fetchesNextPage = false;
  EXPECT_TRUE(clock.await([&] { return reports == 2; }));
  EXPECT_EQ(reader->events, "items 2 at 0; value; items 2 at 2; value; ");
  EXPECT_EQ(state(), "more");
}

TEST_F(WebSources, StayReadyAfterAFailure) {
  // The block shares ownership of the counter, which thus stays valid if the ASSERT below leaves
  // the test before the observer is removed.
  auto notices = std::make_shared<int>(0);
  auto observer = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
      QWWebSourceErrorNotification, source, [notices](auto&) { ++*notices; });
  Log log;
  // A dictionary, a wrong status with a usable body, and broken JSON. The last error carries the
  // raw bytes, so `[1,` is described as 5b312c.
  for (auto [status, body, cause, result] : {std::tuple(200, "{\"a\":1}", "Result value isn't an array", "{a = 1}"),
                                             {404, "[1,2]", "not found", "(1, 2)"},
                                             {200, "[1,", "Result value isn't an array", "<5b312c>"}}) {
    answer(status, body);
    EXPECT_TRUE(fetch({0, 1}));
    EXPECT_EQ(state(), "more") << body;
    ASSERT_TRUE(failure) << body;
    EXPECT_EQ(failure->domain()->utf8(), QWWebSourceErrorDomain);
    EXPECT_EQ(failure->userInfo()[QWWebSourceErrorCauseKey]->description()->utf8(), cause);
    EXPECT_EQ(failure->userInfo()[QWWebSourceErrorResultKey]->description()->utf8(), result);
  }
  EXPECT_TRUE(failure->userInfo()[QWWebSourceErrorReasonKey]);
  EXPECT_EQ(reader->events, "");
  EXPECT_EQ(*notices, 3);
  NSNotificationCenter::defaultCenter()->removeObserver(observer);
  // With neither a block nor a web source delegate, nothing can supply a request. The fetch is
  // refused at once and the range of the last row is kept.
  source->setRequestBlock(nullptr);
  EXPECT_FALSE(source->fetchRange({7, 1}));
  EXPECT_TRUE(log.has("Invalid WebSource Definition"));
  EXPECT_EQ(source->range().location, 0u);
}

TEST_F(WebSources, PreferTheRequestsOfTheirDelegate) {
  answer(200, "[1,2]");
  source->setWebSourceDelegate(reader);
  reader->next = make<QWWebRequest>(at("/"), Dictionary());
  EXPECT_TRUE(source->fetchRange({0, 1}));
  // Waits for the event and not for `reports`, because with this delegate the success goes to
  // `webSourceDidSuccess` and no `value; ` is expected.
  EXPECT_TRUE(clock.await([&] { return reader->events.find("success") != std::string::npos; }));
  EXPECT_EQ(reader->events, "items 1 at 0; success; ");
  answer(500, "");
  reader->next = make<QWWebRequest>(at("/"), Dictionary());
  EXPECT_TRUE(fetch({0, 1}));  // the completion block receives the error
  EXPECT_TRUE(failure);
}

TEST_F(WebSources, IgnoreRequestsThatTheyHaveCancelled) {
  auto requestCount = std::make_shared<std::atomic<int>>(0);  // shared: the server may still count after the test's end
  routes["/"] = [requestCount](auto& e) {
    ++*requestCount;
    e.stall();
  };
  EXPECT_TRUE(source->fetchRange({0, 1}));
  EXPECT_FALSE(source->fetchRange({0, 1}));
  // Once the server has the request, the reset below cancels a running one.
  EXPECT_TRUE(clock.await([&] { return *requestCount > 0; }));
  Ref<QWWebRequest> request = source->request();
  source->reset();
  EXPECT_TRUE(request->isCancelled());
  EXPECT_TRUE(source->fetchRange({0, 1}));
  request = source->request();
  source = nullptr;
  EXPECT_TRUE(request->isCancelled());
  clock.step();
  EXPECT_EQ(reports, 0);
}

TEST_F(WebSources, ReportNothingWhenTheirRequestIsCancelled) {
  routes["/"] = [](auto& e) { e.stall(); };
  auto manager = QWWebRequestManager::sharedManager();
  // With a limit of 10 the request starts and none waits; with 0 it may not start and is the one
  // that waits. Cancelling through the manager must free the source both times.
  for (uint64_t maximum : {10, 0}) {  // while the request is running, and while it is waiting
    manager->setMaxCurrentRequest(maximum);
    EXPECT_TRUE(source->fetchRange({0, 1}));
    EXPECT_EQ(manager->numberOfWaitingRequest(), maximum ? 0u : 1u);
    manager->cancelAllRequests();
    EXPECT_EQ(state(), "more") << maximum;
  }
  // The manager is shared, so a limit left at 0 would keep later requests waiting.
  manager->setMaxCurrentRequest(10);
  EXPECT_EQ(reports, 0);
}

TEST_F(WebSources, CanBeResetByTheCompletionOfTheirRequest) {
  answer(200, "[1]");
  source->setRequestBlock([this](NSRange) {
    return make<QWWebRequest>(at("/"), [this](auto&&...) {
      // Resets the source while its answer is being handled. The page must then be dropped without
      // an event from the delegate or the completion block; `reports` is raised here to end the
      // wait.
      source->reset();
      ++reports;
    });
  });
  EXPECT_TRUE(fetch({0, 1}));
  EXPECT_EQ(reader->events + state(), "more");
}

// ---- requests for objects

class MappedRequests : public WebTests {
 protected:
  MappedRequests() {
    auto mappings = make<QWMappingContext>();
    mappings->setObjectClass(MappedFilm::theClass());
    // The JSON key `t` fills the property `title`. Requests find the mapping by its name in a
    // shared manager, so the destructor has to clear it.
    mappings->setKeyPathFromKeyPath("title", "t");
    QWMappingManager::defaultManager()->addDictionaryForKey(mappings->dictionary(), "$Film");
  }
  ~MappedRequests() override { QWMappingContext::clearMappingsContextWithIdentifier("$Film"); }

  QWMappedCompletion completion() {
    return [this](auto& value) { result = value; };
  }
  QWMappedFailure failure() {
    return [this](auto& value, auto& response, auto& error) {
      // Packs a failure into text, such as `404{}`, with a suffix if there is an error. Without a
      // response the status is 0.
      result = format("%ld%@%s", response ? response->statusCode() : 0, value, error ? " with an error" : "");
    };
  }
  static Object list(const Dictionary& answer) { return answer["data"]; }

  std::string films(int status, const std::string& body, const QWRawDataTransform& transform = {}) {
    routes["/"] = [=](auto& e) { e.answer(status, body, json); };
    return resultOf(requestForObjectsWithUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
        at("/"), nullptr, nullptr, "$Film", transform, completion(), failure()));
  }
  std::string fill(const Ref<MappedFilm>& film, int status, const std::string& body,
                   const QWRawDataTransform& transform = {}) {
    routes["/"] = [=](auto& e) { e.answer(status, body, json); };
    return resultOf(requestForObjectUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
        film, at("/"), nullptr, nullptr, "$Film", transform, completion(), failure()));
  }
  std::string resultOf(const Ref<QWWebRequest>& request) {
    result = nullptr;
    request->start();
    EXPECT_TRUE(clock.await([&] { return bool(result); }));
    auto all = as<NSArray>(result);
    if (!all) return is<MappedFilm>(result) ? "film" : result->description()->utf8();
    std::string titles;
    for (auto& film : all) titles += ::summary(as<MappedFilm>(film)) + ",";
    return titles;
  }
  Object result;
};

TEST_F(MappedRequests, ReturnListsOfNewObjects) {
  Log log;
  EXPECT_EQ(films(200, "[{\"t\":\"Alba\"},{\"t\":\"Notte\"}]"), "Alba,Notte,");
  EXPECT_EQ(films(200, "{\"data\":[{\"t\":\"Alba\"}]}", list), "Alba,");
  // A body that is already an array gives the same films, although `list` looks for `data` in a
  // dictionary.
  EXPECT_EQ(films(200, "[{\"t\":\"Alba\"}]", list), "Alba,");
  EXPECT_EQ(films(200, "[]"), "");
  EXPECT_TRUE(log.has("No results for Request"));
  // The 7 cannot be mapped; this is logged, but the entry keeps its place as `?`.
  EXPECT_EQ(films(200, "[{\"t\":\"Alba\"},7]"), "Alba,?,");
  EXPECT_TRUE(log.has("request mappings error"));
  // Valid JSON of the wrong type fails even with status 200, but without an error; the broken body
  // below brings one.
  EXPECT_EQ(films(200, "{\"data\":[]}"), "200{data = ()}");
  EXPECT_EQ(films(404, "{}"), "404{}");
  EXPECT_EQ(films(404, "[]"), "404()");
  EXPECT_EQ(films(200, "[1,"), "200<5b312c> with an error");
}

TEST_F(MappedRequests, FillAnObjectOnlyFromAValidResponse) {
  Log log;
  auto film = make<MappedFilm>();
  film->setTitle("Old");
  // Three failures follow: a wrong status, an array in place of a dictionary, and a transform that
  // finds no `data`. None of them may touch the old title.
  EXPECT_EQ(fill(film, 404, "{\"t\":\"New\"}"), "404{t = New}");
  EXPECT_EQ(fill(film, 200, "[{\"t\":\"New\"}]"), "200({t = New})");
  EXPECT_EQ(fill(film, 200, "{\"t\":\"New\"}", list), "200<null>");
  EXPECT_TRUE(log.has("Invalid result type"));
  EXPECT_EQ(::summary(film), "Old");
  EXPECT_EQ(fill(film, 200, "{\"t\":\"New\"}"), "film");
  EXPECT_TRUE(result == film);
  EXPECT_EQ(::summary(film), "New");
}

TEST_F(MappedRequests, PostABodyAndHideKeysInTheLog) {
  Log log;
  std::string received;
  routes["/"] = [&](auto& e) {
    received = e.request.method + "?" + e.request.query + " " + e.request.body;
    e.answer(200, "[]", json);
  };
  EXPECT_EQ(resultOf(requestForObjectsWithUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
                at("/?api_key=secret"), dictionaryOf({{"a", "1"}}), make<NSData>("body"), "$Film", nullptr,
                completion(), failure())),
            "");
  // The body makes this a POST, and the parameters join the query that the address already has.
  EXPECT_EQ(received, "POST?api_key=secret&a=1 body");
  EXPECT_TRUE(log.has(at("/")->absoluteString()->utf8()));
  EXPECT_FALSE(log.has("secret"));
}

}  // namespace
