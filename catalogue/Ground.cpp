#include <cmath>

#include "catalogue/Scenery.h"

// ---- outlines and colours

// Returns the area below a wavy line across the picture. The higher `roughness` is, the stronger are the short waves.
static QPainterPath ridge(const Scene& s, Chance& chance, double base, double swing, double roughness) {
  double phases[7];
  for (auto& phase : phases) phase = chance(0, 2 * M_PI);
  QPainterPath path(QPointF(0, s.height));
  for (double x = 0; x <= s.width + 2; x += 2) {
    double y = 0, strength = 1, waves = 2.2;
    for (double phase : phases) {
      y += strength * std::sin(x / s.width * waves * M_PI + phase);
      strength *= roughness;
      waves *= 2.1;
    }
    path.lineTo(x, base - swing * y);
  }
  path.lineTo(s.width, s.height);
  path.closeSubpath();
  return path;
}

// Returns the colour of the ground at a depth between 0, the horizon, and 1, the foreground. Distant ground takes on
// the colour of the sky.
static QColor groundColour(const Scene& s, double depth) {
  static const QColor grounds[] = {"#4B6B3C", "#1E5668", "#3C4256", "#1F4A36", "#C08A4E", "#C9D9EA"};
  auto& colours = coloursOf(s.film.hour);
  bool isPale = s.film.ground == Ground::Snow || s.film.ground == Ground::Dunes;
  double shade = s.film.hour == Hour::Day ? 0.15 : s.isDark() ? 0.72 : 0.5;
  auto near = mixed(grounds[int(s.film.ground)], colours.dark, isPale ? shade * 0.8 : shade + 0.15 * depth);
  return mixed(mixed(colours.bottom, colours.middle, 0.35), near, 0.18 + 0.82 * depth);
}
static void fillGround(Scene& s, const QPainterPath& path, double depth) {
  QLinearGradient slope(0, path.boundingRect().top(), 0, s.height);
  slope.setColorAt(0, groundColour(s, depth));
  slope.setColorAt(1, mixed(groundColour(s, depth), coloursOf(s.film.hour).dark, 0.25));
  s.painter.setBrush(slope);
  s.painter.drawPath(path);
}

static void paintRidges(Scene& s, double swing, double roughness, int count) {
  auto chance = s.chance("ridges");
  for (int i = 0; i < count; ++i) {
    double depth = double(i) / (count - 1);
    double base = s.horizon() + (s.height - s.horizon()) * depth * 0.72;
    fillGround(s, ridge(s, chance, base, s.height * swing * (1.3 - depth), roughness), depth);
  }
}

// ---- water

static void paintSea(Scene& s) {
  auto& colours = coloursOf(s.film.hour);
  auto chance = s.chance("sea");
  fillGround(s, ridge(s, chance, s.horizon() + s.height * 0.02, s.height * 0.025, 0.6), 0.25);  // a distant coast
  QLinearGradient water(0, s.horizon(), 0, s.height);
  water.setColorAt(0, mixed(colours.bottom, groundColour(s, 0.6), 0.35));
  water.setColorAt(1, mixed(groundColour(s, 1), colours.dark, 0.45));
  s.painter.fillRect(QRectF(0, s.horizon(), s.width, s.height), water);
  for (int i = 0; i < 420; ++i) {  // waves; those below the light glitter
    double depth = std::pow(chance(), 1.6), y = s.horizon() + (s.height - s.horizon()) * depth;
    double length = s.width * (0.006 + 0.05 * depth) * chance(0.4, 1.4);
    double x = std::fmod(chance(0, s.width) + s.time * length * 4, s.width);
    double nearness = std::exp(-std::pow((x - s.light.x()) / (s.width * (0.05 + 0.12 * depth)), 2));
    auto colour = nearness > 0.15 ? colours.light : mixed(colours.middle, colours.dark, 0.4);
    colour.setAlphaF(float(nearness > 0.15 ? 0.65 * nearness : 0.22));
    s.painter.setBrush(colour);
    s.painter.drawEllipse(QPointF(x, y), length, s.height * (0.0012 + 0.003 * depth));
  }
}

