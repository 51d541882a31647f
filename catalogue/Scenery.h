// Used by the functions that paint the sky, the ground and the figure of a film's picture.
#pragma once
#include <QPainter>
#include <QPainterPath>

#include "catalogue/Films.h"

// Pseudo-random numbers. The same seed gives the same numbers, so a film always looks the same.
class Chance {
 public:
  explicit Chance(std::string_view seed) {
    for (char c : seed) state_ = (state_ ^ uint8_t(c)) * 0x100000001B3ull;
  }
  double operator()(double from = 0, double to = 1) {
    state_ = state_ * 6364136223846793005ull + 1442695040888963407ull;
    return from + (to - from) * double(state_ >> 40) / double(1 << 24);
  }

 private:
  uint64_t state_ = 0xCBF29CE484222325ull;
};

struct Scene {
  QPainter& painter;
  double width, height;
  const Film& film;
  double time;      // moves clouds, water and figures
  QPointF light{};  // the position of the sun or moon

  double horizon() const { return height * 0.62; }
  Chance chance(std::string_view of) const { return Chance(std::string(film.slug) + std::string(of)); }
  bool isDark() const { return film.hour == Hour::Dusk || film.hour == Hour::Night; }
};

struct Colours {
  QColor top, middle, bottom, light, dark;  // the sky from top to horizon, the sun or moon, and the foreground
};
const Colours& coloursOf(Hour hour);
QColor mixed(const QColor& a, const QColor& b, double share);

void paintSky(Scene& scene);
void paintGround(Scene& scene);
void paintFigure(Scene& scene);

std::string encoded(const QImage& image, const char* format);  // `format` is "JPEG" or "PNG"
