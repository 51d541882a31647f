#include "app/Classes/Framework/ResponseValues.h"
#include "framework/Classes/Network/QWWebRequest.h"
#include "tests/app/Online.h"

namespace {

using Search = Online;

TEST_F(Search, FindsNamesHoweverTheyAreTyped) {
  const std::pair<const char*, const char*> cases[] = {{"emile%20SAVARD", "north-of-the-last-house"},
                                                       {"%C3%89MILE", "north-of-the-last-house"},
                                                       {"glassmaker's", "the-glassmakers-winter"},
                                                       {"nobody%20at%20all", ""}};
  for (auto& [typed, slug] : cases) {
    Object answer;
    auto address = catalogue.address("api/v4/films?q=") + typed + "&api_key=" + Catalogue::apiKey;
    QWWebRequest::scheduledRequest(NSURL::URLWithString(address), [&](auto& value, auto&, auto&) { answer = value; });
    ASSERT_TRUE(clock.await([&] { return bool(answer); }));
    auto films = as<NSArray>(valueAt(answer, {"data"}));
    EXPECT_EQ(films->count() == 1 ? valueAt(films[0], {"slug"})->description()->utf8() : "", slug) << typed;
  }
}

}  // namespace
