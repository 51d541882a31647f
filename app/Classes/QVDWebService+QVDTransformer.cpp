// Turns parts of the catalogue's answers into what records hold. The mapping definitions name these operations; each
// answers nothing for a value of another kind than it takes.
#include "app/Classes/Answers.h"
#include "app/Classes/QVDMovie.h"
#include "app/Classes/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+Parsing.h"

using Value = const Object&;
using Error = Ref<NSError>*;

static auto& spaces() {
  static auto& all = *new auto(NSCharacterSet::characterSetWithCharactersInString(" \t"));
  return all;
}

// ---- texts

static Object noHtmlString(Class&, Value value, Error) { return stringByDeletingHTMLTags(as<NSString>(value)); }
static Object trimmedString(Class&, Value value, Error) {
  auto text = as<NSString>(value);
  return text ? text->stringByTrimmingCharactersInSet(spaces()) : text;
}
static Object directorString(Class&, Value value, Error) {
  auto people = as<NSArray>(value);
  if (!people) return as<NSString>(value);
  auto names = make<NSMutableArray>();
  for (auto& person : *people)
    names->addObject(format("%@ %@", valueAt(person, {"surname"}), valueAt(person, {"name"})));
  return names->componentsJoinedByString(", ");
}

// ---- addresses

static Object validateURL(Class& c, Value value, Error error) { return urlFrom(trimmedString(c, value, error)); }

static Object streamIn(const Object& formats) {
  for (auto usual : {"16/9", "4/3"})
    if (auto format = valueAt(formats, {usual})) return format;
  auto all = as<NSDictionary>(formats);
  return all && all->count() ? (*all->begin()).value : Object();
}
static Object movieStreamUrl(Class&, Value film, Error) {
  auto urls = make<NSMutableDictionary>();
  auto versions = as<NSDictionary>(valueAt(film, {"mobile_versions"}));
  for (auto& [name, formats, hash] : versions ? versions : make<NSDictionary>()) {
    auto stream = streamIn(formats);
    if (!stream) continue;
    auto quality = QVDStreamUrlResource::qualityNamed(as<NSString>(name));
    auto url = urlFrom(valueAt(stream, {"url"}));
    if (!quality)
      NSLog("WebService : + (QVDStreamUrlResource*)movieStreamUrl:(id)input, Resolution '%@' not supported", name);
    else if (url)
      urls->setObjectForKey(url, quality);
  }
  auto resource = make<QVDStreamUrlResource>();
  resource->setResolutionsUrls(urls);
  return resource;
}
static Object movieTTXTCaptions(Class&, Value value, Error) {
  auto captions = make<NSMutableDictionary>();
  for (auto language : {"fr", "en"})
    if (auto text = as<NSString>(valueAt(value, {language})))
      if (auto url = urlFrom(text->stringByReplacingOccurrencesOfStringWithString(" ", "")))
        captions->setObjectForKey(url, language);
  return captions;
}

// ---- kinds, numbers, dates

static Object featureType(Class&, Value value, Error) {
  static const std::pair<const char*, QVDFeatureType> types[] = {{"application", QVDFeatureTypeApplication},
                                                                 {"boxset", QVDFeatureTypeBoxSet},
                                                                 {"film", QVDFeatureTypeFilm},
                                                                 {"hyperlink", QVDFeatureTypeHyperlink},
                                                                 {"itunes", QVDFeatureTypeITunes}};
  auto text = as<NSString>(value);
  for (auto& [name, type] : types)
    if (text && text->isEqualToString(name)) return box(type);
  return box(QVDFeatureTypeFilm);
}
static Object numberValue(Class&, Value value, Error) {
  auto number = numberFrom(value);
  return number ? box(*number) : Object();
}
static Object flagValue(Class&, Value value, Error) {
  auto flag = flagFrom(value);
  return flag ? box(*flag) : Object();
}

[[maybe_unused]] static const bool extended = QVDWebService::theClass().extend({
    operation<noHtmlString>("noHtmlString:error:"),
    operation<trimmedString>("trimmedString:error:"),
    operation<directorString>("directorString:error:"),
    operation<movieStreamUrl>("movieStreamUrl:error:"),
    operation<featureType>("featureType:error:"),
    operation<validateURL>("validateURL:error:"),
    operation<movieTTXTCaptions>("movieTTXTCaptions:error:"),
    operation<numberValue>("numberValue:error:"),
    operation<flagValue>("flagValue:error:"),
});
