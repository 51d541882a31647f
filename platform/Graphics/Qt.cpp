#include "platform/Graphics/Qt.h"

#include <QGuiApplication>
#include <QThread>
#include <atomic>
#include <clocale>

#include "platform/Foundation/RunLoops/NSThread.h"

// Qt takes the first thread that it sees for the main one. It must not be one that decodes an image.
[[maybe_unused]] static const auto mainThread = QThread::currentThread();

static void makeApplication() {
  if (QCoreApplication::instance()) return;
  if (qEnvironmentVariableIsEmpty("DISPLAY") && qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") &&
      qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
    qputenv("QT_QPA_PLATFORM", "offscreen");
  static int count = 1;
  static char name[] = "application", *words[] = {name, nullptr};
  new QGuiApplication(count, words);  // lives as long as the program: fonts are used until its very end
  setlocale(LC_NUMERIC, "C");         // Qt takes the user's, and formats would write decimal commas
}
void needQt() {
  static std::atomic<bool> made;
  if (made.load(std::memory_order_acquire)) return;
  // The events of the desktop arrive where it is made.
  if (!NSThread::isMainThread()) return NSThread::waitForMainThread([] { needQt(); });
  makeApplication();
  made.store(true, std::memory_order_release);
}

QColor colorOf(const CGColorRef& color) {
  if (!color || color->pattern()) return color ? Qt::black : Qt::transparent;
  auto c = color->redGreenBlueAlpha();
  auto part = [&](size_t i) { return float(std::clamp(c[i], 0.0, 1.0)); };
  return QColor::fromRgbF(part(0), part(1), part(2), part(3));
}
