#include "platform/Foundation/DeviceProfile.h"

DeviceProfile DeviceProfile::tablet() { return {true, 768, 1024, 2, 1536, 2048, 3, "Tablet4,1", "Tablet"}; }
DeviceProfile DeviceProfile::phone() { return {false, 375, 667, 2, 750, 1334, 1, "Phone7,2", "Phone"}; }
DeviceProfile& DeviceProfile::current() {
  static auto& device = *new DeviceProfile(tablet());
  return device;
}
