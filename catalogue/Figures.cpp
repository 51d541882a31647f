#include <cmath>

#include "catalogue/Scenery.h"

// Draws a figure that stands at (0, 0) and is about 1 high. Negative y is up.
using Draw = void (*)(QPainter& painter, const Scene& scene);

static const QColor lamp(255, 214, 130);

static QPainterPath polygon(std::initializer_list<QPointF> points) {
  QPainterPath path;
  path.addPolygon(QPolygonF(QList<QPointF>(points)));
  path.closeSubpath();
  return path;
}
static void shine(QPainter& p, QPointF at, double radius, double alpha) {
  QRadialGradient light(at, radius);
  light.setColorAt(0, QColor(255, 220, 150, int(alpha * 255)));
  light.setColorAt(1, QColor(255, 220, 150, 0));
  p.fillRect(QRectF(at.x() - radius, at.y() - radius, radius * 2, radius * 2), light);
}

static void lighthouse(QPainter& p, const Scene& s) {
  auto dark = p.brush();
  p.drawPath(polygon({{-0.7, 0.12}, {-0.35, -0.03}, {0.25, -0.05}, {0.8, 0.12}}));  // the rock under the tower
  p.drawPath(polygon({{-0.11, 0}, {-0.07, -0.8}, {0.07, -0.8}, {0.11, 0}}));
  p.setBrush(QColor(190, 60, 55, s.isDark() ? 110 : 210));
  for (double y : {-0.16, -0.46}) {  // red stripes, as wide as the tower at their height
    double below = 0.11 + y * 0.05, above = below - 0.0065;
    p.drawPath(polygon({{-below, y}, {-above, y - 0.13}, {above, y - 0.13}, {below, y}}));
  }
  p.setBrush(dark);
  p.drawRect(QRectF(-0.1, -0.83, 0.2, 0.03));
  p.drawPath(polygon({{-0.08, -0.93}, {0, -1}, {0.08, -0.93}}));
  if (s.film.hour != Hour::Day) {
    QLinearGradient beam(0, 0, -3.2, 0);
    beam.setColorAt(0, QColor(255, 236, 180, 190));
    beam.setColorAt(1, QColor(255, 236, 180, 0));
    p.setBrush(beam);
    p.drawPath(polygon({{0, -0.9}, {0, -0.86}, {-3.2, -0.62}, {-3.2, -1.2}}));
    shine(p, {0, -0.88}, 0.3, 0.9);
  }
  p.setBrush(lamp);
  p.drawRect(QRectF(-0.045, -0.93, 0.09, 0.1));
}

static void train(QPainter& p, const Scene& s) {
  p.translate(s.time * 1.5, 0);
  p.drawRect(QRectF(-30, 0, 60, 0.05));  // the track
  for (int car = 0; car < 7; ++car) {
    double x = 0.4 - car * 1.32;
    QPainterPath body;
    body.addRoundedRect(QRectF(x, -0.52, 1.26, 0.44), 0.07, 0.07);
    p.drawPath(body);
    for (double wheel : {0.2, 0.42, 0.84, 1.06}) p.drawEllipse(QPointF(x + wheel, -0.05), 0.07, 0.07);
  }
  auto dark = p.brush();
  p.setBrush(lamp);
  for (int car = 0; car < 7; ++car)
    for (int window = 0; window < 6; ++window) p.drawRect(QRectF(0.5 - car * 1.32 + window * 0.19, -0.42, 0.12, 0.14));
  shine(p, {1.7, -0.25}, 0.8, 0.8);
  p.setBrush(dark);
}

static void house(QPainter& p, const Scene& s) {
  p.drawRect(QRectF(-0.5, -0.5, 1, 0.7));
  p.drawPath(polygon({{-0.62, -0.48}, {-0.3, -0.92}, {0.3, -0.92}, {0.62, -0.48}}));
  p.drawRect(QRectF(0.18, -1.05, 0.1, 0.3));
  for (int i = 0; i < 7; ++i) {  // smoke
    p.setBrush(QColor(225, 225, 235, 70 - i * 9));
    p.drawEllipse(QPointF(0.23 + i * i * 0.022, -1.15 - i * 0.12 - s.time * 0.05), 0.05 + i * 0.022, 0.04 + i * 0.018);
  }
  if (s.film.hour != Hour::Day) shine(p, {-0.1, -0.25}, 0.75, 0.5);
  p.setBrush(lamp);
  for (double x : {-0.34, 0.14}) p.drawRect(QRectF(x, -0.36, 0.18, 0.2));
}

