/*
 * Drives location managers with a source whose movements, turns and failures come from the test,
 * and observes them through counting delegates and notifications. An event goes from the source to
 * the managers, which decide whether it is worth passing on. In the other direction, the managers
 * start and stop the source, which records that state for the test to check. The last test needs
 * none of this and checks bearings between two points.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "framework/Classes/Location/CLLocation+Additions.h"
#include "framework/Classes/Location/QWLocationManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "tests/Finger.h"

namespace {

// A location source that the test controls.
class ControlledSource : public LocationSource {
 public:
  // Installs itself for as long as it lives, so there should be one instance at a time: the
  // destructor clears the replacement whoever set it.
  ControlledSource() { replacement = this; }
  ~ControlledSource() override { replacement = nullptr; }
  bool isEnabled() override { return true; }
  void start(double distanceFilter) override { isActive = true, filter = distanceFilter; }
  void stop() override { isActive = false; }
  // Notifies even when inactive and doesn't apply the recorded filter, so any filtering that a
  // test sees is done by the managers.
  void moveTo(double latitude, double longitude) { notifyLocation(make<CLLocation>(latitude, longitude)); }
  void turnTo(double degrees) { notifyHeading(make<CLHeading>(degrees)); }
  void deny() {
    // Cleared before the notification, so that a start in response to the failure isn't
    // overwritten.
    isActive = false;
    notifyFailure(make<NSError>(kCLErrorDomain, kCLErrorDenied));
  }
  bool isActive = false;
  double filter = 0;
};

class RecordingDelegate : public NSObject, public QWLocationManagerDelegate {
  OBJECT(RecordingDelegate, NSObject)
  void locationManagerDidUpdateToLocationFromLocation(Manager, const Ref<CLLocation>&,
                                                      const Ref<CLLocation>&) override {
    ++moves;
  }
  void locationManagerDidUpdateHeading(Manager, const Ref<CLHeading>&) override { ++turns; }
  void locationManagerDidFailWithError(Manager, const Ref<NSError>&) override { ++failures; }
  int moves = 0, turns = 0, failures = 0;
};
IMPLEMENT(RecordingDelegate)

class Location : public testing::Test, protected Screen {
 protected:
  // Declared before the manager, so the replacement is in place when the manager is created and is
  // removed only after the manager member is destroyed.
  ControlledSource device;
  Ref<QWLocationManager> manager = make<QWLocationManager>();
  Ref<RecordingDelegate> delegate = make<RecordingDelegate>();
};

TEST_F(Location, IsOnlyUpdatedForDelegates) {
  auto second = make<RecordingDelegate>();
  manager->addDelegate(delegate);
  manager->addDelegate(second);
  device.moveTo(48, 2);
  device.moveTo(48.0001, 2);  // moves by 11 metres
  device.moveTo(48.001, 2);
  // The headings are 3 degrees apart, and the last is 6 degrees from the first. Two of the three
  // are to be reported.
  device.turnTo(358);
  device.turnTo(1);
  device.turnTo(4);
  EXPECT_EQ(delegate->moves, 2);
  EXPECT_EQ(second->turns, 2);
  EXPECT_EQ(manager->location()->coordinate().latitude, 48.001);
  // The source must run until the last delegate is gone, so the first removal doesn't stop it.
  manager->removeDelegate(delegate);
  EXPECT_TRUE(device.isActive);
  manager->removeDelegate(second);
  EXPECT_FALSE(device.isActive || manager->updating());
  manager->addDelegate(delegate);
  device.moveTo(48.001, 2);
  EXPECT_EQ(delegate->moves, 3) << "the first location after a start is always reported";
}

TEST_F(Location, IsFilteredByTheDistanceOfEachManager) {
  // The source is expected to run with the smallest filter of the managers that are updating:
  // 1000, then 0 for the one that wants every movement, then 50, and 1000 again once only the
  // rough one is left.
  auto close = make<CLLocationManager>(), rough = make<CLLocationManager>();
  rough->setDistanceFilter(1000);
  rough->startUpdatingLocation();
  EXPECT_EQ(device.filter, 1000);
  close->setDistanceFilter(-1);  // reports every movement
  close->startUpdatingLocation();
  EXPECT_EQ(device.filter, 0);
  device.moveTo(48, 2);
  // This moves by about 111 metres, enough for the close manager but not for the filter of 1000.
  device.moveTo(48.001, 2);
  EXPECT_EQ(close->location()->coordinate().latitude, 48.001);
  EXPECT_EQ(rough->location()->coordinate().latitude, 48);
  close->setDistanceFilter(50);
  EXPECT_EQ(device.filter, 50);
  close->stopUpdatingLocation();
  EXPECT_EQ(device.filter, 1000);
}

TEST_F(Location, IsUpdatedWhenTheApplicationReturns) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationWillEnterForegroundNotification,
                                                                    UIApplication::sharedApplication());
  EXPECT_TRUE(device.isActive);
  // No delegate was added, so the update is only a short one and must have ended by now.
  clock.step(1.1);
  EXPECT_FALSE(device.isActive);
}

TEST_F(Location, ReportsThatAccessWasDenied) {
  int denied = 0, dismissed = 0;
  auto center = NSNotificationCenter::defaultCenter();
  auto first = center->addObserverForNameObjectUsingBlock(QWLocationManagerUserDeniedNotification, manager,
                                                          [&](auto&) { ++denied; });
  auto second = center->addObserverForNameObjectUsingBlock(QWLocationManagerServiceDidDisableNotification, manager,
                                                           [&](auto&) { ++dismissed; });
  manager->addDelegate(delegate);
  // Set before the denial, because the alert that is dismissed below results from it.
  manager->setShouldDisplayLocationServicesAlert(true);
  device.deny();
  EXPECT_EQ(denied, 1);
  EXPECT_EQ(delegate->failures, 1);
  EXPECT_FALSE(manager->locationAvailable());
  // Time alone must not count as a dismissal; the notification is due only after the tap.
  clock.step(1);
  EXPECT_EQ(dismissed, 0);
  tapButton("Dismiss");
  clock.step(1);
  EXPECT_EQ(dismissed, 1);
  center->postNotificationNameObject(UIApplicationWillEnterForegroundNotification, UIApplication::sharedApplication());
  EXPECT_TRUE(device.isActive) << "access may have been allowed meanwhile";
}

TEST(Bearing, IsClockwiseFromTheNorth) {
  auto from = make<CLLocation>(0, 0);
  constexpr double pi = std::numbers::pi;
  // One degree towards each side, in radians. North is expected as a full turn, 2 * pi, so a
  // result of 0 would fail.
  struct {
    double latitude, longitude, bearing;
  } cases[] = {{0, 1, pi / 2}, {1, 0, 2 * pi}, {0, -1, 3 * pi / 2}, {-1, 0, pi}};
  for (auto& c : cases)
    EXPECT_NEAR(bearingTowardsLocation(from, make<CLLocation>(c.latitude, c.longitude)), c.bearing, 1e-9);
}

}  // namespace
