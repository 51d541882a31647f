#include "app/Classes/Library/QVDWebService.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Framework/QVDWebRequest.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ResponseValues.h"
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

// Ends the list when the requested page doesn't exist. Some catalogues respond with status 400 or 404 after the last
// page.
void endListAtMissingPage(const Ref<QWWebRequest>& request, const Weak<QWWebSource>& list) {
  request->setCompletionBlock([list, previous = request->completionBlock()](auto& value, auto& response, auto& error) {
    if (previous) previous(value, response, error);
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
    if (range.location) endListAtMissingPage(request, weak);
    return request;
  });
  // The catalogue may return fewer objects than requested and still have more, so a short page doesn't end the list.
  source->setCompletionBlock([weak](const Object& page, const Ref<NSError>&) {
    if (auto source = weak.get(); source && page) source->setHasMore(as<NSArray>(page)->count());
  });
  return source;
}

// Returns the key under which QVDDocument stores the films of a channel or partner, or those related to a film. This is
// the `name` itself, unless another list uses it as its key: "favorites" becomes "named favorites".
String keyForList(const String& name) {
  for (auto reserved : {QVDFavoritesKey, QVDDownloadedKey, QVDDownloadersKey, "pagefeature", "channel", "partners",
                        "search", "singlemovie"})
    if (equal(name, reserved)) return format("named %@", name);
  return name;
}

template <class T>
Ref<QWFeedSource> registerSource(const Ref<T>& source) {
  QVDDocument::sharedDocument()->setDataSourceForKey(source, objectsKey(*source));
  return source;
}
Ref<QWFeedSource> existingOrNewSource(const Feed& feed) {
  auto known = QVDDocument::sharedDocument()->dataSourceForKey(feed.documentKey);
  return known ? known : registerSource(newSource(feed));
}

}  // namespace

// The first page has all featured films.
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
  return registerSource(source);
}

Ref<QWFeedSource> QVDWebService::sourceForChannels() {
  return registerSource(newSource({.documentKey = "channel",
                                   .resource = "channel",
                                   .action = "all",
                                   .language = Feed::InParam,
                                   .parameters = platformName(),
                                   .mappings = "$QVDChannel",
                                   .apiVersion = QVDCatalogueVersionOld}));
}
Ref<QWFeedSource> QVDWebService::sourceForPartners() {
  return registerSource(newSource({.documentKey = "partners",
                                   .resource = "partners",
                                   .action = "all",
                                   .language = Feed::InParam,
                                   .parameters = platformName(),
                                   .mappings = "$QVDChannel"}));
}

Ref<QWFeedSource> QVDWebService::sourceForMoviesVersion2(const String& channel) {
  return registerSource(newSource({.documentKey = keyForList(channel),
                                   .resource = "channel",
                                   .action = "content",
                                   .param = channel,
                                   .apiVersion = QVDCatalogueVersionOld}));
}
Ref<QWFeedSource> QVDWebService::sourceForMovies(const String& channel) {
  return registerSource(
      newSource({.documentKey = keyForList(channel), .resource = "channels", .action = "content", .param = channel}));
}
Ref<QWFeedSource> QVDWebService::sourceForPartnerMoviesWithFilmCount(const String& partner, int64_t) {
  auto source =
      newSource({.documentKey = keyForList(partner), .resource = "partners", .action = "content", .param = partner});
  NSLog("%@", source);
  return registerSource(source);
}
Ref<QWFeedSource> QVDWebService::mostPopular() {
  return sourceForMoviesVersion2(CatalogueLanguage::of(CatalogueSite::moviesLanguage()).mostPopular);
}
Ref<QWFeedSource> QVDWebService::filmsForKids() {
  return sourceForMoviesVersion2(CatalogueLanguage::of(CatalogueSite::moviesLanguage()).forKids);
}

Ref<QWFeedSource> QVDWebService::sourceForSearchQueryLanguage(const String& query, const String& language) {
  auto parameters = make<NSMutableDictionary>();
  parameters->addEntriesFromDictionary(platformName());
  parameters->setValueForKey(query, "search_keywords");
  beginListAnew(*QVDDocument::sharedDocument(), "search");  // removes the previous results
  return registerSource(
      newSource({.documentKey = "search", .resource = "search", .action = language, .parameters = parameters}));
}

