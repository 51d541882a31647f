/*
 * Checks how a response is judged against the bytes of a file that are already there: whether it
 * continues the file, restarts it, shows that it is complete or does not fit. A table pairs what
 * is known about the file with a response and the expected verdict; a second test feeds responses
 * one after another into the same object to see what it remembers.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Network/PartialDownload.h"

namespace {

Ref<NSHTTPURLResponse> responseWith(int status, std::initializer_list<std::pair<const char*, const char*>> fields) {
  HeaderFields all;
  for (auto& [name, value] : fields) all.add(name, value);
  return make<NSHTTPURLResponse>(NSURL::URLWithString("http://a.org/film"), status, all);
}

TEST(ContinuedFiles, NeverContainPartsOfTwoVersions) {
  // The first value is the length and the second the version. The four files cover each
  // combination of known and unknown.
  const PartialDownload unknown, known{10, "\"1\""}, unnamed{10, nullptr},
      unmeasured{NSURLResponseUnknownLength, "\"1\""};
  struct Case {
    const char* description;
    PartialDownload file;
    int64_t existingLength;
    PartialDownload::ResponseKind meaning;
    Ref<NSHTTPURLResponse> response;
  };
  // Bytes 4 to 9 are the last 6 of 10, so they fit behind exactly 4 existing bytes; with 5
  // existing bytes the same response is a mismatch.
  auto rest = responseWith(206, {{"Content-Range", "bytes 4-9/10"}, {"ETag", "\"1\""}});
  auto otherRest = responseWith(206, {{"Content-Range", "bytes 4-9/10"}, {"ETag", "\"2\""}});
  auto longerRest = responseWith(206, {{"Content-Range", "bytes 4-10/11"}});
  // A 416 names just the total length. With 10 existing bytes the file is complete; with 11, or
  // when 99 were expected, it belongs to something else.
  auto noRest = responseWith(416, {{"Content-Range", "bytes */10"}});
  auto packed = responseWith(200, {{"Content-Encoding", "gzip"}});
  // The first element names its type so that the type of the whole list can be deduced.
  for (auto& [description, file, existingLength, meaning, response] : {
           Case{"the rest", known, 4, PartialDownload::Continues, rest},
           {"the rest of an unknown file", unknown, 4, PartialDownload::Continues, rest},
           {"another part", known, 5, PartialDownload::IsMismatch, rest},
           {"another version of the same length", known, 4, PartialDownload::IsMismatch, otherRest},
           {"another version of unknown length", unmeasured, 4, PartialDownload::IsMismatch, otherRest},
           {"only the length is known, and it is the same", unnamed, 4, PartialDownload::Continues, otherRest},
           {"a longer version", unnamed, 4, PartialDownload::IsMismatch, longerRest},
           {"a part without a range", known, 4, PartialDownload::IsMismatch, responseWith(206, {})},
           {"the complete file", known, 4, PartialDownload::Restarts, responseWith(200, {})},
           {"the complete file, compressed, instead of a part", known, 4, PartialDownload::IsMismatch, packed},
           {"the complete file, compressed", unknown, 0, PartialDownload::Restarts, packed},
           {"nothing is missing", known, 10, PartialDownload::IsComplete, noRest},
           {"the file is longer than the server's", known, 11, PartialDownload::IsMismatch, noRest},
           {"the file should be longer", {99, nullptr}, 10, PartialDownload::IsMismatch, noRest},
           {"the length is missing", known, 10, PartialDownload::IsMismatch, responseWith(416, {})},
       })
    EXPECT_EQ(file.classifyResponse(*response, existingLength), meaning) << description;
}

TEST(ContinuedFiles, KeepLengthAndVersionFromEarlierResponses) {
  PartialDownload file;
  EXPECT_FALSE(file.canBeContinued());
  EXPECT_FALSE(file.mustRestart()) << "there was no response yet";
  file.update(*responseWith(200, {{"Content-Length", "10"}, {"Last-Modified", "today"}}));
  // The range leaves the total open and there is no version, so the length of 10 and the version
  // of the first response must survive.
  file.update(*responseWith(206, {{"Content-Range", "bytes 4-9/*"}}));
  EXPECT_EQ(file.length, 10);
  EXPECT_TRUE(equal(file.version, "today"));
  // A response with neither length nor version makes a restart necessary, whereas having had no
  // response at all does not.
  file.update(*responseWith(200, {}));
  EXPECT_TRUE(file.mustRestart());
}

}  // namespace
