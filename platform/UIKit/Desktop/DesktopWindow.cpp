#include "platform/UIKit/Desktop/DesktopWindow.h"

#include <QGuiApplication>
#include <QIcon>
#include <QPainter>
#include <QScreen>
#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Text/Keyboard.h"

static DesktopWindow* openWindow = nullptr;
DesktopWindow* DesktopWindow::current() { return openWindow; }

DesktopWindow::DesktopWindow() : backing_(this) {
  openWindow = this;
  Keyboard::current().hasKeysOnScreen = false;
  setSurfaceType(RasterSurface);
  DeviceProfile::current().scale = QGuiApplication::primaryScreen()->devicePixelRatio();
  setTitleAndIcon();
  resizeToScreen();
  passCallback_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] {
    rememberZoom();
    syncWithScreen();
  });
}
DesktopWindow::~DesktopWindow() {
  openWindow = nullptr;
  Keyboard::current().hasKeysOnScreen = true;
}

// ---- content

void DesktopWindow::setTitleAndIcon() {
  auto stringFromInfo = [](Key key) { return as<NSString>(NSBundle::mainBundle()->objectForInfoDictionaryKey(key)); };
  if (auto name = stringFromInfo("CFBundleDisplayName")) {
    setTitle(QString::fromStdString(name->utf8()));
    QGuiApplication::setApplicationName(title());  // shown by panels and other services of the desktop
    QGuiApplication::setDesktopFileName(title());  // the same for Wayland
  }
  if (auto icon = UIImage::imageNamed(stringFromInfo("CFBundleIconFile")))
    setIcon(QPixmap::fromImage(pixelsOf(icon->CGImage())));
}

// Returns the largest zoom at which the window fits the desktop, with some space for the window's frame. If the desktop
// doesn't report the size of its panels, as on Wayland or with several monitors, 48 pixels are subtracted.
static double largestZoom(QSizeF size) {
  if (QGuiApplication::platformName() == "offscreen") return std::numeric_limits<double>::infinity();
  constexpr int panel = 48;
  auto screen = QGuiApplication::primaryScreen();
  auto available = screen->availableSize();
  if (available == screen->size()) available.rheight() -= panel;
  available *= 0.95;
  return std::min(available.width() / size.width(), available.height() / size.height());
}
bool DesktopWindow::isMaximizedOrFullScreen() const {
  return windowStates() & (Qt::WindowMaximized | Qt::WindowFullScreen);
}
void DesktopWindow::resizeToScreen() {
  rememberZoom();
  placement_.screen = UIScreen::mainScreen()->bounds().size;
  QSizeF size(placement_.screen.width, placement_.screen.height);
  constexpr double minimumZoom = 0.25;
  setMinimumSize((size * minimumZoom).toSize());
  requestedSize_ = (size * std::min(zoom_, largestZoom(size))).toSize();
  requestedZoom_ = zoom_;
  mustResizeLater_ = isMaximizedOrFullScreen();
  if (!mustResizeLater_) resize(requestedSize_);
  fitScreenToWindow();
}
// Draws the screen at the resolution of the window, so that it is sharp at any zoom.
void DesktopWindow::fitScreenToWindow() {
  auto shown = QSizeF(placement_.screen.width, placement_.screen.height).scaled(QSizeF(size()), Qt::KeepAspectRatio);
  placement_.frameInWindow = {{std::floor((width() - shown.width()) / 2), std::floor((height() - shown.height()) / 2)},
                              shown};
  backing_.resize(size());
  pixelRatio_ = devicePixelRatio();
  double scale = pixelRatio_ * placement_.zoom();
  if (picture_ && picture_->fits(placement_.screen, scale)) return;
  picture_ = std::make_unique<ScreenPicture>(UIScreen::mainScreen()->stage(), scale);
}
void DesktopWindow::resizeEvent(QResizeEvent*) {
  fitScreenToWindow();
  isResized_ = true;
  syncWithScreen();
  copyPixelsToWindow(picture_->pixels().rect());
}
// Remembers the zoom that the user has chosen by resizing the window. This happens at the end of the run-loop pass,
// since some desktops report the size of a maximized window before they report that it is maximized.
void DesktopWindow::rememberZoom() {
  if (!std::exchange(isResized_, false) || isMaximizedOrFullScreen() || mustResizeLater_) return;
  zoom_ = size() == requestedSize_ ? requestedZoom_ : placement_.zoom();
}

void DesktopWindow::syncWithScreen() {
  if (UIScreen::mainScreen()->bounds().size != placement_.screen) resizeToScreen();
  if (pixelRatio_ != devicePixelRatio())
    fitScreenToWindow();  // the window has moved to a monitor with another resolution
  updateCursor();
  sleepInhibitor_.setActive(UIApplication::sharedApplication()->idleTimerDisabled());
  inputMethod_.updateFocus();
  auto changedPixels = picture_->update();
  if (changedPixels.isEmpty()) return;
  lastChange_ = CACurrentMediaTime();
  copyPixelsToWindow(changedPixels);
}

void DesktopWindow::copyPixelsToWindow(const QRegion& pixels) {
  if (!isExposed()) return;
  double scale = pixelRatio_;
  QRegion points;
  for (auto& r : pixels)
    points += QRectF(QPointF(r.topLeft()) / scale + placement_.frameInWindow.topLeft(), QSizeF(r.size()) / scale)
                  .toAlignedRect();
  bool isWhole = pixels.contains(picture_->pixels().rect());
  if (isWhole) points = QRect({}, size());  // includes the black bars beside the device's screen
  backing_.beginPaint(points);
  {
    QPainter painter(backing_.paintDevice());
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    if (isWhole) painter.fillRect(QRect({}, size()), Qt::black);
    for (auto& r : points) {
      QRectF from((QPointF(r.topLeft()) - placement_.frameInWindow.topLeft()) * scale, QSizeF(r.size()) * scale);
      painter.drawImage(QRectF(r), picture_->pixels(), from);
    }
  }
  backing_.endPaint();
  backing_.flush(points);
}
void DesktopWindow::exposeEvent(QExposeEvent*) { copyPixelsToWindow(picture_->pixels().rect()); }

// Shows the busy cursor during the first 5 seconds of network activity. Longer activity, such as streaming a film,
// doesn't block the user. While a film plays, the cursor is hidden after 3 seconds without movement.
void DesktopWindow::updateCursor() {
  constexpr double patience = 5, rest = 3;
  auto application = UIApplication::sharedApplication();
  bool isActive = application->networkActivityIndicatorVisible();
  auto now = CACurrentMediaTime();
  if (std::exchange(isNetworkActive_, isActive) != isActive) networkActiveSince_ = now;
  auto shape = isActive && now - networkActiveSince_ < patience ? Qt::BusyCursor : Qt::ArrowCursor;
  if (application->idleTimerDisabled() && now - lastPointerUse_ > rest) shape = Qt::BlankCursor;
  if (cursor().shape() != shape) setCursor(shape);
}

// ---- events

bool DesktopWindow::event(QEvent* event) {
  auto application = UIApplication::sharedApplication();
  if (event->isSinglePointEvent()) lastPointerUse_ = CACurrentMediaTime();
  if (inputMethod_.handleEvent(*event) || fingers_.handleEvent(*event) || keys_.handleEvent(*event)) return true;
  switch (event->type()) {
    case QEvent::Close: application->terminate(); break;
    case QEvent::FocusIn: application->moveToState(UIApplicationStateActive); break;
    case QEvent::FocusOut:  // this event may arrive after the window was minimized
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
