#include <gtest/gtest.h>

#include "framework/Classes/Network/PartialDownload.h"

namespace {

Ref<NSHTTPURLResponse> answer(int status, std::initializer_list<std::pair<const char*, const char*>> fields) {
  HeaderFields all;
  for (auto& [name, value] : fields) all.add(name, value);
  return make<NSHTTPURLResponse>(NSURL::URLWithString("http://a.org/film"), status, all);
}

TEST(ContinuedFiles, NeverHoldPartsOfTwoVersions) {
  const PartialDownload unknown, known{10, "\"1\""}, unnamed{10, nullptr},
      unmeasured{NSURLResponseUnknownLength, "\"1\""};
  struct Case {
    const char* what;
    PartialDownload file;
    int64_t held;
    PartialDownload::ResponseKind meaning;
    Ref<NSHTTPURLResponse> answer;
  };
  auto rest = answer(206, {{"Content-Range", "bytes 4-9/10"}, {"ETag", "\"1\""}});
  auto otherRest = answer(206, {{"Content-Range", "bytes 4-9/10"}, {"ETag", "\"2\""}});
  auto longerRest = answer(206, {{"Content-Range", "bytes 4-10/11"}});
  auto noRest = answer(416, {{"Content-Range", "bytes */10"}});
  auto packed = answer(200, {{"Content-Encoding", "gzip"}});
  for (auto& [what, file, held, meaning, response] : {
           Case{"the rest", known, 4, PartialDownload::Continues, rest},
           {"the rest of a file that nobody knows", unknown, 4, PartialDownload::Continues, rest},
           {"another part", known, 5, PartialDownload::IsMismatch, rest},
           {"another version of the same length", known, 4, PartialDownload::IsMismatch, otherRest},
           {"another version, of unknown length", unmeasured, 4, PartialDownload::IsMismatch, otherRest},
           {"the same length is all that is known", unnamed, 4, PartialDownload::Continues, otherRest},
           {"a longer version", unnamed, 4, PartialDownload::IsMismatch, longerRest},
           {"a part that isn't named", known, 4, PartialDownload::IsMismatch, answer(206, {})},
           {"the whole", known, 4, PartialDownload::Restarts, answer(200, {})},
           {"the whole, packed, in place of a part", known, 4, PartialDownload::IsMismatch, packed},
           {"the whole, packed", unknown, 0, PartialDownload::Restarts, packed},
           {"nothing is missing", known, 10, PartialDownload::IsComplete, noRest},
           {"the file is longer than the server's", known, 11, PartialDownload::IsMismatch, noRest},
           {"it was to be longer", {99, nullptr}, 10, PartialDownload::IsMismatch, noRest},
           {"no length is told", known, 10, PartialDownload::IsMismatch, answer(416, {})},
       })
    EXPECT_EQ(file.classifyResponse(*response, held), meaning) << what;
}

TEST(ContinuedFiles, KeepWhatServersTellOnlyOnce) {
  PartialDownload file;
  EXPECT_FALSE(file.canBeContinued());
  EXPECT_FALSE(file.mustRestart()) << "nobody was asked yet";
  file.update(*answer(200, {{"Content-Length", "10"}, {"Last-Modified", "today"}}));
  file.update(*answer(206, {{"Content-Range", "bytes 4-9/*"}}));
  EXPECT_EQ(file.length, 10);
  EXPECT_TRUE(equal(file.version, "today"));
  file.update(*answer(200, {}));
  EXPECT_TRUE(file.mustRestart());
}

}  // namespace
