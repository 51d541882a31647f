#include "platform/UIKit/Desktop/DesktopWindow.h"

#include <QGuiApplication>
#include <QIcon>
#include <QPainter>
#include <QScreen>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Text/Keyboard.h"

static DesktopWindow* open = nullptr;
DesktopWindow* DesktopWindow::current() { return open; }

DesktopWindow::DesktopWindow() : backing_(this) {
  open = this;
  Keyboard::current().hasKeysOnScreen = false;
  setSurfaceType(RasterSurface);
  DeviceProfile::current().scale = QGuiApplication::primaryScreen()->devicePixelRatio();
  showNameAndIcon();
  fitScreen();
  turnEnd_ = NSRunLoop::mainRunLoop()->whenTurnsEnd([this] { update(); });
}
DesktopWindow::~DesktopWindow() {
  open = nullptr;
  Keyboard::current().hasKeysOnScreen = true;
}

// ---- what it shows

void DesktopWindow::showNameAndIcon() {
  auto told = [](Key key) { return as<NSString>(NSBundle::mainBundle()->objectForInfoDictionaryKey(key)); };
  if (auto name = told("CFBundleDisplayName")) setTitle(QString::fromStdString(name->utf8()));
  if (auto icon = UIImage::imageNamed(told("CFBundleIconFile"))) setIcon(QPixmap::fromImage(pixelsOf(icon->CGImage())));
}

// The desktop's own edges take some of its room too.
static double largestZoom(QSizeF size) {
  if (QGuiApplication::platformName() == "offscreen") return std::numeric_limits<double>::infinity();
  auto room = QSizeF(QGuiApplication::primaryScreen()->availableSize()) * 0.95;
  return std::min(room.width() / size.width(), room.height() / size.height());
}
bool DesktopWindow::fillsDesktop() const { return windowStates() & (Qt::WindowMaximized | Qt::WindowFullScreen); }
void DesktopWindow::fitScreen() {
  place_.screen = UIScreen::mainScreen()->bounds().size;
  QSizeF size(place_.screen.width, place_.screen.height);
  constexpr double least = 0.25;
  setMinimumSize((size * least).toSize());
  asked_ = (size * std::min(zoom_, largestZoom(size))).toSize();
  askedZoom_ = zoom_;
  isTurnedWhole_ = fillsDesktop();
  if (!isTurnedWhole_) resize(asked_);
  fitPicture();
}
// The picture has the window's own pixels, so that it is as sharp as they allow.
void DesktopWindow::fitPicture() {
  auto shown = QSizeF(place_.screen.width, place_.screen.height).scaled(QSizeF(size()), Qt::KeepAspectRatio);
  place_.inWindow = {{std::floor((width() - shown.width()) / 2), std::floor((height() - shown.height()) / 2)}, shown};
  backing_.resize(size());
  double scale = UIScreen::mainScreen()->scale() * place_.zoom();
  if (picture_ && picture_->fits(place_.screen, scale)) return;
  picture_ = std::make_unique<ScreenPicture>(UIScreen::mainScreen()->stage(), scale);
}
void DesktopWindow::resizeEvent(QResizeEvent*) {
  fitPicture();
  if (!fillsDesktop() && !isTurnedWhole_) zoom_ = size() == asked_ ? askedZoom_ : place_.zoom();
  update();
  flush(picture_->pixels().rect());
}

void DesktopWindow::update() {
  if (UIScreen::mainScreen()->bounds().size != place_.screen) fitScreen();
  showActivity(UIApplication::sharedApplication()->networkActivityIndicatorVisible());
  auto fresh = picture_->update();
  if (fresh.isEmpty()) return;
  lastChange_ = CACurrentMediaTime();
  flush(fresh);
}

void DesktopWindow::flush(const QRegion& pixels) {
  if (!isExposed()) return;
  double scale = UIScreen::mainScreen()->scale();  // of the window's points
  QRegion points;
  for (auto& r : pixels)
    points +=
        QRectF(QPointF(r.topLeft()) / scale + place_.inWindow.topLeft(), QSizeF(r.size()) / scale).toAlignedRect();
  bool isWhole = pixels.contains(picture_->pixels().rect());
  if (isWhole) points = QRect({}, size());  // with the sides
  backing_.beginPaint(points);
  {
    QPainter painter(backing_.paintDevice());
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    if (isWhole) painter.fillRect(QRect({}, size()), Qt::black);
    for (auto& r : points) {
      QRectF from((QPointF(r.topLeft()) - place_.inWindow.topLeft()) * scale, QSizeF(r.size()) * scale);
      painter.drawImage(QRectF(r), picture_->pixels(), from);
    }
  }
  backing_.endPaint();
  backing_.flush(points);
}
void DesktopWindow::exposeEvent(QExposeEvent*) { flush(picture_->pixels().rect()); }

// What goes on for long is no longer waited for: a film that plays, say.
void DesktopWindow::showActivity(bool active) {
  constexpr double patience = 5;
  auto now = CACurrentMediaTime();
  if (std::exchange(isActive_, active) != active) activeSince_ = now;
  bool busy = active && now - activeSince_ < patience;
  if (std::exchange(isBusy_, busy) == busy) return;
  busy ? setCursor(Qt::BusyCursor) : unsetCursor();
}

// ---- what is done to it

bool DesktopWindow::event(QEvent* event) {
  auto application = UIApplication::sharedApplication();
  if (fingers_.take(*event) || keys_.take(*event) || texts_.take(*event)) return true;
  switch (event->type()) {
    case QEvent::Close: application->terminate(); break;
    case QEvent::FocusIn: application->moveToState(UIApplicationStateActive); break;
    case QEvent::FocusOut:  // it may come after the window went to the background
      if (application->applicationState() == UIApplicationStateActive)
        application->moveToState(UIApplicationStateInactive);
      break;
    case QEvent::WindowStateChange:
      if (windowStates() & Qt::WindowMinimized) application->moveToState(UIApplicationStateBackground);
      if (isTurnedWhole_) fitScreen();
      break;
    default: break;
  }
  return QWindow::event(event);
}
