/*
 * Checks that alerts, action sheets, popovers and sheets run the right blocks, once and in order,
 * and leave nothing behind when they close. Blocks and notification observers append words to one
 * shared string, so a single comparison covers both the number and the order of calls. Dialogs are
 * presented over a root controller, and the clock is stepped to finish their animations. The sheet
 * tests extend the same fixture and also interrupt, nest and repeat showing and dismissing.
 */
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWActionSheet.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Text/UITextField.h"
#include "tests/Finger.h"

namespace {

class DialogBlocks : public testing::Test, protected Screen {
 protected:
  // Runs while the fixture is constructed, after the Screen base has set up the window and clock
  // it uses. The step lets the root controller appear before a test presents anything over it.
  Ref<UIViewController> root = [&] {
    auto controller = make<UIViewController>();
    window->setRootViewController(controller);
    clock.step(1);
    return controller;
  }();
  std::string events;
  QWDialogBlock record(const char* what) {
    return [=, this] { events += what; };
  }
};

TEST_F(DialogBlocks, AlertsRunTheBlockOfThePressedButton) {
  Weak<QWAlertView> weakAlert;
  {
    auto alert = make<QWAlertView>("Log out?", "Your rentals stay.");
    alert->addButtonWithTitleAction("Cancel", nullptr);
    alert->addButtonWithTitleAction("Log out", record("out "));
    alert->setDeallocBlock(record("gone "));
    alert->show();
    // The only strong reference of the test ends with this scope, so from here on the alert lives
    // only as long as its presentation keeps it.
    weakAlert = alert;
  }
  clock.step(1);
  ASSERT_TRUE(weakAlert) << "a visible alert needs no owner";
  tapButton("Log out");
  // The second tap hits the same spot while the alert is closing. It must not run the block again,
  // so "out " is logged once.
  finger.tapAgain();
  clock.step(1);
  EXPECT_EQ(events, "out gone ");
}

TEST_F(DialogBlocks, ActionSheetsRunTheBlockOfThePressedButton) {
  {
    auto sheet = make<QWActionSheet>("Quality");
    sheet->addButtonWithTitleAction("High", record("high "));
    sheet->addDestructiveButtonWithTitleAction("Remove", record("removed "));
    EXPECT_EQ(sheet->destructiveButtonIndex(), 1);
    sheet->addCancelButtonWithTitleAction("Cancel", record("cancelled "));
    // A sheet takes one cancel button. The rejected one must not be added either, which is why the
    // count below is 3 and not 4.
    EXPECT_THROW(sheet->addCancelButtonWithTitleAction("No", nullptr), NSException);
    EXPECT_EQ(sheet->actions()->count(), 3u);
    sheet->setCancelOnEnterBackground(true);
    sheet->showInView(root->view());
  }
  clock.step(1);
  tapButton("High");
  clock.step(1);
  EXPECT_EQ(events, "high ");
}

TEST_F(DialogBlocks, PopoversAreDismissedWhenTheDeviceIsRotated) {
  auto application = UIApplication::sharedApplication();
  auto turn = [&](UIInterfaceOrientation orientation) {
    application->rotateToInterfaceOrientation(orientation);
    clock.step(1);
  };
  auto previousOrientation = application->statusBarOrientation();
  // Starts from a known orientation, so that the later turn to landscape is a real change. The
  // application is shared by the tests, so the former orientation is restored at the end.
  turn(UIInterfaceOrientationPortrait);
  Weak<QWPopoverController> weakPopover;
  auto content = make<UIViewController>();
  {
    // The last argument wraps the content in a navigation controller. The popover test below
    // leaves it out and finds the content itself in the popover.
    auto popover = make<QWPopoverController>(content, CGSize{100, 100}, true);
    popover->setDidDismissPopoverBlock([this](auto&) { events += "closed "; });
    popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(CGRectMake(100, 100, 10, 10), root->view(),
                                                                          UIPopoverArrowDirectionAny, false);
    weakPopover = popover;
  }
  clock.step(1);
  ASSERT_TRUE(weakPopover);
  EXPECT_TRUE(isInPopover(*content->navigationController()))
      << "the popover contains the navigation controller around the content";
  // The manager lists a popover while it is open. An entry that outlived the popover would point
  // to a released object, so the count must return to 0.
  EXPECT_EQ(QWPopoverManager::sharedInstance()->nonRetainedPopoverControllerValues()->count(), 1u);
  turn(UIInterfaceOrientationLandscapeLeft);
  EXPECT_EQ(events, "closed ");
  EXPECT_FALSE(weakPopover);
  EXPECT_EQ(QWPopoverManager::sharedInstance()->nonRetainedPopoverControllerValues()->count(), 0u);
  turn(previousOrientation);
}

TEST_F(DialogBlocks, PopoversOfAButtonReportWhenTheyAreClosed) {
  auto options = make<UIBarButtonItem>("Options", UIBarButtonItemStylePlain, nullptr, Selector());
  root->navigationItem()->setRightBarButtonItem(options);
  // The button needs a navigation bar to be visible in, and the popover is anchored to the button.
  window->setRootViewController(make<UINavigationController>(Ref<UIViewController>(root)));
  clock.step(1);
  auto content = make<UIViewController>();
  auto popover = make<QWPopoverController>(content, CGSize{100, 100});
  popover->setDidDismissPopoverBlock([this](auto&) { events += "closed "; });
  // The same popover is opened twice to show that closing it neither uses up its block nor
  // prevents another presentation.
  for (int i = 0; i < 2; ++i) {
    popover->presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(options, UIPopoverArrowDirectionAny, true);
    clock.step(1);
    EXPECT_TRUE(isInPopover(*content));
    finger.tap({5, 470});  // outside of the popover
    clock.step(1);
    EXPECT_FALSE(isInPopover(*content));
  }
  EXPECT_EQ(events, "closed closed ");
}

// ---- sheets

class Sheets : public DialogBlocks {
 protected:
  Sheets() {
    for (auto name : {QWSheetWillShowNotification, QWSheetDidShowNotification, QWSheetWillHideNotification,
                      QWSheetDidHideNotification})
      observers.push_back(NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
          name, nullptr, [=, this](auto& notice) {
            // Skips the first seven characters of the name and keeps the next seven, so
            // QWSheetWillShowNotification is logged as "WillSho". While no second sheet exists,
            // other is null and no event is marked with "(other)".
            events += std::string(name).substr(7, 7) + (notice->object() == other ? "(other) " : " ");
            frame = unboxed<CGRect>(notice->userInfo()->objectForKey(QWSheetFrameEndUserInfoKey));
            auto keyboard = notice->userInfo()->objectForKey(QWSheetKeyboardWillShowInfoKey);
            // A notification without the keyboard entry counts as false. The value is overwritten
            // by each notification, so it describes the latest one.
            isHiddenByKeyboard = keyboard && unboxed<bool>(keyboard);
          }));
    // With a title view 44 points high the sheet becomes 216 + 44 = 260 points high and starts at
    // 480 - 260 = 220.
    picker->setContentSizeForViewInPopover({320, 216});
  }
  void show(bool animated = true, const Ref<QWSheetController>& otherSheet = nullptr) {
    (otherSheet ? otherSheet : sheet)->showFromRectInViewAnimated(root->view()->bounds(), root->view(), animated);
  }
  Ref<QWViewController> picker = make<QWViewController>();
  // The picker is declared first because the sheet is built around it. The second sheet stays null
  // until a test creates it.
  Ref<QWSheetController> sheet = make<QWSheetController>(picker), other;
  std::vector<Object> observers;
  CGRect frame;
  bool isHiddenByKeyboard = false;
};

