#include "app/Classes/Records/QVDImageResource.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "framework/Classes/Network/QWImageLoader.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Graphics/UIImage.h"

IMPLEMENT(QVDImageResource)

// The archive names the copy already while the picture is still on its way.
void QVDImageResource::encodeWithCoder(NSCoder& coder) {
  bool isHere = localURL() && NSFileManager::defaultManager()->fileExistsAtPath(localURL()->path());
  if (!isHere && remoteURL()) {
    if (!localURL())
      setLocalURL(NSURL::fileURLWithPath(
          format("%@/%@.png", NSSearchPathForDirectory(NSCachesDirectory), stringWithNewUUID())));
    NSThread::runOnMainThread([resource = Weak<QVDImageResource>(this)] {
      if (auto alive = resource.get()) alive->startCopying();
    });
  }
  super::encodeWithCoder(coder);
}

void QVDImageResource::stopCopying() {
  if (auto loader = std::exchange(copyLoader_, nullptr)) loader->cancel();
}
void QVDImageResource::startCopying() {
  if (copyLoader_) return;
  auto end = [resource = Weak<QVDImageResource>(this)] {
    if (auto alive = resource.get())
      alive->copyLoader_ = nullptr;  // a copy that failed is tried again with the next archive
  };
  copyLoader_ = make<QWImageLoader>();
  copyLoader_->setCompletionBlock([path = localURL()->path(), end](auto&, auto& image, bool) {
    UIImagePNGRepresentation(image)->writeToFileAtomically(path);
    end();
  });
  copyLoader_->setErrorBlock([end](auto&, auto&) { end(); });
  copyLoader_->loadImageWithContentOfURL(remoteURL());
}
