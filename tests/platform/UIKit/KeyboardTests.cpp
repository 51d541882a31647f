/*
 * Drives text fields in a simulated window and checks what the keyboard, the scroll view and the
 * desktop's input method do in response. The first half turns keyboard notifications into a short
 * log such as "WillShow 480-264, ", which the tests read and empty after moving the focus and
 * stepping the clock. The second half sends Qt events to a desktop window and compares the text
 * that ends up in the fields. Both fixtures leave the shared device profile on the tablet when
 * they end, so tests elsewhere don't inherit their setup.
 */
#include <gtest/gtest.h>

#include <QGuiApplication>
#include <QInputMethodEvent>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Desktop/DesktopWindow.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"
#include "tests/Finger.h"

namespace {

// A missing or wrongly typed entry fails the test under its key's name but does not stop it: the
// default frame is returned and later comparisons go on.
CGRect frameIn(const Ref<NSNotification>& notice, const char* key) {
  CGRect frame;
  EXPECT_TRUE(Boxed<CGRect>::unbox(notice->userInfo()[key], frame)) << key;
  return frame;
}

class KeyboardNotices : public testing::Test, protected Screen {
 protected:
  KeyboardNotices() {
    // The numbers in these tests rest on the phone profile and a window 480 points high: the
    // keyboard takes 216 points, so its top edge is at 480 - 216 = 264.
    DeviceProfile::current() = DeviceProfile::phone();
    for (auto& field : fields) window->addSubview(field);
    // With neither a name nor an object to match, the block hears unrelated notifications too,
    // which is why record() filters by name. It captures this, so it must not outlive the fixture.
    observation = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
        nullptr, nullptr, [this](const Ref<NSNotification>& notice) { record(notice); });
  }
  ~KeyboardNotices() override {
    // The observer's handle goes first, before endEditing() causes further notifications. The
    // second on the clock then lets the hiding run its course while the window still exists.
    observation = nullptr;
    window->endEditing(true);
    clock.step(1);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  void record(const Ref<NSNotification>& notice) {
    // These two parts are cut off the name: from the 30 characters of
    // "UIKeyboardWillShowNotification", 10 are dropped in front and 12 at the end, which leaves
    // "WillShow". Notifications about a changing frame are skipped, as they would double the
    // entries.
    constexpr std::string_view kind = "UIKeyboard", end = "Notification";
    auto name = notice->name()->utf8();
    if (!name.starts_with(kind) || name.find("ChangeFrame") != name.npos) return;
    auto from = frameIn(notice, UIKeyboardFrameBeginUserInfoKey), to = frameIn(notice, UIKeyboardFrameEndUserInfoKey);
    // The keyboard may move between the two frames but not change its size, so the log needs to
    // show nothing but the top edges.
    EXPECT_EQ(from.size, to.size);
    EXPECT_EQ(frameIn(notice, UIKeyboardBoundsUserInfoKey).size, to.size);
    notices += format("%@ %d-%d, ", name.substr(kind.size(), name.size() - kind.size() - end.size()),
                      int(from.origin.y), int(to.origin.y))
                   ->utf8();
  }
  // Returns what was logged since the last call and empties the log. Even with zero seconds the
  // clock takes a step, which is enough for a pending DidHide to arrive.
  std::string noticesAfter(double seconds = 0) {
    clock.step(seconds);
    return std::exchange(notices, {});
  }

  // The fields don't overlap: they cover 0 to 30 and 40 to 70 vertically, so taps at 15 and 55
  // each hit the middle of one.
  Ref<UITextField> fields[2] = {make<UITextField>(CGRectMake(0, 0, 200, 30)),
                                make<UITextField>(CGRectMake(0, 40, 200, 30))};
  Object observation;
  std::string notices;
};

TEST_F(KeyboardNotices, AreSentForEachFieldAndWhenTypingEnds) {
  finger.tap({100, 15});
  EXPECT_EQ(noticesAfter(), "WillShow 480-264, DidShow 480-264, ");
  finger.tap({100, 55});
  EXPECT_EQ(noticesAfter(), "WillShow 264-264, DidShow 264-264, ") << "the keyboard must not hide in between";
  fields[1]->resignFirstResponder();
  EXPECT_EQ(noticesAfter(), "WillHide 264-480, DidHide 264-480, ");

  fields[0]->becomeFirstResponder();
  fields[0]->removeFromSuperview();
  // The log is read directly here, since noticesAfter() would step the clock and let DidHide in.
  // It is not emptied either, so the next expectation starts with the same two entries.
  EXPECT_EQ(notices, "WillShow 480-264, WillHide 264-480, ") << "WillHide must be sent at once";
  EXPECT_EQ(noticesAfter(), "WillShow 480-264, WillHide 264-480, DidHide 264-480, ")
      << "DidShow must not be sent after the hiding began";
}

TEST_F(KeyboardNotices, IncludeTheAccessoryView) {
  auto bar = make<UIView>(CGRectMake(0, 0, 10, 44));
  // Both fields share one bar. The keyboard's top edge rises by its 44 points to 480 - 216 - 44 =
  // 220, and the bar is stretched from 10 points to the window's width of 320. When the focus
  // moves, the bar must stay in the window although its first field has lost the focus.
  for (auto& field : fields) field->setInputAccessoryView(bar);
  fields[0]->becomeFirstResponder();
  EXPECT_EQ(noticesAfter(1), "WillShow 480-220, DidShow 480-220, ");
  EXPECT_EQ(bar->convertRectToView(bar->bounds(), window), CGRectMake(0, 220, 320, 44));
  fields[1]->becomeFirstResponder();
  EXPECT_EQ(bar->window(), window);
  EXPECT_EQ(noticesAfter(1), "WillShow 220-220, DidShow 220-220, ");

  // Without keys just the bar is left, so the top edge is at 480 - 44 = 436.
  Keyboard::current().hasKeysOnScreen = false;
  fields[0]->becomeFirstResponder();
  EXPECT_EQ(noticesAfter(1), "WillShow 220-436, DidShow 220-436, ") << "the bar must be at the bottom of the window";
  // The bar is taken away while its field still has the focus. The hiding must nevertheless start
  // from 436, where the keyboard was last reported.
  fields[0]->setInputAccessoryView(nullptr);
  fields[0]->resignFirstResponder();
  EXPECT_EQ(noticesAfter(1), "WillHide 436-480, DidHide 436-480, ");
  EXPECT_FALSE(bar->superview());
  fields[0]->becomeFirstResponder();
  EXPECT_EQ(noticesAfter(1), "WillShow 480-480, DidShow 480-480, ")
      << "notifications must be sent even if nothing is visible";
  // This setting belongs to the shared keyboard and not to the fixture, so later tests would run
  // without keys if it were left off.
  Keyboard::current().hasKeysOnScreen = true;
}

TEST_F(KeyboardNotices, AreSentAgainWhenTheDeviceRotates) {
  // The window is enlarged to the screen's height of 667 first, which puts the keyboard at 667 -
  // 216 = 451. After the rotation the old edge is the start and the edge in the lower landscape
  // window is the end.
  window->setFrame(UIScreen::mainScreen()->bounds());
  fields[0]->becomeFirstResponder();
  EXPECT_EQ(noticesAfter(1), "WillShow 667-451, DidShow 667-451, ");
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  EXPECT_EQ(noticesAfter(1), "WillShow 451-213, DidShow 451-213, ");
}

TEST_F(KeyboardNotices, StayInOrderWhenAnObserverEndsTyping) {
  // The observer ends typing from within a notification that the keyboard is still sending.
  // WillShow must still come before WillHide, and DidShow must be left out.
  auto typingObserver = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
      UIKeyboardWillChangeFrameNotification, nullptr, [this](auto&) { window->endEditing(true); });
  fields[0]->becomeFirstResponder();
  EXPECT_EQ(noticesAfter(1), "WillShow 480-264, WillHide 264-480, DidHide 264-480, ");
}

