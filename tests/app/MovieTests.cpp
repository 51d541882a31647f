#include "app/Classes/Library/LibraryFiles.h"
#include "app/Classes/Library/QVDMovieDownloader.h"
#include "app/Classes/Records/MovieCaptionParser.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Archives/NSKeyedArchiver.h"
#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"
#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Runtime/Values/NSSet.h"
#include "tests/app/Viewer.h"

namespace {

using Movie = Viewer;
using Stream = Viewer;
using ViewerSettings = Viewer;

Ref<NSURL> url(const char* text) { return NSURL::URLWithString(text); }

TEST_F(Movie, IsCreatedFromAnyResponse) {
  auto movie = make<QVDMovie>(dictionaryOf({{"slug", "alba"},
                                            {"title", box(true)},
                                            {"thumbnail", "https://example.org/a.png"},
                                            {"stream_URL", "file:///etc/passwd"},
                                            {"captionsURLs", dictionaryOf({{"fr", "text"}})},
                                            {"trailer", "none"},
                                            {"time", "PT1H32M"},
                                            {"is_free", box(0)}}));
  movie->setYear(1952);
  EXPECT_EQ(movie->yearAndDuration()->utf8(), "1952 - 1H32M");
  movie->setDuration(nullptr);
  EXPECT_EQ(movie->yearAndDuration()->utf8(), "1952");
  movie->setYear(0);
  EXPECT_EQ(movie->yearAndDuration()->utf8(), "");
  movie->setDuration("PT3M");
  EXPECT_EQ(movie->yearAndDuration()->utf8(), "3M");
  EXPECT_TRUE(equal(movie->thumbnailURL()->url(), url("https://example.org/a.png")));
  EXPECT_FALSE(movie->title() || movie->streamURL() || movie->captionsURLs() || movie->trailer() || movie->is_free());
  EXPECT_TRUE(movie->bigThumbnailURL() && !movie->bigThumbnailURL()->url());
  EXPECT_EQ(movie->dictionaryRepresentation()->description()->utf8(),
            dictionaryOf({{"identifier", "alba"}})->description()->utf8());
  movie->setIdentifier("");
  EXPECT_EQ(movie->identifier()->utf8(), "(noidentifier)");
  EXPECT_TRUE(make<QVDMovie>(make<NSDictionary>())->is_free());
}

TEST_F(Movie, IsIdentifiedByItsIdentifier) {
  auto movie = film("a"), same = film("a"), nameless = film(nullptr);
  auto downloader = make<QVDMovieDownloader>();
  downloader->setMovie(movie);
  EXPECT_TRUE(same->isEqual(movie) && same->isEqual(downloader) && downloader->isEqual(same));
  EXPECT_FALSE(nameless->isEqual(film(nullptr)) || movie->isEqual(film("b")) || movie->isEqual("a"));
  movie = nullptr;
  EXPECT_FALSE(downloader->isEqual(same));
}

TEST_F(Movie, IsCopiedAndArchivedWithItsResources) {
  auto movie = film("a");
  movie->thumbnailURL()->setRemoteURL(url("https://example.org/a.png"));
  movie->setDownloadedDate(NSDate::date());
  movie->setDuration("PT3M");
  movie->setTitle("L&rsquo;hiver");  // earlier versions stored titles like this
  auto copy = as<QVDMovie>(movie->copy());
  EXPECT_NE(copy->thumbnailURL(), movie->thumbnailURL());
  EXPECT_TRUE(equal(copy->thumbnailURL()->remoteURL(), movie->thumbnailURL()->remoteURL()));
  auto data = NSKeyedArchiver::archivedDataWithRootObject(movie);
  auto read = as<QVDMovie>(NSKeyedUnarchiver::unarchiveObjectWithData(data));
  ASSERT_TRUE(read);
  EXPECT_TRUE(read->isEqual(movie) && equal(read->downloadedDate(), movie->downloadedDate()));
  EXPECT_TRUE(equal(read->thumbnailURL()->remoteURL(), movie->thumbnailURL()->remoteURL()));
  EXPECT_EQ(read->duration()->utf8(), "3M");
  EXPECT_EQ(read->title()->utf8(), "L’hiver");
  EXPECT_FALSE(log.has("Do migration if needed")) << log.lines[0];
}

TEST_F(Stream, MatchesTheSettingsAndTheNetwork) {
  auto u1 = url("https://e.org/1"), u2 = url("https://e.org/2"), u3 = url("https://e.org/3"),
       u4 = url("https://e.org/4");
  auto stream = make<QVDStreamUrlResource>();
  stream->setRemoteURL(u1);
  clock.step();
  settings()->setMoviesWifiQuality(QVDMovieQuality720p);
  EXPECT_EQ(stream->remoteURL(), u1) << "the stream has a single address";
  stream->setResolutionsUrls(dictionaryOf({{box(2), u2}, {box(3), u3}, {box(4), u4}}));
  EXPECT_EQ(stream->remoteURL(), u3);
  settings()->setMoviesWifiQuality(QVDMovieQuality480pHQ);
  EXPECT_EQ(stream->remoteURL(), u2);
  NetworkReachability::setStatus(ReachableViaWWAN);
  clock.step();
  EXPECT_EQ(stream->remoteURL(), u4) << "the wanted quality and lower ones are missing";
  settings()->setMovies3GQuality(QVDMovieQuality720p);
  EXPECT_EQ(stream->remoteURL(), u3);
  NetworkReachability::setStatus(NotReachable);
  clock.step();
  EXPECT_EQ(stream->remoteURL(), u4);

  auto data = NSKeyedArchiver::archivedDataWithRootObject(stream);
  NetworkReachability::setStatus(ReachableViaWiFi);
  stream = as<QVDStreamUrlResource>(NSKeyedUnarchiver::unarchiveObjectWithData(data));
  EXPECT_TRUE(equal(stream->remoteURL(), u2)) << "the address suits the network at the time of reading, not of writing";
  stream->setResolutionsUrls(make<NSDictionary>());
  EXPECT_FALSE(stream->remoteURL()) << "the address was one of the removed ones";
}

TEST_F(Stream, IsTheLocalFileUnlessThatIsEmpty) {
  auto stream = make<QVDStreamUrlResource>();
  stream->setRemoteURL(url("https://e.org/1"));
  stream->setLocalURL(NSURL::fileURLWithPath(home.write("a.mp4", "")));
  EXPECT_EQ(stream->url(), stream->remoteURL());
  home.write("a.mp4", "film");
  EXPECT_EQ(stream->url(), stream->localURL());
}

TEST_F(ViewerSettings, HaveDefaultsAndAreStored) {
  EXPECT_EQ(settings()->moviesWifiQuality(), QVDMovieQuality1080p);
  EXPECT_EQ(settings()->movies3GQuality(), QVDMovieQuality360p);
  EXPECT_FALSE(settings()->captionsEnabled() || settings()->newsLetterEnabled() || settings()->moviesLanguage());
  settings()->setMoviesWifiQuality(QVDMovieQuality480pHQ);
  settings()->setCaptionsLanguage("fr");
  restart();
  EXPECT_EQ(settings()->moviesWifiQuality(), QVDMovieQuality480pHQ);
  EXPECT_TRUE(settings()->captionsEnabled());
}

TEST_F(ViewerSettings, StartInTheLanguageThatTheViewerChose) {
  auto languageAfterStart = [&](const char* device) {
    restart();
    settings()->restoreMoviesLanguage(device);
    EXPECT_TRUE(equal(QWLocalizationManager::sharedManager()->language(), settings()->moviesLanguage()));
    return settings()->moviesLanguage()->utf8();
  };
  EXPECT_EQ(languageAfterStart("fr"), "fr");
  EXPECT_EQ(languageAfterStart("en"), "en") << "the viewer hasn't chosen a language yet";
  settings()->setMoviesLanguage("fr");
  EXPECT_TRUE(equal(QWLocalizationManager::sharedManager()->language(), "fr"));
  QWLocalizationManager::sharedManager()->setLanguage("en");
  EXPECT_EQ(languageAfterStart("en"), "fr");
  QVDUserDefaults::commandLineLanguage = "en";
  EXPECT_EQ(languageAfterStart("fr"), "en");
  QVDUserDefaults::commandLineLanguage.clear();
  EXPECT_EQ(languageAfterStart("en"), "fr");
}

TEST_F(ViewerSettings, AreListedInTheOrderOfTheInterface) {
  auto offeredValues = [&](const char* property) {
    auto attributes = *make<QWProperty>(settings(), property)->extendedAttributes();
    auto numbers = attributes.enumDescriptor();
    auto values = make<NSMutableArray>();
    for (auto& entry : numbers ? numbers->valuesAndLabels() : attributes.valuesAndLabels())
      values->insertObjectAtIndex(entry.value, 0);  // reversed, because sorted values wouldn't test the order
    auto order = [&](auto& a, auto& b) { return attributes.sortingBlock()(a, nullptr, b, nullptr); };
    return values->sortedArrayUsingComparator(order)->componentsJoinedByString(",")->utf8();
  };
  QWLocalizationManager::sharedManager()->setLanguage("fr");
  EXPECT_EQ(offeredValues("captionsLanguage"), ",fr,en");
  QWLocalizationManager::sharedManager()->setLanguage("en");
  EXPECT_EQ(offeredValues("captionsLanguage"), ",en,fr");
  EXPECT_EQ(offeredValues("moviesLanguage"), "en,fr");
  EXPECT_EQ(offeredValues("moviesWifiQuality"), "0,1,2,3,4");
  QWLocalizationManager::sharedManager()->resetToSystemDefaultLanguage();
  QWPropertyExtendedAttributes attributes;
  settings()->newsLetterEmailExtendedAttributes(attributes);
  settings()->setNewsLetterEmail("ada@example.org");
  EXPECT_TRUE(attributes.validationPredicate()->evaluateWithObject("no address"));
  settings()->setNewsLetterEmail("ada");
  EXPECT_FALSE(attributes.validationPredicate()->evaluateWithObject("ada@example.org"));
}

TEST(StringTables, HaveTheSameKeysInBothLanguages) {
  for (auto name : {"Localizable", "QVD", "QW"}) {
    auto keys = [&](const char* language) {
      auto table = dictionaryWithContentsOfFile(format("resources/%s.lproj/%s.strings", language, name));
      return make<NSSet>(table->allKeys());
    };
    EXPECT_TRUE(equal(keys("en"), keys("fr"))) << name;
    EXPECT_GT(keys("en")->count(), 0u) << name;
  }
}

TEST(Captions, AreSortedByTime) {
  auto captions = MovieCaptionParser::movieCaptionFromXMLString(
      "<TextStream version='1.1'><TextStreamHeader width='640' height='80' translation_y='280'><TextSampleDescription>"
      "<FontTable><FontTableEntry fontName='Arial'/></FontTable><TextBox top='1' left='2' bottom='11' right='22'/>"
      "</TextSampleDescription></TextStreamHeader><TextSample sampleTime='00:01:02.500'>later</TextSample>"
      "<TextSample sampleTime='soon'>never</TextSample><TextSample sampleTime='3' text='first'/></TextStream>");
  ASSERT_TRUE(captions);
  EXPECT_EQ(captions->headerBox(), CGRectMake(0, 280, 640, 80));
  EXPECT_EQ(captions->textBox(), CGRectMake(2, 1, 20, 10));
  EXPECT_EQ(captions->fontName()->utf8(), "Arial");
  std::string samples;
  for (auto& sample : captions->samples())
    samples += format("%g %@;", as<MovieCaptionSample>(sample)->time(), as<MovieCaptionSample>(sample)->text())->utf8();
  EXPECT_EQ(samples, "3 first;62.5 later;");
  EXPECT_FALSE(MovieCaptionParser::movieCaptionFromXMLString("<html/>"));
  EXPECT_FALSE(MovieCaptionParser::movieCaptionFromXMLString("no XML"));
}

}  // namespace
