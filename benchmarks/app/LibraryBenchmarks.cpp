// Compares saving and loading the viewer's favourites with doing so for the same fields in plain structures.
#include <rapidjson/document.h>
#include <rapidjson/writer.h>

#include <fstream>
#include <map>
#include <sstream>

#include "app/Classes/Library/QVDDocument.h"
#include "benchmarks/Comparison.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "tests/Folder.h"

namespace {

constexpr int favouriteCount = 1000;

struct Favourite {
  std::string identifier, title, subtitle, excerpt, summary, director, duration, partner;
  std::string bigThumbnail, bigThumbnailHere, thumbnail, thumbnailHere, stream, trailer;
  std::map<std::string, std::string> captions;
  int64_t type = 0, year = 0, expectedLength = 0, downloading = 0;
  double downloadedDate = 0, timeLeft = 0;
  bool isFree = true;

  template <class F>
  static void texts(F each) {
    each("identifier", &Favourite::identifier), each("title", &Favourite::title),
        each("subtitle", &Favourite::subtitle);
    each("excerpt", &Favourite::excerpt), each("summary", &Favourite::summary), each("director", &Favourite::director);
    each("duration", &Favourite::duration), each("partner", &Favourite::partner);
    each("bigThumbnail", &Favourite::bigThumbnail), each("bigThumbnailHere", &Favourite::bigThumbnailHere);
    each("thumbnail", &Favourite::thumbnail), each("thumbnailHere", &Favourite::thumbnailHere);
    each("stream", &Favourite::stream), each("trailer", &Favourite::trailer);
  }
  template <class F>
  static void numbers(F each) {
    each("type", &Favourite::type), each("year", &Favourite::year);
    each("expectedLength", &Favourite::expectedLength), each("downloading", &Favourite::downloading);
  }
};

Favourite favourite(int i, const std::string& picture) {
  auto number = std::to_string(i), site = "https://www.example.org/films/" + number;
  Favourite f;
  f.identifier = "film-" + number;
  f.title = "The Keeper of Light " + number;
  f.subtitle = "Rosalie Quintal";
  f.excerpt = "Eight lighthouses on the coast have gone dark.";
  f.summary = f.excerpt + " The woman who keeps the ninth answers letters that were meant for all of them, " + number;
  f.director = "Rosalie Quintal, Émile Savard";
  f.duration = "1H32M";
  f.partner = "north-light";
  f.bigThumbnail = site + "/big.jpg", f.thumbnail = site + "/small.jpg", f.trailer = site + "/trailer.mp4";
  f.bigThumbnailHere = f.thumbnailHere = "file://" + picture;
  f.stream = site + "/480p.mp4";
  f.captions = {{"en", site + "/en.ttxt"}, {"fr", site + "/fr.ttxt"}};
  f.year = 1950 + i % 60;
  return f;
}
Ref<QVDMovie> movie(const Favourite& f) {
  auto url = [](const std::string& text) { return NSURL::URLWithString(text); };
  auto movie = make<QVDMovie>();
  movie->setIdentifier(f.identifier), movie->setTitle(f.title), movie->setSubtitle(f.subtitle);
  movie->setExcerpt(f.excerpt), movie->setSummary(f.summary), movie->setDirector(f.director);
  movie->setDuration(f.duration), movie->setPartner_slug(f.partner), movie->setYear(f.year);
  movie->bigThumbnailURL()->setRemoteURL(url(f.bigThumbnail)), movie->thumbnailURL()->setRemoteURL(url(f.thumbnail));
  movie->bigThumbnailURL()->setLocalURL(url(f.bigThumbnailHere)),
      movie->thumbnailURL()->setLocalURL(url(f.thumbnailHere));
  movie->setStreamURL(make<QVDStreamUrlResource>());
  movie->streamURL()->setRemoteURL(url(f.stream));
  movie->setTrailer(url(f.trailer));
  movie->setCaptionsURLs(dictionaryOf({{"en", url(f.captions.at("en"))}, {"fr", url(f.captions.at("fr"))}}));
  return movie;
}

void ours(Run& run) {
  Home home;
  auto picture = home.write("picture.png", "picture")->utf8();
  auto all = make<NSMutableArray>();
  for (int i = 0; i < favouriteCount; ++i) all->addObject(movie(favourite(i, picture)));
  auto document = make<QVDDocument>();
  document->addObjectsForKey(all, QVDFavoritesKey);
  for (auto _ : run) {
    document->saveObjectsForKey(QVDFavoritesKey);
    if (make<QVDDocument>()->objectsForKey(QVDFavoritesKey)->count() != favouriteCount)
      run.SkipWithError("favourites are missing");
    NSRunLoop::mainRunLoop()->runFor(0);
  }
}

std::string jsonOf(const std::vector<Favourite>& all) {
  rapidjson::StringBuffer text;
  rapidjson::Writer<rapidjson::StringBuffer> json(text);
  json.StartArray();
  for (auto& f : all) {
    json.StartObject();
    Favourite::texts([&](auto name, auto field) { json.Key(name), json.String((f.*field).c_str()); });
    Favourite::numbers([&](auto name, auto field) { json.Key(name), json.Int64(f.*field); });
    json.Key("downloadedDate"), json.Double(f.downloadedDate), json.Key("timeLeft"), json.Double(f.timeLeft);
    json.Key("isFree"), json.Bool(f.isFree);
    json.Key("captions"), json.StartObject();
    for (auto& [language, url] : f.captions) json.Key(language.c_str()), json.String(url.c_str());
    json.EndObject();
    json.EndObject();
  }
  json.EndArray();
  return text.GetString();
}
std::vector<Favourite> read(const std::string& text) {
  rapidjson::Document document;
  document.Parse(text.c_str());
  std::vector<Favourite> all;
  for (auto& entry : document.GetArray()) {
    auto& f = all.emplace_back();
    Favourite::texts([&](auto name, auto field) { f.*field = entry[name].GetString(); });
    Favourite::numbers([&](auto name, auto field) { f.*field = entry[name].GetInt64(); });
    f.downloadedDate = entry["downloadedDate"].GetDouble(), f.timeLeft = entry["timeLeft"].GetDouble();
    f.isFree = entry["isFree"].GetBool();
    for (auto& caption : entry["captions"].GetObject())
      f.captions[caption.name.GetString()] = caption.value.GetString();
  }
  return all;
}
void peer(Run& run) {
  Home home;
  std::vector<Favourite> all;
  for (int i = 0; i < favouriteCount; ++i) all.push_back(favourite(i, "/picture.png"));
  auto path = home.at("favourites.json");
  for (auto _ : run) {
    make<NSData>(jsonOf(all))->writeToFileAtomically(path);
    if (read(NSData::dataWithContentsOfFile(path)->string()).size() != favouriteCount)
      run.SkipWithError("favourites are missing");
  }
}

const bool library = compare("library", ours, peer, favouriteCount);

}  // namespace