TEST_F(KeyboardNotices, TypingScrollsTheCaretIntoView) {
  auto scrollView = make<UIScrollView>(CGRectMake(0, 0, 320, 480));
  window->addSubview(scrollView);
  scrollView->setContentSize({320, 1000});
  // The inset equals the keyboard's height and leaves 480 - 216 = 264 points in sight. The field
  // ends at 430, so an offset of 430 - 264 = 166 places it right above the keyboard.
  scrollView->setContentInset({0, 0, 216, 0});
  auto view = make<UITextView>(CGRectMake(0, 500, 200, 300));
  scrollView->addSubview(view);
  scrollView->addSubview(fields[0]);
  fields[0]->setFrame(CGRectMake(0, 400, 200, 30));

  fields[0]->becomeFirstResponder();
  type("a");
  clock.step(1);
  EXPECT_EQ(scrollView->contentOffset().y, 430 - 264) << "right above the keyboard";
  view->becomeFirstResponder();
  type("b");
  clock.step(1);
  auto caret = view->caretRectForPosition(view->endOfDocument());
  // The lower edge of the visible part must lie at most 30 points below the caret. Scrolling to
  // the end of the text view, at 800, would fail this, as the caret is still in the first line.
  EXPECT_GE(scrollView->contentOffset().y + 264, 500 + CGRectGetMaxY(caret));
  EXPECT_LT(scrollView->contentOffset().y + 264, 500 + CGRectGetMaxY(caret) + 30)
      << "the caret's line must be visible, not the entire view";
}

