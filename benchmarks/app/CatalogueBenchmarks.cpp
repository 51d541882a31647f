// Compares loading a page of the catalogue into the document's list with reading the same response into plain
// structures.
#include <curl/curl.h>
#include <rapidjson/document.h>

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "benchmarks/Comparison.h"
#include "catalogue/Catalogue.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "tests/Folder.h"

namespace {

constexpr int filmCount = 200;

// A catalogue that always sends the same stored page, so that only reading it is measured.
struct Service {
  Service() {
    catalogue.setLength(filmCount);
    catalogue.writeBundle("resources", bundle.path->utf8());
    NSBundle::setMainBundle(NSBundle::bundleWithPath(bundle.path));
    CatalogueSite::prepare();
    QWMappingManager::defaultManager()->loadContentOfFileNamed("QVDMappings");
    sharedInstance<QVDUserDefaults>()->setMoviesLanguage("en");
    address =
        catalogue.address("api/v4/channels/drama/films?per_page=200&page=1&locale=en&api_key=") + Catalogue::apiKey;
    page = load();
    catalogue.answerInstead(
        "drama", [this](auto& e) { e.answer(200, page, "Content-Type: application/json\r\n"); }, 0);
  }
  ~Service() {
    curl_easy_cleanup(curl);
    QWMappingManager::defaultManager()->setTree(nullptr);
    NSBundle::setMainBundle(previousBundle);
  }

  std::string load() {
    std::string body;
    auto authority = catalogue.authority();
    curl_blob trusted{authority.data(), authority.size(), CURL_BLOB_COPY};
    curl_easy_setopt(curl, CURLOPT_URL, address.c_str());
    curl_easy_setopt(curl, CURLOPT_CAINFO_BLOB, &trusted);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &body);
    curl_easy_setopt(
        curl, CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t, size_t count, void* to) {
          static_cast<std::string*>(to)->append(bytes, count);
          return count;
        });
    curl_easy_perform(curl);
    return body;
  }

  Ref<NSBundle> previousBundle = NSBundle::mainBundle();
  Home home;
  Folder bundle;
  Catalogue catalogue;
  CURL* curl = curl_easy_init();
  std::string address, page;
};

void ours(Run& run) {
  Service service;
  auto document = QVDDocument::sharedDocument();
  auto films = document->objectsForKey("drama");
  for (auto _ : run) {
    document->removeAllObjectsForKey("drama");
    fetchNextItems(QVDWebService::sourceForMovies("drama"), filmCount);
    while (films->count() < filmCount)
      NSRunLoop::mainRunLoop()->runModeBeforeDate(NSDefaultRunLoopMode, NSDate::dateWithTimeIntervalSinceNow(1));
  }
  document->setDataSourceForKey(nullptr, "drama");
  document->removeAllObjectsForKey("drama");
}

struct Film {
  std::string slug, type, title, subtitle, excerpt, summary, director, time, thumbnail, bigThumbnail, trailer, partner;
  std::map<std::string, std::string> streams, captions;
  int64_t year = 0;
  bool isFree = true;
};
void peer(Run& run) {
  Service service;
  for (auto _ : run) {
    rapidjson::Document answer;
    answer.Parse(service.load().c_str());
    std::vector<Film> films;
    for (auto& entry : answer["data"].GetArray()) {
      auto& f = films.emplace_back();
      for (auto& [name, field] : {std::pair{"slug", &Film::slug},
                                  {"type", &Film::type},
                                  {"title", &Film::title},
                                  {"subtitle", &Film::subtitle},
                                  {"excerpt", &Film::excerpt},
                                  {"summary", &Film::summary},
                                  {"time", &Film::time},
                                  {"thumbnail", &Film::thumbnail},
                                  {"big_thumbnail_URL", &Film::bigThumbnail},
                                  {"partner_slug", &Film::partner}})
        f.*field = entry[name].GetString();
      for (auto& person : entry["director"].GetArray())
        f.director += std::string(person["surname"].GetString()) + " " + person["name"].GetString();
      for (auto& version : entry["mobile_versions"].GetObject())
        f.streams[version.name.GetString()] = version.value["16/9"]["url"].GetString();
      for (auto& captions : entry["captions"].GetObject())
        f.captions[captions.name.GetString()] = captions.value.GetString();
      if (auto& trailers = entry["trailer"]; trailers.HasMember("480p"))  // some films have none
        f.trailer = trailers["480p"]["16/9"]["url"].GetString();
      f.year = entry["year"].GetInt64();
      f.isFree = entry["is_free"].GetBool();
    }
    if (films.size() != filmCount) run.SkipWithError("films are missing");
  }
}

const bool page = compare("page", ours, peer, filmCount);

}  // namespace
