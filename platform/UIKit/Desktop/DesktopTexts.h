// Speaks with the desktop's input method, which puts accents and whole words together before they come here.
#pragma once

class QEvent;
class QInputMethodEvent;
class QInputMethodQueryEvent;

class DesktopTexts {
 public:
  bool take(QEvent& event);  // false for what isn't theirs

 private:
  void answer(QInputMethodQueryEvent& event);
  void compose(const QInputMethodEvent& event);
};
