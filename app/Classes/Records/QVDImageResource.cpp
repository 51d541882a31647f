#include "app/Classes/Records/QVDImageResource.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "framework/Classes/Network/QWImageLoader.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Graphics/UIImage.h"

IMPLEMENT(QVDImageResource)

// Archives the URL of the local copy, even if the image is still being copied.
void QVDImageResource::encodeWithCoder(NSCoder& coder) {
  bool isHere = localURL() && NSFileManager::defaultManager()->fileExistsAtPath(localURL()->path());
  if (!isHere && remoteURL()) {
    if (!localURL())
      setLocalURL(NSURL::fileURLWithPath(
          format("%@/%@.png", NSSearchPathForDirectory(NSCachesDirectory), stringWithNewUUID())));
    NSThread::runOnMainThread([resource = Weak<QVDImageResource>(this)] {
      if (auto alive = resource.get()) alive->startSavingLocalCopy();
    });
  }
  super::encodeWithCoder(coder);
}

void QVDImageResource::stopCopying() {
  if (auto loader = std::exchange(copyLoader_, nullptr)) loader->cancel();
}
void QVDImageResource::startSavingLocalCopy() {
  if (copyLoader_) return;
  auto end = [resource = Weak<QVDImageResource>(this)] {
    if (auto alive = resource.get())
      alive->copyLoader_ = nullptr;  // a failed copy is repeated when the image is archived again
  };
  copyLoader_ = make<QWImageLoader>();
  copyLoader_->setCompletionBlock([path = localURL()->path(), end](auto&, auto& image, bool) {
    UIImagePNGRepresentation(image)->writeToFileAtomically(path);
    end();
  });
  copyLoader_->setErrorBlock([end](auto&, auto&) { end(); });
  copyLoader_->loadImageWithContentOfURL(remoteURL());
}
