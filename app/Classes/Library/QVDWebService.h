// Provides feed sources for the catalogue's lists, which they add to the shared document, and for the details of single
// films. Also registers for the newsletter and loads captions.
#pragma once
#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/Network/QWWebSource.h"

class MovieCaption;
class QVDPartner;

class QVDWebService : public NSObject {
  OBJECT(QVDWebService, NSObject)
  static Ref<QWFeedSource> sourceForFeaturedMovies();
  static Ref<QWFeedSource> sourceForChannels();
  static Ref<QWFeedSource> sourceForPartners();
  static Ref<QWFeedSource> sourceForMoviesVersion2(const String& channel);
  static Ref<QWFeedSource> sourceForMovies(const String& channel);
  static Ref<QWFeedSource> sourceForPartnerMoviesWithFilmCount(const String& partner, int64_t count);
  static Ref<QWFeedSource> sourceForSearchQueryLanguage(const String& query, const String& language);
  static Ref<QWFeedSource> sourceForRelatedMovies(const String& movie);
  static Ref<QWFeedSource> sourceForPartnerRelatedMovies(const String& movie);
  static Ref<QWFeedSource> sourceForMovieDetails(const Ref<QVDMovie>& movie);  // fills the properties of `movie`
  // Fetches the same details at once. The caller has to retain the source until the completion is called. Returns null
  // if no request was started, for example for a film without an identifier.
  enum class Description : uint8_t { Received, Denied, Unavailable };  // after Unavailable, a later attempt may succeed
  using DescriptionBlock = std::function<void(Description)>;
  static Ref<QWFeedSource> describeMovieCompletionBlock(const Ref<QVDMovie>& movie, DescriptionBlock completion);
  static Ref<QWFeedSource> sourceForMovieWithIdentifier(const String& movie);
  static Ref<QWFeedSource> mostPopular();
  static Ref<QWFeedSource> filmsForKids();
  static Ref<QWFeedSource> favorites();
  static Ref<QWFeedSource> downloaded();

  using NewsLetterBlock = std::function<void(const Ref<NSError>&)>;  // null after success
  static void registerToNewsLetterUsingEmailCompletionBlock(const String& email, NewsLetterBlock completion);
  // Loads captions from the web or from a file. Both arguments of the completion are null if the response has none.
  using CaptionsBlock = std::function<void(const Ref<MovieCaption>&, const Ref<NSError>&)>;
  static void fetchMovieCaptionsForFilmWithURLCompletionBlock(const Ref<NSURL>& url, CaptionsBlock completion);

  PROPERTY(Ref<QVDPartner>, partner1, setPartner1)
  PROPERTY(Ref<QVDPartner>, partner2, setPartner2)
};
