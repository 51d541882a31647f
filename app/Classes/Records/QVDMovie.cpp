#include "app/Classes/Records/QVDMovie.h"

#include "app/Classes/Framework/ResponseValues.h"
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"

IMPLEMENT(QVDMovie)

void QVDMovie::postInit() {
  setType(QVDFeatureTypeFilm);
  setIs_free(true);
  super::postInit();
}

static Ref<QVDImageResource> picture(const Ref<NSURL>& remote) {
  auto resource = make<QVDImageResource>();
  resource->setRemoteURL(remote);
  return resource;
}
static bool containsOnlyURLs(const Dictionary& captions) {
  for (auto& entry : captions)
    if (!is<NSURL>(entry.value)) return false;
  return true;
}

void QVDMovie::init(const Dictionary& film) {
  super::init();
  setIdentifier(textFrom(film["slug"]));
  setTitle(titleFrom(film["title"]));
  setSubtitle(titleFrom(film["subtitle"]));
  setSummary(storyFrom(film["summary"]));
  setDirector(titleFrom(film["director"]));
  setType(QVDFeatureType(numberFrom(film["type"]).value_or(QVDFeatureTypeFilm)));
  setDuration(textFrom(film["time"]));
  setFeatureContentURL(urlFrom(film["feature_image_URL"]));
  bigThumbnailURL()->setRemoteURL(urlFrom(film["big_thumbnail_URL"]));
  auto thumbnail = as<QVDImageResource>(film["thumbnail_URL"]);
  setThumbnailURL(thumbnail ? thumbnail : picture(urlFrom(film["thumbnail"])));
  if (auto stream = urlFrom(film["stream_URL"])) {
    setStreamURL(make<QVDStreamUrlResource>());
    streamURL()->setRemoteURL(stream);
  }
  setExpectedLength(uint64_t(numberFrom(film["expectedLength"]).value_or(0)));
  if (auto captions = as<NSDictionary>(film["captionsURLs"]); captions && containsOnlyURLs(captions))
    setCaptionsURLs(captions);
  setFeatureImageURL(as<NSURL>(film["featureImageURL"]));
  setFeatureIconURL(as<NSURL>(film["featureIconURL"]));
  setTrailer(urlFrom(valueAt(film, {"trailer", "480p", "16/9", "url"})));
  setIs_free(flagFrom(film["is_free"]).value_or(true));
}

// Archives of earlier versions contain texts with HTML, which are converted here.
bool QVDMovie::initWithCoder(NSCoder& coder) {
  if (!super::initWithCoder(coder)) return false;
  setTitle(titleFrom(title()));
  setSubtitle(titleFrom(subtitle()));
  setExcerpt(storyFrom(excerpt()));
  setSummary(storyFrom(summary()));
  setDirector(titleFrom(director()));
  return true;
}

Dictionary QVDMovie::dictionaryRepresentation() {
  auto address = [](const Ref<NSURL>& url) { return url ? url->absoluteString() : nullptr; };
  auto remote = [&](const Ref<QVDUrlResource>& resource) {
    return resource ? address(resource->remoteURL()) : nullptr;
  };
  const std::pair<const char*, Object> entries[] = {{"identifier", identifier()},
                                                    {"title", title()},
                                                    {"subtitle", subtitle()},
                                                    {"summary", summary()},
                                                    {"director", director()},
                                                    {"type", box(type())},
                                                    {"duration", duration()},
                                                    {"year", box(year())},
                                                    {"feature_image_URL", address(featureImageURL())},
                                                    {"big_thumbnail_URL", remote(bigThumbnailURL())},
                                                    {"thumbnail_URL", remote(thumbnailURL())},
                                                    {"stream_URL", remote(streamURL())},
                                                    {"expectedLength", box(expectedLength())},
                                                    {"captionsURLs", captionsURLs()},
                                                    {"featureImageURL", address(featureImageURL())},
                                                    {"featureIconURL", address(featureIconURL())}};
  auto film = make<NSMutableDictionary>();
  for (auto& [key, value] : entries) {
    if (!value) break;  // the entries after a missing value are left out, too
    film->setObjectForKey(value, key);
  }
  return film;
}

// ---- single properties

static constexpr char noIdentifier[] = "(noidentifier)";

String QVDMovie::identifier() const { return identifier_; }
void QVDMovie::setIdentifier(String identifier) {
  write<Copy>(identifier_, identifier && !identifier->length() ? noIdentifier : identifier, "identifier");
}
bool QVDMovie::canBeOpened() const {
  return featureContentURL_ || (identifier_ && !identifier_->isEqualToString(noIdentifier));
}
String QVDMovie::duration() const {
  return duration_ ? duration_->stringByReplacingOccurrencesOfStringWithString("PT", "") : nullptr;
}
void QVDMovie::setDuration(String duration) { write<Copy>(duration_, duration, "duration"); }
String QVDMovie::yearAndDuration() {
  if (!year()) return duration() ? duration() : "";
  return duration() ? format("%ld - %@", year(), duration()) : format("%ld", year());
}

Ref<QWFeedSource> QVDMovie::feedSourceForDetails() const { return feedSourceForDetails_; }
void QVDMovie::setFeedSourceForDetails(const Ref<QWFeedSource>& source) { feedSourceForDetails_ = source; }

// ---- identity

bool QVDMovie::isEqual(const Object& other) const {
  auto film = as<QVDMovie>(other);
  if (!film) return other && other->isEqual(self());  // a downloader also equals its film
  return identifier_ && equal(film->identifier_, identifier_);
}
size_t QVDMovie::hash() const { return identifier_ ? identifier_->hash() : 0; }
