// Connects the focused text with the desktop's input method, which composes accented letters and words, and with its
// on-screen keyboard.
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
  bool handleEvent(QEvent& event);  // false if other objects must handle the event, too
  void updateFocus();               // notices if another text has the focus, or if the caret has moved

 private:
  void answerQuery(QInputMethodQueryEvent& event) const;
  void handleComposition(const QInputMethodEvent& event);
  void commitComposedText();
  void resetComposition();
  void showKeyboardIfTapped(const QPointerEvent& event);
  QRectF rectInWindow(CGRect onScreen) const;

  QWindow& window_;
  const ScreenPlace& place_;
  Weak<TypedText> text_;
  int64_t field_ = 0;
  QRectF caret_;
  QString composed_;   // the text that the input method is composing
  QString committed_;  // already inserted here; the input method may send it again
};
