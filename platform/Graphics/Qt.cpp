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
  auto c = CGColorGetComponents(color);
  bool grey = color->colorSpaceModel() == kCGColorSpaceModelMonochrome;
  auto part = [&](int i) { return float(std::clamp(c[i], 0.0, 1.0)); };
  return QColor::fromRgbF(part(0), part(grey ? 0 : 1), part(grey ? 0 : 2), part(grey ? 1 : 3));
}