static void walker(QPainter& p, const Scene&) {
  p.drawEllipse(QPointF(0, -0.9), 0.085, 0.1);
  p.drawPath(polygon({{-0.1, -0.79}, {0.1, -0.79}, {0.2, -0.28}, {-0.19, -0.28}}));
  p.drawPath(polygon({{-0.14, -0.3}, {-0.02, -0.3}, {-0.12, 0.02}, {-0.21, 0.02}}));
  p.drawPath(polygon({{0.02, -0.3}, {0.14, -0.3}, {0.2, 0.02}, {0.1, 0.02}}));
  p.drawPath(polygon({{0.08, -0.74}, {0.13, -0.72}, {0.25, -0.42}, {0.2, -0.4}}));
  p.drawRect(QRectF(0.16, -0.42, 0.16, 0.14));  // a bag in the hand
  auto shadow = p.brush().color();
  shadow.setAlpha(90);
  p.setBrush(shadow);
  p.drawPath(polygon({{-0.2, 0.02}, {0.2, 0.02}, {1.5, 0.16}, {1.1, 0.19}}));
}

static void boat(QPainter& p, const Scene& s) {
  p.rotate(std::sin(s.time * 12) * 1.5);
  auto dark = p.brush();
  p.setBrush(QColor(250, 240, 225, s.isDark() ? 150 : 235));
  p.drawPath(polygon({{0.03, -1}, {0.03, -0.2}, {0.52, -0.22}}));
  p.drawPath(polygon({{-0.03, -0.9}, {-0.03, -0.2}, {-0.36, -0.22}}));
  p.setBrush(dark);
  p.drawRect(QRectF(-0.015, -1.04, 0.03, 0.95));
  QPainterPath hull(QPointF(-0.6, -0.15));
  hull.lineTo(0.68, -0.18);
  hull.quadTo(0.5, 0.06, 0.3, 0.06);
  hull.lineTo(-0.38, 0.06);
  hull.quadTo(-0.55, 0, -0.6, -0.15);
  p.drawPath(hull);
  auto mirrored = dark.color();
  mirrored.setAlpha(70);
  p.setBrush(mirrored);
  p.drawEllipse(QPointF(0, 0.13), 0.62, 0.05);
}

static void tree(QPainter& p, const Scene& s) {
  QPainterPath trunk(QPointF(-0.09, 0.05));
  trunk.quadTo(-0.02, -0.3, -0.05, -0.62);
  trunk.lineTo(0.05, -0.62);
  trunk.quadTo(0.02, -0.3, 0.1, 0.05);
  p.drawPath(trunk);
  auto chance = s.chance("crown");
  auto colour = p.brush().color();
  for (int i = 0; i < 130; ++i) {
    double angle = chance(0, 2 * M_PI), far = std::sqrt(chance()) * 0.42;
    p.setBrush(mixed(colour, coloursOf(s.film.hour).light, 0.02 + 0.22 * chance() * (0.5 - std::sin(angle) * 0.5)));
    p.drawEllipse(QPointF(std::cos(angle) * far * 1.15, -0.68 + std::sin(angle) * far * 0.75), 0.075, 0.06);
  }
}

static void balloon(QPainter& p, const Scene& s) {
  p.translate(0, -1.1 - s.time * 0.4);
  static const QColor stripes[] = {"#E4572E", "#F3E9D2", "#2E86AB", "#F3E9D2", "#F6AE2D"};
  for (int i = 0; i < 5; ++i) {
    double half = 0.42 * (1 - i * 0.2);
    QPainterPath gore(QPointF(0, -1));
    gore.cubicTo(half * 1.35, -1, half * 1.35, -0.5, half * 0.25, -0.2);
    gore.lineTo(-half * 0.25, -0.2);
    gore.cubicTo(-half * 1.35, -0.5, -half * 1.35, -1, 0, -1);
    p.setBrush(mixed(stripes[i], coloursOf(s.film.hour).dark, s.isDark() ? 0.45 : 0.1));
    p.drawPath(gore);
  }
  p.setBrush(coloursOf(s.film.hour).dark);
  for (double x : {-0.08, 0.07}) p.drawRect(QRectF(x, -0.2, 0.01, 0.14));
  p.drawRoundedRect(QRectF(-0.09, -0.08, 0.18, 0.11), 0.02, 0.02);
  if (s.isDark()) shine(p, {0, -0.25}, 0.5, 0.7);
}

static void bridge(QPainter& p, const Scene&) {
  QPainterPath deck;
  deck.addRect(QRectF(-30, -0.62, 60, 0.62));
  for (int arch = -20; arch < 20; ++arch) {
    QPainterPath opening(QPointF(arch * 1.1 + 0.1, 0.01));
    opening.lineTo(arch * 1.1 + 0.1, -0.2);
    opening.cubicTo(arch * 1.1 + 0.15, -0.62, arch * 1.1 + 0.95, -0.62, arch * 1.1 + 1, -0.2);
    opening.lineTo(arch * 1.1 + 1, 0.01);
    deck = deck.subtracted(opening);
  }
  p.drawPath(deck);
  p.drawRect(QRectF(-30, -0.7, 60, 0.03));
  for (double x = -12; x < 12; x += 0.275) p.drawRect(QRectF(x, -0.7, 0.02, 0.1));
}

