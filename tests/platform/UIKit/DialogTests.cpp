/*
 * Opens alerts above a page with a focused text field and checks who gets taps and keys, which
 * button answers, and when the program hears of it. Results are gathered as text, by a listener
 * for alert views and by action handlers for alert controllers, so a wrong order or a second call
 * shows up in one comparison. Opening, closing and the rules for ignored keys depend on time, so
 * the tests step the clock between actions. The last test lays out a panel by itself, without
 * showing it.
 */
#include <gtest/gtest.h>

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Dialogs/AlertPanel.h"
#include "platform/UIKit/Dialogs/UIAlertController.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/Text/UITextField.h"
#include "tests/Finger.h"

namespace {

// Records the calls that an alert makes to its delegate.
class AlertListener : public NSObject, public UIAlertViewDelegate {
  OBJECT(AlertListener, NSObject)
  void alertViewClickedButtonAtIndex(const Ref<UIAlertView>& alert, int64_t index) override {
    // The wording records the order as well: a press must be reported while the alert is still
    // visible, and the dismissal only once it is gone. Otherwise "too late" or "still there"
    // spoils the expected text.
    calls += (alert->isVisible() ? "pressed " : "pressed too late ") + std::to_string(index) + " ";
  }
  void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) override {
    calls += (alert->isVisible() ? "still there " : "closed ") + std::to_string(index) + " ";
  }
  // Empties the record, so each check sees only the calls made since the last one.
  std::string takeCalls() { return std::exchange(calls, {}); }
  std::string calls;
};
IMPLEMENT(AlertListener)

class PageWithLoadCallback : public UIViewController {
  OBJECT(PageWithLoadCallback, UIViewController)
  void viewDidLoad() override { onLoad(); }
  // Must be set before the view is first used, as loading the view calls it and an empty function
  // throws.
  std::function<void()> onLoad;
};
IMPLEMENT(PageWithLoadCallback)

class Dialogs : public testing::Test, protected Screen {
 protected:
  // The field joins the window through the page before it takes the focus, so that typed keys have
  // a target from the start.
  Dialogs() {
    page->view()->addSubview(field);
    window->setRootViewController(page);
    field->becomeFirstResponder();
  }
  ~Dialogs() override { window->setRootViewController(nullptr); }
  // Types one more letter and returns the whole text. The text grows with each key that arrives,
  // and stays as it was while an alert covers the field.
  String typed() {
    type("x");
    return field->text();
  }
  Ref<UIViewController> page = make<UIViewController>();
  Ref<UITextField> field = make<UITextField>(CGRectMake(10, 10, 100, 30));
  Ref<AlertListener> listener = make<AlertListener>();
};

TEST_F(Dialogs, ReportThePressedButton) {
  make<UIAlertView>("No connection", "Try again?", listener, "Dismiss", arrayOf("Retry"))->show();
  clock.step(1);
  // This point lies inside the field, but the alert is in front and must keep the tap from it.
  finger.tap({20, 20});
  EXPECT_FALSE(equal(typed(), "x")) << "the field below must get no text";
  tapButton("Retry");
  finger.tapAgain();  // a second tap must have no effect
  clock.step(1);
  // Button 0 is "Dismiss", so the first of the other buttons is 1. The second tap would add
  // another "pressed" here.
  EXPECT_EQ(listener->takeCalls(), "pressed 1 closed 1 ");
  EXPECT_TRUE(equal(typed(), "x")) << "the field must get text again";

  // An alert without buttons stays open until the program closes it.
  Weak<UIAlertView> openAlert;
  {
    auto alert = make<UIAlertView>("Wait", nullptr, listener, nullptr);
    alert->show();
    openAlert = alert;
  }
  clock.step(1);
  ASSERT_TRUE(openAlert);
  // The index -1 stands for no button, so the listener hears of the closing but of no press.
  openAlert.get()->dismissWithClickedButtonIndexAnimated(-1, false);
  clock.step();
  EXPECT_EQ(listener->takeCalls(), "closed -1 ");
  EXPECT_FALSE(openAlert);
  EXPECT_EQ(UIApplication::sharedApplication()->windows()->count(), 1u);

  // Of two alerts, the one below is closed first, so the text field is still covered.
  Ref<UIAlertView> alerts[] = {make<UIAlertView>("One", nullptr, listener, nullptr),
                               make<UIAlertView>("Two", nullptr, listener, nullptr)};
  for (auto& alert : alerts) alert->show();
  alerts[0]->dismissWithClickedButtonIndexAnimated(-1, false);
  // The field still holds the "x" from the first part, so an unchanged text means that the new key
  // didn't arrive.
  EXPECT_TRUE(equal(typed(), "x"));
  alerts[1]->dismissWithClickedButtonIndexAnimated(-1, false);
  EXPECT_TRUE(equal(typed(), "xx"));
}

