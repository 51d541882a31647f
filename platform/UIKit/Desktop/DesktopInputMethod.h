// Connects the focused text with the desktop's input method, which composes accented letters and words, and with its
// on-screen keyboard.
#pragma once
#include <QString>

#include "platform/Runtime/Reference.h"
#include "platform/UIKit/Desktop/ScreenPlacement.h"

class QEvent;
class QInputMethodEvent;
class QInputMethodQueryEvent;
class QPointerEvent;
class QWindow;
class TypedText;

class DesktopInputMethod {
 public:
  DesktopInputMethod(QWindow& window, const ScreenPlacement& placement) : window_(window), placement_(placement) {}
  bool handleEvent(QEvent& event);  // returns false if other objects must handle the event, too
  void updateFocus();               // informs the input method if another text has the focus, or if the caret has moved

 private:
  void setQueriedValues(QInputMethodQueryEvent& event) const;
  void handleComposition(const QInputMethodEvent& event);
  void commitComposedText();
  void resetComposition();
  void showKeyboardIfTapped(const QPointerEvent& event);
  QRectF rectInWindow(CGRect onScreen) const;

  QWindow& window_;
  const ScreenPlacement& placement_;
  Weak<TypedText> focusedText_;
  int64_t focusedField_ = 0;
  QRectF caret_;
  QString composed_;       // the text that the input method is composing
  QString lastCommitted_;  // the composed text that was committed last; the input method may send it again
};
