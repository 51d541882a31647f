#include <gtest/gtest.h>

#include "app/Classes/Framework/QVDCache.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Records/QVDPartner.h"
#include "app/Classes/Records/QVDRentals.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Time/NSTimeZone.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "tests/Log.h"

namespace {

TEST(Responses, AreReadOnlyIfTheirTypeFits) {
  EXPECT_EQ(numberFrom("1952"), 1952);
  EXPECT_EQ(numberFrom(box(3)), 3);
  for (auto& other : {Object("19a"), Object(""), Object(NSNull::null()), Object(), box(true), Object(arrayOf(1))})
    EXPECT_FALSE(numberFrom(other)) << other->description()->utf8();
  EXPECT_EQ(flagFrom(box(false)), false);
  EXPECT_EQ(flagFrom(box(1)), true);
  EXPECT_FALSE(flagFrom(box(2)));
  EXPECT_EQ(flagFrom("False"), false);
  EXPECT_EQ(flagFrom("yes"), true);
  EXPECT_FALSE(flagFrom("perhaps"));
  EXPECT_TRUE(equal(textFrom(box(1917)), "1917"));
  EXPECT_FALSE(textFrom(box(true)) || textFrom(NSNull::null()));
  EXPECT_TRUE(urlFrom("https://example.org/a"));
  for (auto text : {"file:///etc/passwd", " FILE:/etc/passwd", "no address"}) EXPECT_FALSE(urlFrom(text)) << text;
  auto film = dictionaryOf({{"trailer", dictionaryOf({{"480p", "gone"}})}});
  EXPECT_EQ(valueAt(film, {"trailer", "480p"})->description()->utf8(), "gone");
  EXPECT_FALSE(valueAt(film, {"trailer", "480p", "16/9", "url"}));
}

TEST(Responses, ContainDatesWithAndWithoutATimeZone) {
  auto previousZone = NSTimeZone::defaultTimeZone();
  NSTimeZone::setDefaultTimeZone(NSTimeZone::timeZoneWithName("GMT+2"));
  constexpr double noon = 1457611200;  // 2016-03-10 12:00:00 UTC
  const std::pair<const char*, double> cases[] = {{"2016-03-10T12:00:00", noon - 7200},
                                                  {"2016-03-10T12:00:00.125", noon - 7200},
                                                  {"2016-03-10T12:00:00Z", noon},
                                                  {"2016-03-10T12:00:00.000Z", noon},
                                                  {"2016-03-10T12:00:00+01:00", noon - 3600}};
  for (auto& [text, seconds] : cases) {
    auto date = dateFrom(text);
    EXPECT_TRUE(date && date->timeIntervalSince1970() == seconds) << text;
  }
  for (auto text : {"", "tomorrow", "2016-03-10", "2016-13-10T12:00:00", "2016-03-10T12:00:00 or so"})
    EXPECT_FALSE(dateFrom(text)) << text;
  EXPECT_FALSE(dateFrom(box(1)));
  NSTimeZone::setDefaultTimeZone(previousZone);
}

TEST(Responses, ContainAddressesThatNeedEncoding) {
  const std::pair<const char*, const char*> cases[] = {
      {"https://e.org/a%20b.mp4?t=%C3%A9&u=[1]", "https://e.org/a%20b.mp4?t=%C3%A9&u=[1]"},
      {"HTTP://e.org/L’été|1 100%.mp4\n", "http://e.org/L%E2%80%99%C3%A9t%C3%A9%7C1%20100%25.mp4"}};
  for (auto& [text, address] : cases) {
    auto url = urlFrom(text);
    EXPECT_EQ(url ? url->absoluteString()->utf8() : "nothing", address);
  }
}

TEST(Responses, ContainHTMLTexts) {
  EXPECT_EQ(titleFrom("Tom &amp;<br>Anna")->utf8(), "Tom & Anna");
  EXPECT_EQ(titleFrom("Tom\nAnna")->utf8(), "Tom\nAnna");
  EXPECT_EQ(storyFrom("<p>Tom</p><p>Anna</p>")->utf8(), "Tom\nAnna");
}

TEST(Records, ReadTheirValuesFromAResponse) {
  auto partner = make<QVDPartner>(dictionaryOf({{"slug", "north"}, {"name", box(7)}, {"thumbnail", "file:///a"}}));
  EXPECT_TRUE(equal(partner->slug(), "north"));
  EXPECT_TRUE(equal(partner->name(), "7"));
  EXPECT_FALSE(partner->thumbnail() || partner->createdAt());
  auto rental = make<QVDRentals>();
  rental->initRentalWithDictionary(
      dictionaryOf({{"film_slug", box(1917)}, {"expiration_date", "2016-03-10T12:00:00Z"}}));
  EXPECT_TRUE(equal(rental->filmSlug(), "1917") && rental->expirationDate());
}

TEST(ImageCache, IsEmptiedAfterAMemoryWarning) {
  auto cache = make<QVDCache>();
  auto first = make<UIImage>(), second = make<UIImage>();
  cache->setImageForKey(first, "a");
  cache->setImageForKey(second, "a");
  EXPECT_EQ(cache->imageForKey("a"), second);
  Log log;
  cache->setImageForKey(nullptr, "a");
  EXPECT_TRUE(log.has("UIImage is nil."));
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationDidReceiveMemoryWarningNotification,
                                                                    nullptr);
  EXPECT_FALSE(cache->imageForKey("a"));
}

}  // namespace