TEST_F(Dialogs, HaveTheTintOfTheScreenBelow) {
  // Returns the colour of the alert's buttons, which are in the front window.
  auto tintOfAlert = [&] {
    auto alert = make<UIAlertView>("No connection", nullptr, nullptr, "Dismiss");
    alert->show();
    auto colour = as<UIWindow>(UIApplication::sharedApplication()->windows()->lastObject())->tintColor();
    alert->dismissWithClickedButtonIndexAnimated(0, false);
    return colour;
  };
  window->setTintColor(UIColor::yellowColor());
  EXPECT_TRUE(equal(tintOfAlert(), UIColor::yellowColor()));
  auto next = make<PageWithLoadCallback>();
  // Runs while the page is being loaded for its presentation, so the alert must take its tint from
  // what is already on screen.
  next->onLoad = [&] { EXPECT_TRUE(equal(tintOfAlert(), UIColor::yellowColor())) << "the next page has no tint yet"; };
  page->presentViewControllerAnimatedCompletion(next, true, nullptr);
  clock.step(1);
  next->view()->setTintColor(UIColor::redColor());
  // The presented page now covers the first one, so its own red wins over the yellow of the
  // window.
  EXPECT_TRUE(equal(tintOfAlert(), UIColor::redColor()));
  next->dismissViewControllerAnimatedCompletion(false, nullptr);
  window->setRootViewController(nullptr);
  EXPECT_TRUE(equal(tintOfAlert(), UIColor::yellowColor())) << "without a page, the window's tint counts";
  window->setTintColor(nullptr);
}

TEST_F(Dialogs, ArePresentedByControllers) {
  auto alert = UIAlertController::alertControllerWithTitleMessagePreferredStyle("Log out?", "Rentals stay.",
                                                                                UIAlertControllerStyleAlert);
  // The handlers refer to this text and to the alert by reference, so both must outlive the
  // presses. A handler must run after the alert has been dismissed. While there is still a
  // presenting controller, it adds "too early".
  std::string chosen;
  for (auto title : {"Cancel", "Log out"})
    alert->addAction(UIAlertAction::actionWithTitleStyleHandler(title, UIAlertActionStyleDefault, [&](auto& action) {
      chosen += action->title()->utf8() + (alert->presentingViewController() ? " too early" : " ");
    }));
  page->presentViewControllerAnimatedCompletion(alert, true, nullptr);
  clock.step(1);
  EXPECT_TRUE(page->view()->window()) << "the page must stay visible";
  // This is the middle of a screen 480 points high.
  EXPECT_NEAR(alert->view()->center().y, 240, 0.5);
  EXPECT_FALSE(equal(typed(), "x")) << "a covered field gets no keys";
  tapButton("Log out");
  clock.step(1);
  EXPECT_EQ(chosen, "Log out ");
  EXPECT_TRUE(equal(typed(), "x"));
}

TEST_F(Dialogs, PressTheBoldButtonWithReturnAndCancelWithEscape) {
  constexpr auto choice = UIAlertActionStyleDefault, cancels = UIAlertActionStyleCancel,
                 destroys = UIAlertActionStyleDestructive;
  // The bold button is the preferred one, or else the cancel button, or else a single button that
  // isn't destructive. Escape takes the cancel button if there is one and otherwise the bold one:
  // with "Cancel", "Buy" and "Rent" and "Buy" preferred, Return buys and Escape cancels. Where
  // both texts are empty, neither key may do anything.
  const struct {
    std::vector<std::pair<const char*, UIAlertActionStyle>> buttons;
    std::string preferred, bold, cancelled;
  } cases[] = {{{{"OK", choice}}, "", "OK", "OK"},
               {{{"Dismiss", cancels}}, "", "Dismiss", "Dismiss"},
               {{{"Log Out", choice}, {"Cancel", cancels}}, "", "Cancel", "Cancel"},
               {{{"Cancel", cancels}, {"Buy", choice}, {"Rent", choice}}, "Buy", "Buy", "Cancel"},
               {{{"OK", choice}, {"Never Again", choice}}, "OK", "OK", "OK"},
               {{{"Buy", choice}, {"Rent", choice}}, "", "", ""},
               {{{"Delete", destroys}, {"Keep", cancels}}, "", "Keep", "Keep"},
               {{{"Delete", destroys}}, "", "", ""}};
  // Joins the titles of all bold buttons, so a second bold button would make the comparison fail.
  // Views that aren't buttons, such as labels, are skipped.
  auto inBold = [](UIView& panel) {
    std::string titles;
    for (auto& view : panel.subviews())
      if (auto button = as<UIButton>(view);
          button && equal(button->titleLabel()->font(), UIFont::boldSystemFontOfSize(17)))
        titles += button->titleForState(UIControlStateNormal)->utf8();
    return titles;
  };
  for (auto& each : cases)
    for (auto key : {KeyInput::Key::Return, KeyInput::Key::Escape}) {
      std::string chosen;
      auto alert = UIAlertController::alertControllerWithTitleMessagePreferredStyle("Film", nullptr,
                                                                                    UIAlertControllerStyleAlert);
      for (auto& [title, style] : each.buttons) {
        auto action = UIAlertAction::actionWithTitleStyleHandler(
            title, style, [&](auto& pressed) { chosen += pressed->title()->utf8(); });
        alert->addAction(action);
        if (title == each.preferred) alert->setPreferredAction(action);
      }
      page->presentViewControllerAnimatedCompletion(alert, true, nullptr);
      EXPECT_EQ(inBold(*alert->view()), each.bold);
      // A dialog ignores keys that follow too soon after its opening or after other keys, so the
      // test waits before it presses one.
      clock.step(2);
      for (int i = 0; i < 2; ++i) press(key);  // pressing the key again must have no effect
      clock.step(1);
      EXPECT_EQ(chosen, key == KeyInput::Key::Return ? each.bold : each.cancelled);
      // No key closed this alert, so it must be removed before the next one is presented.
      if (chosen.empty()) alert->dismissViewControllerAnimatedCompletion(false, nullptr);
    }
}

