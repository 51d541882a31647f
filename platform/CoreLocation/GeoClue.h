// The desktop's location service. Where it doesn't answer, nothing knows the place.
#pragma once
#include "platform/CoreLocation/CLLocationManager.h"

class GeoClue : public PlaceSource {
 public:
  bool isEnabled() override;
  void start(double distanceFilter) override;
  void stop() override;

 private:
  void connect();
  void tellLatest();
  void tellDenied();
  std::shared_ptr<struct GeoClueClient> client_;
};
