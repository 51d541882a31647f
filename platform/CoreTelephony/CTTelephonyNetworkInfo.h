// The carrier of the device's mobile network.
#pragma once
#include "platform/Runtime/Values/NSString.h"

class CTCarrier : public NSObject {
  OBJECT(CTCarrier, NSObject)
  READONLY(String, carrierName)
};

class CTTelephonyNetworkInfo : public NSObject {
  OBJECT(CTTelephonyNetworkInfo, NSObject)
  READONLY(Ref<CTCarrier>, subscriberCellularProvider)  // null if there is no carrier
};
