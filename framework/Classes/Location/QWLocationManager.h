// Provides the device's location and heading to several delegates. Updates start when a delegate is added, and stop
// when the last one is removed.
#pragma once
#include "platform/CoreLocation/CLLocationManager.h"
#include "platform/Foundation/NSNotification.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"

// Declares a shared manager that stands between the system's CLLocationManager and the objects
// that want its events. It is the delegate of the system manager and of its own alert, and repeats
// location, heading and failure events to its QWLocationManagerDelegate objects with itself as the
// first argument. Other objects can observe two notifications: one is posted when the system
// reports denied access, the other when the alert about missing location services is dismissed.
inline constexpr char QWLocationManagerUserDeniedNotification[] = "QWLocationManagerUserDeniedNotification";
inline constexpr char QWLocationManagerServiceDidDisableNotification[] =
    "QWLocationManagerServiceDidDisableNotification";

class QWLocationManager;

// The methods do nothing by default, so a delegate overrides just those that it needs.
class QWLocationManagerDelegate {
 public:
  using Manager = const Ref<QWLocationManager>&;
  virtual void locationManagerDidUpdateToLocationFromLocation(Manager, const Ref<CLLocation>&, const Ref<CLLocation>&) {
  }
  virtual void locationManagerDidUpdateHeading(Manager, const Ref<CLHeading>&) {}
  virtual void locationManagerDidFailWithError(Manager, const Ref<NSError>&) {}

 protected:
  // Protected and not virtual, so a delegate can't be deleted through this interface.
  ~QWLocationManagerDelegate() = default;
};

class QWLocationManager : public NSObject, public CLLocationManagerDelegate, public UIAlertViewDelegate {
  OBJECT(QWLocationManager, NSObject)
  static Ref<QWLocationManager> sharedManager();
  void init() override;

  void addDelegate(const Ref<QWLocationManagerDelegate>& delegate);  // doesn't retain the delegate
  void removeDelegate(const Ref<QWLocationManagerDelegate>& delegate);

  void startUpdating();
  void stopUpdating();
  // The delayed stop finds the method by this name, so the string must stay the same as in the
  // calls that schedule and cancel it.
  OPERATION("stopUpdating", stopUpdating)
  void startUpdatingAndStopAfterDelay(NSTimeInterval delay);

  // Set in `init`. `location` and the start and stop methods use it without a null check, so
  // `init` must have run before.
  PROPERTY(Ref<CLLocationManager>, locationManager, setLocationManager)
  PROPERTY(Ref<CLHeading>, heading, setHeading)  // the latest one
  READONLY(Ref<CLLocation>, location)            // the latest one
  PROPERTY(bool, updating, setUpdating)
  PROPERTY(bool, locationAvailable, setLocationAvailable)
  READONLY(bool, headingAvailable)
  PROPERTY(bool, shouldDisplayHeadingCalibration, setShouldDisplayHeadingCalibration)
  PROPERTY(bool, shouldDisplayLocationServicesAlert, setShouldDisplayLocationServicesAlert)

  bool checkLocationAvailabilityWithAlert();
  void displayLocationServicesAlert();

  void applicationWillEnterForeground(const Ref<NSNotification>& notification);
  // Must equal the selector that `init` registers with the notification center.
  OPERATION("applicationWillEnterForeground:", applicationWillEnterForeground)

  using SystemManager = CLLocationManagerDelegate::Manager;
  void locationManagerDidUpdateToLocationFromLocation(SystemManager manager, const Ref<CLLocation>& to,
                                                      const Ref<CLLocation>& from) override;
  void locationManagerDidUpdateHeading(SystemManager manager, const Ref<CLHeading>& heading) override;
  void locationManagerDidFailWithError(SystemManager manager, const Ref<NSError>& error) override;
  bool locationManagerShouldDisplayHeadingCalibration(SystemManager) override;
  void alertViewDidDismissWithButtonIndex(const Ref<UIAlertView>& alert, int64_t index) override;

 private:
  // Doesn't stop the updates, so addDelegate can use it too.
  void eraseDelegate(const Ref<QWLocationManagerDelegate>& delegate);
  template <class F>
  void notifyDelegates(F notify);
  // Entries can outlive their delegates. notifyDelegates skips such entries.
  std::vector<Weak<QWLocationManagerDelegate>> delegates_;
};
