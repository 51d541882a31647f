#include <QImage>
#include <QPainterPath>

#include "catalogue/Pictures.h"
#include "catalogue/Scenery.h"

// The partners' logos. They contain no words, so they need no translation. Each is 4 wide and 1 high, and has one
// colour.
using Draw = void (*)(QPainter& painter);

static void northLight(QPainter& p) {  // a light half above the horizon, with its reflection
  QPainterPath light;
  light.addEllipse(QPointF(2, 0.56), 0.34, 0.34);
  QPainterPath sky;
  sky.addRect(QRectF(0, 0, 4, 0.56));
  p.drawPath(light & sky);
  const double reflection[] = {3.2, 0.62, 0.4, 0.18};
  for (int i = 0; i < 4; ++i)
    p.drawRoundedRect(QRectF(2 - reflection[i] / 2, 0.61 + i * 0.09, reflection[i], 0.04), 0.02, 0.02);
}
static void atelierNeuf(QPainter& p) {  // nine frames of a film, the last one larger
  auto colour = p.brush().color();
  for (int i = 0; i < 9; ++i) {
    QRectF frame(0.44 + i * 0.36, 0.32, 0.24, 0.36);
    if (i == 8) frame.adjust(-0.02, -0.12, 0.1, 0.12);
    colour.setAlphaF(i == 8 ? 1 : float(0.35 + 0.05 * i));
    p.setBrush(colour);
    p.drawRoundedRect(frame, 0.03, 0.03);
  }
}
static void paperBoat(QPainter& p) {  // a folded paper boat on two waves
  auto colour = p.brush().color();
  auto draw = [&](std::initializer_list<QPointF> points, float alpha) {
    colour.setAlphaF(alpha);
    p.setBrush(colour);
    p.drawPolygon(QPolygonF(QList<QPointF>(points)));
  };
  draw({{2, 0.1}, {1.7, 0.5}, {2, 0.5}}, 1);
  draw({{2, 0.1}, {2.3, 0.5}, {2, 0.5}}, 0.6f);
  draw({{1.3, 0.4}, {1.62, 0.52}, {2.38, 0.52}, {2.7, 0.4}, {2.42, 0.74}, {1.58, 0.74}}, 0.85f);
  colour.setAlphaF(1);
  for (double y : {0.78, 0.9}) {
    QPainterPath wave(QPointF(0.5, y));
    for (double x = 0.5; x < 3.4; x += 0.5)
      wave.quadTo(x + 0.125, y - 0.05, x + 0.25, y), wave.quadTo(x + 0.375, y + 0.05, x + 0.5, y);
    p.strokePath(wave, QPen(colour, 0.035, Qt::SolidLine, Qt::RoundCap));
  }
}

std::string logoOf(const Partner& partner, int width, int height, bool forDarkBackground) {
  static constexpr std::pair<std::string_view, Draw> signs[] = {
      {"north-light", northLight}, {"atelier-neuf", atelierNeuf}, {"paper-boat", paperBoat}};
  QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  {
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    auto colour = QString::fromUtf8(partner.colour.data(), qsizetype(partner.colour.size()));
    painter.setBrush(forDarkBackground ? QColor(Qt::white) : QColor::fromString(colour));
    painter.scale(width / 4.0, height);
    for (auto& [slug, draw] : signs)
      if (slug == partner.slug) draw(painter);
  }
  return encoded(image, "PNG");
}
