#include "platform/Graphics/Qt.h"

#include <QGuiApplication>
#include <clocale>

void needQt() {
  static const bool made = [] {
    if (QCoreApplication::instance()) return true;
    if (qEnvironmentVariableIsEmpty("DISPLAY") && qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") &&
        qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
      qputenv("QT_QPA_PLATFORM", "offscreen");
    static int count = 1;
    static char name[] = "application", *words[] = {name, nullptr};
    new QGuiApplication(count, words);  // lives as long as the program: fonts are used until its very end
    setlocale(LC_NUMERIC, "C");         // Qt takes the user's, and formats would write decimal commas
    return true;
  }();
  (void)made;
}

QColor colorOf(const CGColorRef& color) {
  if (!color || color->pattern()) return color ? Qt::black : Qt::transparent;
  auto c = color->redGreenBlueAlpha();
  auto part = [&](size_t i) { return float(std::clamp(c[i], 0.0, 1.0)); };
  return QColor::fromRgbF(part(0), part(1), part(2), part(3));
}
