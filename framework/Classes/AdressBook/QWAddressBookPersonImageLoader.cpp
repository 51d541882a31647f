/*
 * Reads and scales a person's image on a shared background queue, then passes the result to the
 * main queue. Both threads use the cancel flag, so it's only accessed under the lock.
 */
#include "framework/Classes/AdressBook/QWAddressBookPersonImageLoader.h"

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"

IMPLEMENT(QWAddressBookPersonImageLoader)

static Ref<DispatchQueue> imageQueue() {
  // The reference is never destroyed, so the queue outlives static destruction at exit.
  static auto& queue = *new Ref<DispatchQueue>(make<DispatchQueue>("com.brenvold.addressbookimageloader"));
  return queue;
}

void QWAddressBookPersonImageLoader::loadImageWithSizeCompletion(CGSize size,
                                                                 std::function<void(const Ref<UIImage>&)> completion) {
  if (!completion) return;
  // `alive` retains the loader until the work is done, even if the caller drops it.
  imageQueue()->async([alive = Ref<QWAddressBookPersonImageLoader>(this), size, completion = std::move(completion)] {
    auto image = alive->person()->image();
    if (alive->hasBeenCancelled()) return;
    if (image) image = imageThatFitsCrop(image, size, false);
    // Cancelling after this check no longer holds back the completion.
    if (!alive->hasBeenCancelled()) DispatchQueue::mainQueue()->async([=] { completion(image); });
  });
}
void QWAddressBookPersonImageLoader::cancel() {
  std::lock_guard guard(lock_);
  hasBeenCancelled_ = true;
}
bool QWAddressBookPersonImageLoader::hasBeenCancelled() const {
  std::lock_guard guard(lock_);
  return hasBeenCancelled_;
}
