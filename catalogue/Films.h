// The films that this catalogue offers. None of them was ever made.
#pragma once
#include <span>
#include <string>
#include <string_view>

// What the pictures of a film show: a landscape at some time of day, and something in it.
enum class Ground { Hills, Sea, City, Forest, Dunes, Snow };
enum class Figure { None, Lighthouse, Train, House, Walker, Boat, Tree, Balloon, Bridge, Birds, Kite, Tent };
enum class Hour { Dawn, Day, Evening, Dusk, Night };

struct Film {
  std::string_view slug, channel;
  std::string_view titles[2];  // in English and in French, like all texts
  std::string_view givenName, familyName;
  int year, minutes;
  Ground ground;
  Figure figure;
  Hour hour;
  std::string_view texts[2];
};

struct Channel {
  std::string_view slug;
  std::string_view titles[2], texts[2];
};
struct Partner {
  std::string_view slug, name, colour;
  std::string_view texts[2];
};

std::span<const Film> films();
std::span<const Channel> channels();
std::span<const Partner> partners();

const Film* filmNamed(std::string_view slug);  // also under the name of one of its doubles; empty where there is none
const Partner& partnerOf(const Film& film);
bool isPage(const Film& film);       // it isn't in the list, but may be featured and is shown by the site
bool isFree(const Film& film);       // who wants to watch another one has to rent it
bool hasStream(const Film& film);    // others are announced, but can't be watched yet
bool hasCaptions(const Film& film);  // in others nobody speaks

constexpr int english = 0, french = 1;
inline int languageNamed(std::string_view name) { return name.starts_with("fr") ? french : english; }
