#include "app/Classes/Records/QVDUrlResource.h"

#include "platform/Foundation/Files/NSFileManager.h"

IMPLEMENT(QVDUrlResource)

Ref<NSURL> QVDUrlResource::url() const {
  bool isHere = localURL() && NSFileManager::defaultManager()->fileSizeAtPath(localURL()->path()) > 0;
  return isHere ? localURL() : remoteURL();
}
