// The position of the device at a certain time, and the direction in which it points.
#pragma once
#include "platform/CoreLocation/CLLocationCoordinate2D.h"
#include "platform/Foundation/Time/NSDate.h"

class CLLocation : public NSObject {
  OBJECT(CLLocation, NSObject)
  void init() override { init(0, 0); }
  void init(double latitude, double longitude);

  CLLocationCoordinate2D coordinate() const { return coordinate_; }
  const Date& timestamp() const { return timestamp_; }
  double distanceFromLocation(const Ref<CLLocation>& other) const;  // in metres

  String description() const override;
  Object copy() const override { return self(); }

 private:
  CLLocationCoordinate2D coordinate_;
  Date timestamp_;
};

class CLHeading : public NSObject {
  OBJECT(CLHeading, NSObject)
  void init() override { init(0); }
  void init(double magneticHeading) { magneticHeading_ = magneticHeading; }
  double magneticHeading() const { return magneticHeading_; }  // in degrees, clockwise from the north

 private:
  double magneticHeading_ = 0;
};