// ---- single films and related films

Ref<QWFeedSource> QVDWebService::sourceForRelatedMovies(const String& movie) {
  return existingOrNewSource(
      {.documentKey = keyForList(movie), .resource = "films", .action = "related-films", .param = movie});
}
Ref<QWFeedSource> QVDWebService::sourceForPartnerRelatedMovies(const String& movie) {
  return existingOrNewSource({.documentKey = keyForList(movie),
                              .resource = "films",
                              .action = "related-films",
                              .param = movie,
                              .objectsKeyPath = "data.related"});
}

// Updates a film from the catalogue, but keeps its files on this device.
static void completeKeepingFiles(const Ref<QVDMovie>& movie, const std::function<void()>& complete) {
  auto stream = movie->streamURL();
  auto captions = movie->captionsURLs();
  complete();
  if (auto newStream = movie->streamURL(); stream && stream->localURL() && newStream && newStream != stream) {
    newStream->setDownloadedURL(stream->downloadedURL());
    newStream->setDownloadedVersion(stream->downloadedVersion());
    newStream->setLocalURL(stream->localURL());
  }
  auto allCaptions = make<NSMutableDictionary>();
  allCaptions->addEntriesFromDictionary(movie->captionsURLs());
  for (auto& [language, url, hash] : captions ? captions : make<NSDictionary>())
    if (as<NSURL>(url)->isFileURL()) allCaptions->setObjectForKey(url, language);
  movie->setCaptionsURLs(allCaptions);
}

static bool isSuccess(const Ref<NSHTTPURLResponse>& answer) { return answer && answer->statusCode() < 400; }
static Ref<NSError> withoutResult(const NSError& error) {
  auto userInfo = as<NSMutableDictionary>(error.userInfo()->mutableCopy());
  userInfo->removeObjectForKey(QWWebSourceErrorResultKey);
  return make<NSError>(error.domain(), error.code(), userInfo);
}

namespace {
// Fetches the details of a film. They depend on the language, so a request in another language cancels the previous
// one.
class DetailsSource : public QWWebSource {
  OBJECT(DetailsSource, QWWebSource)
  bool fetchRange(NSRange range) override {
    auto language = CatalogueSite::moviesLanguage();
    if (!equal(std::exchange(language_, language), language)) cancelFetch();
    if (!isFetching()) isRepeated_ = false;
    return super::fetchRange(range);
  }
  // Repeats the request if the language has changed before a successful response, and once if the catalogue has
  // rejected the member's token.
  void didFailWithError(const Ref<NSError>& error) override {
    auto failed = request();
    auto response = failed->response();
    if (isSuccess(response) && !equal(language_, CatalogueSite::moviesLanguage())) return void(fetchRange(range()));
    auto token = failed->request()->valueForHTTPHeaderField(CatalogueSite::memberTokenHeader);
    bool isRejected = token && response && response->statusCode() == 401;
    if (!isRejected || std::exchange(isRepeated_, true)) return fail(error, response);
    WebDataSingleton::replaceRejectedToken(token, [weak = Weak<DetailsSource>(this), failed, error](bool canRepeat) {
      auto self = weak.get();
      if (self && self->request() == failed) canRepeat ? self->repeatRequest() : self->fail(error, nullptr);
    });
  }
  // The response to the last failed request. Null if there was none, or if the member's token could not be renewed for
  // now.
  const Ref<NSHTTPURLResponse>& response() const { return response_; }

