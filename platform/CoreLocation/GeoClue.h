// The location service of the desktop. If it isn't available, the location is unknown.
#pragma once
#include "platform/CoreLocation/CLLocationManager.h"

class GeoClue : public LocationSource {
 public:
  bool isEnabled() override;
  void start(double distanceFilter) override;
  void stop() override;

 private:
  void createClient();
  void reportLatestLocation();
  void reportDenied();
  std::shared_ptr<struct GeoClueClient> client_;
};
