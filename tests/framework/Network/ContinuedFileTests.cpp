/*
 * Checks how a partly stored file is continued over HTTP. A ContinuedFile remembers the length and
 * version that servers have told, update takes them from a response, and meaningOf decides whether
 * a response can be added to the bytes held so far.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Network/ContinuedFile.h"

namespace {

Ref<NSHTTPURLResponse> answer(int status, std::initializer_list<std::pair<const char*, const char*>> fields) {
  HeaderFields all;
  for (auto& [name, value] : fields) all.add(name, value);
  return make<NSHTTPURLResponse>(NSURL::URLWithString("http://a.org/film"), status, all);
}

// A part fits if it starts where the held bytes end and nothing known contradicts it. With 4 bytes
// held, "bytes 4-9/10" continues a file of length 10, but with 5 held it doesn't. A version is
// compared only if one is known.
TEST(ContinuedFiles, NeverHoldPartsOfTwoVersions) {
  const ContinuedFile unknown, known{10, "\"1\""}, unnamed{10, nullptr},
      unmeasured{NSURLResponseUnknownLength, "\"1\""};
  struct Case {
    const char* what;
    ContinuedFile file;
    int64_t held;
    ContinuedFile::ResponseMeaning meaning;
    Ref<NSHTTPURLResponse> answer;
  };
  auto rest = answer(206, {{"Content-Range", "bytes 4-9/10"}, {"ETag", "\"1\""}});
  auto otherRest = answer(206, {{"Content-Range", "bytes 4-9/10"}, {"ETag", "\"2\""}});
  auto longerRest = answer(206, {{"Content-Range", "bytes 4-10/11"}});
  // Status 416 says that nothing follows the held bytes. The file is complete only if both the
  // held and the known length equal the 10 given here.
  auto noRest = answer(416, {{"Content-Range", "bytes */10"}});
  // Packed bytes can't be joined to plain ones, so this is accepted only while nothing is held.
  auto packed = answer(200, {{"Content-Encoding", "gzip"}});
  for (auto& [what, file, held, meaning, response] : {
           Case{"the rest", known, 4, ContinuedFile::Continues, rest},
           {"the rest of a file that nobody knows", unknown, 4, ContinuedFile::Continues, rest},
           {"another part", known, 5, ContinuedFile::IsMismatch, rest},
           {"another version of the same length", known, 4, ContinuedFile::IsMismatch, otherRest},
           {"another version, of unknown length", unmeasured, 4, ContinuedFile::IsMismatch, otherRest},
           {"the same length is all that is known", unnamed, 4, ContinuedFile::Continues, otherRest},
           {"a longer version", unnamed, 4, ContinuedFile::IsMismatch, longerRest},
           {"a part that isn't named", known, 4, ContinuedFile::IsMismatch, answer(206, {})},
           {"the whole", known, 4, ContinuedFile::Restarts, answer(200, {})},
           {"the whole, packed, in place of a part", known, 4, ContinuedFile::IsMismatch, packed},
           {"the whole, packed", unknown, 0, ContinuedFile::Restarts, packed},
           {"nothing is missing", known, 10, ContinuedFile::IsComplete, noRest},
           {"the file is longer than the server's", known, 11, ContinuedFile::IsMismatch, noRest},
           {"it was to be longer", {99, nullptr}, 10, ContinuedFile::IsMismatch, noRest},
           {"no length is told", known, 10, ContinuedFile::IsMismatch, answer(416, {})},
       })
    EXPECT_EQ(file.meaningOf(*response, held), meaning) << what;
}

TEST(ContinuedFiles, KeepWhatServersTellOnlyOnce) {
  ContinuedFile file;
  EXPECT_FALSE(file.canBeContinued());
  EXPECT_FALSE(file.mustRestart()) << "nobody was asked yet";
  file.update(*answer(200, {{"Content-Length", "10"}, {"Last-Modified", "today"}}));
  // Names neither the full length nor a version, so the values of the first response must stay.
  file.update(*answer(206, {{"Content-Range", "bytes 4-9/*"}}));
  EXPECT_EQ(file.length, 10);
  EXPECT_TRUE(equal(file.version, "today"));
  // A whole file begins anew and replaces what was known. As it tells no length and no version, a
  // later part couldn't be checked.
  file.update(*answer(200, {}));
  EXPECT_TRUE(file.mustRestart());
}

}  // namespace
