#include "app/Classes/Library/QVDWebService.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Framework/Answers.h"
#include "app/Classes/Framework/QVDWebRequest.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService+QVDRequest.h"
#include "app/Classes/Records/MovieCaptionParser.h"
#include "app/Classes/Records/QVDPartner.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Network/NSURLRequest+Upload.h"
#include "platform/Foundation/Files/NSBundle.h"

IMPLEMENT(QVDWebService)

// ---- feeds

namespace {

using Feed = CatalogueFeed;

Dictionary platformName() {
  auto name = as<NSString>(NSBundle::mainBundle()->objectForInfoDictionaryKey("QVDMobilePlatform"));
  return dictionaryOf({{"platform", name ? name : ""}});
}

// Some catalogues answer so behind the last page.
void endWhereThereIsNoSuchPage(const Ref<QWWebRequest>& request, const Weak<QWWebSource>& list) {
  request->setCompletionBlock([list, former = request->completionBlock()](auto& value, auto& response, auto& error) {
    if (former) former(value, response, error);
    auto status = response ? response->statusCode() : 0;
    if (auto source = list.get(); source && (status == 400 || status == 404)) source->setHasMore(false);
  });
}

Ref<QWWebSource> newSource(const Feed& feed) {
  auto source = feedSourceWithDocumentForKey<QWWebSource>(QVDDocument::sharedDocument(), feed.documentKey);
  Weak<QWWebSource> weak = source;
  source->setRequestBlock([feed, weak](NSRange range) {
    auto next = feed;
    if (auto source = weak.get()) next.page = nextPage(*source);
    auto request = requestForFeedRangeObjectToComplete(next, range, nullptr);
    if (range.location) endWhereThereIsNoSuchPage(request, weak);
    return request;
  });
  // However many objects a page is asked for, the catalogue may give fewer and still have more.
  source->setCompletionBlock([weak](const Object& page, const Ref<NSError>&) {
    if (auto source = weak.get(); source && page) source->setHasMore(as<NSArray>(page)->count());
  });
  return source;
}

// A film or a channel may be called anything, also like a list of another kind: "favorites", say. It gets its own.
String listNamed(const String& name) {
  for (auto taken : {QVDFavoritesKey, QVDDownloadedKey, QVDDownloadersKey, "pagefeature", "channel", "partners",
                     "search", "singlemovie"})
    if (equal(name, taken)) return format("named %@", name);
  return name;
}

template <class T>
Ref<QWFeedSource> registered(const Ref<T>& source) {
  QVDDocument::sharedDocument()->setDataSourceForKey(source, objectsKey(*source));
  return source;
}
Ref<QWFeedSource> knownOrNew(const Feed& feed) {
  auto known = QVDDocument::sharedDocument()->dataSourceForKey(feed.documentKey);
  return known ? known : registered(newSource(feed));
}

}  // namespace

// All of them come with the first page.
Ref<QWFeedSource> QVDWebService::sourceForFeaturedMovies() {
  auto source = newSource({.documentKey = "pagefeature",
                           .resource = "banner",
                           .language = Feed::InAction,
                           .parameters = platformName(),
                           .mappings = "$QVDFeature",
                           .maximumCount = 7,
                           .apiVersion = QVDCatalogueVersionSite});
  source->setCompletionBlock([weak = Weak<QWWebSource>(source)](const Object& page, const Ref<NSError>&) {
    if (auto source = weak.get(); source && page) source->setHasMore(false);
  });
  return registered(source);
}

Ref<QWFeedSource> QVDWebService::sourceForChannels() {
  return registered(newSource({.documentKey = "channel",
                               .resource = "channel",
                               .action = "all",
                               .language = Feed::InParam,
                               .parameters = platformName(),
                               .mappings = "$QVDChannel",
                               .apiVersion = QVDCatalogueVersionOld}));
}
Ref<QWFeedSource> QVDWebService::sourceForPartners() {
  return registered(newSource({.documentKey = "partners",
                               .resource = "partners",
                               .action = "all",
                               .language = Feed::InParam,
                               .parameters = platformName(),
                               .mappings = "$QVDChannel"}));
}

Ref<QWFeedSource> QVDWebService::sourceForMoviesVersion2(const String& channel) {
  return registered(newSource({.documentKey = listNamed(channel),
                               .resource = "channel",
                               .action = "content",
                               .param = channel,
                               .apiVersion = QVDCatalogueVersionOld}));
}
Ref<QWFeedSource> QVDWebService::sourceForMovies(const String& channel) {
  return registered(
      newSource({.documentKey = listNamed(channel), .resource = "channels", .action = "content", .param = channel}));
}
Ref<QWFeedSource> QVDWebService::sourceForPartnerMoviesWithFilmCount(const String& partner, int64_t) {
  auto source =
      newSource({.documentKey = listNamed(partner), .resource = "partners", .action = "content", .param = partner});
  NSLog("%@", source);
  return registered(source);
}
Ref<QWFeedSource> QVDWebService::mostPopular() {
  return sourceForMoviesVersion2(isFrench(CatalogueSite::moviesLanguage()) ? "plus_vus" : "most_popular");
}
Ref<QWFeedSource> QVDWebService::filmsForKids() {
  return sourceForMoviesVersion2(isFrench(CatalogueSite::moviesLanguage()) ? "Animation_enfant" : "kids_cartoon");
}

