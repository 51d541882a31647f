// The films that this catalogue offers. All of them are invented.
#pragma once
#include <span>
#include <string>
#include <string_view>

// A film's pictures show a landscape at a time of day, with a figure in it.
enum class Ground { Hills, Sea, City, Forest, Dunes, Snow };
enum class Figure { None, Lighthouse, Train, House, Walker, Boat, Tree, Balloon, Bridge, Birds, Kite, Tent };
enum class Hour { Dawn, Day, Evening, Dusk, Night };

struct Film {
  std::string_view slug, channel;
  std::string_view titles[2];  // in English and in French, like all texts here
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

// Returns null if there is no such film. "moth-season-2", a numbered copy in a long list, finds "moth-season".
const Film* filmNamed(std::string_view slug);
const Partner& partnerOf(const Film& film);
bool isPage(const Film& film);       // a web page, which isn't in `films()` but may be featured
bool isFree(const Film& film);       // all other films must be rented
bool hasStream(const Film& film);    // false for pages, and for a film that is only announced
bool hasCaptions(const Film& film);  // false if there is no stream, or if nobody speaks in it

constexpr int english = 0, french = 1;
inline int languageNamed(std::string_view name) { return name.starts_with("fr") ? french : english; }
