#include "framework/Classes/Network/QWInetEndPoint.h"

#include <arpa/inet.h>

#include "platform/Runtime/Values/Format.h"

IMPLEMENT(QWInetEndPoint)

void QWInetEndPoint::initWithCSockAddr(const sockaddr_in& address) {
  char text[INET_ADDRSTRLEN];
  setInetAddressRepresentation(inet_ntop(AF_INET, &address.sin_addr, text, sizeof text));
  setPort(ntohs(address.sin_port));
}
String QWInetEndPoint::description() const { return format("%@:%ld", inetAddressRepresentation(), port()); }
