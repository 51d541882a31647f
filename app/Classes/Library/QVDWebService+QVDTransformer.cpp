// Converts values of the catalogue's responses to properties of records. The mapping definitions use these operations
// by name. A value of the wrong type gives null, except for streams and captions, which are then empty, and for the
// type of a feature, which is then a film.
#include "app/Classes/Catalogue/CatalogueLanguage.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Library/QVDWebService.h"
#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+Parsing.h"

using Value = const Object&;
using Error = Ref<NSError>*;

static auto& spaces() {
  static auto& all = *new auto(NSCharacterSet::characterSetWithCharactersInString(" \t"));
  return all;
}

// ---- texts

static Object noHtmlString(Class&, Value value, Error) { return stringByDeletingHTMLTags(textFrom(value)); }
static Object storyString(Class&, Value value, Error) { return storyFrom(value); }
static String trimmed(const String& text) { return text ? text->stringByTrimmingCharactersInSet(spaces()) : text; }
static Object trimmedString(Class&, Value value, Error) { return trimmed(textFrom(value)); }
static Object titleString(Class&, Value value, Error) { return trimmed(titleFrom(value)); }
static Object nameString(Class&, Value value, Error) { return nameFrom(value); }
static Object directorString(Class&, Value value, Error) {
  auto people = as<NSArray>(value);
  if (!people) return as<NSString>(value);
  auto names = make<NSMutableArray>();
  for (auto& person : *people) {
    auto name = make<NSMutableArray>();
    for (auto part : {"surname", "name"})
      if (auto text = textFrom(valueAt(person, {part})); text && text->length()) name->addObject(text);
    if (name->count()) names->addObject(name->componentsJoinedByString(" "));
  }
  return names->componentsJoinedByString(", ");
}
static Object peopleString(Class& c, Value value, Error error) { return titleFrom(directorString(c, value, error)); }

// ---- URLs

static Object validateURL(Class& c, Value value, Error error) { return urlFrom(trimmedString(c, value, error)); }

// Returns the URL of the first format that has one, because formats may be listed without a URL.
static Ref<NSURL> streamIn(const Object& formats) {
  for (auto usual : {"16/9", "4/3"})
    if (auto url = urlFrom(valueAt(formats, {usual, "url"}))) return url;
  if (auto all = as<NSDictionary>(formats))
    for (auto& format : *all)
      if (auto url = urlFrom(valueAt(format.value, {"url"}))) return url;
  return {};
}
static Object movieStreamUrl(Class&, Value film, Error) {
  auto urls = make<NSMutableDictionary>();
  auto versions = as<NSDictionary>(valueAt(film, {"mobile_versions"}));
  for (auto& [name, formats, hash] : versions ? versions : make<NSDictionary>()) {
    auto stream = streamIn(formats);
    if (!stream) continue;
    auto quality = QVDStreamUrlResource::qualityNamed(as<NSString>(name));
    if (quality)
      urls->setObjectForKey(stream, quality);
    else
      NSLog("WebService : + (QVDStreamUrlResource*)movieStreamUrl:(id)input, Resolution '%@' not supported", name);
  }
  auto resource = make<QVDStreamUrlResource>();
  resource->setResolutionsUrls(urls);
  return resource;
}
static Object movieTTXTCaptions(Class&, Value value, Error) {
  auto captions = make<NSMutableDictionary>();
  for (auto& language : CatalogueLanguage::all())
    if (auto url = urlFrom(valueAt(value, {language.code}))) captions->setObjectForKey(url, language.code);
  return captions;
}

// ---- types and numbers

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
    operation<storyString>("storyString:error:"),
    operation<trimmedString>("trimmedString:error:"),
    operation<titleString>("titleString:error:"),
    operation<nameString>("nameString:error:"),
    operation<directorString>("directorString:error:"),
    operation<peopleString>("peopleString:error:"),
    operation<movieStreamUrl>("movieStreamUrl:error:"),
    operation<featureType>("featureType:error:"),
    operation<validateURL>("validateURL:error:"),
    operation<movieTTXTCaptions>("movieTTXTCaptions:error:"),
    operation<numberValue>("numberValue:error:"),
    operation<flagValue>("flagValue:error:"),
});