// ---- rows of houses and trees

static void paintCity(Scene& s) {
  auto chance = s.chance("city");
  bool isLit = s.film.hour != Hour::Day;
  for (int row = 0; row < 4; ++row) {
    double depth = (row + 0.6) / 3.6, base = s.horizon() + s.height * 0.13 * row;
    for (double x = -s.width * 0.05; x < s.width;) {
      double width = s.width * chance(0.035, 0.075) * (0.7 + depth), height = s.height * chance(0.08, 0.34);
      QRectF house(x, base - height, width + 1, s.height);
      s.painter.fillRect(house, groundColour(s, depth));
      if (chance() < 0.3)
        s.painter.fillRect(QRectF(x + width * 0.45, house.top() - height * 0.18, width * 0.05, height),
                           groundColour(s, depth));
      double pane = s.height * 0.011 * (0.6 + depth);
      for (double y = house.top() + pane * 1.5; y < base + s.height * 0.12; y += pane * 2.6)
        for (double w = x + pane; w < x + width - pane; w += pane * 2) {
          double lit = chance();
          if (lit > (isLit ? 0.36 : 0.9)) continue;
          QColor colour = isLit ? QColor(255, int(190 + lit * 150), 120) : QColor(230, 245, 255);
          colour.setAlphaF(float(0.25 + 0.65 * depth));
          s.painter.fillRect(QRectF(w, y, pane, pane * 1.4), colour);
        }
      x += width + s.width * chance(0, 0.012);
    }
  }
}

static void paintFir(Scene& s, QPointF foot, double height) {
  QPainterPath fir;
  for (int i = 0; i < 5; ++i) {
    double top = foot.y() - height * (1 - i * 0.16), bottom = top + height * 0.32, half = height * (0.07 + 0.035 * i);
    fir.moveTo(foot.x(), top);
    fir.lineTo(foot.x() + half, bottom);
    fir.lineTo(foot.x() - half, bottom);
    fir.closeSubpath();
  }
  fir.setFillRule(Qt::WindingFill);
  s.painter.drawPath(fir);
}
static void paintForest(Scene& s) {
  auto chance = s.chance("forest");
  fillGround(s, ridge(s, chance, s.horizon() - s.height * 0.1, s.height * 0.08, 0.5), 0.1);
  for (int row = 0; row < 6; ++row) {
    double depth = (row + 1) / 6.0, base = s.horizon() + s.height * (0.02 + 0.07 * row);
    s.painter.setBrush(groundColour(s, depth));
    for (double x = -s.width * 0.02; x < s.width * 1.02; x += s.width * (0.012 + 0.014 * depth) * chance(0.6, 1.6))
      paintFir(s, {x, base + s.height * chance(0, 0.05)}, s.height * (0.1 + 0.16 * depth) * chance(0.6, 1.25));
    s.painter.drawRect(QRectF(0, base, s.width, s.height));
  }
}

static void paintSnowfall(Scene& s) {
  auto chance = s.chance("snow");
  for (int i = 0; i < 220; ++i) {
    double size = s.height * chance(0.001, 0.006);
    double y = std::fmod(chance(0, s.height) + s.time * size * 120, s.height);
    s.painter.setBrush(QColor(255, 255, 255, int(chance(40, 190))));
    s.painter.drawEllipse(QPointF(chance(0, s.width), y), size, size);
  }
}

void paintGround(Scene& s) {
  switch (s.film.ground) {
    case Ground::Hills: return paintRidges(s, 0.055, 0.42, 6);
    case Ground::Dunes: return paintRidges(s, 0.05, 0.2, 5);
    case Ground::Sea: return paintSea(s);
    case Ground::City: return paintCity(s);
    case Ground::Forest: return paintForest(s);
    case Ground::Snow: paintRidges(s, 0.075, 0.55, 5); return paintSnowfall(s);
  }
}