TEST_F(Dialogs, IgnoreKeysThatWereMeantForSomethingElse) {
  // Sends only the repeat of a held key, without the press that began it.
  auto hold = [&](KeyInput::Key key, const std::string& text = "") {
    Turn turn;
    DesktopInput::key({key, text, false, false, true});
  };
  auto ask = [&] { make<UIAlertView>("Buy?", nullptr, listener, "Cancel", arrayOf("Buy"))->show(); };
  press(KeyInput::Key::Return);
  ask();
  // The empty text stands for a round without typing, in which the Return from before the alert
  // must still count. Each later Return follows the last key by only 0.8. The alert has been open
  // for 4 by the end of the loop and still ignores Return, so the wait runs from the last key and
  // not from the opening.
  for (const char* letter : {"", "f", "i", "l", "m"}) {
    if (*letter) type(letter);
    clock.step(0.8);
    press(KeyInput::Key::Return);
  }
  clock.step(1);
  EXPECT_EQ(listener->takeCalls(), "") << "keys must be ignored while somebody is still typing";
  press(KeyInput::Key::Tab);
  // The first alert is still open, so there are now two, one for each round of the loop below.
  ask();
  clock.step(2);
  hold(KeyInput::Key::Return);
  EXPECT_EQ(listener->takeCalls(), "") << "a key that was already down must be ignored";
  // Each round closes one alert with its bold button, "Cancel", which is button 0. The "x" goes
  // down while that alert is closing, and its repeat comes when the alert is gone. It must not
  // reach the field, even after the second round has uncovered it. The repeat also must not
  // restart the wait, or the Return of the second round would be ignored.
  for (int i = 0; i < 2; ++i) {
    press(KeyInput::Key::Return);
    press(KeyInput::Key::Text, "x");
    clock.step(2);
    hold(KeyInput::Key::Text, "x");
  }
  EXPECT_EQ(listener->takeCalls(), "pressed 0 closed 0 pressed 0 closed 0 ");
  EXPECT_EQ(field->text()->utf8(), "");
}

TEST_F(Dialogs, ShowTheCancelButtonOnTheLeftOrAtTheBottom) {
  auto buttonOrigins = [&](const std::vector<const char*>& titles) {
    auto panel = make<AlertPanel>();
    std::vector<Ref<UIAlertAction>> actions;
    for (auto title : titles) {
      // Converting to a string compares the letters. Two plain pointers would only be compared by
      // address.
      auto style = title == std::string("Cancel") ? UIAlertActionStyleCancel : UIAlertActionStyleDefault;
      actions.push_back(UIAlertAction::actionWithTitleStyleHandler(title, style, nullptr));
    }
    panel->setButtons(actions, nullptr, listener, "press:");
    // The panel is in no window, so it is given its size and laid out by hand before the button
    // frames are read.
    panel->setFrame({{}, panel->sizeThatFits({320, 480})});
    panel->layoutIfNeeded();
    std::map<std::string, CGPoint> origins;
    for (auto& view : panel->subviews())
      if (auto button = as<UIButton>(view))
        origins[button->titleForState(UIControlStateNormal)->utf8()] = button->frame().origin;
    return origins;
  };
  // "Cancel" comes last of two and first of three, so its place can't simply follow from the order
  // of the titles.
  auto two = buttonOrigins({"Retry", "Cancel"}), three = buttonOrigins({"Cancel", "Retry", "Help"});
  EXPECT_LT(two["Cancel"].x, two["Retry"].x);
  // Coordinates grow downwards, so the greater y is the lower button. The other two keep their
  // order above "Cancel".
  EXPECT_GT(three["Cancel"].y, three["Help"].y);
  EXPECT_GT(three["Help"].y, three["Retry"].y);
}

}  // namespace