Ref<QWFeedSource> QVDWebService::sourceForSearchQueryLanguage(const String& query, const String& language) {
  auto parameters = make<NSMutableDictionary>();
  parameters->addEntriesFromDictionary(platformName());
  parameters->setValueForKey(query, "search_keywords");
  beginListAnew(*QVDDocument::sharedDocument(), "search");  // what was found before is no part of it
  return registered(
      newSource({.documentKey = "search", .resource = "search", .action = language, .parameters = parameters}));
}

// ---- single films, and those like them

Ref<QWFeedSource> QVDWebService::sourceForRelatedMovies(const String& movie) {
  return knownOrNew({.documentKey = listNamed(movie), .resource = "films", .action = "related-films", .param = movie});
}
Ref<QWFeedSource> QVDWebService::sourceForPartnerRelatedMovies(const String& movie) {
  return knownOrNew({.documentKey = listNamed(movie),
                     .resource = "films",
                     .action = "related-films",
                     .param = movie,
                     .objectsKeyPath = "data.related"});
}

// What the catalogue says of a film of the library is new; its files on this device stay.
static void completeWithoutFiles(const Ref<QVDMovie>& movie, const std::function<void()>& complete) {
  auto stream = movie->streamURL();
  auto captions = movie->captionsURLs();
  complete();
  if (auto fresh = movie->streamURL(); stream && stream->localURL() && fresh && fresh != stream) {
    fresh->setDownloadedURL(stream->downloadedURL());
    fresh->setDownloadedVersion(stream->downloadedVersion());
    fresh->setLocalURL(stream->localURL());
  }
  for (auto& [language, url, hash] : captions ? captions : make<NSDictionary>())
    if (as<NSURL>(url)->isFileURL()) return movie->setCaptionsURLs(captions);
}

static bool isSuccess(const Ref<NSHTTPURLResponse>& answer) { return answer && answer->statusCode() < 400; }
static Ref<NSError> withoutResult(const NSError& error) {
  auto about = as<NSMutableDictionary>(error.userInfo()->mutableCopy());
  about->removeObjectForKey(QWWebSourceErrorResultKey);
  return make<NSError>(error.domain(), error.code(), about);
}

namespace {
// What a film's description says depends on the language in which it was asked for. Whoever asks in another one need
// not wait for the former answer, which doesn't count any more.
class DetailsSource : public QWWebSource {
  OBJECT(DetailsSource, QWWebSource)
  bool fetchRange(NSRange range) override {
    auto language = CatalogueSite::moviesLanguage();
    if (!equal(std::exchange(language_, language), language)) cancelFetch();
    if (!isFetching()) isRepeated_ = false;
    return super::fetchRange(range);
  }
  // Repeats the request once if the catalogue has rejected the member's token.
  void didFailWithError(const Ref<NSError>& error) override {
    auto failed = request();
    auto response = failed->response();
    auto token = failed->request()->valueForHTTPHeaderField(CatalogueSite::memberTokenHeader);
    bool isRejected = token && response && response->statusCode() == 401;
    if (!isRejected || std::exchange(isRepeated_, true)) return fail(error, response);
    WebDataSingleton::replaceRejectedToken(token, [weak = Weak<DetailsSource>(this), failed, error](bool canRepeat) {
      auto self = weak.get();
      if (self && self->request() == failed) canRepeat ? self->repeat() : self->fail(error, nullptr);
    });
  }
  // The response to the last request. Null if a later attempt may succeed.
  const Ref<NSHTTPURLResponse>& response() const { return response_; }

 private:
  void repeat() {
    setIsFetching(false);
    super::fetchRange(range());
  }
  // A description is reported as an error, too: see QWWebSource. The dictionary in a real error response isn't one.
  void fail(const Ref<NSError>& error, const Ref<NSHTTPURLResponse>& response) {
    response_ = response;
    super::didFailWithError(isSuccess(response) ? error : withoutResult(*error));
  }

