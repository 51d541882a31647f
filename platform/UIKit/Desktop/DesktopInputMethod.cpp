#include "platform/UIKit/Desktop/DesktopInputMethod.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QTextFormat>
#include <QWindow>
#include <algorithm>

#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Text/TextControl.h"

bool DesktopInputMethod::handleEvent(QEvent& event) {
  switch (event.type()) {
    case QEvent::InputMethodQuery: setQueriedValues(static_cast<QInputMethodQueryEvent&>(event)); break;
    case QEvent::InputMethod: handleComposition(static_cast<QInputMethodEvent&>(event)); break;
    case QEvent::KeyPress: lastCommitted_.clear(); return false;
    case QEvent::MouseButtonPress:
    case QEvent::TouchBegin:
    case QEvent::FocusAboutToChange: commitComposedText(); return false;
    case QEvent::MouseButtonRelease:
    case QEvent::TouchEnd: showKeyboardIfTapped(static_cast<QPointerEvent&>(event)); return false;
    default: return false;
  }
  event.accept();
  return true;
}

// ---- focus

void DesktopInputMethod::updateFocus() {
  auto text = Keyboard::current().focusedText(), previous = focusedText_.get();
  auto field = text ? text->fieldNumber() : 0;
  auto method = QGuiApplication::inputMethod();
  bool isOther = text != previous || field != focusedField_;
  if (isOther && previous) previous->commitComposedText();
  if (!composed_.isEmpty() && (isOther || !text || !text->isComposing())) resetComposition();
  if (isOther) {
    focusedText_ = text;
    focusedField_ = field;
    emit window_.focusObjectChanged(&window_);  // makes Qt query the new text's properties
    text ? method->show() : method->hide();
  }
  auto caret = text ? rectInWindow(text->caretOnScreen()) : QRectF();
  if (std::exchange(caret_, caret) != caret) method->update(Qt::ImQueryInput);
}
QRectF DesktopInputMethod::rectInWindow(CGRect onScreen) const {
  auto zoom = placement_.zoom();
  auto [at, size] = onScreen;
  return {placement_.frameInWindow.topLeft() + QPointF(at.x, at.y) * zoom, QSizeF(size.width, size.height) * zoom};
}

// Shows the desktop's on-screen keyboard again when the user taps the focused text, in case it was closed.
void DesktopInputMethod::showKeyboardIfTapped(const QPointerEvent& event) {
  constexpr double slip = 10;
  auto text = focusedText_.get();
  if (!text) return;
  for (auto& finger : event.points()) {
    bool isTap = (finger.position() - finger.pressPosition()).manhattanLength() < slip;
    if (isTap && CGRectContainsPoint(text->frameOnScreen(), placement_.pointOnScreen(finger.position())))
      QGuiApplication::inputMethod()->show();
  }
}

static Qt::InputMethodHints hintsFor(const KeyboardTraits& traits) {
  static constexpr std::pair<UIKeyboardType, Qt::InputMethodHint> kinds[] = {
      {UIKeyboardTypeNumbersAndPunctuation, Qt::ImhPreferNumbers},
      {UIKeyboardTypeURL, Qt::ImhUrlCharactersOnly},
      {UIKeyboardTypeNumberPad, Qt::ImhDigitsOnly},
      {UIKeyboardTypePhonePad, Qt::ImhDialableCharactersOnly},
      {UIKeyboardTypeEmailAddress, Qt::ImhEmailCharactersOnly},
      {UIKeyboardTypeDecimalPad, Qt::ImhFormattedNumbersOnly}};
  Qt::InputMethodHints hints;
  for (auto& [kind, hint] : kinds)
    if (traits.keyboardType == kind) hints |= hint;
  // ImhHiddenText isn't set for passwords: input methods would then lose the accent if "ê" is typed as "^" and "e".
  if (traits.secureTextEntry) hints |= Qt::ImhSensitiveData | Qt::ImhNoPredictiveText;
  if (traits.autocorrectionType == UITextAutocorrectionTypeNo) hints |= Qt::ImhNoPredictiveText;
  if (traits.autocapitalizationType == UITextAutocapitalizationTypeNone) hints |= Qt::ImhNoAutoUppercase;
  return hints;
}
void DesktopInputMethod::setQueriedValues(QInputMethodQueryEvent& event) const {
  auto setValue = [&](Qt::InputMethodQuery query, const QVariant& value) {
    if (event.queries() & query) event.setValue(query, value);
  };
  auto text = Keyboard::current().focusedText();
  setValue(Qt::ImEnabled, bool(text));
  if (!text) return;
  setValue(Qt::ImHints, int(hintsFor(text->traits())));
  setValue(Qt::ImCursorRectangle, caret_);
  auto control = as<TextControl>(Object(text));
  if (!control || control->secureTextEntry()) return;
  auto selection = control->selectedTextRange()->range();
  auto wholeText = QString::fromStdString(control->text()->utf8());
  setValue(Qt::ImSurroundingText, wholeText);
  setValue(Qt::ImCurrentSelection, wholeText.mid(int(selection.location), int(selection.length)));
  setValue(Qt::ImCursorPosition, int(selection.end()));
  setValue(Qt::ImAnchorPosition, int(selection.location));
}

// ---- composed text

static NSRange selectionIn(const QInputMethodEvent& event) {
  NSRange selection{uint64_t(event.preeditString().size()), 0};
  for (auto& each : event.attributes()) {
    NSRange range{uint64_t(each.start), uint64_t(each.length)};
    // The input method marks the word that is being chosen with a background colour.
    bool isWord = each.type == QInputMethodEvent::TextFormat;
    if (isWord && qvariant_cast<QTextFormat>(each.value).hasProperty(QTextFormat::BackgroundBrush)) return range;
    if (each.type == QInputMethodEvent::Cursor) selection = {range.location, 0};
  }
  return selection;
}
void DesktopInputMethod::handleComposition(const QInputMethodEvent& event) {
  auto text = Keyboard::current().focusedText();
  auto inserted = event.commitString();
  composed_ = event.preeditString();
  if (!composed_.isEmpty()) lastCommitted_.clear();
  if (!text || (!inserted.isEmpty() && inserted == std::exchange(lastCommitted_, {}))) return;
  if (auto control = as<TextControl>(Object(text)); control && event.replacementLength()) {
    auto start = int64_t(control->selectedTextRange()->range().location) + event.replacementStart();
    NSRange replaced{uint64_t(std::max<int64_t>(start, 0)), uint64_t(event.replacementLength())};
    control->setSelectedTextRange(make<UITextRange>(replaced));
    if (inserted.isEmpty()) control->deleteBackward();
  }
  if (!inserted.isEmpty() && DesktopInput::key) DesktopInput::key({KeyInput::Key::Text, inserted.toStdString()});
  text->setComposedText(composed_.toStdString(), selectionIn(event));
}

// Makes the composed text part of the field when a click or a touch begins, or when the window loses the focus.
void DesktopInputMethod::commitComposedText() {
  if (composed_.isEmpty()) return;
  if (auto text = focusedText_.get()) text->commitComposedText();
  resetComposition();
}
void DesktopInputMethod::resetComposition() {
  lastCommitted_ = std::exchange(composed_, {});
  QGuiApplication::inputMethod()->reset();
}