TEST_F(Sheets, SlideUpFromTheBottomAndReportTheirFrame) {
  auto title = make<UIView>(CGRectMake(0, 0, 100, 44));
  picker->navigationItem()->setTitleView(title);
  show();
  EXPECT_TRUE(sheet->visible());
  // The clock hasn't moved since show(), so this is the final frame, announced before the sheet
  // has slid there.
  EXPECT_EQ(frame, CGRectMake(0, 220, 320, 260));
  clock.step(1);
  EXPECT_EQ(sheet->sheetView()->frame(), CGRectMake(0, 220, 320, 260));
  EXPECT_EQ(title->frame(), CGRectMake(0, 0, 320, 44));
  EXPECT_EQ(picker->view()->frame(), CGRectMake(0, 44, 320, 216));
  EXPECT_EQ(picker->state(), QWViewControllerStateDidAppear);

  auto next = make<UIView>(CGRectMake(0, 0, 100, 44));
  // A title replaced while the sheet is open must be swapped at once, without showing the sheet
  // again.
  picker->navigationItem()->setTitleView(next);
  EXPECT_FALSE(title->superview());
  EXPECT_EQ(next->superview(), sheet->sheetView());

  sheet->dismissSheetAnimated(true);
  // The second call arrives during the closing animation and must not start another one, so the
  // log below has a single "WillHid DidHide ".
  sheet->dismissSheetAnimated(true);
  clock.step(1);
  EXPECT_EQ(picker->state(), QWViewControllerStateDidDisappear);
  EXPECT_EQ(events, "WillSho DidShow WillHid DidHide ");
}

TEST_F(Sheets, AreDismissedForTheKeyboardAndOtherSheets) {
  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  root->view()->addSubview(field);
  show(false);
  // The keyboard and the sheet share the bottom of the screen. The sheet starts hiding at once and
  // tells its observers that the keyboard is the reason.
  field->becomeFirstResponder();
  EXPECT_TRUE(isHiddenByKeyboard);
  clock.step(1);
  EXPECT_FALSE(sheet->sheetView());

  show(false);
  EXPECT_FALSE(field->isFirstResponder()) << "the sheet dismisses the keyboard, too";
  // Any code can close the open sheet with this notification, without a reference to it. The
  // keyboard isn't involved, so the flag goes back to false.
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWSheetResignNotification, nullptr);
  EXPECT_FALSE(sheet->visible());
  EXPECT_FALSE(isHiddenByKeyboard);
  clock.step(1);

  show(false);
  other = make<QWSheetController>(make<QWViewController>());
  show(false, other);
  EXPECT_FALSE(sheet->visible());
  other->dismissSheetAnimated(false);
  clock.step(1);
}