static void birds(QPainter& p, const Scene& s) {
  auto chance = s.chance("birds");
  p.translate(s.time * 0.6, -1.6);
  for (int i = 0; i < 26; ++i) {
    double x = chance(-1.8, 1.8), y = std::abs(x) * 0.35 + chance(-0.25, 0.25), size = chance(0.07, 0.15);
    double lift = size * (0.4 + 0.25 * std::sin(i + s.time * 40));
    QPainterPath wings(QPointF(x - size, y - lift));
    wings.quadTo(x - size * 0.3, y - lift * 1.1, x, y);
    wings.quadTo(x + size * 0.3, y - lift * 1.1, x + size, y - lift);
    wings.quadTo(x + size * 0.3, y - lift * 0.5, x, y + size * 0.16);
    wings.quadTo(x - size * 0.3, y - lift * 0.5, x - size, y - lift);
    p.drawPath(wings);
  }
}

static void kite(QPainter& p, const Scene& s) {
  p.translate(0, -1.3);
  double sway = std::sin(s.time * 10) * 0.05;
  QPainterPath line(QPointF(0, 0));
  line.quadTo(-0.5, 1.1, -1.5, 1.5);
  p.strokePath(line, QPen(QColor(255, 255, 255, 130), 0.008));
  p.rotate(18 + sway * 60);
  static const QColor sails[] = {"#E63946", "#F1C453", "#2A9D8F", "#F4F1DE"};
  QPointF corners[] = {{0, -0.55}, {0.3, -0.12}, {0, 0.4}, {-0.3, -0.12}};
  for (int i = 0; i < 4; ++i) {
    p.setBrush(mixed(sails[i], coloursOf(s.film.hour).dark, s.isDark() ? 0.4 : 0.05));
    p.drawPath(polygon({{0, -0.12}, corners[i], corners[(i + 1) % 4]}));
  }
  for (int i = 1; i < 6; ++i) {  // the kite's tail
    p.setBrush(sails[i % 4]);
    double x = std::sin(i * 1.3 + s.time * 10) * 0.07, y = 0.4 + i * 0.13;
    p.drawPath(polygon({{x - 0.06, y - 0.03}, {x, y}, {x - 0.06, y + 0.03}}));
    p.drawPath(polygon({{x + 0.06, y - 0.03}, {x, y}, {x + 0.06, y + 0.03}}));
  }
}

static void tent(QPainter& p, const Scene& s) {
  for (double x : {-1.15, 0.0, 1.05}) {
    double size = x ? 0.62 : 1;
    p.save();
    p.translate(x, 0);
    p.scale(size, size);
    if (s.film.hour != Hour::Day) shine(p, {0, -0.2}, 1, 0.55);
    p.setBrush(mixed(lamp, coloursOf(s.film.hour).dark, s.film.hour == Hour::Day ? 0.15 : 0.35));
    p.drawPath(polygon({{-0.72, 0.05}, {0, -0.8}, {0.72, 0.05}}));
    p.setBrush(coloursOf(s.film.hour).dark);
    p.drawPath(polygon({{-0.13, 0.05}, {0, -0.8}, {0.13, 0.05}}));
    p.drawRect(QRectF(-0.01, -0.95, 0.02, 0.2));
    p.restore();
  }
}

void paintFigure(Scene& s) {
  static const struct {
    Draw draw;
    double size, foot;  // fractions of the picture's height
  } figures[] = {{nullptr, 0, 0},      {lighthouse, 0.5, 0.72}, {train, 0.11, 0.82}, {house, 0.17, 0.83},
                 {walker, 0.2, 0.9},   {boat, 0.26, 0.8},       {tree, 0.52, 0.88},  {balloon, 0.3, 0.78},
                 {bridge, 0.22, 0.84}, {birds, 0.24, 0.62},     {kite, 0.28, 0.66},  {tent, 0.17, 0.86}};
  auto& [draw, size, foot] = figures[int(s.film.figure)];
  if (!draw) return;
  auto chance = s.chance("figure");
  bool isLeft = s.light.x() > s.width / 2;  // the figure stands on the side opposite to the sun or moon
  double x = s.width * (isLeft ? chance(0.24, 0.4) : chance(0.6, 0.76));
  s.painter.save();
  s.painter.translate(x, s.height * foot);
  s.painter.scale(s.height * size, s.height * size);
  s.painter.setBrush(mixed(coloursOf(s.film.hour).dark, Qt::black, 0.25));
  draw(s.painter, s);
  s.painter.restore();
}
