/*
 * Sends Qt key events straight to a desktop window and checks which ones it handles itself, as
 * shortcuts for rotation and full screen, and which it passes on. The fixture swaps the global key
 * handler for one that only records, so keys that are passed on reach no text field or dialog.
 * Events are delivered synchronously, so results can be checked right after sending.
 */
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QKeyEvent>

#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Desktop/DesktopWindow.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/Text/UITextField.h"
#include "tests/Finger.h"

namespace {

class DesktopKeysTest : public testing::Test, protected Screen {
 protected:
  // The members have saved the old orientation and handler by the time this body runs. Starting in
  // portrait gives the rotation shortcut a known first result.
  DesktopKeysTest() { application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait); }
  ~DesktopKeysTest() override {
    DesktopInput::key = previousHandler_;
    application->rotateToInterfaceOrientation(previousOrientation_);
  }
  void send(QEvent::Type type, int key, uint32_t scanCode, uint64_t time, Qt::KeyboardModifiers modifiers) {
    // The text is the key's own character in lower case, as a keyboard of that language would type
    // it without Shift.
    QKeyEvent event(type, key, modifiers, scanCode, 0, 0, QString(QChar(key)).toLower());
    event.setTimestamp(time);
    QCoreApplication::sendEvent(&desktop, &event);
  }

  Ref<UIApplication> application = UIApplication::sharedApplication();
  DesktopWindow desktop;
  std::vector<KeyInput> received;

 private:
  // Members are initialised in order of declaration, so this must stay below application, and the
  // handler must stay below the list that it fills.
  UIInterfaceOrientation previousOrientation_ = application->statusBarOrientation();
  std::function<void(const KeyInput&)> previousHandler_ =
      std::exchange(DesktopInput::key, [this](auto& key) { received.push_back(key); });
};

TEST_F(DesktopKeysTest, FindsShortcutsByLetterOrElseByKeyPosition) {
  // A Latin letter counts wherever its key is: the French A has scan code 24 and still gives "a",
  // and the Turkish Ö stays "ö". Other letters are replaced by the Latin letter at that position,
  // so the Russian Ф with scan code 38 gives "a", as on the English keyboard.
  static constexpr struct {
    const char* keyboard;
    char16_t key;
    uint32_t scanCode;
    const char* text;
  } cases[] = {{"English", u'A', 38, "a"}, {"French", u'A', 24, "a"}, {"Dvorak", u'J', 54, "j"},
               {"Russian", u'Ф', 38, "a"}, {"Greek", u'Χ', 53, "x"},  {"Hebrew", u'ה', 55, "v"},
               {"Turkish", u'Ö', 53, "ö"}, {"Russian", u'1', 10, "1"}};
  for (auto& each : cases) {
    send(QEvent::KeyPress, each.key, each.scanCode, 0, Qt::ControlModifier);
    EXPECT_EQ(received.back().text, each.text) << each.keyboard;
    EXPECT_TRUE(received.back().command);
  }
  send(QEvent::KeyPress, u'Ф', 38, 0, {});
  EXPECT_EQ(received.back().text, "ф") << "typed text must stay unchanged";
  // Built by hand because send() would give the event a text, which Shift alone doesn't have.
  QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, Qt::ShiftModifier);
  received.clear();
  QCoreApplication::sendEvent(&desktop, &shift);
  EXPECT_TRUE(received.empty()) << "Shift alone must neither type nor end a composition";
  // Scan code 27 is the position of R, so the rotation shortcut works on a Russian keyboard too.
  send(QEvent::KeyPress, u'К', 27, 0, Qt::ControlModifier);
  EXPECT_EQ(application->statusBarOrientation(), UIInterfaceOrientationLandscapeRight);
}

TEST_F(DesktopKeysTest, RunsAShortcutOnceWhileItsKeyIsHeld) {
  desktop.showMaximized();
  // Imitates a held key that repeats as pairs of release and press with equal timestamps. The
  // first press comes at 500, the pairs at 500, 530 and 560, and the last release at 1000. The
  // time is kept between calls, so the next key goes down at 1500.
  auto hold = [&, time = uint64_t()](int key, uint32_t scanCode, Qt::KeyboardModifiers modifiers = {}) mutable {
    send(QEvent::KeyPress, key, scanCode, time += 500, modifiers);
    for (int repeats = 0; repeats < 3; ++repeats)
      for (auto type : {QEvent::KeyRelease, QEvent::KeyPress})
        send(type, key, scanCode, time + 30 * uint64_t(repeats), modifiers);
    send(QEvent::KeyRelease, key, scanCode, time += 500, modifiers);
  };
  // Each run of the shortcut switches between the two orientations. If the three repeats ran it as
  // well, four switches would end where they began.
  for (auto orientation : {UIInterfaceOrientationLandscapeRight, UIInterfaceOrientationPortrait}) {
    hold(Qt::Key_R, 27, Qt::ControlModifier);
    EXPECT_EQ(application->statusBarOrientation(), orientation);
  }
  // Leaving full screen must bring back the maximized window, not one of normal size.
  for (auto states : {Qt::WindowMaximized | Qt::WindowFullScreen, Qt::WindowStates(Qt::WindowMaximized)}) {
    hold(Qt::Key_F11, 95);
    EXPECT_EQ(desktop.windowStates(), states);
  }
  EXPECT_TRUE(received.empty());
  hold(Qt::Key_Space, 65);
  std::string repeats;
  for (auto& key : received) repeats += key.repeats ? "again " : "pressed ";
  EXPECT_EQ(repeats, "pressed again again again ");
}

TEST_F(DesktopKeysTest, RunsShortcutsWithoutATimestamp) {
  desktop.showMaximized();
  // Press and release both carry the time 0. Equal times therefore must not make a new press look
  // like a repeat, or the second F11 would do nothing.
  auto isFullAfter = [&](int key) {
    for (auto type : {QEvent::KeyPress, QEvent::KeyRelease}) send(type, key, 95, 0, {});
    return desktop.windowStates().testFlag(Qt::WindowFullScreen);
  };
  for (bool isFull : {true, false, true}) EXPECT_EQ(isFullAfter(Qt::Key_F11), isFull);

  auto field = make<UITextField>(CGRectMake(0, 0, 100, 40));
  window->addSubview(field);
  field->becomeFirstResponder();
  EXPECT_TRUE(isFullAfter(Qt::Key_Escape)) << "while somebody types, Escape belongs to the text field";
  field->resignFirstResponder();
  auto alert = make<UIAlertView>("Buy?", nullptr, nullptr, "Cancel");
  alert->show();
  EXPECT_TRUE(isFullAfter(Qt::Key_Escape)) << "Escape must close the dialog first";
  // The recorder swallowed the Escape, so the dialog is still open and must be closed here before
  // Escape can leave full screen.
  alert->dismissWithClickedButtonIndexAnimated(0, false);
  EXPECT_FALSE(isFullAfter(Qt::Key_Escape));
  EXPECT_FALSE(isFullAfter(Qt::Key_Escape)) << "Escape must not enter full screen";
  // These are the Escapes for the text field, for the dialog and for the window that was no longer
  // full screen. F11 and the Escape that left full screen are missing, and releases aren't
  // counted.
  EXPECT_EQ(received.size(), 3u) << "only keys that the window doesn't handle are passed on";
}

}  // namespace
