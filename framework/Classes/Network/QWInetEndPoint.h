// An IPv4 address with a port.
#pragma once
#include "platform/Runtime/Values/NSString.h"

struct sockaddr_in;

class QWInetEndPoint : public NSObject {
  OBJECT(QWInetEndPoint, NSObject)
  void init() override {}
  void initWithCSockAddr(const sockaddr_in& address);

  PROPERTY(String, inetAddressRepresentation, setInetAddressRepresentation)  // such as "192.168.1.5"
  PROPERTY(uint64_t, port, setPort)

  String description() const override;  // such as "192.168.1.5:8080"
};
