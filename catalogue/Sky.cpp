#include "catalogue/Scenery.h"

const Colours& coloursOf(Hour hour) {
  static const Colours all[] = {
      {"#40507F", "#D99AA0", "#FBD9A6", "#FFF3D0", "#2A2542"},  // Dawn
      {"#2F7FB8", "#8CC4DF", "#E6F1EA", "#FFFDF2", "#1D4650"},  // Day
      {"#35295A", "#C9506A", "#F8B25C", "#FFE3A3", "#27142F"},  // Evening
      {"#121A3A", "#414C86", "#D28C92", "#FFDCC6", "#0F1128"},  // Dusk
      {"#050918", "#10204A", "#31507F", "#EEF4FF", "#040713"},  // Night
  };
  return all[int(hour)];
}

QColor mixed(const QColor& a, const QColor& b, double share) {
  auto mix = [&](float x, float y) { return float(x + (y - x) * share); };
  return QColor::fromRgbF(mix(a.redF(), b.redF()), mix(a.greenF(), b.greenF()), mix(a.blueF(), b.blueF()));
}
static QColor faded(QColor colour, double alpha) {
  colour.setAlphaF(float(alpha));
  return colour;
}

static void glow(Scene& s, QPointF at, double radius, const QColor& colour, double alpha) {
  QRadialGradient gradient(at, radius);
  gradient.setColorAt(0, faded(colour, alpha));
  gradient.setColorAt(0.35, faded(colour, alpha * 0.35));
  gradient.setColorAt(1, faded(colour, 0));
  s.painter.fillRect(QRectF(0, 0, s.width, s.height), gradient);
}

static void paintStars(Scene& s) {
  auto chance = s.chance("stars");
  int count = s.film.hour == Hour::Night ? 260 : 70;
  for (int i = 0; i < count; ++i) {
    QPointF at(chance(0, s.width), chance(0, s.horizon()));
    double size = s.height * chance(0.0008, 0.0032), height = 1 - at.y() / s.horizon();
    s.painter.setBrush(faded(Qt::white, chance(0.2, 1) * height));
    s.painter.drawEllipse(at, size, size);
  }
}

static void paintClouds(Scene& s) {
  auto chance = s.chance("clouds");
  auto& colours = coloursOf(s.film.hour);
  for (int cloud = 0; cloud < 5; ++cloud) {
    double x = chance(-0.1, 1.1) * s.width + s.time * s.width * 0.08, y = chance(0.08, 0.5) * s.height;
    double length = chance(0.15, 0.4) * s.width, thickness = s.height * chance(0.008, 0.03);
    for (int i = 0; i < 14; ++i) {
      QPointF at(x + chance(-0.5, 0.5) * length, y + chance(-1, 1) * thickness);
      double radius = thickness * chance(1.5, 4);
      QRadialGradient puff(at, radius);
      auto colour = mixed(colours.middle, colours.light, 0.55);
      puff.setColorAt(0, faded(colour, s.isDark() ? 0.06 : 0.16));
      puff.setColorAt(1, faded(colour, 0));
      s.painter.setBrush(puff);
      s.painter.drawEllipse(at, radius * 2.6, radius);
    }
  }
}

void paintSky(Scene& s) {
  auto& colours = coloursOf(s.film.hour);
  QLinearGradient sky(0, 0, 0, s.horizon());
  sky.setColorAt(0, colours.top);
  sky.setColorAt(0.6, colours.middle);
  sky.setColorAt(1, colours.bottom);
  s.painter.fillRect(QRectF(0, 0, s.width, s.height), sky);

  auto chance = s.chance("light");
  bool isLow = s.film.hour == Hour::Dawn || s.film.hour == Hour::Evening;
  s.light = {s.width * chance(0.2, 0.8), s.horizon() * (isLow ? chance(0.7, 0.88) : chance(0.2, 0.45))};
  if (s.isDark()) paintStars(s);
  glow(s, s.light, s.width * 0.55, colours.light, s.isDark() ? 0.3 : 0.75);
  double size = s.height * (isLow ? 0.065 : 0.045);
  QPainterPath disc, shadow;
  disc.addEllipse(s.light, size, size);
  if (s.film.hour == Hour::Night)
    shadow.addEllipse(s.light + QPointF(size * 0.45, -size * 0.2), size * 0.9, size * 0.9);
  s.painter.setBrush(colours.light);
  s.painter.drawPath(disc.subtracted(shadow));
  paintClouds(s);
}
