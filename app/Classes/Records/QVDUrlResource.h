// A resource on the network that may also have a copy on this device.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "platform/Foundation/Web/NSURL.h"

class QVDUrlResource : public QWObject {
  OBJECT(QVDUrlResource, QWObject)
  PROPERTY(Ref<NSURL>, remoteURL, setRemoteURL)
  PROPERTY(Ref<NSURL>, localURL, setLocalURL)

  Ref<NSURL> url() const;  // the local one if its file isn't empty
};
