// Tells its delegate where the device is, on the main thread.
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

// What knows the device's place. The desktop's own is asked unless a test brings another one.
class LocationSource {
 public:
  virtual ~PlaceSource() = default;
  virtual bool isEnabled() = 0;
  virtual bool hasCompass() { return false; }
  // In metres: smaller moves need not be told. Also while it runs, for another distance and for who has just come and
  // knows no place yet.
  virtual void start(double distanceFilter) = 0;
  virtual void stop() = 0;

  static LocationSource& current();
  static inline LocationSource* replacement = nullptr;

 protected:
  // Reach every manager that is updating.
  static void notifyLocation(const Ref<CLLocation>& place);
  static void notifyHeading(const Ref<CLHeading>& heading);
  static void notifyFailure(const Ref<NSError>& error);
};

class CLLocationManager : public NSObject {
  OBJECT(CLLocationManager, NSObject)
  static bool locationServicesEnabled() { return LocationSource::current().isEnabled(); }
  static bool headingAvailable() { return LocationSource::current().hasCompass(); }

  PROPERTY(Weak<CLLocationManagerDelegate>, delegate, setDelegate)
  ACCESSORS(double, distanceFilter, setDistanceFilter)  // in metres: smaller moves are not told
  PROPERTY(double, headingFilter, setHeadingFilter)     // in degrees
  READONLY(Ref<CLLocation>, location)                   // the last one

  void startUpdatingLocation();
  void stopUpdatingLocation();
  void startUpdatingHeading();
  void stopUpdatingHeading() { updatesHeading_ = false; }

  void init() override;
  void dealloc() override;

 private:
  friend class LocationSource;
  static void updateLocationSource();
  void take(const Ref<CLLocation>& place);
  void take(const Ref<CLHeading>& heading);

  Ref<CLLocation> location_;
  Ref<CLHeading> heading_;
  double distanceFilter_ = 0;
  bool updatesLocation_ = false, updatesHeading_ = false;
  bool awaitsFirstLocation_ = false;  // the first one after each start is told, however near
};
