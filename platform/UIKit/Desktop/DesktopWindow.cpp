#include "platform/UIKit/Desktop/DesktopWindow.h"

#include <QGuiApplication>
#include <QIcon>
#include <QInputMethodEvent>
#include <QKeyEvent>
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
  screenSize_ = UIScreen::mainScreen()->bounds().size;
  QSizeF size(screenSize_.width, screenSize_.height);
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
  QSizeF size(screenSize_.width, screenSize_.height), shown = size.scaled(QSizeF(this->size()), Qt::KeepAspectRatio);
  place_ = {{std::floor((width() - shown.width()) / 2), std::floor((height() - shown.height()) / 2)}, shown};
  backing_.resize(this->size());
  double scale = UIScreen::mainScreen()->scale() * shown.width() / size.width();
  if (picture_ && picture_->fits(screenSize_, scale)) return;
  picture_ = std::make_unique<ScreenPicture>(UIScreen::mainScreen()->stage(), scale);
}
void DesktopWindow::resizeEvent(QResizeEvent*) {
  fitPicture();
  if (!fillsDesktop() && !isTurnedWhole_) zoom_ = size() == asked_ ? askedZoom_ : place_.width() / screenSize_.width;
  update();
  flush(picture_->pixels().rect());
}
CGPoint DesktopWindow::onScreen(QPointF inWindow) const {
  auto at = (inWindow - place_.topLeft()) * screenSize_.width / place_.width();
  return {at.x(), at.y()};
}

void DesktopWindow::update() {
  if (UIScreen::mainScreen()->bounds().size != screenSize_) fitScreen();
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
    points += QRectF(QPointF(r.topLeft()) / scale + place_.topLeft(), QSizeF(r.size()) / scale).toAlignedRect();
  bool isWhole = pixels.contains(picture_->pixels().rect());
  if (isWhole) points = QRect({}, size());  // with the sides
  backing_.beginPaint(points);
  {
    QPainter painter(backing_.paintDevice());
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    if (isWhole) painter.fillRect(QRect({}, size()), Qt::black);
    for (auto& r : points) {
      QRectF from((QPointF(r.topLeft()) - place_.topLeft()) * scale, QSizeF(r.size()) * scale);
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

void DesktopWindow::point(QMouseEvent* event, PointerInput::Phase phase) {
  if (DesktopInput::pointer) DesktopInput::pointer({phase, onScreen(event->position()), CACurrentMediaTime()});
}
void DesktopWindow::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) point(event, PointerInput::Phase::Down);
}
void DesktopWindow::mouseMoveEvent(QMouseEvent* event) {
  if (event->buttons() & Qt::LeftButton) point(event, PointerInput::Phase::Move);
}
void DesktopWindow::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) point(event, PointerInput::Phase::Up);
}

void DesktopWindow::wheelEvent(QWheelEvent* event) {
  constexpr double notch = 120, pointsANotch = 60;
  auto way =
      event->hasPixelDelta() ? QPointF(event->pixelDelta()) : QPointF(event->angleDelta()) / notch * pointsANotch;
  if (event->modifiers() & Qt::ShiftModifier) way = way.transposed();
  bool pinches = event->modifiers().testFlag(Qt::ControlModifier);
  if (DesktopInput::wheel) DesktopInput::wheel({onScreen(event->position()), {way.x(), way.y()}, pinches});
}

static void turnDevice() {
  auto application = UIApplication::sharedApplication();
  bool upright = application->statusBarOrientation() <= UIInterfaceOrientationPortraitUpsideDown;
  application->turnToInterfaceOrientation(upright ? UIInterfaceOrientationLandscapeRight
                                                  : UIInterfaceOrientationPortrait);
}
void DesktopWindow::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_R && event->modifiers() == Qt::ControlModifier) return turnDevice();
  using Key = KeyInput::Key;
  static constexpr std::pair<int, Key> keys[] = {
      {Qt::Key_Return, Key::Return}, {Qt::Key_Enter, Key::Return},        {Qt::Key_Tab, Key::Tab},
      {Qt::Key_Backtab, Key::Tab},   {Qt::Key_Backspace, Key::Backspace}, {Qt::Key_Delete, Key::Delete},
      {Qt::Key_Left, Key::Left},     {Qt::Key_Right, Key::Right},         {Qt::Key_Up, Key::Up},
      {Qt::Key_Down, Key::Down},     {Qt::Key_Home, Key::Home},           {Qt::Key_End, Key::End},
      {Qt::Key_Escape, Key::Escape}};
  if (!DesktopInput::key) return;
  auto modifiers = event->modifiers();
  KeyInput input{Key::Text, event->text().toStdString(), modifiers.testFlag(Qt::ShiftModifier),
                 modifiers.testFlag(Qt::ControlModifier)};
  for (auto& [theirs, ours] : keys)
    if (event->key() == theirs) input.key = ours;
  DesktopInput::key(input);
}

// Accents and whole words that were put together before they come here: ^ and e, say.
void DesktopWindow::compose(QInputMethodEvent* event) {
  auto text = event->commitString();
  if (!text.isEmpty() && DesktopInput::key) DesktopInput::key({KeyInput::Key::Text, text.toStdString()});
  event->accept();
}
static void answer(QInputMethodQueryEvent* event) {
  if (event->queries() & Qt::ImEnabled) event->setValue(Qt::ImEnabled, true);
  event->accept();
}

bool DesktopWindow::event(QEvent* event) {
  auto application = UIApplication::sharedApplication();
  switch (event->type()) {
    case QEvent::InputMethodQuery: answer(static_cast<QInputMethodQueryEvent*>(event)); return true;
    case QEvent::InputMethod: compose(static_cast<QInputMethodEvent*>(event)); return true;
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
