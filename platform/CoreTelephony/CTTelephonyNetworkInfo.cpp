/*
 * Takes the carrier from the current device profile at each call; an empty name there means that
 * no carrier exists.
 */
#include "platform/CoreTelephony/CTTelephonyNetworkInfo.h"

#include "platform/Foundation/DeviceProfile.h"

IMPLEMENT(CTCarrier)
IMPLEMENT(CTTelephonyNetworkInfo)

String CTCarrier::carrierName() const { return DeviceProfile::current().carrier; }
Ref<CTCarrier> CTTelephonyNetworkInfo::subscriberCellularProvider() const {
  return DeviceProfile::current().carrier.empty() ? Ref<CTCarrier>() : make<CTCarrier>();
}
