#include "platform/UIKit/Desktop/DesktopTexts.h"

#include <QInputMethodEvent>

#include "platform/UIKit/Device/DesktopInput.h"

bool DesktopTexts::take(QEvent& event) {
  switch (event.type()) {
    case QEvent::InputMethodQuery: answer(static_cast<QInputMethodQueryEvent&>(event)); break;
    case QEvent::InputMethod: compose(static_cast<QInputMethodEvent&>(event)); break;
    default: return false;
  }
  event.accept();
  return true;
}

void DesktopTexts::answer(QInputMethodQueryEvent& event) {
  if (event.queries() & Qt::ImEnabled) event.setValue(Qt::ImEnabled, true);
}
void DesktopTexts::compose(const QInputMethodEvent& event) {
  auto text = event.commitString();
  if (!text.isEmpty() && DesktopInput::key) DesktopInput::key({KeyInput::Key::Text, text.toStdString()});
}
