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
  resizeToScreen();
  passCallback_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] {
    rememberZoom();
    updateContent();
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
void DesktopWindow::resizeToScreen() {
  rememberZoom();
  place_.screen = UIScreen::mainScreen()->bounds().size;
  QSizeF size(place_.screen.width, place_.screen.height);
  constexpr double least = 0.25;
  setMinimumSize((size * least).toSize());
  requestedSize_ = (size * std::min(zoom_, largestZoom(size))).toSize();
  requestedZoom_ = zoom_;
  mustResizeLater_ = fillsDesktop();
  if (!mustResizeLater_) resize(requestedSize_);
  resizePicture();
}
// The picture has the window's own pixels, so that it is as sharp as they allow.
void DesktopWindow::resizePicture() {
  auto shown = QSizeF(place_.screen.width, place_.screen.height).scaled(QSizeF(size()), Qt::KeepAspectRatio);
  place_.inWindow = {{std::floor((width() - shown.width()) / 2), std::floor((height() - shown.height()) / 2)}, shown};
  backing_.resize(size());
  pixelRatio_ = devicePixelRatio();
  double scale = pixelRatio_ * place_.zoom();
  if (picture_ && picture_->fits(place_.screen, scale)) return;
  picture_ = std::make_unique<ScreenPicture>(UIScreen::mainScreen()->stage(), scale);
}
void DesktopWindow::resizeEvent(QResizeEvent*) {
  resizePicture();
  isResized_ = true;
  updateContent();
  flushPixels(picture_->pixels().rect());
}
// Not at once: some desktops tell the size that fills them before they tell that it does.
void DesktopWindow::rememberZoom() {
  if (!std::exchange(isResized_, false) || fillsDesktop() || mustResizeLater_) return;
  zoom_ = size() == requestedSize_ ? requestedZoom_ : place_.zoom();
}

void DesktopWindow::updateContent() {
  if (UIScreen::mainScreen()->bounds().size != place_.screen) resizeToScreen();
  if (pixelRatio_ != devicePixelRatio()) resizePicture();  // it has moved to another of the desktop's screens
  updateCursor();
  light_.setKeptOn(UIApplication::sharedApplication()->idleTimerDisabled());
  texts_.updateFocus();
  auto fresh = picture_->update();
  if (fresh.isEmpty()) return;
  lastChange_ = CACurrentMediaTime();
  flushPixels(fresh);
}

void DesktopWindow::flushPixels(const QRegion& pixels) {
  if (!isExposed()) return;
  double scale = pixelRatio_;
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
void DesktopWindow::exposeEvent(QExposeEvent*) { flushPixels(picture_->pixels().rect()); }

// It waits with the user, but not for what goes on for long, a film that plays, say. While somebody watches, it goes
// once it rests.
void DesktopWindow::updateCursor() {
  constexpr double patience = 5, rest = 3;
  auto application = UIApplication::sharedApplication();
  bool isActive = application->networkActivityIndicatorVisible();
  auto now = CACurrentMediaTime();
  if (std::exchange(isActive_, isActive) != isActive) activeSince_ = now;
  auto shape = isActive && now - activeSince_ < patience ? Qt::BusyCursor : Qt::ArrowCursor;
  if (application->idleTimerDisabled() && now - lastPointerUse_ > rest) shape = Qt::BlankCursor;
  if (cursor().shape() != shape) setCursor(shape);
}

// ---- what is done to it

bool DesktopWindow::event(QEvent* event) {
  auto application = UIApplication::sharedApplication();
  if (event->isSinglePointEvent()) lastPointerUse_ = CACurrentMediaTime();
  if (texts_.handleEvent(*event) || fingers_.handleEvent(*event) || keys_.handleEvent(*event)) return true;
  switch (event->type()) {
    case QEvent::Close: application->terminate(); break;
    case QEvent::FocusIn: application->moveToState(UIApplicationStateActive); break;
    case QEvent::FocusOut:  // it may come after the window went to the background
      if (application->applicationState() == UIApplicationStateActive)
        application->moveToState(UIApplicationStateInactive);
      break;
    case QEvent::WindowStateChange:
      if (windowStates() & Qt::WindowMinimized) application->moveToState(UIApplicationStateBackground);
      if (mustResizeLater_) resizeToScreen();
      break;
    default: break;
  }
  return QWindow::event(event);
}