TEST_F(Sheets, AreCorrectAfterQuickChanges) {
  auto device = UIDevice::currentDevice();
  for (int i = 0; i < 3; ++i) {
    show();
    // A tenth of a second is too short for the animation to end, so each call interrupts the one
    // before it. Leftovers of an interrupted step would show up as extra subviews or a wrong
    // state.
    clock.step(0.1);
    sheet->dismissSheetAnimated(true);
    clock.step(0.1);
  }
  show();
  // The sheet switches these notifications off while it is open. Each time it closes they must be
  // on again, also after interrupted animations.
  EXPECT_FALSE(device->isGeneratingDeviceOrientationNotifications());
  clock.step(1);
  EXPECT_EQ(picker->state(), QWViewControllerStateDidAppear);
  EXPECT_EQ(root->view()->subviews()->count(), 1u);
  EXPECT_TRUE(events.ends_with("WillSho DidShow ")) << events;
  sheet->dismissSheetAnimated(false);
  EXPECT_TRUE(device->isGeneratingDeviceOrientationNotifications());
  EXPECT_EQ(root->view()->subviews()->count(), 0u);
}

TEST_F(Sheets, DelayRotationsUntilTheyAreDismissed) {
  auto application = UIApplication::sharedApplication();
  auto previousOrientation = application->statusBarOrientation();
  auto next = previousOrientation == UIInterfaceOrientationPortrait ? UIInterfaceOrientationLandscapeLeft
                                                                    : UIInterfaceOrientationPortrait;
  show(false);
  // The request is kept while the sheet is open and carried out as part of the dismissal, without
  // a step of the clock.
  application->rotateToInterfaceOrientation(next);
  EXPECT_EQ(application->statusBarOrientation(), previousOrientation);
  sheet->dismissSheetAnimated(false);
  EXPECT_EQ(application->statusBarOrientation(), next);
  application->rotateToInterfaceOrientation(previousOrientation);
  clock.step(1);
}

// Blocks that are called while a sheet appears or disappears may start the next step immediately.
TEST_F(Sheets, PerformEachStepOnce) {
  // The block runs inside the dismissal and asks for it again. The nested call must be ignored, or
  // the hide events would be logged twice.
  picker->setViewWillDisappearBlock([this](auto&, bool) { sheet->dismissSheetAnimated(true); });
  show();
  clock.step(1);
  sheet->dismissSheetAnimated(true);
  clock.step(1);
  EXPECT_EQ(std::exchange(events, ""), "WillSho DidShow WillHid DidHide ");

  // Now the sheet is shown again from within its own dismissal. The later request wins: the sheet
  // ends up open, with one view in the root and the picker fully appeared.
  picker->setViewWillDisappearBlock([this](auto&, bool) { show(); });
  show();
  clock.step(1);
  sheet->dismissSheetAnimated(true);
  clock.step(1);
  EXPECT_TRUE(sheet->visible());
  EXPECT_EQ(root->view()->subviews()->count(), 1u);
  EXPECT_EQ(picker->state(), QWViewControllerStateDidAppear);
  // With the block in place this dismissal would open the sheet again.
  picker->setViewWillDisappearBlock(nullptr);
  sheet->dismissSheetAnimated(false);

  // The opposite case: the sheet is dismissed before it has appeared, so neither it nor its view
  // may remain.
  picker->setViewWillAppearBlock([this](auto&, bool) { sheet->dismissSheetAnimated(true); });
  show();
  clock.step(1);
  EXPECT_FALSE(sheet->visible() || picker->isShown());
  EXPECT_EQ(root->view()->subviews()->count(), 0u);
  EXPECT_TRUE(UIDevice::currentDevice()->isGeneratingDeviceOrientationNotifications());
}

TEST_F(Sheets, DisappearWithTheirScreen) {
  auto navigation = make<UINavigationController>(make<UIViewController>());
  window->setRootViewController(navigation);
  navigation->pushViewControllerAnimated(root, false);
  clock.step(1);
  show();
  clock.step(1);
  // The sheet's host leaves the screen without anyone dismissing the sheet. It stays during the
  // transition and is then closed with the usual events.
  navigation->popViewControllerAnimated(true);
  clock.step(0.1);
  EXPECT_TRUE(sheet->visible()) << "the sheet moves out together with the screen";
  clock.step(1);
  EXPECT_FALSE(sheet->visible() || sheet->sheetView());
  EXPECT_EQ(events, "WillSho DidShow WillHid DidHide ");
  EXPECT_TRUE(UIDevice::currentDevice()->isGeneratingDeviceOrientationNotifications());
}

}  // namespace