  String language_;
  bool isRepeated_ = false;
  Ref<NSHTTPURLResponse> response_;
};
IMPLEMENT(DetailsSource)
}  // namespace
Ref<QWFeedSource> QVDWebService::sourceForMovieDetails(const Ref<QVDMovie>& movie) {
  Feed feed{.resource = "films", .action = movie->identifier(), .param = movie->identifier(), .objectsKeyPath = {}};
  auto source = make<DetailsSource>();
  source->setRequestBlock([feed, weak = Weak<QVDMovie>(movie)](NSRange range) {  // the film may keep its source
    auto movie = weak.get();
    if (!movie) return Ref<QWWebRequest>();
    auto request = requestForFeedRangeObjectToComplete(feed, range, movie);
    request->setCompletionBlock([movie, language = CatalogueSite::moviesLanguage(),
                                 complete = request->completionBlock()](auto& value, auto& response, auto& error) {
      completeWithoutFiles(movie, [&] { complete(value, response, error); });
      if (is<NSDictionary>(value) && !error && isSuccess(response))
        QVDDocument::sharedDocument()->movieWasDescribed(movie, language);
    });
    return request;
  });
  return source;
}
static bool deniesFilm(const Ref<NSHTTPURLResponse>& answer) {
  if (!answer) return false;
  return isSuccess(answer) ? answer->MIMEType()->hasSuffix("json")  // and not a page in the catalogue's place
                           : QVDWebRequest::isPermanentFailure(answer->statusCode());
}
Ref<QWFeedSource> QVDWebService::describeMovieCompletionBlock(const Ref<QVDMovie>& movie, DescriptionBlock completion) {
  auto source = as<DetailsSource>(sourceForMovieDetails(movie));
  if (!movie->identifier() || !source->fetchRange({0, 1})) return {};
  source->setCompletionBlock([completion, weak = Weak<DetailsSource>(source)](auto&, auto& error) {
    bool isDescribed = !error || is<NSDictionary>(error->userInfo()[QWWebSourceErrorResultKey]);  // it is no list
    completion(isDescribed                          ? Description::Came
               : deniesFilm(weak.get()->response()) ? Description::Denied
                                                    : Description::Missing);
  });
  return source;
}
Ref<QWFeedSource> QVDWebService::sourceForMovieWithIdentifier(const String& movie) {
  QVDDocument::sharedDocument()->removeAllObjectsForKey("singlemovie");
  return newSource(
      {.documentKey = "singlemovie", .resource = "films", .action = movie, .param = movie, .objectsKeyPath = {}});
}

// ---- the viewer's own lists

// They hold all there is: whoever asks for more gets an empty page.
static Ref<QWFeedSource> sourceOfLibrary(const char* key) {
  auto source = feedSourceWithDocumentForKey(QVDDocument::sharedDocument(), key);
  source->setFetchBlock([](const Ref<QWFeedSource>& source, NSRange) {
    source->addItems(make<NSArray>());
    dropDeliveredPages(*source);
  });
  return registered(source);
}
Ref<QWFeedSource> QVDWebService::favorites() { return sourceOfLibrary(QVDFavoritesKey); }
Ref<QWFeedSource> QVDWebService::downloaded() { return sourceOfLibrary(QVDDownloadedKey); }

// ---- the newsletter

// Refused by the answer itself or by its status; or it comes from somebody else, such as a hotel's log-in page.
static Ref<NSError> refusal(const Object& answer, const Ref<NSHTTPURLResponse>& response) {
  auto details = as<NSDictionary>(answer);
  auto code = errorStatusIn(answer);
  if (!code && response && response->statusCode() >= 400) code = response->statusCode();
  if (!code && !details) code = -1;
  return code ? make<NSError>("QVDWebServiceDomain", code, details) : nullptr;
}
void QVDWebService::registerToNewsLetterUsingEmailCompletionBlock(const String& email, NewsLetterBlock completion) {
  auto list = isInterfaceFrench() ? "bulletin_zrt" : "bulletin_qvd";
  auto form = email ? stringWithQueryDictionary(dictionaryOf(
                          {{"email", email}, {"list_of_newsletter", list}, {"api_key", CatalogueSite::apiKey()}}))
                    : "";
  auto url = urlForAppsActionsParamParametersAppendAPIKeyApiVersion("newsletter", "subscribe", nullptr, nullptr, false,
                                                                    QVDCatalogueVersionOld);
  auto request = requestWithURLBody(url, make<NSData>(form->utf8()));
  request->setValueForHTTPHeaderField("application/x-www-form-urlencoded", "Content-Type");
  QWWebRequest::scheduledRequest(request, [completion](auto& answer, auto& response, auto& error) {
    if (completion) completion(error ? error : refusal(answer, response));
  });
}

// ---- captions

static Ref<MovieCaption> captionsFrom(const Object& answer) {
  if (auto document = as<NSXMLDocument>(answer)) return MovieCaptionParser::movieCaptionFromXMLDocument(document);
  auto data = as<NSData>(answer);
  return MovieCaptionParser::movieCaptionFromXMLString(data ? data->text() : as<NSString>(answer));
}
void QVDWebService::fetchMovieCaptionsForFilmWithURLCompletionBlock(const Ref<NSURL>& url, CaptionsBlock completion) {
  if (url && url->isFileURL()) {
    Ref<NSError> error;
    auto data = NSData::dataWithContentsOfFile(url->path(), &error);
    return completion(data ? captionsFrom(data) : nullptr, error);
  }
  QWWebRequest::scheduledRequest(url, [completion](auto& answer, auto&, auto& error) {
    completion(error ? nullptr : captionsFrom(answer), error);
  });
}
