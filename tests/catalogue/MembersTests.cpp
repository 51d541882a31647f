#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>
#include <thread>

#include "catalogue/Members.h"
#include "tests/Folder.h"

namespace {

TEST(Members, AreStillKnownTheNextTimeAndTheirSecretsAreNot) {
  Folder folder;
  auto file = folder.at("new/members")->utf8();
  std::string token;
  {
    Members members(file);
    members.add("Ada@example.org", Password("moonrise"));
    members.rent("ada@example.org", "moth-season", 4e9);
    members.rent("ada@example.org", "paper-lanterns", 1e9);
    token = members.renew(members.logIn("ada@example.org", "moonrise"));
  }
  std::stringstream kept;
  kept << std::ifstream(file).rdbuf();
  for (auto& secret : {std::string("moonrise"), token}) EXPECT_EQ(kept.str().find(secret), std::string::npos);
  EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));

  Members members(file);
  EXPECT_EQ(members.memberWith(token), "ada@example.org");
  EXPECT_EQ(members.rentals("ada@example.org").size(), 2u);
  EXPECT_TRUE(members.hasRented("ada@example.org", "moth-season"));
  EXPECT_FALSE(members.hasRented("ada@example.org", "paper-lanterns")) << "it is over";
  EXPECT_NE(members.logIn("ada@example.org", "moonrise"), "");
  EXPECT_EQ(members.logIn("ada@example.org", "Moonrise"), "");
  EXPECT_FALSE(members.add("ada@example.org", Password("another one")));
  members.logOut(token);
  EXPECT_EQ(Members(file).memberWith(token), "");
}

TEST(Members, ComeBackAfterMonthsOnEachOfTheirDevices) {
  Folder folder;
  auto file = folder.at("members")->utf8();
  std::string tokens[2];
  {
    Members members(file);
    members.add("ada@example.org", Password("moonrise"));
    for (auto& token : tokens) token = members.logIn("ada@example.org", "moonrise");
  }
  std::stringstream kept;
  kept << std::ifstream(file).rdbuf();
  auto longAgo = std::regex_replace(kept.str(), std::regex("(session .*) .*"), "$1 1e9");  // their end times
  std::ofstream(file) << longAgo;

  Members members(file);
  for (auto& token : tokens)
    for (auto when : {"at first", "again, where the answer was lost"})
      EXPECT_EQ(members.memberWith(members.renew(token)), "ada@example.org") << when;
}

TEST(Members, AreThoseOfAllCataloguesThatRunAtOnce) {
  Folder folder;
  auto file = folder.at("members")->utf8();
  Members one(file), other(file);
  one.add("ada@example.org", Password("moonrise"));
  auto token = other.logIn("ada@example.org", "moonrise");
  EXPECT_EQ(one.memberWith(token), "ada@example.org");

  auto rentMany = [](Members& members, const std::string& name) {
    for (int i = 0; i < 30; ++i) members.rent("ada@example.org", name + std::to_string(i), 4e9);
  };
  std::thread renting(rentMany, std::ref(one), "moth-season-");
  rentMany(other, "paper-lanterns-");
  renting.join();
  for (auto members : {&one, &other}) EXPECT_EQ(members->rentals("ada@example.org").size(), 60u);
  one.logOut(other.renew(token));
  EXPECT_EQ(other.memberWith(token), "");
}

TEST(Members, AreKeptOnceTheyCanBeBesideWhatOtherCataloguesHaveKeptMeanwhile) {
  Folder folder;
  auto file = folder.at("members")->utf8(), beside = file + ".new";
  Members one(file), other(file);
  one.add("ada@example.org", Password("moonrise"));
  std::filesystem::create_directory(beside);  // a folder at this path prevents writing the file
  one.rent("ada@example.org", "moth-season", 4e9);
  auto token = one.renew(one.logIn("ada@example.org", "moonrise"));
  std::filesystem::remove(beside);
  other.add("basil@example.org", Password("lighthouse"));
  other.rent("ada@example.org", "night-train", 4e9);
  EXPECT_EQ(one.rentals("ada@example.org").size(), 2u);
  one.rent("ada@example.org", "paper-lanterns", 4e9);

  Members members(file);
  EXPECT_EQ(members.rentals("ada@example.org").size(), 3u);
  EXPECT_EQ(members.memberWith(token), "ada@example.org");
  EXPECT_NE(members.logIn("basil@example.org", "lighthouse"), "");
}

TEST(Members, AreKnownUntilTheEndWhereTheyCannotBeKept) {
  Members members("/dev/null/members");
  members.add("ada@example.org", Password("moonrise"));
  EXPECT_EQ(members.memberWith(members.logIn("ada@example.org", "moonrise")), "ada@example.org");
}

}  // namespace
