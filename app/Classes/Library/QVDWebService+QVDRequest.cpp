#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Library/QVDWebService+QVDRequest.h"
#include "app/Classes/Records/QVDChannel.h"
#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Network/QWWebRequest+StandardRequests.h"
#include "platform/Runtime/Values/NSNull.h"

// ---- URLs

// Returns whether the name would lead to another folder of the site.
static bool leavesFolder(const String& name) {
  return name && (name->isEqualToString(".") || name->isEqualToString(".."));
}

static String addressForOlderVersion(const String& base, std::initializer_list<String> names, const Dictionary& query) {
  std::string path;
  for (auto& name : names)
    if (name) path += (path.empty() ? "" : "/") + CatalogueSite::percentEscaped(name);
  auto text = base->utf8() + path;
  return query->count() ? text + "?" + stringWithQueryDictionary(query)->utf8() : text;
}

static String addressForNewestVersion(const String& apps, const String& actions, const String& param,
                                      const Dictionary& parameters) {
  constexpr int64_t listPage = 200, searchPage = 10000;
  auto base = CatalogueSite::address(CatalogueSite::deviceLanguage())->utf8() + "api/v4/";
  auto key = CatalogueSite::apiKey(), locale = CatalogueSite::moviesLanguage();
  auto name = CatalogueSite::percentEscaped(param), path = base + apps->utf8() + "/" + name;
  auto number = parameters ? numberFrom(parameters["page"]).value_or(1) : 1;
  if (apps->isEqualToString("films")) {
    bool isRelated = actions && actions->isEqualToString("related-films");
    return format("%s%s?api_key=%@&locale=%@&per_page=%i&page=%i", path, isRelated ? "/related-films" : "", key, locale,
                  listPage, number);
  }
  if (apps->isEqualToString("partners")) {
    bool isFrench = param && param->isEqualToString(CatalogueSite::frenchOnlyPartner());
    return format("%s/films?api_key=%@&locale=%@&per_page=%i&page=%i", path, key, isFrench ? "fr" : locale, listPage,
                  number);
  }
  if (apps->isEqualToString("channels"))
    return format("%s/films?api_key=%@&per_page=%i&page=%i&locale=%@", path, key, listPage, number, locale);
  if (!apps->isEqualToString("search")) return {};
  auto words = CatalogueSite::percentEscaped(parameters ? as<NSString>(parameters["search_keywords"]) : nullptr);
  auto language = actions ? "&locale=" + CatalogueSite::percentEscaped(actions) : "";
  return format("%sfilms?q=%s&api_key=%@&per_page=%i&page=%i%s", base, words, key, searchPage, number, language);
}

Ref<NSURL> urlForAppsActionsParamParametersAppendAPIKeyApiVersion(const String& apps, const String& actions,
                                                                  const String& param, const Dictionary& parameters,
                                                                  bool appendAPIKey, int32_t apiVersion) {
  if (leavesFolder(apps) || leavesFolder(actions) || leavesFolder(param)) return {};
  if (apiVersion == QVDCatalogueVersionNew)
    return NSURL::URLWithString(addressForNewestVersion(apps, actions, param, parameters));
  if (apiVersion != QVDCatalogueVersionOld && apiVersion != QVDCatalogueVersionSite) return {};

  auto query = make<NSMutableDictionary>();
  if (appendAPIKey) query->setObjectForKey(CatalogueSite::apiKey(), "api_key");
  auto base = CatalogueSite::address(CatalogueSite::deviceLanguage());
  if (apiVersion == QVDCatalogueVersionSite)
    query->addEntriesFromDictionary(dictionaryOf({{"version", "3"}, {"accept", "application/json"}}));
  else
    base = base->stringByAppendingString("api/v2/json/");
  if (parameters) query->addEntriesFromDictionary(parameters);
  return NSURL::URLWithString(addressForOlderVersion(base, {apps, actions, param}, query));
}

// ---- requests

// Returns the requested part of the response, or null if the response reports an error or lacks that part. Without a
// key path, the response itself is a film.
static Object objectsIn(const Object& answer, const String& keyPath) {
  if (errorStatusIn(answer)) return {};
  if (!keyPath) return textFrom(valueAt(answer, {"slug"})) ? answer : Object();
  auto value = answer;
  for (auto& key : keyPath->componentsSeparatedByString(".")) value = valueAt(value, {as<NSString>(key)});
  return value;
}
static Object limitedList(const Object& objects, int64_t maximum) {
  auto list = is<NSDictionary>(objects) ? arrayOf(objects) : as<NSArray>(objects);
  bool isTooLong = list && maximum > 0 && list->count() > size_t(maximum);
  return isTooLong ? list->subarrayWithRange({0, uint64_t(maximum)}) : list;
}

// Records that can't be opened aren't listed. They are replaced by null, so that the page keeps its length.
static bool canBeOpened(const Object& record) {
  auto film = as<QVDMovie>(record);
  auto channel = as<QVDChannel>(record);
  return film ? film->canBeOpened() : channel && channel->name();
}
static Object replaceUnavailableRecords(const Object& answer) {
  auto records = as<NSArray>(answer);
  if (!records) return answer;
  auto page = make<NSMutableArray>();
  for (auto& record : *records) page->addObject(canBeOpened(record) ? record : NSNull::null());
  return page;
}

static Ref<NSURL> urlOf(const CatalogueFeed& feed, NSRange range) {
  auto language = CatalogueSite::moviesLanguage();
  auto parameters = make<NSMutableDictionary>();
  if (feed.parameters) parameters->addEntriesFromDictionary(feed.parameters);
  if (feed.apiVersion == QVDCatalogueVersionNew) {
    parameters->setObjectForKey(box(feed.page), "page");
  } else {
    parameters->setObjectForKey(format("%lu", range.length), "qte");
    parameters->setObjectForKey(format("%lu", range.location), "at_index");
  }
  auto url = urlForAppsActionsParamParametersApiVersion(
      feed.resource, feed.language == CatalogueFeed::InAction ? language : feed.action,
      feed.language == CatalogueFeed::InParam ? language : feed.param, parameters, feed.apiVersion);
  if (!url) NSLog("Request URL is NULL for %@ with params %@", url, parameters);  // the request will fail
  return url;
}

Ref<QWWebRequest> requestForFeedRangeObjectToComplete(const CatalogueFeed& feed, NSRange range,
                                                      const Object& objectToComplete) {
  auto url = urlOf(feed, range);
  auto extractObjects = [path = feed.objectsKeyPath](const Dictionary& answer) { return objectsIn(answer, path); };
  auto extractList = [extractObjects, most = feed.maximumCount](const Dictionary& answer) {
    return limitedList(extractObjects(answer), most);
  };
  Ref<QWWebRequest> request;
  if (objectToComplete) {
    request = requestForObjectUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
        objectToComplete, url, nullptr, nullptr, feed.mappings, extractObjects, nullptr, nullptr);
  } else {
    request = requestForObjectsWithUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
        url, nullptr, nullptr, feed.mappings, extractList, nullptr, nullptr);
    request->setTransformBlock([records = request->transformBlock()](const Object& answer) {
      return replaceUnavailableRecords(records(answer));
    });
  }
  request->setValueForHTTPHeaderField(CatalogueSite::memberToken(), CatalogueSite::memberTokenHeader);
  return request;
}
