// Compares mapping films from JSON text to records with a parser and setters that were written for just these records.
#include <rapidjson/document.h>

#include "benchmarks/Comparison.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Mappings/QWMappingContext.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"

namespace {

class ListedFilm : public QWObject {
  OBJECT(ListedFilm, QWObject)
  PROPERTY(String, identifier, setIdentifier, Copy)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, summary, setSummary, Copy)
  PROPERTY(String, director, setDirector, Copy)
  PROPERTY(String, country, setCountry, Copy)
  PROPERTY(String, duration, setDuration, Copy)
  PROPERTY(int, type, setType)
  PROPERTY(int64_t, year, setYear)
  PROPERTY(double, rating, setRating)
  PROPERTY(bool, isFree, setIsFree)
};
IMPLEMENT(ListedFilm)

constexpr int filmCount = 10'000;

const std::string& response() {
  static const auto& json = *[] {
    std::string films;
    for (int i = 0; i < filmCount; ++i) {
      auto n = std::to_string(i);
      films += (i ? "," : "") + ("{\"slug\":\"film-" + n) + "\",\"title\":\"The film number " + n +
               "\",\"summary\":\"Somebody comes to town " + n + " and finds that nobody has waited.\"," +
               "\"director\":\"Anna Alba " + std::to_string(i % 500) + "\",\"country\":\"Canada\",\"time\":\"PT1H" +
               std::to_string(i % 60) + "M\",\"type\":" + std::to_string(i % 5) +
               ",\"release\":{\"year\":" + std::to_string(1950 + i % 70) + "},\"rating\":" + std::to_string(i % 10) +
               ".5,\"is_free\":true}";
    }
    return new std::string("[" + films + "]");
  }();
  return json;
}

void mapFilms(Run& run) {
  auto mappings = NSJSONSerialization::JSONObjectWithData(make<NSData>(
      R"({"@class": "ListedFilm", "identifier": "slug", "title": "title", "summary": "summary", "director": "director",
          "country": {"@keyPath": "country", "@optional": true}, "duration": "time", "type": "type",
          "year": "release.year", "rating": "rating", "isFree": {"@keyPath": "is_free", "@optional": true}})"));
  auto context = make<QWMappingContext>(as<NSMutableDictionary>(mappings), "films");
  auto data = make<NSData>(response());
  for (auto _ : run) {
    Ref<NSError> error;
    auto films = context->objectsFromValueError(NSJSONSerialization::JSONObjectWithData(data), &error);
    if (error || films->count() != filmCount) std::abort();
  }
}

void setFilms(Run& run) {
  auto text = [](auto& value) { return make<NSString>(std::string_view(value.GetString(), value.GetStringLength())); };
  for (auto _ : run) {
    rapidjson::Document json;
    json.Parse(response().data(), response().size());
    std::vector<Object> films;
    for (auto& value : json.GetArray()) {
      auto film = make<ListedFilm>();
      film->setIdentifier(text(value["slug"]));
      film->setTitle(text(value["title"]));
      film->setSummary(text(value["summary"]));
      film->setDirector(text(value["director"]));
      film->setCountry(text(value["country"]));
      film->setDuration(text(value["time"]));
      film->setType(value["type"].GetInt());
      film->setYear(value["release"]["year"].GetInt64());
      film->setRating(value["rating"].GetDouble());
      film->setIsFree(value["is_free"].GetBool());
      films.push_back(film);
    }
    if (films.size() != filmCount) std::abort();
  }
}

const bool row = compare("map-films", mapFilms, setFilms, filmCount);

}  // namespace
