#include "platform/UIKit/Desktop/DesktopKeys.h"

#include <QKeyEvent>

#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Device/DesktopInput.h"

bool DesktopKeys::take(QEvent& event) {
  if (event.type() != QEvent::KeyPress) return false;
  press(static_cast<QKeyEvent&>(event));
  return true;
}

static void turnDevice() {
  auto application = UIApplication::sharedApplication();
  bool upright = application->statusBarOrientation() <= UIInterfaceOrientationPortraitUpsideDown;
  application->turnToInterfaceOrientation(upright ? UIInterfaceOrientationLandscapeRight
                                                  : UIInterfaceOrientationPortrait);
}
void DesktopKeys::press(const QKeyEvent& event) {
  if (event.key() == Qt::Key_R && event.modifiers() == Qt::ControlModifier) return turnDevice();
  using Key = KeyInput::Key;
  static constexpr std::pair<int, Key> keys[] = {
      {Qt::Key_Return, Key::Return}, {Qt::Key_Enter, Key::Return},        {Qt::Key_Tab, Key::Tab},
      {Qt::Key_Backtab, Key::Tab},   {Qt::Key_Backspace, Key::Backspace}, {Qt::Key_Delete, Key::Delete},
      {Qt::Key_Left, Key::Left},     {Qt::Key_Right, Key::Right},         {Qt::Key_Up, Key::Up},
      {Qt::Key_Down, Key::Down},     {Qt::Key_Home, Key::Home},           {Qt::Key_End, Key::End},
      {Qt::Key_Escape, Key::Escape}};
  if (!DesktopInput::key) return;
  auto modifiers = event.modifiers();
  KeyInput input{Key::Text, event.text().toStdString(), modifiers.testFlag(Qt::ShiftModifier),
                 modifiers.testFlag(Qt::ControlModifier)};
  for (auto& [theirs, ours] : keys)
    if (event.key() == theirs) input.key = ours;
  DesktopInput::key(input);
}
