// Compares blurring, tinting and showing a full tablet screen with Qt's blur effect. Each frame does so while a dialog
// appears over a blurred screen.
#include <QGraphicsBlurEffect>
#include <QGraphicsPixmapItem>
#include <QGraphicsScene>
#include <QPainter>

#include "benchmarks/Comparison.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWBlurModalViewController.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Graphics/Qt.h"
#include "platform/UIKit/Views/UIImageView.h"

namespace {

constexpr QSize screen(1024, 768);

QImage picture(double scale) {
  QImage image(screen * scale, QImage::Format_ARGB32_Premultiplied);
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x) image.setPixelColor(x, y, QColor::fromHsv((x + y) % 360, 200, 220));
  return image;
}

void ours(Run& run) {
  double scale = UIScreen::mainScreen()->scale();
  auto presenter = make<QWBlurModalViewController>(make<UIViewController>());
  auto shown = make<UIImageView>(CGRectMake(0, 0, screen.width(), screen.height()));
  presenter->setBlurView(shown);
  presenter->setRenderScreenImage(make<UIImage>(imageOf(picture(scale)), scale, UIImageOrientationUp));
  ScreenPicture frame(shown->layer(), scale);
  for (auto _ : run) {
    presenter->renderBlurWithRatio(1);
    frame.update();
  }
}

void peer(Run& run) {
  double scale = UIScreen::mainScreen()->scale();
  auto effect = new QGraphicsBlurEffect;
  effect->setBlurHints(QGraphicsBlurEffect::QualityHint);
  effect->setBlurRadius(4);
  QGraphicsScene scene;
  auto item = scene.addPixmap(QPixmap::fromImage(picture(scale)));
  item->setGraphicsEffect(effect);
  QImage frame(screen * scale, QImage::Format_ARGB32_Premultiplied);
  for (auto _ : run) {
    effect->update();
    QPainter painter(&frame);
    scene.render(&painter, frame.rect(), frame.rect());
    painter.fillRect(frame.rect(), QColor(0, 0, 0, 128));
  }
}

const bool row = compare("blur", ours, peer);

}  // namespace
