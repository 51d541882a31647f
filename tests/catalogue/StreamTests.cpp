#include <gtest/gtest.h>

#include <set>

#include "catalogue/Streams.h"

namespace {

TEST(Streams, PlayWhileTheyLoad) {
  std::set<Ground> seen;  // films with the same ground share their streams
  for (auto& film : films()) {
    if (!seen.insert(film.ground).second) continue;
    for (auto quality : {"360p", "480p", "720p", "trailer"}) {
      auto stream = streamOf(film, quality);
      EXPECT_LT(stream.find("moov"), stream.find("mdat")) << film.slug << " " << quality;
      EXPECT_EQ(stream.find("ftyp"), 4u) << film.slug << " " << quality;
    }
  }
}

TEST(Streams, HaveCaptionsThatEndBeforeThem) {
  for (auto& film : films())
    for (int language : {english, french}) {
      auto captions = captionsOf(film, language);
      auto last = captions.rfind("sampleTime=\"00:00:") + 18;
      EXPECT_LT(std::stoi(captions.substr(last, 2)), 20) << film.slug;
      EXPECT_NE(captions.find("></TextSample>", last), captions.npos) << film.slug << ": the last one stays";
    }
}

}  // namespace