// The desktop's input method and its on-screen keyboard work with a single window, whichever field has the focus.
class DesktopTyping : public testing::Test, protected Screen {
 protected:
  DesktopTyping() {
    for (auto& each : {field, other}) window->addSubview(each);
    // Doubling the window's size makes one point of the simulated screen two points of the
    // desktop. Positions that go in or come out of the desktop are therefore twice those of the
    // fields.
    desktop.resize(desktop.size() * 2);
    desktop.show();
    QCoreApplication::processEvents();
    clock.step();
  }
  ~DesktopTyping() override {
    DeviceProfile::current() = DeviceProfile::tablet();
  }  // the desktop's window has changed the scale
  // The clock steps first so that changes to the focus or the field can reach the desktop before
  // it answers. sendEvent() delivers at once, so the answer is in the event when it returns.
  QVariant valueOf(Qt::InputMethodQuery query) {
    clock.step();
    QInputMethodQueryEvent event(query);
    QCoreApplication::sendEvent(&desktop, &event);
    return event.value(query);
  }
  // The first text is still being composed, the second is inserted for good. The range to replace
  // counts from the caret: with "hao", a start of -2 and a length of 2 replace "ao".
  void compose(const QString& text, const QString& inserted = "", int from = 0, int length = 0) {
    QInputMethodEvent event(text, {});
    event.setCommitString(inserted, from, length);
    QCoreApplication::sendEvent(&desktop, &event);
  }
  void press(QPointF at) {
    for (auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, at, at, Qt::LeftButton, Qt::LeftButton, {});
      QCoreApplication::sendEvent(&desktop, &event);
      clock.step();
    }
  }

  Ref<UITextField> field = make<UITextField>(CGRectMake(20, 10, 200, 30));
  Ref<UITextField> other = make<UITextField>(CGRectMake(20, 100, 200, 30));
  DesktopWindow desktop;
};