 private:
  void repeatRequest() {
    setIsFetching(false);
    super::fetchRange(range());
  }
  // QWWebSource expects a list, so it reports a film's description as an error that contains the description. The error
  // of a failed request may contain a dictionary, too. It is removed here, otherwise callers would take it for a
  // description.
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
  source->setRequestBlock(
      [feed, weak = Weak<QVDMovie>(movie)](NSRange range) {  // weak, because the film may retain this source
        auto movie = weak.get();
        if (!movie) return Ref<QWWebRequest>();
        auto request = requestForFeedRangeObjectToComplete(feed, range, movie);
        request->setCompletionBlock([movie, language = CatalogueSite::moviesLanguage(),
                                     complete = request->completionBlock()](auto& value, auto& response, auto& error) {
          if (!equal(language, CatalogueSite::moviesLanguage())) return;  // the source repeats the request
          completeKeepingFiles(movie, [&] { complete(value, response, error); });
          if (is<NSDictionary>(value) && !error && isSuccess(response))
            QVDDocument::sharedDocument()->movieWasDescribed(movie, language);
        });
        return request;
      });
  return source;
}
static bool isDenial(const Ref<NSHTTPURLResponse>& answer) {
  if (!answer) return false;
  return isSuccess(answer) ? answer->MIMEType()->hasSuffix("json")  // a web page doesn't come from the catalogue
                           : QVDWebRequest::isPermanentFailure(answer->statusCode());
}
Ref<QWFeedSource> QVDWebService::describeMovieCompletionBlock(const Ref<QVDMovie>& movie, DescriptionBlock completion) {
  auto source = as<DetailsSource>(sourceForMovieDetails(movie));
  if (!movie->identifier() || !source->fetchRange({0, 1})) return {};
  source->setCompletionBlock([completion, weak = Weak<DetailsSource>(source)](auto&, auto& error) {
    bool isDescribed = !error || is<NSDictionary>(error->userInfo()[QWWebSourceErrorResultKey]);  // see DetailsSource
    completion(isDescribed                        ? Description::Received
               : isDenial(weak.get()->response()) ? Description::Denied
                                                  : Description::Unavailable);
  });
  return source;
}
Ref<QWFeedSource> QVDWebService::sourceForMovieWithIdentifier(const String& movie) {
  QVDDocument::sharedDocument()->removeAllObjectsForKey("singlemovie");
  return newSource(
      {.documentKey = "singlemovie", .resource = "films", .action = movie, .param = movie, .objectsKeyPath = {}});
}

// ---- the viewer's own lists

// Library lists are always complete, so a request for more returns an empty page.
static Ref<QWFeedSource> librarySource(const char* key) {
  auto source = feedSourceWithDocumentForKey(QVDDocument::sharedDocument(), key);
  source->setFetchBlock([](const Ref<QWFeedSource>& source, NSRange) {
    source->addItems(make<NSArray>());
    dropDeliveredPages(*source);
  });
  return registerSource(source);
}
Ref<QWFeedSource> QVDWebService::favorites() { return librarySource(QVDFavoritesKey); }
Ref<QWFeedSource> QVDWebService::downloaded() { return librarySource(QVDDownloadedKey); }

// ---- the newsletter

// Returns an error if the response or its status reports one, or if the response isn't from the catalogue, for example
// a login page of a public network. Otherwise returns null.
static Ref<NSError> newsletterError(const Object& answer, const Ref<NSHTTPURLResponse>& response) {
  auto details = as<NSDictionary>(answer);
  auto code = errorStatusIn(answer);
  if (!code && response && response->statusCode() >= 400) code = response->statusCode();
  if (!code && !details) code = -1;
  return code ? make<NSError>("QVDWebServiceDomain", code, details) : nullptr;
}
void QVDWebService::registerToNewsLetterUsingEmailCompletionBlock(const String& email, NewsLetterBlock completion) {
  auto list = CatalogueLanguage::ofInterface().newsletter;
  auto form = email ? stringWithQueryDictionary(dictionaryOf(
                          {{"email", email}, {"list_of_newsletter", list}, {"api_key", CatalogueSite::apiKey()}}))
                    : "";
  auto url = urlForAppsActionsParamParametersAppendAPIKeyApiVersion("newsletter", "subscribe", nullptr, nullptr, false,
                                                                    QVDCatalogueVersionOld);
  auto request = requestWithURLBody(url, make<NSData>(form->utf8()));
  request->setValueForHTTPHeaderField("application/x-www-form-urlencoded", "Content-Type");
  QWWebRequest::scheduledRequest(request, [completion](auto& answer, auto& response, auto& error) {
    if (completion) completion(error ? error : newsletterError(answer, response));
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
  QWWebRequest::scheduledRequest(url, [completion](auto& answer, auto& response, auto& error) {
    auto status = response ? response->statusCode() : 0;
    auto failure = error || status < 400 ? error : QVDWebRequest::errorForStatusCode(status);
    completion(failure ? nullptr : captionsFrom(answer), failure);
  });
}
