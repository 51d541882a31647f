#include "catalogue/Pictures.h"

#include <QBuffer>
#include <QImage>
#include <algorithm>

#include "catalogue/Scenery.h"

std::string encoded(const QImage& image, const char* format) {
  QByteArray bytes;
  QBuffer buffer(&bytes);
  buffer.open(QIODevice::WriteOnly);
  image.save(&buffer, format, 86);
  return bytes.toStdString();
}

static void darkenCorners(Scene& s) {
  QRadialGradient shade(s.width / 2, s.height * 0.45, s.width * 0.75);
  shade.setColorAt(0.55, QColor(0, 0, 0, 0));
  shade.setColorAt(1, QColor(0, 0, 0, 110));
  s.painter.fillRect(QRectF(0, 0, s.width, s.height), shade);
}
static void addGrain(QImage& image, const Film& film) {
  Chance chance(film.slug);
  for (int y = 0; y < image.height(); ++y) {
    auto line = reinterpret_cast<QRgb*>(image.scanLine(y));
    for (int x = 0; x < image.width(); ++x) {
      int grain = int(chance(-5, 5));
      auto add = [&](int value) { return std::clamp(value + grain, 0, 255); };
      line[x] = qRgb(add(qRed(line[x])), add(qGreen(line[x])), add(qBlue(line[x])));
    }
  }
}

static QImage painted(const Film& film, int width, int height, double time, double nearness = 1) {
  QImage image(width, height, QImage::Format_RGB32);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  Scene scene{painter, double(width), double(height), film, time};
  painter.translate(width * 0.5 * (1 - nearness), height * 0.7 * (1 - nearness));
  painter.scale(nearness, nearness);
  paintSky(scene);
  paintGround(scene);
  paintFigure(scene);
  painter.resetTransform();
  darkenCorners(scene);
  return image;
}
std::string pictureOf(const Film& film, int width, int height) {
  auto image = painted(film, width, height, 0.4);
  addGrain(image, film);
  return encoded(image, "JPEG");
}
std::string frameOf(const Film& film, int width, int height, double time) {  // the camera slowly moves closer
  auto image = painted(film, width, height, time, 1 + time * 0.04);
  return {reinterpret_cast<const char*>(image.constBits()), size_t(image.sizeInBytes())};
}
