/*
 * Drives gesture recognizers, a navigation controller and the application's orientation, and
 * checks which of the attached blocks run and with what arguments. Each test installs its blocks,
 * causes touches, pushes or rotations, and then compares the counters, text or senders that the
 * blocks have recorded. The recording blocks hold references to locals of the test, so they must
 * not be called once its body has returned.
 */
#include "framework/Classes/UI/Public/Controllers/UINavigationController+QWBlockBasedDelegate.h"
#include "framework/Classes/UI/Public/Controllers/UIViewController+QWDeviceOrientation.h"
#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

class Blocks : public testing::Test, protected Screen {};

TEST_F(Blocks, HandleGesturesAndDecideWhetherTheyStart) {
  int taps = 0;
  bool allowed = true;
  // The second block reads the local flag through a reference, so changing the flag later changes
  // its answer without a new recognizer.
  window->addGestureRecognizer(
      gestureRecognizerWithBlock<UITapGestureRecognizer>([&](auto&) { ++taps; }, [&](auto&) { return allowed; }));
  finger.tap({10, 10});
  EXPECT_EQ(taps, 1);
  allowed = false;
  finger.tap({200, 200});
  EXPECT_EQ(taps, 1);
}

TEST_F(Blocks, AllowSimultaneousGestures) {
  int moves[2] = {};
  Ref<UIGestureRecognizer> pans[2];
  for (int i : {0, 1}) {
    // The index is captured by value because the loop variable is gone by the time a drag calls
    // the block.
    pans[i] = gestureRecognizerWithBlock<UIPanGestureRecognizer>([&moves, i](auto&) { ++moves[i]; });
    window->addGestureRecognizer(pans[i]);
  }
  auto drag = [&] {
    // Counts recognizers, not calls: with moves of 7 and 0 the result is 1. The reset keeps an
    // earlier drag from being counted again.
    moves[0] = moves[1] = 0;
    finger.drag({10, 10}, {100, 100});
    return bool(moves[0]) + bool(moves[1]);
  };
  EXPECT_EQ(drag(), 1);
  // Only the first recognizer names the other one, and this one-sided permission must be enough
  // for both to receive the drag.
  setAllowedSimultaneousRecognizers(pans[0], arrayOf(pans[1]));
  EXPECT_EQ(drag(), 2);

  // The recognizer already has another delegate.
  struct Other : NSObject, UIGestureRecognizerDelegate {};
  auto other = Ref<Other>::adopt(new Other);
  Log log;
  pans[1]->setDelegate(other);
  setShouldBeginBlock(pans[1], [](auto&) { return false; });
  EXPECT_TRUE(log.has("We need to be our own delegate to manage this property"));
}

TEST_F(Blocks, AreCalledBeforeAndAfterPushesAndPops) {
  auto root = make<UIViewController>(), next = make<UIViewController>();
  auto navigation = navigationControllerWithRootViewController(root);
  std::string calls;
  auto record = [&](const char* step) {
    // The step is kept as a bare pointer, which works because string literals are passed.
    return [&calls, step, root](auto&, auto& controller, bool) {
      calls += step + std::string(controller == root ? " root " : " next ");
    };
  };
  willPushViewControllerBlock.set(*navigation, record("will push"));
  didPushViewControllerBlock.set(*navigation, record("did push"));
  willPopViewControllerBlock.set(*navigation, record("will pop"));
  didPopViewControllerBlock.set(*navigation, record("did pop"));
  navigation->pushViewControllerAnimated(next, false);
  EXPECT_EQ(navigation->popViewControllerAnimated(false), next);
  EXPECT_EQ(navigation->popViewControllerAnimated(false), nullptr) << "the root stays";
  // "Will pop" receives the controller on top before the pop, "did pop" the one on top afterwards.
  // Popping the root returns null, yet both blocks still run with the root.
  EXPECT_EQ(calls, "will push next did push next will pop next did pop root will pop root did pop root ");
  EXPECT_TRUE(navigation->valueForKey("didPopViewControllerBlock"));
}

TEST_F(Blocks, AreNotifiedOfARotationOnlyByTheRoot) {
  auto root = make<UINavigationController>(make<UIViewController>());
  window->setRootViewController(root);
  clock.step(1);
  std::vector<Object> senders;
  auto token = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
      QWUIDeviceOrientationWillChangeNotification, nullptr, [&](auto& notice) { senders.push_back(notice->object()); });
  // The orientation belongs to the shared application. Rotating back to it below is both the
  // second event of this test and its cleanup.
  auto previousOrientation = UIApplication::sharedApplication()->statusBarOrientation();
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  clock.step(1);
  EXPECT_EQ(senders, std::vector<Object>{root});

  root->presentViewControllerAnimatedCompletion(make<UIViewController>(), false, nullptr);
  clock.step(1);
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(previousOrientation);
  clock.step(1);
  EXPECT_EQ(senders, (std::vector<Object>{root, root})) << "the root reports rotations while it is covered, too";
  root->dismissViewControllerAnimatedCompletion(false, nullptr);
  // The block appends to a local vector, so the observer has to go before the test returns.
  NSNotificationCenter::defaultCenter()->removeObserver(token);
}

}  // namespace
