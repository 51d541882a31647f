/*
 * Passes the events of one CLLocationManager on to a list of weakly held delegates. `init`
 * configures the system manager and makes this object its delegate, so events arrive in the
 * callbacks, which update the stored state and then call the delegates that still exist. Adding a
 * delegate starts the updates, and removing the last one stops them. A delayed stop can be
 * pending, so starting and stopping both cancel it first. If access is denied, the failure
 * callback also marks the location as unavailable and posts a notification.
 */
#include "framework/Classes/Location/QWLocationManager.h"

#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QWLocationManager)

static constexpr int locationServicesAlert = 1;  // tag of the alert

Ref<QWLocationManager> QWLocationManager::sharedManager() { return sharedInstance<QWLocationManager>(); }

void QWLocationManager::init() {
  auto system = make<CLLocationManager>();
  system->setDelegate(this);
  // The filters are in degrees and metres. Smaller changes cause no event.
  system->setHeadingFilter(5);
  system->setDistanceFilter(20);
  setLocationManager(system);
  // Just a first value, because the system's switch says nothing about this app's permission.
  // Later events correct it.
  setLocationAvailable(CLLocationManager::locationServicesEnabled());
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "applicationWillEnterForeground:", UIApplicationWillEnterForegroundNotification, nullptr);
}
Ref<CLLocation> QWLocationManager::location() const { return locationManager()->location(); }
bool QWLocationManager::headingAvailable() const { return CLLocationManager::headingAvailable(); }

// ---- delegates and updates

void QWLocationManager::addDelegate(const Ref<QWLocationManagerDelegate>& delegate) {
  // Keeps a delegate in the list once even if it is added twice, so that one removal is enough.
  eraseDelegate(delegate);
  delegates_.push_back(delegate);
  startUpdating();
}
void QWLocationManager::eraseDelegate(const Ref<QWLocationManagerDelegate>& delegate) {
  // Also drops entries whose delegate no longer exists. Otherwise they would keep the list from
  // becoming empty in removeDelegate.
  std::erase_if(delegates_, [&](auto& d) { return !d || d.pointsTo(delegate.root()); });
}
void QWLocationManager::removeDelegate(const Ref<QWLocationManagerDelegate>& delegate) {
  eraseDelegate(delegate);
  if (delegates_.empty()) stopUpdating();
}
template <class F>
void QWLocationManager::notifyDelegates(F notify) {
  // Iterates over a copy, because a delegate may add or remove delegates during the call, which
  // would invalidate iterators of `delegates_`.
  for (auto all = delegates_; auto& weak : all)
    if (auto delegate = weak.get()) notify(*delegate.get());
}

// The selector and the null argument must equal those in startUpdatingAndStopAfterDelay, or the
// pending request isn't found.
static void cancelDelayedStop(const Ref<QWLocationManager>& manager) {
  cancelPreviousPerformRequestsWithTargetSelectorObject(manager, "stopUpdating", nullptr);
}
void QWLocationManager::startUpdating() {
  // Without this, a stop that was scheduled earlier would end the updates that a new delegate has
  // just asked for.
  cancelDelayedStop(this);
  locationManager()->startUpdatingLocation();
  locationManager()->startUpdatingHeading();
  setUpdating(true);
}
void QWLocationManager::stopUpdating() {
  cancelDelayedStop(this);
  locationManager()->stopUpdatingLocation();
  locationManager()->stopUpdatingHeading();
  setUpdating(false);
}
void QWLocationManager::startUpdatingAndStopAfterDelay(NSTimeInterval delay) {
  // Must come before the scheduling, because it cancels pending stops and would cancel this one
  // too.
  startUpdating();
  performSelectorWithObjectAfterDelay(this, "stopUpdating", nullptr, delay);
}
void QWLocationManager::applicationWillEnterForeground(const Ref<NSNotification>&) {
  updating() ? startUpdating() : startUpdatingAndStopAfterDelay(1);  // the last known location may be outdated
}

// ---- events of the system's location manager

void QWLocationManager::locationManagerDidUpdateToLocationFromLocation(SystemManager, const Ref<CLLocation>& to,
                                                                       const Ref<CLLocation>& from) {
  // An update proves that the location can be read, so it ends the state that an earlier denial
  // has set.
  setLocationAvailable(true);
  notifyDelegates([&](auto& d) { d.locationManagerDidUpdateToLocationFromLocation(this, to, from); });
}
void QWLocationManager::locationManagerDidUpdateHeading(SystemManager, const Ref<CLHeading>& heading) {
  setHeading(heading);
  notifyDelegates([&](auto& d) { d.locationManagerDidUpdateHeading(this, heading); });
}
void QWLocationManager::locationManagerDidFailWithError(SystemManager, const Ref<NSError>& error) {
  // Error codes are unique only within their domain, so both are compared. Other failures leave
  // the availability as it is.
  if (error->domain()->isEqualToString(kCLErrorDomain) && error->code() == kCLErrorDenied) {
    setLocationAvailable(false);
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWLocationManagerUserDeniedNotification, this);
    if (shouldDisplayLocationServicesAlert()) displayLocationServicesAlert();
  }
  notifyDelegates([&](auto& d) { d.locationManagerDidFailWithError(this, error); });
}
bool QWLocationManager::locationManagerShouldDisplayHeadingCalibration(SystemManager) {
  return shouldDisplayHeadingCalibration();
}

// ---- missing location services

bool QWLocationManager::checkLocationAvailabilityWithAlert() {
  // Shows the alert even if shouldDisplayLocationServicesAlert is false. That property applies
  // only to denied access.
  if (!locationAvailable()) displayLocationServicesAlert();
  return locationAvailable();
}
void QWLocationManager::displayLocationServicesAlert() {
  auto alert = make<UIAlertView>(QWLocalizedStringWithString("No Location Services"),
                                 QWLocalizedStringWithString("We could not find your location"), this,
                                 QWLocalizedStringWithString("Dismiss"));
  alert->setTag(locationServicesAlert);
  alert->show();
}
void QWLocationManager::alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t) {
  // The notification follows the dismissal, not the display. The index isn't needed, because the
  // alert has one button.
  if (alert->tag() == locationServicesAlert)
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWLocationManagerServiceDidDisableNotification,
                                                                      this);
}
