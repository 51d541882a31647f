// Speaks with what the desktop offers to whoever types: its input method, which puts accents and whole words together
// before they come here, and its keys on the screen.
#pragma once
#include <QString>

#include "platform/Runtime/Reference.h"
#include "platform/UIKit/Desktop/ScreenPlace.h"

class QEvent;
class QInputMethodEvent;
class QInputMethodQueryEvent;
class QPointerEvent;
class QWindow;
class TypedText;

class DesktopTexts {
 public:
  DesktopTexts(QWindow& window, const ScreenPlace& place) : window_(window), place_(place) {}
  bool handleEvent(QEvent& event);  // false for what isn't theirs alone
  void updateFocus();               // whatever is typed in now

 private:
  void answerQuery(QInputMethodQueryEvent& event) const;
  void handleComposition(const QInputMethodEvent& event);
  void commitComposed();
  void resetComposition();
  void showKeyboardIfTapped(const QPointerEvent& event);
  QRectF rectInWindow(CGRect onScreen) const;

  QWindow& window_;
  const ScreenPlace& place_;
  Weak<TypedText> text_;
  int64_t field_ = 0;
  QRectF caret_;
  QString composed_;   // as far as the input method knows
  QString committed_;  // by the text, though the method may insert it once more
};
