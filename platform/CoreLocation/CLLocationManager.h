// Notifies its delegate of the device's position and direction, on the main thread.
#pragma once
#include "platform/CoreLocation/CLLocation.h"
#include "platform/Foundation/NSError.h"

class CLLocationManager;

inline constexpr char kCLErrorDomain[] = "kCLErrorDomain";
enum { kCLErrorLocationUnknown, kCLErrorDenied };

class CLLocationManagerDelegate {
 public:
  using Manager = const Ref<CLLocationManager>&;
  virtual void locationManagerDidUpdateToLocationFromLocation(Manager, const Ref<CLLocation>&, const Ref<CLLocation>&) {
  }
  virtual void locationManagerDidUpdateHeading(Manager, const Ref<CLHeading>&) {}
  virtual void locationManagerDidFailWithError(Manager, const Ref<NSError>&) {}
  virtual bool locationManagerShouldDisplayHeadingCalibration(Manager) { return false; }

 protected:
  ~CLLocationManagerDelegate() = default;
};

// Determines the position of the device. Uses the desktop's location service, unless a test sets `replacement`.
class LocationSource {
 public:
  virtual ~LocationSource() = default;
  virtual bool isEnabled() = 0;
  virtual bool hasCompass() { return false; }
  // Starts updates. Moves of less than `distanceFilter` metres needn't be reported. This is also called while updates
  // are running, to change the filter, or to report the current location to a manager that has just started.
  virtual void start(double distanceFilter) = 0;
  virtual void stop() = 0;

  static LocationSource& current();
  static inline LocationSource* replacement = nullptr;

 protected:
  // These notify all managers that have started updates.
  static void notifyLocation(const Ref<CLLocation>& location);
  static void notifyHeading(const Ref<CLHeading>& heading);
  static void notifyFailure(const Ref<NSError>& error);
};

class CLLocationManager : public NSObject {
  OBJECT(CLLocationManager, NSObject)
  static bool locationServicesEnabled() { return LocationSource::current().isEnabled(); }
  static bool headingAvailable() { return LocationSource::current().hasCompass(); }

  PROPERTY(Weak<CLLocationManagerDelegate>, delegate, setDelegate)
  ACCESSORS(double, distanceFilter, setDistanceFilter)  // in metres; shorter moves aren't reported
  PROPERTY(double, headingFilter, setHeadingFilter)     // in degrees; smaller turns aren't reported
  READONLY(Ref<CLLocation>, location)                   // the last one that the delegate was notified of

  void startUpdatingLocation();
  void stopUpdatingLocation();
  void startUpdatingHeading();
  void stopUpdatingHeading() { updatesHeading_ = false; }

  void init() override;
  void dealloc() override;

 private:
  friend class LocationSource;
  static void startOrStopLocationSource();
  void updateLocation(const Ref<CLLocation>& location);
  void updateHeading(const Ref<CLHeading>& heading);

  Ref<CLLocation> location_;
  Ref<CLHeading> heading_;
  double distanceFilter_ = 0;
  bool updatesLocation_ = false, updatesHeading_ = false;
  bool awaitsFirstLocation_ = false;  // the first location after each start is always reported
};
