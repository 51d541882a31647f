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
  DesktopKeysTest() { application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait); }
  ~DesktopKeysTest() override {
    DesktopInput::key = listening_;
    application->rotateToInterfaceOrientation(former_);
  }
  void send(QEvent::Type type, int key, uint32_t place, uint64_t time, Qt::KeyboardModifiers modifiers) {
    QKeyEvent event(type, key, modifiers, place, 0, 0, QString(QChar(key)).toLower());
    event.setTimestamp(time);
    QCoreApplication::sendEvent(&desktop, &event);
  }

  Ref<UIApplication> application = UIApplication::sharedApplication();
  DesktopWindow desktop;
  std::vector<KeyInput> heard;

 private:
  UIInterfaceOrientation former_ = application->statusBarOrientation();
  std::function<void(const KeyInput&)> listening_ =
      std::exchange(DesktopInput::key, [this](auto& key) { heard.push_back(key); });
};

TEST_F(DesktopKeysTest, TakesShortcutsByTheirLetterOrWhereThereIsNoneByTheirPlace) {
  static constexpr struct {
    const char* keyboard;
    char16_t key;
    uint32_t place;
    const char* heard;
  } cases[] = {{"English", u'A', 38, "a"}, {"French", u'A', 24, "a"}, {"Dvorak", u'J', 54, "j"},
               {"Russian", u'Ф', 38, "a"}, {"Greek", u'Χ', 53, "x"},  {"Hebrew", u'ה', 55, "v"},
               {"Turkish", u'Ö', 53, "ö"}, {"Russian", u'1', 10, "1"}};
  for (auto& each : cases) {
    send(QEvent::KeyPress, each.key, each.place, 0, Qt::ControlModifier);
    EXPECT_EQ(heard.back().text, each.heard) << each.keyboard;
    EXPECT_TRUE(heard.back().command);
  }
  send(QEvent::KeyPress, u'Ф', 38, 0, {});
  EXPECT_EQ(heard.back().text, "ф") << "what is typed stays as it is";
  QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, Qt::ShiftModifier);
  heard.clear();
  QCoreApplication::sendEvent(&desktop, &shift);
  EXPECT_TRUE(heard.empty()) << "it types nothing alone, and ends nothing that is being composed";
  send(QEvent::KeyPress, u'К', 27, 0, Qt::ControlModifier);
  EXPECT_EQ(application->statusBarOrientation(), UIInterfaceOrientationLandscapeRight);
}

TEST_F(DesktopKeysTest, ActOnceHoweverLongTheyAreHeld) {
  desktop.showMaximized();
  auto hold = [&, time = uint64_t()](int key, uint32_t place, Qt::KeyboardModifiers modifiers = {}) mutable {
    send(QEvent::KeyPress, key, place, time += 500, modifiers);
    for (int repeats = 0; repeats < 3; ++repeats)
      for (auto type : {QEvent::KeyRelease, QEvent::KeyPress})
        send(type, key, place, time + 30 * uint64_t(repeats), modifiers);
    send(QEvent::KeyRelease, key, place, time += 500, modifiers);
  };
  for (auto way : {UIInterfaceOrientationLandscapeRight, UIInterfaceOrientationPortrait}) {
    hold(Qt::Key_R, 27, Qt::ControlModifier);
    EXPECT_EQ(application->statusBarOrientation(), way);
  }
  for (auto states : {Qt::WindowMaximized | Qt::WindowFullScreen, Qt::WindowStates(Qt::WindowMaximized)}) {
    hold(Qt::Key_F11, 95);
    EXPECT_EQ(desktop.windowStates(), states);
  }
  EXPECT_TRUE(heard.empty());
  hold(Qt::Key_Space, 65);
  std::string repeats;
  for (auto& key : heard) repeats += key.repeats ? "again " : "pressed ";
  EXPECT_EQ(repeats, "pressed again again again ");
}

TEST_F(DesktopKeysTest, ActEachTimeAlsoWhereTheyCarryNoTime) {
  desktop.showMaximized();
  auto isFullAfter = [&](int key) {
    for (auto type : {QEvent::KeyPress, QEvent::KeyRelease}) send(type, key, 95, 0, {});
    return desktop.windowStates().testFlag(Qt::WindowFullScreen);
  };
  for (bool isFull : {true, false, true}) EXPECT_EQ(isFullAfter(Qt::Key_F11), isFull);

  auto field = make<UITextField>(CGRectMake(0, 0, 100, 40));
  window->addSubview(field);
  field->becomeFirstResponder();
  EXPECT_TRUE(isFullAfter(Qt::Key_Escape)) << "who types means the text";
  field->resignFirstResponder();
  auto alert = make<UIAlertView>("Buy?", nullptr, nullptr, "Cancel");
  alert->show();
  EXPECT_TRUE(isFullAfter(Qt::Key_Escape)) << "the dialog comes first";
  alert->dismissWithClickedButtonIndexAnimated(0, false);
  EXPECT_FALSE(isFullAfter(Qt::Key_Escape));
  EXPECT_FALSE(isFullAfter(Qt::Key_Escape)) << "it only leads back";
  EXPECT_EQ(heard.size(), 3u) << "what isn't the window's own";
}

}  // namespace