TEST_F(DesktopTyping, IsOfferedInTheFocusedField) {
  EXPECT_FALSE(valueOf(Qt::ImEnabled).toBool());
  field->becomeFirstResponder();
  EXPECT_TRUE(valueOf(Qt::ImEnabled).toBool());
  field->setText("ab");
  auto caret = field->caretOnScreen();
  EXPECT_EQ(valueOf(Qt::ImCursorRectangle).toRectF().topLeft(), QPointF(caret.origin.x, caret.origin.y) * 2);
  EXPECT_EQ(valueOf(Qt::ImSurroundingText).toString(), "ab");
  field->setKeyboardType(UIKeyboardTypeEmailAddress);
  EXPECT_EQ(valueOf(Qt::ImHints).toInt(), Qt::ImhEmailCharactersOnly);
  // The e-mail hint was compared exactly, but from here just one bit is tested, because other
  // hints may be set along with it.
  field->setSecureTextEntry(true);
  EXPECT_TRUE(valueOf(Qt::ImHints).toInt() & Qt::ImhSensitiveData);
  EXPECT_FALSE(valueOf(Qt::ImSurroundingText).isValid()) << "the input method must not see a password";
  field->setHidden(true);
  EXPECT_FALSE(valueOf(Qt::ImEnabled).toBool());
}

TEST_F(DesktopTyping, IsIgnoredWithoutAFocusedField) {
  // Input without a focused field must be dropped, not kept for the field that gets the focus
  // next.
  compose("ni", "h");
  clock.step();
  field->becomeFirstResponder();
  clock.step();
  EXPECT_EQ(field->text()->utf8(), "");
  auto alert = make<UIAlertView>("No connection", nullptr, nullptr, "Dismiss");
  alert->show();
  compose("ni");
  EXPECT_FALSE(field->isComposing()) << "the field is behind the alert";
  // Dismissing without animation uncovers the field at once, so composing works again without a
  // step of the clock.
  alert->dismissWithClickedButtonIndexAnimated(0, false);
  compose("ni");
  EXPECT_TRUE(field->isComposing());
}

TEST_F(DesktopTyping, StaysInTheFieldWhereItStarted) {
  field->becomeFirstResponder();
  clock.step();
  compose("ni");
  EXPECT_TRUE(field->isComposing());
  // At the doubled scale this is the point (40, 115), inside the other field. Losing the focus
  // turns the composed "ni" into ordinary text, so the insertion of "ni" that follows would
  // otherwise add it twice.
  press({80, 230});
  EXPECT_EQ(field->text()->utf8(), "ni");
  EXPECT_TRUE(other->isFirstResponder());
  compose("", "ni");
  EXPECT_EQ(other->text()->utf8(), "") << "a late insertion must not reach the other field";
  compose("", "hao");
  EXPECT_EQ(other->text()->utf8(), "hao");
  compose("", "i", -2, 2);
  EXPECT_EQ(other->text()->utf8(), "hi") << "input methods may replace text around the caret";
  compose("", "", -1, 1);
  EXPECT_EQ(other->text()->utf8(), "h");
  compose("x");
  other->setEnabled(false);
  clock.step();
  EXPECT_EQ(other->text()->utf8(), "hx");
}

TEST_F(DesktopTyping, EndsWhenTheWindowLosesFocusOrTheTextChanges) {
  field->becomeFirstResponder();
  clock.step();
  compose("ni");
  QEvent focusLoss(QEvent::FocusAboutToChange);
  QCoreApplication::sendEvent(&desktop, &focusLoss);
  EXPECT_EQ(field->text()->utf8(), "ni");
  QKeyEvent keyPress(QEvent::KeyPress, Qt::Key_X, {}, "x");
  // The key gives "nix" and ends the wait for a late insertion, so the next "ni" counts as new
  // text.
  QCoreApplication::sendEvent(&desktop, &keyPress);
  compose("", "ni");
  EXPECT_EQ(field->text()->utf8(), "nixni") << "after another key, the same text must be inserted again";
  compose("hao");
  field->setText("new");
  clock.step();
  compose("", "hao");
  EXPECT_EQ(field->text()->utf8(), "new") << "text that was composed before the change must be ignored";
}

}  // namespace
