#include "platform/Graphics/Qt.h"

#include <QGuiApplication>
#include <clocale>
#include <cstdio>
#include <cstdlib>

// Where nobody has logged in and no window is shown, Qt complains of what nobody misses there. Where a display doesn't
// answer, it advises to install the application again.
static void tellWhatHelps() {
  static const QtMessageHandler former =
      qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
        for (auto complaint : {"QStandardPaths: XDG_RUNTIME_DIR not set", "This plugin does not support"})
          if (text.startsWith(complaint)) return;
        if (type == QtFatalMsg && text.contains("no Qt platform plugin could be initialized")) {
          fprintf(stderr, "No display answers. DISPLAY is '%s', WAYLAND_DISPLAY is '%s'.\n",
                  qgetenv("DISPLAY").constData(), qgetenv("WAYLAND_DISPLAY").constData());
          std::_Exit(1);
        }
        former(type, context, text);
      });
}

static void makeApplication() {
  if (QCoreApplication::instance()) return;
  tellWhatHelps();
  if (qEnvironmentVariableIsEmpty("DISPLAY") && qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") &&
      qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
    qputenv("QT_QPA_PLATFORM", "offscreen");
  static int count = 1;
  static char name[] = "application", *words[] = {name, nullptr};
  new QGuiApplication(count, words);  // lives as long as the program: fonts are used until its very end
  setlocale(LC_NUMERIC, "C");         // Qt takes the user's, and formats would write decimal commas
}
void createQtApplication() {
  static const bool made = (makeApplication(), true);
  (void)made;
}
// The events of the desktop arrive on the thread that opens it. That must be the main one, and nobody who draws on
// another thread can wait for it: it may be waiting for them.
[[maybe_unused]] static const bool ready = (createQtApplication(), true);

QColor colorOf(const CGColorRef& color) {
  if (!color || color->pattern()) return color ? Qt::black : Qt::transparent;
  auto c = color->redGreenBlueAlpha();
  auto part = [&](size_t i) { return float(std::clamp(c[i], 0.0, 1.0)); };
  return QColor::fromRgbF(part(0), part(1), part(2), part(3));
}
