#include "platform/Graphics/Qt.h"

#include <QGuiApplication>
#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>

// Suppresses warnings of Qt about things that aren't needed without a login session or a window. If a display can't be
// reached, prints a helpful message instead of Qt's advice to reinstall the application.
static void installMessageFilter() {
  static const QtMessageHandler previousHandler =
      qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
        for (auto ignored : {"QStandardPaths: XDG_RUNTIME_DIR not set", "This plugin does not support"})
          if (text.startsWith(ignored)) return;
        if (type == QtFatalMsg && text.contains("no Qt platform plugin could be initialized")) {
          fprintf(stderr, "Could not connect to a display. DISPLAY is '%s', WAYLAND_DISPLAY is '%s'.\n",
                  qgetenv("DISPLAY").constData(), qgetenv("WAYLAND_DISPLAY").constData());
          std::_Exit(1);
        }
        previousHandler(type, context, text);
      });
}

static void createApplication() {
  if (QCoreApplication::instance()) return;
  installMessageFilter();
  if (qEnvironmentVariableIsEmpty("DISPLAY") && qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") &&
      qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
    qputenv("QT_QPA_PLATFORM", "offscreen");
  static int count = 1;
  static char name[] = "application", *words[] = {name, nullptr};
  new QGuiApplication(count, words);  // never destroyed, because fonts are used until the very end of the program
  setlocale(LC_NUMERIC, "C");         // Qt sets the user's locale, in which formatted numbers may have decimal commas
}
void createQtApplication() {
  static const bool isCreated = (createApplication(), true);
  (void)isCreated;
}
// Creates the application object before main() begins, because the thread that creates it receives the desktop's
// events, which has to be the main thread. Another thread that draws couldn't wait for the main thread to create it
// later, since the main thread may be waiting for that thread.
[[maybe_unused]] static const bool isReady = (createQtApplication(), true);

QColor colorOf(const CGColorRef& color) {
  if (!color || color->pattern()) return color ? Qt::black : Qt::transparent;
  auto c = color->redGreenBlueAlpha();
  auto part = [&](size_t i) { return float(std::clamp(c[i], 0.0, 1.0)); };
  return QColor::fromRgbF(part(0), part(1), part(2), part(3));
}
