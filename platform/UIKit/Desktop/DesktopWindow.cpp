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
  turnEnd_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] {
    noteZoom();
    update();
  });
}
DesktopWindow::~DesktopWindow() {
  open = nullptr;
  Keyboard::current().hasKeysOnScreen = true;
}

// ---- what it shows

void DesktopWindow::showNameAndIcon() {
  auto told = [](Key key) { return as<NSString>(NSBundle::mainBundle()->objectForInfoDictionaryKey(key)); };
  if (auto name = told("CFBundleDisplayName")) {
    setTitle(QString::fromStdString(name->utf8()));
    QGuiApplication::setApplicationName(title());  // for panels, and other services of the desktop
    QGuiApplication::setDesktopFileName(title());  // for those of Wayland
  }
  if (auto icon = UIImage::imageNamed(told("CFBundleIconFile"))) setIcon(QPixmap::fromImage(pixelsOf(icon->CGImage())));
}

// The desktop's own edges take some of its room too. On Wayland, and beside a second monitor, nobody tells what its
// panels take.
static double largestZoom(QSizeF size) {
  if (QGuiApplication::platformName() == "offscreen") return std::numeric_limits<double>::infinity();
  constexpr int panel = 48;
  auto screen = QGuiApplication::primaryScreen();
  auto room = screen->availableSize();
  if (room == screen->size()) room.rheight() -= panel;
  room *= 0.95;
  return std::min(room.width() / size.width(), room.height() / size.height());
}
bool DesktopWindow::fillsDesktop() const { return windowStates() & (Qt::WindowMaximized | Qt::WindowFullScreen); }
void DesktopWindow::fitScreen() {
  noteZoom();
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
  pixelsAPoint_ = devicePixelRatio();
  double scale = pixelsAPoint_ * place_.zoom();
  if (picture_ && picture_->fits(place_.screen, scale)) return;
  picture_ = std::make_unique<ScreenPicture>(UIScreen::mainScreen()->stage(), scale);
}
void DesktopWindow::resizeEvent(QResizeEvent*) {
  fitPicture();
  isResized_ = true;
  update();
  flush(picture_->pixels().rect());
}
// Not at once: some desktops tell the size that fills them before they tell that it does.
void DesktopWindow::noteZoom() {
  if (!std::exchange(isResized_, false) || fillsDesktop() || isTurnedWhole_) return;
  zoom_ = size() == asked_ ? askedZoom_ : place_.zoom();
}

void DesktopWindow::update() {
  if (UIScreen::mainScreen()->bounds().size != place_.screen) fitScreen();
  if (pixelsAPoint_ != devicePixelRatio()) fitPicture();  // it has moved to another of the desktop's screens
  showPointer();
  light_.keepOn(UIApplication::sharedApplication()->idleTimerDisabled());
  texts_.follow();
  auto fresh = picture_->update();
  if (fresh.isEmpty()) return;
  lastChange_ = CACurrentMediaTime();
  flush(fresh);
}

void DesktopWindow::flush(const QRegion& pixels) {
  if (!isExposed()) return;
  double scale = pixelsAPoint_;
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

// It waits with the user, but not for what goes on for long, a film that plays, say. While somebody watches, it goes
// once it rests.
void DesktopWindow::showPointer() {
  constexpr double patience = 5, rest = 3;
  auto application = UIApplication::sharedApplication();
  bool isActive = application->networkActivityIndicatorVisible();
  auto now = CACurrentMediaTime();
  if (std::exchange(isActive_, isActive) != isActive) activeSince_ = now;
  auto shape = isActive && now - activeSince_ < patience ? Qt::BusyCursor : Qt::ArrowCursor;
  if (application->idleTimerDisabled() && now - pointed_ > rest) shape = Qt::BlankCursor;
  if (cursor().shape() != shape) setCursor(shape);
}

// ---- what is done to it

bool DesktopWindow::event(QEvent* event) {
  auto application = UIApplication::sharedApplication();
  if (event->isSinglePointEvent()) pointed_ = CACurrentMediaTime();
  if (texts_.take(*event) || fingers_.take(*event) || keys_.take(*event)) return true;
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
