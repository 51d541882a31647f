#include "platform/UIKit/Desktop/DesktopKeys.h"

#include <QKeyEvent>
#include <QWindow>

#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Text/Keyboard.h"

static std::pair<uint32_t, uint64_t> keyAndTime(const QKeyEvent& event) {
  return {event.nativeScanCode(), event.timestamp()};
}
bool DesktopKeys::handleEvent(QEvent& event) {
  if (event.type() == QEvent::KeyPress)
    handleKeyPress(static_cast<QKeyEvent&>(event));
  else if (event.type() == QEvent::KeyRelease)
    lastReleased_ = keyAndTime(static_cast<QKeyEvent&>(event));
  else
    return false;
  return true;
}

// Returns the letter of a shortcut. On a keyboard layout without Latin letters, it depends on the key's position, as on
// a QWERTY keyboard.
static char letterOf(const QKeyEvent& event) {
  auto key = event.key();
  if (key >= Qt::Key_A && key <= Qt::Key_Z) return char(key - Qt::Key_A + 'a');
  if (QChar::script(char32_t(key)) <= QChar::Script_Latin)
    return 0;  // a Latin character such as "é", or one that all scripts use, such as a digit
  static constexpr std::pair<uint32_t, std::string_view> rows[] = {
      {24, "qwertyuiop"}, {38, "asdfghjkl"}, {52, "zxcvbnm"}};
  for (auto& [first, letters] : rows)
    if (auto index = event.nativeScanCode() - first; index < letters.size()) return letters[index];
  return 0;
}

static void rotateDevice() {
  auto application = UIApplication::sharedApplication();
  bool upright = application->statusBarOrientation() <= UIInterfaceOrientationPortraitUpsideDown;
  application->rotateToInterfaceOrientation(upright ? UIInterfaceOrientationLandscapeRight
                                                    : UIInterfaceOrientationPortrait);
}
// Returns whether the key is held down. Qt reports that itself unless the program is busy. In that case, the repetition
// appears as a release and a press with the same timestamp. Events from a remote computer may have no timestamp.
bool DesktopKeys::isRepeated(const QKeyEvent& event) const {
  return event.isAutoRepeat() || (event.timestamp() && lastReleased_ == keyAndTime(event));
}
bool DesktopKeys::isFullScreenKey(const QKeyEvent& event) const {
  if (event.key() == Qt::Key_F11) return true;
  bool isFull = window_.windowStates() & Qt::WindowFullScreen;
  return isFull && event.key() == Qt::Key_Escape && !Keyboard::current().focusedText() &&
         !Touches::dialogActionForKey({KeyInput::Key::Escape});
}
void DesktopKeys::handleKeyPress(const QKeyEvent& event) {
  bool repeats = isRepeated(event);
  char letter = letterOf(event);
  bool rotates = letter == 'r' && event.modifiers() == Qt::ControlModifier, changesFullScreen = isFullScreenKey(event);
  if (repeats && (rotates || changesFullScreen)) return;
  if (rotates) return rotateDevice();
  if (changesFullScreen) return window_.setWindowStates(window_.windowStates() ^ Qt::WindowFullScreen);
  using Key = KeyInput::Key;
  static constexpr std::pair<int, Key> keys[] = {
      {Qt::Key_Return, Key::Return}, {Qt::Key_Enter, Key::Return},        {Qt::Key_Tab, Key::Tab},
      {Qt::Key_Backtab, Key::Tab},   {Qt::Key_Backspace, Key::Backspace}, {Qt::Key_Delete, Key::Delete},
      {Qt::Key_Left, Key::Left},     {Qt::Key_Right, Key::Right},         {Qt::Key_Up, Key::Up},
      {Qt::Key_Down, Key::Down},     {Qt::Key_Home, Key::Home},           {Qt::Key_End, Key::End},
      {Qt::Key_PageUp, Key::PageUp}, {Qt::Key_PageDown, Key::PageDown},   {Qt::Key_Escape, Key::Escape}};
  if (!DesktopInput::key) return;
  auto modifiers = event.modifiers();
  KeyInput input{Key::Text, event.text().toStdString(), modifiers.testFlag(Qt::ShiftModifier),
                 modifiers.testFlag(Qt::ControlModifier), repeats};
  if (input.command && letter) input.text = letter;
  for (auto& [qtKey, inputKey] : keys)
    if (event.key() == qtKey) input.key = inputKey;
  bool isModifierKey = input.key == Key::Text && input.text.empty();  // such as Shift
  if (!isModifierKey) DesktopInput::key(input);
}
